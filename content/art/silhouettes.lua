-- Shadows of the two singers, behind the character that is being edited.
local beam = require "beam"
local dib = require "dib"
local palette = require "palette"

local BLACK = { 0, 0, 0 }
palette.dark = function() return BLACK end -- no light or shade is left
palette.light = palette.dark

for name, look in pairs { silhouetteDad = { beam, -4, 1 }, silhouetteBF = { dib, -6, 2 } } do
    local who, x, y = unpack(look)
    local c = canvas(who.width, who.height)
    who.ink = BLACK
    c:draw(who:frame(who.rest, function() return BLACK end), x, y)
    save("images/editors/" .. name, c)
end
