-- Functions that draw eyes, brows and mouths. The paint functions of figures (see figure.lua) call them, and
-- pass on their own arguments: `add`, which adds a shape to the figure, and the pose `p`.
--
-- A pose can have these values (defaults in brackets):
--   eyes    "open", "shut", "happy" or "wince" ("open")
--   lx, ly  where the pupils are: -1 is the left or upper edge of the eye, 0 the middle, 1 the right or lower edge
--   lid     how far the upper lids are closed, from 0 to 1
--   slant   the slope of the lids: angry above 0, worried below
--   mouth   a name in the list MOUTHS ("smile")
--   open    how far the mouth is open (1)
local palette = require "palette"
local shapes = require "shapes"

local faces = {}

faces.line = 5 -- the thickness of lines; small pictures need thicker ones

-- Returns a copy of a shape that is scaled by `size`, turned by `angle` degrees and then moved by (x, y).
local function moved(shape, x, y, size, angle)
    local a = math.rad(angle or 0)
    local cos, sin = math.cos(a) * size, math.sin(a) * size
    local copy, i = { width = shape.width and shape.width * size }, 1
    while i <= #shape do
        if type(shape[i]) == "string" then
            copy[i], i = shape[i], i + 1
        else
            copy[i] = x + shape[i] * cos - shape[i + 1] * sin
            copy[i + 1] = y + shape[i] * sin + shape[i + 1] * cos
            i = i + 2
        end
    end
    return copy
end
faces.moved = moved

-- An eye with the radii rx and ry. Options (defaults in brackets):
--   white   colour of the eyeball
--   skin    colour of the lid
--   pupil   size of the pupil, as a share of the eye (0.55)
--   side    -1 for the left eye, 1 for the right one
--   rim     width of the outline
--   window  true for an eye that is shaped like a window, with a flat lower edge
function faces.eye(add, p, x, y, rx, ry, options)
    local kind, side, rim = p.eyes or "open", options.side or 1, options.rim or faces.line
    if kind ~= "open" then
        local w, h = rx * 1.05, ry * 0.42
        local shape = kind == "shut" and { x - w, y - h * 0.3, x, y + h * 0.7, x + w, y - h * 0.3 }
            or kind == "happy" and { x - w, y + h * 0.7, x, y - h * 0.7, x + w, y + h * 0.7 }
        if shape then
            add(shapes.rope(shape, rim * 1.7), palette.ink, { bare = true })
        else -- > <
            local bent = shapes.polygon({ x + side * w, y - h, x - side * w * 0.7, y, x + side * w, y + h }, 4, true)
            bent.width = rim * 1.7
            add(bent, palette.ink, { bare = true })
        end
        return
    end
    local white = options.window and { "M", x - rx, y + ry, "L", x - rx, y - ry * 0.3,
        "C", x - rx, y - ry * 1.25, x + rx, y - ry * 1.25,
        x + rx, y - ry * 0.3, "L", x + rx, y + ry, "Z" } or shapes.ellipse(x, y, rx, ry)
    add(shapes.edge(white, rim * 2), palette.ink, { bare = true })
    add(white, options.white or palette.foam, { bare = true })
    local size = options.pupil or 0.55
    local px, py = x + (p.lx or 0) * rx * (1 - size), y + (p.ly or 0) * ry * (1 - size)
    add(shapes.ellipse(px, py, rx * size, ry * size), palette.ink, { bare = true, within = white })
    add(shapes.ellipse(px + rx * size * 0.3, py - ry * size * 0.42, rx * size * 0.36, ry * size * 0.3), palette.foam,
        { bare = true, within = white })
    local lid = p.lid or 0
    if lid > 0 then
        local slant = (p.slant or 0) * ry * 0.5 * side
        local middle = y - ry + 2 * ry * lid
        local left, right = middle + slant, middle - slant
        local low = { x - 2 * rx, left + slant, x + 2 * rx, right - slant }
        add({ "M", low[1], low[2], "L", low[3], low[4], "L", x + 2 * rx, y - 3 * ry, "L", x - 2 * rx, y - 3 * ry, "Z" },
            options.skin, { bare = true, within = white })
        add({ "M", low[1], low[2], "L", low[3], low[4], width = rim * 1.2 }, palette.ink,
            { bare = true, within = white })
    end
