-- The splash of a note hit well, one atlas and one table a skin.
local palette = require "palette"
local shapes = require "shapes"

-- The same key colours as the notes': body, light mark, dark rim.
local BODY, MARK, RIM = { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 }
local LIGHT, SHADE = palette.mix(BODY, MARK, 0.5), palette.mix(BODY, RIM, 0.35)
local SIZE, FRAMES = 280, 6

-- Filled shapes as one body of water: the rim first, then the colour with its light and shade.
local function water(c, drops, depth)
    for _, drop in ipairs(drops) do shapes.outline(c, drop, RIM, 3.5) end
    for _, drop in ipairs(drops) do shapes.shade(c, drop, BODY, depth, SHADE, LIGHT) end
end

-- Cuts a round window with a rim into what is drawn.
local function open(c, hole)
    c:path(hole)
    c:stroke(RIM, 7)
    c:group()
    shapes.fill(c, hole, RIM)
    c:ungroup(1, "erase")
end

-- A drop that flies away from the middle, its tip behind it.
local function flying(angle, distance, size, tail)
    local x, y = math.cos(math.rad(angle)), math.sin(math.rad(angle))
    return shapes.drop(x * distance, y * distance, size, x * (distance - tail), y * (distance - tail))
end

-- A closed line round the middle with `lobes` waves.
local function lobed(radius, depth, lobes, turn)
    local points = {}
    for i = 0, lobes * 4 - 1 do
        local a = i / (lobes * 4) * 2 * math.pi
        local r = radius + depth * math.cos(a * lobes)
        points[#points + 1], points[#points + 2] = math.cos(a + turn) * r, math.sin(a + turn) * r
    end
    return shapes.curve(points, true)
end

-- Where things are that start fast and slow down.
local function out(t) return 1 - (1 - t) ^ 2.2 end

-- Drops fly off a ring that widens and thins.
local function crown(c, t)
    local radius = 44 + 46 * out(t)
    c:group()
    if t < 0.7 then
        water(c, { lobed(radius, 5 * (1 - t), 8, 0.39) }, 5)
        open(c, shapes.circle(0, 0, radius * (0.35 + 0.65 * math.min(1, t / 0.75) ^ 0.6)))
    end
    c:ungroup()
    local drops = {}
    for i = 0, 7 do
        local big = i % 2 == 0
        local size = (big and 14 or 9) * (1 - t * t * 0.8)
        drops[i + 1] = flying(i * 45 + 22, radius + 12 + (big and 26 or 14) * out(t), size, size * (1.6 + 1.6 * out(t)))
    end
    water(c, drops, 5 * (1 - t) + 1)
end

-- A splat that opens from the middle and breaks into pearls.
local function splat(c, t)
    local radius = 50 + 48 * out(t)
    if t < 0.75 then
        c:group()
        water(c, { lobed(radius, 13 + 12 * t, 7, t * 0.5) }, 9 * (1 - t))
        open(c, lobed(radius * (0.3 + 0.85 * t), 6 + 12 * t, 7, t * 0.5))
        c:ungroup()
    end
    local pearls = {}
    for i = 0, 13 do
        local a = (i + 0.5) / 14 * 2 * math.pi + t * 0.5
        local r = radius + (i % 2 == 0 and 8 or 24) * (0.4 + t)
        pearls[i + 1] = shapes.circle(math.cos(a) * r, math.sin(a) * r, (i % 3 == 0 and 9.5 or 6.5) * (1 - t * t * 0.75))
    end
    water(c, pearls, 3)
end

local LANES = { "purple", "blue", "green", "red" }

-- `rgb` is the colours for the three keys, or null for the player's.
local function skin(path, bursts, rgb)
    local frames, animations = {}, {}
    for number, burst in ipairs(bursts) do
        local prefix = number == 1 and "splash one" or "splash two"
        for i = 0, FRAMES - 1 do
            local c = canvas(SIZE, SIZE)
            c:translate(SIZE / 2, SIZE / 2)
            burst(c, i / (FRAMES - 1) * 0.94)
            frames[#frames + 1] = { ("%s%04d"):format(prefix, i), c }
        end
        for lane, colour in ipairs(LANES) do
            local name = number == 1 and colour or colour .. number
            animations[#animations + 1] = ('    "%s": {"name": "%s", "prefix": "%s", "noteData": %d, "indices": [], '
                .. '"offsets": [84, 84], "fps": [22, 26]}'):format(name, name, prefix, lane - 1 + (number - 1) * 4)
        end
    end
    saveAtlas("images/" .. path, frames)
    saveText("images/" .. path .. ".json",
        ('{\n  "scale": 1, "allowRGB": true, "allowPixel": true, "rgb": %s,\n  "animations": {\n%s\n  }\n}\n'):format(
            rgb or "null", table.concat(animations, ",\n")))
end

skin("noteSplashes/noteSplashes", { crown, splat })
