-- The window's icon: Dib's face, large enough for 16 pixels.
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
for _, line in ipairs { { 28, palette.foam }, { 14, palette.ink } } do -- the light one shows on dark task bars
    dib.rim, dib.ink = unpack(line)
    dib:draw(c, pose, nil, { belly = true, face = true })
end
save("images/window", c)