end

-- A brow above an eye. It looks angry if `angle` is above 0.
function faces.brow(add, x, y, width, angle, side, thickness)
    add(moved(shapes.rope({ -width / 2, 2, 0, -3, width / 2, 2 }, thickness or 8), x, y, 1, angle * -side), palette.ink,
        { bare = true })
end

-- Mouths, 50 to 120 pixels wide and centred on (0, 0). Each is a line, or a hole with a tongue and sometimes
-- teeth. `o` is how far the mouth is open.
local MOUTHS = {
    smile = function() return { line = shapes.rope({ -34, -8, 0, 10, 34, -10 }, 12) } end,
    flat = function() return { line = shapes.rope({ -26, 0, 0, 2, 26, -2 }, 12) } end,
    frown = function() return { line = shapes.rope({ -34, 12, 0, -8, 34, 12 }, 12) } end,
    wavy = function() return { line = shapes.rope({ -46, 4, -30, -9, -10, 8, 10, -8, 30, 8, 46, -6 }, 12) } end,
    zigzag = function()
        local bent = shapes.polygon({ -44, 8, -26, -10, -8, 10, 10, -10, 28, 10, 44, -8 }, 3, true)
        bent.width = 12
        return { line = bent }
    end,
    wide = function(o)
        return { hole = { "M", -56, -22, "C", -30, -12, 30, -14, 54, -28, "C", 62, 30 * o, 34, 46 * o, 0, 46 * o,
            "C", -34, 46 * o, -58, 26 * o, -56, -22, "Z" }, teeth = -4, tongue = { 2, 44 * o, 34, 24 * o } }
    end,
    round = function(o) return { hole = shapes.ellipse(0, 4, 27, 25 * o), tongue = { 0, 30 * o, 18, 12 * o } } end,
    tall = function(o)
        return { hole = { "M", -32, 6, "C", -34, -50 * o, -22, -62 * o, 0, -62 * o,
            "C", 22, -62 * o, 34, -50 * o, 32, 6,
            "C", 32, 50 * o, 20, 62 * o, 0, 62 * o, "C", -20, 62 * o, -32, 50 * o, -32, 6, "Z" }, teeth = -40 * o,
            tongue = { 0, 58 * o, 26, 30 * o } }
    end,
    oval = function(o)
        return { hole = moved(shapes.ellipse(0, 2, 46, 30 * o), 0, 0, 1, -8), tongue = { -4, 32 * o, 30, 16 * o } }
    end,
    laugh = function(o)
        return { hole = { "M", -58, -26, "C", -20, -18, 20, -18, 58, -26, "C", 62, 40 * o, 34, 58 * o, 0, 58 * o,
            "C", -34, 58 * o, -62, 40 * o, -58, -26, "Z" }, teeth = -6, tongue = { 0, 54 * o, 36, 28 * o } }
    end,
}

-- Draws the mouth of the pose. `frame` is the colour of a frame around an open mouth; none if left out.
function faces.mouth(add, p, x, y, size, angle, frame)
    local mouth = MOUTHS[p.mouth or "smile"](p.open or 1)
    local function put(shape) return moved(shape, x, y, size, angle) end
    if mouth.line then
        local shape = put(mouth.line)
        shape.width = shape.width * faces.line / 5
        add(shape, palette.ink, { bare = true })
        return
    end
    local hole = put(mouth.hole)
    if frame then
        add(shapes.edge(hole, 2 * faces.line + 28), palette.ink, { bare = true })
        add(shapes.edge(hole, 2 * faces.line + 18), frame, { bare = true })
    end
    add(shapes.edge(hole, 2 * faces.line), palette.ink, { bare = true })
    add(hole, palette.mix(palette.plum, palette.ink, 0.55), { bare = true })
    if mouth.tongue then
        add(put(shapes.ellipse(unpack(mouth.tongue))), palette.coral, { bare = true, within = hole })
    end
    if mouth.teeth then
        add(put(shapes.box(-80, -100, 160, 100 + mouth.teeth, 8)), palette.foam, { bare = true, within = hole })
    end
end

return faces
