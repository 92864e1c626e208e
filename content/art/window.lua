-- The window's icon: Dib's face, which can still be recognised at a size of 16 pixels.
local dib = require "dib"
local faces = require "faces"
local palette = require "palette"

local c = canvas(64, 64)
c:scale(64 / 330, 64 / 330)
c:translate(-41, -54)
faces.line = 7
local pose = {
    belly = { tipY = 10 },
    face = { mouth = "laugh", mouthSize = 0.6, sx = 1.3, sy = 1.3, x = 16, y = 8, brow = -10, lx = -0.3 },
}
-- The light outline makes the icon visible on dark task bars.
for _, line in ipairs { { 28, palette.foam }, { 14, palette.ink } } do
    dib.rim, dib.ink = unpack(line)
    dib:draw(c, pose, nil, { belly = true, face = true })
end
save("images/window", c)
