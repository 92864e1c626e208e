-- Shadows of the two singers, behind the character that is being edited.
local beam = require "beam"
local dib = require "dib"
local palette = require "palette"

local BLACK = { 0, 0, 0 }
palette.dark = function() return BLACK end -- all of the figure is black
palette.light = palette.dark

-- The last number is how many pixels to the right the character's file moves him.
for name, look in pairs { silhouetteDad = { beam, -4, 1, 0 }, silhouetteBF = { dib, -6, 2, 50 } } do
    local who, x, y, right = unpack(look)
    local c = canvas(who.width + right, who.height)
    who.ink = BLACK
    c:draw(who:frame(who.rest, function() return BLACK end), x + right, y)
    save("images/editors/" .. name, c)
end
