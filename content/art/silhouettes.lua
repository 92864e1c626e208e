-- Silhouettes of the two singers, which the character editor shows behind the edited character.
local beam = require "beam"
local dib = require "dib"
local palette = require "palette"

local BLACK = { 0, 0, 0 }
palette.dark = function() return BLACK end -- all of the figure is black
palette.light = palette.dark

-- The last number is the x of `position` in the singer's character file, which moves him to the right.
for name, look in pairs { silhouetteDad = { beam, -4, 1, 0 }, silhouetteBF = { dib, -6, 2, 50 } } do
    local who, x, y, right = unpack(look)
    local c = canvas(who.width + right, who.height)
    who.ink = BLACK
    c:draw(who:frame(who.rest, function() return BLACK end), x + right, y)
    save("images/editors/" .. name, c)
end
