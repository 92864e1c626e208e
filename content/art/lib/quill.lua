-- Quill, the gull of the main menu. He looks to the right and nods with the music.
local faces = require "faces"
local figure = require "figure"
local palette = require "palette"
local shapes = require "shapes"

local foam, lamp = palette.foam, palette.lamp
local grey = palette.mix(foam, palette.dusk, 0.5)
local shade = palette.mix(foam, palette.dusk, 0.28)

local function leg(x)
    return function(add, p)
        local bend = p.bend or 0
        add(shapes.rope({ x, 248, x - 6 - bend, 276, x, 312 }, 9), lamp, { depth = 3 })
        add(shapes.polygon({ x - 14, 322, x - 2, 300, x + 30, 322 }, 6), lamp, { depth = 4 })
    end
end

return figure {
    width = 350, height = 330, scale = 1.5, rim = 5, -- the width leaves room for the beak when he nods
    { "legBack", pivot = { 184, 320 }, paint = leg(186) },
    { "legFront", front = true, pivot = { 144, 320 }, paint = leg(144) },
    { "body", front = true, pivot = { 160, 280 }, paint = function(add, p)
        local tail = p.tail or 0
        -- The tail feathers, then the round body.
        add(shapes.leaf({ 96, 214, 64, 214 + tail * 0.4, 26, 206 + tail }, 34),
            palette.mix(palette.deep, palette.dusk, 0.4), { depth = 7 })
        add(shapes.leaf({ 98, 226, 66, 232 + tail * 0.4, 34, 232 + tail }, 30), grey, { depth = 6 })
        add({ "M", 84, 224, "C", 96, 168, 140, 146, 172, 130, "L", 226, 136, "C", 246, 170, 250, 206, 234, 232,
            "C", 216, 262, 180, 270, 148, 264, "C", 114, 258, 94, 246, 84, 224, "Z" }, foam,
            { depth = 18, dark = shade })
    end },
    { "head", on = "body", pivot = { 196, 150 }, paint = function(add)
        add({ "M", 150, 150, "C", 142, 96, 162, 62, 202, 60, "C", 242, 60, 260, 90, 256, 120,
            "C", 254, 150, 240, 168, 232, 186,
            "L", 160, 186, "C", 154, 172, 152, 162, 150, 150, "Z" }, foam, { depth = 15, dark = shade })
    end },
    { "patch", on = "body", paint = function(add) -- hides the seam between head and body
        add({ "M", 170, 150, "L", 232, 150, "L", 236, 216, "L", 150, 206, "Z" }, foam, { bare = true })
    end },
    { "scarf", front = true, on = "body", pivot = { 196, 176 }, paint = function(add, p)
        add(shapes.leaf({ 168, 182, 146, 198 + (p.wave or 0), 136, 222 + (p.wave or 0) * 1.6 }, 26, 0.7),
            palette.teal, { depth = 6 })
        add(shapes.rope({ 158, 172, 196, 188, 240, 172 }, 20), palette.teal, { depth = 7 })
    end },
    { "beak", front = true, on = "head", pivot = { 250, 122 }, paint = function(add, p)
        local open = p.open or 0
        add(shapes.polygon({ 236, 122, 300, 128 + open * 18, 292, 138 + open * 20, 240, 142 }, 7),
            palette.mix(lamp, palette.coral, 0.4), { depth = 5 })
        add({ "M", 234, 104, "C", 268, 98, 300, 110, 312, 128, "C", 314, 138, 304, 140, 298, 134,
            "C", 276, 126, 256, 128, 236, 128, "Z" }, lamp, { depth = 6 })
    end },
    { "face", on = "head", pivot = { 214, 104 }, paint = function(add, p)
        faces.eye(add, p, 216, 100, 14, 18, { skin = shade, side = 1, pupil = 0.6 })
        add(shapes.ellipse(204, 132, 11, 6.5), palette.mix(foam, palette.coral, 0.5), { bare = true })
    end },
    { "cap", front = true, on = "head", pivot = { 196, 74 }, paint = function(add, p)
        local swing = p.swing or 0
        add(shapes.leaf({ 172, 60, 152 + swing * 0.3, 36, 120 + swing, 18 }, 22), palette.coral, { depth = 5 })
        add({ "M", 152, 76, "C", 146, 52, 164, 34, 200, 34, "C", 234, 34, 250, 50, 246, 72,
            "C", 216, 60, 180, 62, 152, 76, "Z" }, palette.deep,
            { depth = 9, light = palette.dusk })
        add(shapes.rope({ 150, 76, 196, 62, 248, 72 }, 13), foam, { depth = 4 })
    end },
    { "wing", front = true, on = "body", pivot = { 176, 184 }, paint = function(add)
        add(shapes.leaf({ 178, 186, 140, 216, 82, 222, 48, 214 }, 36, 0.7),
            palette.mix(palette.deep, palette.dusk, 0.4), { depth = 7 })
        add({ "M", 196, 182, "C", 206, 214, 176, 240, 130, 236, "C", 104, 234, 84, 226, 70, 216,
            "C", 108, 212, 126, 178, 160, 170,
            "C", 178, 166, 192, 170, 196, 182, "Z" }, grey, { depth = 11 })
    end },
}
