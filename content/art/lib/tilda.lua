-- Tilda, a bell buoy who keeps time. She looks at the player.
local faces = require "faces"
local figure = require "figure"
local palette = require "palette"
local shapes = require "shapes"

local coral, foam, lamp = palette.coral, palette.foam, palette.lamp
local kelp = palette.mix(palette.mix(palette.plum, palette.deep, 0.12), palette.coral, 0.16)

-- A long strand of hair. `swing` moves its end sideways by that many pixels, and `lift` raises it by that
-- many degrees.
local function strand(side, reach, length, width)
    return function(add, p)
        local swing, lift = p.swing or 0, p.lift or 0
        local x, y = 350 + side * 40, 304
        local function point(out, down, share)
            local a = math.rad(-side * lift * (0.7 + 0.3 * share))
            local dx, dy = side * out * reach, down * length
            return x + dx * math.cos(a) - dy * math.sin(a) + swing * share ^ 1.5,
                y + dx * math.sin(a) + dy * math.cos(a)
        end
        local points = { x, y }
        for _, place in ipairs { { 0.62, -0.1, 0.12 }, { 1, 0.22, 0.35 }, { 0.86, 0.6, 0.68 }, { 1.12, 1, 1 } } do
            points[#points + 1], points[#points + 2] = point(unpack(place))
        end
        add(shapes.leaf(points, width, 0.5), kelp, { depth = 9 })
        add(shapes.rope({ unpack(points, 3, 8) }, 4), palette.mix(kelp, palette.foam, 0.35), { bare = true })
    end
end

local function bar(x, top)
    return function(add) add(shapes.capsule(x, 520, 7, top, 322, 6), coral, { depth = 5 }) end
end

local tilda = figure {
    width = 700, height = 640, late = { hairLeft = true, hairRight = true, tuft = true },
    { "float", pivot = { 350, 604 } },
    { "hull", on = "float", paint = function(add)
        local hull = { "M", 214, 522, "L", 486, 522, "C", 486, 596, 432, 632, 350, 632,
            "C", 268, 632, 214, 596, 214, 522, "Z" }
        add(hull, coral, { depth = 24 })
        add({ "M", 200, 556, "C", 280, 572, 420, 572, 500, 556, "L", 500, 582, "C", 420, 600, 280, 600, 200, 582, "Z" },
            foam, { bare = true, within = hull })
        add({ "M", 200, 540, "L", 238, 540, "C", 244, 590, 262, 620, 290, 650, "L", 200, 650, "Z" },
            palette.fade(palette.plum, 0.3), { bare = true, within = hull })
        add(shapes.capsule(216, 521, 12, 484, 521, 12), palette.light(coral), { depth = 7, dark = coral })
    end },
    { "hairLeft", front = true, on = "float", paint = function(add, p)
        strand(-1, 92, 140, 36)(add, p)
        strand(-1, 128, 196, 42)(add, p)
    end },
    { "hairRight", front = true, on = "float", paint = function(add, p)
        strand(1, 92, 140, 36)(add, p)
        strand(1, 128, 196, 42)(add, p)
    end },
    { "barsBack", front = true, on = "float", paint = function(add, p)
        bar(292, 320)(add, p)
        bar(408, 380)(add, p)
    end },
    { "bell", front = true, on = "float", pivot = { 350, 330 }, paint = function(add, p)
        local open = p.open or 0
        local rim = 484 - open * 4
        add(shapes.circle(350, 336, 12), lamp, { depth = 4 })
        add({ "M", 264, rim, "C", 292, 462, 286, 428, 290, 396, "C", 294, 358, 318, 340, 350, 340,
            "C", 382, 340, 406, 358, 410, 396, "C", 414, 428, 408, 462, 436, rim, "Z" }, lamp,
            { depth = p.depth or 16 })
        add(shapes.ellipse(350, rim, 92, 14 + open * 26), lamp, { depth = 8 })
    end },
    { "clapper", on = "bell", pivot = { 350, 400 }, paint = function(add, p)
        local open = p.open or 0
        local y = 484 - open * 4
        local hole = shapes.ellipse(350, y + 2, 76, 6 + open * 24)
        add(shapes.edge(hole, 9), palette.ink, { bare = true })
        add(hole, palette.mix(palette.plum, palette.ink, 0.55), { bare = true })
        -- The clapper is her tongue.
        local x, low = 350 + (p.swing or 0), y + 12 + open * 8
        local ball = shapes.ellipse(x, low, 21 + open * 9, 16 + open * 3)
        add(shapes.edge(ball, 10), palette.ink, { bare = true, within = { "M", 200, y, "L", 500, y, "L", 500, 640,
            "L", 200, 640, "Z" } })
        add(ball, coral, { bare = true, depth = 6, within = { "M", 200, y - 4 - open * 12, "L", 500, y - 4 - open * 12,
            "L", 500, 640, "L", 200, 640, "Z" } })
    end },
    { "face", on = "bell", pivot = { 350, 410 }, usual = { cross = -6 }, paint = function(add, p)
        local skin = palette.dark(lamp)
        faces.eye(add, p, 323, 408, 17, 25, { skin = skin, side = -1, pupil = 0.62 })
        faces.eye(add, p, 377, 408, 17, 25, { skin = skin, side = 1, pupil = 0.62 })
        if (p.eyes or "open") == "open" then -- lashes
            for _, side in ipairs { -1, 1 } do
                local x = 350 + side * 44
                add(shapes.rope({ x - side * 4, 393, x + side * 5, 386 }, 5.5), palette.ink, { bare = true })
                add(shapes.rope({ x - side * 1, 402, x + side * 9, 398 }, 5.5), palette.ink, { bare = true })
            end
        end
        for _, x in ipairs { 312, 388 } do
            add(shapes.ellipse(x, 446, 13, 8), palette.mix(lamp, coral, 0.6), { bare = true })
        end
        local rise = p.rise or 0
        faces.brow(add, 322, 372 - rise, 26, p.cross, -1, 7)
        faces.brow(add, 378, 372 - rise, 26, p.cross, 1, 7)
    end },
    { "barsFront", front = true, on = "float", paint = function(add, p)
        bar(228, 290)(add, p)
        bar(472, 410)(add, p)
        add(shapes.capsule(284, 320, 12, 416, 320, 12), coral, { depth = 6 })
    end },
    { "tuft", front = true, on = "float", pivot = { 350, 314 }, paint = function(add, p)
        local swing = p.swing or 0
        for _, side in ipairs { -1, 1 } do
            add(shapes.leaf({ 350 + side * 24, 312, 350 + side * 42 + swing * 0.2, 286, 350 + side * 64 + swing * 0.6, 268,
                350 + side * 94 + swing, 260 }, 34), kelp, { depth = 7 })
        end
        add(shapes.leaf({ 350, 314, 345 + swing * 0.2, 286, 349 + swing * 0.6, 258, 360 + swing, 230 }, 40), kelp,
            { depth = 8 })
        add(shapes.circle(350, 310, 15), lamp, { depth = 5 })
    end },
    -- Her lower end is hidden by a wave. Only the crest of the wave is painted; below it, she is transparent,
    -- so that the water of each stage shows there. The crest is only as wide as her movements. On stages
    -- without water, a wider crest would look odd.
    { "water", pivot = { 350, 626 }, paint = function(add, p)
        local w = p.wave or 0
        local sea = { "M", 182, 616 - 0.72 * w, "C", 198.4, 613.3 - 0.84 * w, 215.2, 615.2 - 0.6 * w, 232, 620,
            "C", 262, 628 + w, 290, 628 + w, 318, 619,
            "C", 350, 609 - w, 376, 611 - w, 402, 620, "C", 430, 629 + w, 462, 626 + w, 486, 618,
            "C", 498, 614.5, 509.5, 613.5, 520, 615,
            "L", 520, 660, "L", 182, 660, "Z" }
        add(sea, palette.water, { bare = true, erase = true })
        local crest = { width = 6, unpack(sea, 1, 38) }
        add(crest, palette.mix(palette.water, foam, 0.75), { bare = true })
    end },
}

tilda.rest = {}
tilda.hair = kelp
tilda.sing = {
    LEFT = {
        float = { angle = -12, x = -14 }, bell = { angle = -7, open = 0.95 }, clapper = { open = 0.95, swing = -18 },
        face = { lx = -1, rise = 6, x = -4 }, hairLeft = { swing = -8, lift = 30 }, hairRight = { swing = -62 },
        tuft = { swing = 18 }, water = { wave = 5 },
    },
    DOWN = {
        float = { y = 16, sx = 1.05, sy = 0.93 }, bell = { open = 0.5, sy = 0.97 }, clapper = { open = 0.5 },
        face = { ly = 0.9, lid = 0.14, rise = 4, cross = -10 }, hairLeft = { swing = -34, lift = -6 },
        hairRight = { swing = 34, lift = -6 },
        tuft = { swing = 0, sy = 0.8 }, water = { wave = 9 },
    },
    UP = {
        float = { y = -12, sx = 0.97, sy = 1.05 }, bell = { open = 1.25, sy = 1.02 }, clapper = { open = 1.25 },
        face = { eyes = "happy", rise = 8, y = -6 }, hairLeft = { lift = 84 }, hairRight = { lift = 84 },
        tuft = { sy = 1.2 }, water = { wave = -3 },
    },
    RIGHT = {
        float = { angle = 12, x = 14 }, bell = { angle = 7, open = 0.75 }, clapper = { open = 0.75, swing = 18 },
        face = { lx = 1, rise = 6, x = 4 }, hairLeft = { swing = 62 }, hairRight = { swing = 8, lift = 30 },
        tuft = { swing = -18 }, water = { wave = 5 },
    },
}

return tilda
