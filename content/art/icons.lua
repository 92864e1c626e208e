-- The heads beside the health bar, each with two faces: doing well, and losing. All look to the right.
local beam = require "beam"
local dib = require "dib"
local faces = require "faces"
local figure = require "figure"
local letters = require "letters"
local palette = require "palette"
local shapes = require "shapes"
local tilda = require "tilda"

-- Outlines are pure black here: the character editor gives the health bar the most frequent colour of the
-- icon, and it ignores only pure black.
palette.ink[1], palette.ink[2], palette.ink[3] = 0, 0, 0

-- The score line runs through the lowest quarter of an icon, so the heads end above it.
local size = 0.8

local function sweat(c, x, y)
    local drop = shapes.drop(x, y, 8, x + 4, y - 19)
    shapes.outline(c, drop, palette.ink, 4)
    shapes.shade(c, drop, palette.mix(palette.teal, palette.foam, 0.6), 3)
end

-- `view` is the square of the figure that an icon shows: { left, top, size }. It is scaled to 150 pixels.
local function icon(name, who, parts, view, well, losing, sweatX, sweatY, mirrored)
    local c = canvas(300, 150)
    local only = {}
    for part in parts:gmatch("%w+") do only[part] = true end
    local scale = 150 / view[3]
    faces.line = 3.1 / scale / size
    who.rim = 4.2 / scale / size
    local neighbour = mirrored and 138 or 114 -- the heads shrink towards this x, where the other icon is
    for i, pose in ipairs { well, losing } do
        c:save()
        c:translate((i - 1) * 150 + neighbour * (1 - size), 0)
        c:scale(size, size)
        c:save()
        if mirrored then
            c:translate(150, 0)
            c:scale(-1, 1)
        end
        c:scale(scale, scale)
        c:translate(-view[1], -view[2])
        who:draw(c, pose, nil, only)
        c:restore()
        if i == 2 then sweat(c, sweatX, sweatY) end
        c:restore()
    end
    save("images/icons/icon-" .. name, c)
    return c
end

local heads = {}
heads.bf = icon("bf", dib, "belly face scarf", { 54, 44, 342 },
    { face = { lx = -0.7, mouth = "wide", mouthSize = 0.8, x = -4, brow = 2 } },
    { belly = { tipX = 20, tipY = 42 }, face = { lx = 0.4, ly = 0.6, lid = 0.2, mouth = "wavy", mouthSize = 0.8,
        cross = -24, brow = -4 } },
    22, 44, true)
heads.dad = icon("dad", beam, "head eyes moustache hat brows", { 84, 176, 330 },
    { eyes = { lx = 0.8 }, moustache = { lift = 14, sx = 0.84, sy = 0.74, y = -4 },
        hat = { depth = 6, sx = 1.24, sy = 1.2, y = 4 } },
    { eyes = { lx = -0.2, ly = 0.7, lid = 0.24 }, moustache = { lift = -26, sx = 0.84, sy = 0.74, y = -4 },
        brows = { rise = -8, cross = -24 },
        hat = { depth = 6, sx = 1.24, sy = 1.2, tipX = -26, tipY = 30, y = 4 } },
    22, 60)
-- Her hair hangs close to the bell.
heads.gf = icon("gf", tilda, "hairLeft hairRight bell clapper face tuft", { 212, 218, 360 },
    { bell = { open = 0.45, depth = 8 }, clapper = { open = 0.45 }, face = { lx = 0.6 }, tuft = { y = 20 },
        hairLeft = { x = 30, y = 14, swing = 16 }, hairRight = { x = -30, y = 14, swing = -16 } },
    { bell = { angle = -5 }, clapper = { swing = -18 }, face = { ly = 0.8, lid = 0.3, cross = -24, rise = -3 },
        tuft = { y = 20, sy = 0.7, swing = 12 }, hairLeft = { x = 26, y = 16, swing = 24, lift = -6 },
        hairRight = { x = -34, y = 16, swing = -4, lift = -6 } },
    20, 52)

-- The same faces with the word HARD or EASY, for the songs of the weeks pier-hard and pier-easy in free play.
for name, middle in pairs { bf = 92, dad = 72, gf = 70 } do
    for _, word in ipairs { "HARD", "EASY" } do
        local c = canvas(150, 150)
        c:draw(heads[name])
        letters.draw(c, word, middle, 120, { unit = 3.6, brush = 6.4, gap = 5, rim = 4, align = 0.5, fill = palette.foam })
        save(("images/icons/icon-%s-%s"):format(name, word:lower()), c)
    end
end

-- Pebble, the icon for characters without one of their own.
local pebble = figure {
    width = 150, height = 150, rim = 4.2,
    { "stone", pivot = { 68, 130 }, paint = function(add)
        add(shapes.curve({ 18, 96, 26, 52, 60, 28, 96, 36, 117, 74, 112, 116, 80, 132, 36, 128 }, true),
            palette.mix(palette.dusk, palette.foam, 0.45), { depth = 13 })
    end },
    { "face", on = "stone", pivot = { 76, 84 }, paint = function(add, p)
        for _, x in ipairs { 62, 96 } do
            add(shapes.ellipse(x, 76, 6.5, 10 - (p.tired or 0)), palette.ink, { bare = true })
        end
        faces.mouth(add, p, 80, 104, 0.4)
    end },
}
icon("face", pebble, "stone face", { 0, 0, 150 }, {},
    { stone = { sy = 0.92, sx = 1.02 }, face = { mouth = "wavy", tired = 5, y = 3 } }, 24, 40)
