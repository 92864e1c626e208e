-- The splashes of notes that are hit well, with one atlas for each skin.
local palette = require "palette"
local shapes = require "shapes"

-- The game replaces these colours by those of the note: body, mark and rim.
local BODY, MARK, RIM = { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 }
local LIGHT, SHADE = palette.mix(BODY, MARK, 0.5), palette.mix(BODY, RIM, 0.35)
local SIZE, FRAMES = 280, 6

-- Draws overlapping shapes as one: first all of their rims, then their colour with light and shade.
local function water(c, drops, depth)
    for _, drop in ipairs(drops) do shapes.outline(c, drop, RIM, 3.5) end
    for _, drop in ipairs(drops) do shapes.shade(c, drop, BODY, depth, SHADE, LIGHT) end
end

-- Cuts a hole with a rim into the picture. `scale` changes the size of the hole (default: 1).
local function open(c, hole, scale)
    local function trace()
        c:save()
        c:scale(scale or 1, scale or 1)
        c:path(hole)
        c:restore()
    end
    trace()
    c:stroke(RIM, 7)
    c:group()
    trace()
    c:fill(RIM)
    c:ungroup(1, "erase")
end

-- A drop that flies away from the middle. Its tip points back to the middle.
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

-- The eased time of a movement that starts fast and slows down.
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
        local size = (big and 13 or 8) * (1 - t * t * 0.8)
        -- The drops don't touch the ring. Otherwise, it would look like a cogwheel.
        drops[i + 1] = flying(i * 45 + (big and 22 or 34), radius + 26 + (big and 32 or 12) * out(t), size,
            size * (1.7 + 1.6 * out(t)))
    end
    water(c, drops, 5 * (1 - t) + 1)
end

-- A splat that opens from the middle and throws long drops in threes.
local function splat(c, t)
    local radius = 50 + 48 * out(t)
    if t < 0.75 then
        c:group()
        water(c, { lobed(radius, 13 + 12 * t, 7, t * 0.5) }, 9 * (1 - t))
        open(c, lobed(radius * (0.3 + 0.85 * t), 6 + 12 * t, 7, t * 0.5))
        c:ungroup()
    end
    local drops = {}
    for i = 0, 14 do
        local far = i % 3 == 1 -- the middle drop of three flies ahead
        local size = (far and 13 or 8) * (1 - t * t * 0.8)
        drops[i + 1] = flying(math.floor(i / 3) * 72 + (i % 3 - 1) * 17 + 8, radius + 6 + (far and 34 or 10) * out(t),
            size, size * (1.8 + 2 * out(t)))
    end
    water(c, drops, 4 * (1 - t) + 1)
end

local function splash(path, first, second)
    local frames = {}
    for prefix, burst in pairs { ["splash one"] = first, ["splash two"] = second } do
        for i = 0, FRAMES - 1 do
            local c = canvas(SIZE, SIZE)
            c:translate(SIZE / 2, SIZE / 2)
            c:scale(0.72, 0.72) -- so that splashes don't cover the neighbouring lanes
            burst(c, i / (FRAMES - 1) * 0.94)
            frames[#frames + 1] = { ("%s%04d"):format(prefix, i), c }
        end
    end
    table.sort(frames, function(a, b) return a[1] < b[1] end)
    saveAtlas("images/" .. path, frames)
end

-- Lightning: a jagged star that bursts into shorter and shorter bolts.
local function jagged(turn)
    return function(c, t)
        local drops = {}
        if t < 0.55 then
            local points = {}
            for i = 0, 19 do
                local a = math.rad(i * 18 + turn)
                local r = i % 2 == 0 and 54 + 40 * out(t) + i % 4 * 6 or 30 + 34 * out(t)
                points[#points + 1], points[#points + 2] = math.cos(a) * r, math.sin(a) * r
            end
            c:group()
            water(c, { shapes.polygon(points, 2) }, 6)
            if t > 0 then open(c, shapes.polygon(points, 2), 0.25 + t) end
            c:ungroup()
        end
        for i = 0, 9 do
            local a = math.rad(i * 36 + 18 + turn + (i % 3 - 1) * 6)
            local x, y = math.cos(a), math.sin(a)
            local from = 52 + 48 * out(t)
            local length = (i % 2 == 0 and 34 or 22) * (1 - t * 0.7)
            local side = 7 * (1 - t * 0.6)
            local bolt = shapes.polygon({ x * from, y * from, x * (from + length * 0.45) - y * side,
                y * (from + length * 0.45) + x * side,
                x * (from + length * 0.5) + y * side * 0.4, y * (from + length * 0.5) - x * side * 0.4,
                x * (from + length), y * (from + length) }, 1, true)
            bolt.width = 7 * (1 - t * t * 0.7)
            drops[#drops + 1] = bolt
        end
        water(c, drops, 2)
    end
end

-- Two growing circles, the second a little later.
local function rings(size)
    return function(c, t)
        local drops = {}
        for i, late in ipairs { 0, 0.3 } do
            local own = (t - late) / (1 - late)
            if own >= 0 and own < 0.9 then
                drops[#drops + 1] = shapes.arc(0, 0, (i == 1 and 52 or 34) + size * out(own), 0, 360,
                    (i == 1 and 15 or 11) * (1 - own) + 1)
            end
        end
        water(c, drops, 5 * (1 - t))
    end
end

splash("noteSplashes/noteSplashes", crown, splat)
splash("noteSplashes/noteSplashes-rings", rings(72), rings(52))
splash("noteSplashes-electric", jagged(0), jagged(14))
