-- The game's name: TAMBLO, whose O is a life ring.
local letters = require "letters"
local palette = require "palette"
local shapes = require "shapes"

local logo = {}

local mix = palette.mix

-- A life ring around (x, y). `brush` is the width of the ring, and `r` the radius to the middle of that
-- width. With `pass.rim`, draws only a plain ring in the colour `pass.paint`, which is wider by that many
-- pixels at both edges.
local function ring(c, x, y, r, brush, angle, pass)
    local circle = shapes.circle(x, y, r)
    if pass.rim then
        c:path(circle)
        c:stroke(pass.paint, brush + 2 * pass.rim)
        return
    end
    c:path(circle)
    c:stroke(mix(palette.foam, palette.dusk, 0.32), brush)
    c:path(shapes.circle(x + brush * 0.04, y - brush * 0.07, r))
    c:stroke(palette.foam, brush * 0.84)
    for i = 0, 3 do
        local from = angle + i * 90 + 12
        local a, b, far = math.rad(from), math.rad(from + 42), 3 * r
        for _, band in ipairs { { mix(palette.coral, palette.plum, 0.35), 0.5 }, { palette.coral, 0.42 } } do
            -- A coloured piece of the ring: a wedge of which only the part on the ring is drawn.
            c:save()
            c:path(shapes.circle(x, y, r + brush * band[2]))
            c:path(shapes.circle(x, y, r - brush * band[2]))
            c:clip(true)
            c:path { "M", x, y, "L", x + far * math.cos(a), y + far * math.sin(a),
                "L", x + far * math.cos(b), y + far * math.sin(b), "Z" }
            c:fill(band[1])
            c:restore()
        end
    end
    local shine = shapes.arc(x, y, r + brush * 0.2, 200, 320, brush * 0.12)
    shapes.fill(c, shine, palette.fade(palette.foam, 0.85))
end

-- Draws the name with its middle at (x, y). Letters are 6 × `unit` pixels high, plus the width of their
-- strokes. hop(i) returns by how many pixels the letter number i is lifted.
function logo.name(c, x, y, unit, hop)
    hop = hop or function() return 0 end
    local brush = unit * 2.15
    local style = { unit = unit, brush = brush, gap = unit * 0.8, stretch = 1.02 }
    local left = letters.width("TAMBL", style)
    local r = unit * 3 + brush * 0.02
    local width = left + style.gap + 2 * r + brush
    local function arch(i) -- the outer letters stand lower and lean out
        local side = (i - 3.5) / 2.5
        return side * side * unit * 0.9 - hop(i), side * 5
    end
    style.place = function(i)
        local dy, angle = arch(i)
        return 0, dy, angle
    end
    local top = y - 3 * unit
    local ringX, ringY = x + width / 2 - r - brush / 2, y + arch(6)
    local ink = palette.ink
    local function rims(rim, paint, drop)
        style.rim, style.ink, style.fill, style.edge, style.shine, style.shadow = rim, paint, paint, nil, nil, nil
        for i = 0, drop, math.max(3, drop / 4) do
            letters.draw(c, "TAMBL", x - width / 2, top + i, style)
            ring(c, ringX, ringY + i, r, brush, 0, { rim = rim, paint = paint })
        end
    end
    rims(unit * 0.95, ink, unit * 0.9)
    rims(unit * 0.62, palette.foam, 0)
    rims(unit * 0.3, ink, 0)
    style.rim = 0
    style.fill = { linear = { 0, top - brush / 2, 0, top + 6 * unit + brush / 2 },
        { 0.1, mix(palette.lamp, palette.foam, 0.25) }, { 0.45, palette.lamp }, { 0.95, palette.coral } }
    style.edge = { linear = { 0, top, 0, top + 6 * unit }, { 0, mix(palette.lamp, palette.coral, 0.6) },
        { 1, mix(palette.coral, palette.plum, 0.5) } }
    style.shine = palette.fade(palette.foam, 0.7)
    letters.draw(c, "TAMBL", x - width / 2, top, style)
    ring(c, ringX, ringY, r, brush, 10 + hop(6) * 1.5, {})
    return width
end

-- A wave that carries a line of text below the name.
function logo.wave(c, text, x, y, width, unit, phase)
    local high = unit * 4.9
    local function edge(dy) -- from left to right, rising and falling
        local points = {}
        for i = 0, 12 do
            local t = i / 12
            points[#points + 1], points[#points + 2] = x - width / 2 + width * t,
                y + dy + math.sin((t * 1.5 + phase) * 2 * math.pi) * unit * 0.9
        end
        return points
    end
    local upper, lower = edge(-high / 2), edge(high / 2)
    local band = shapes.curve(upper)
    local back = {}
    for i = #lower - 1, 1, -2 do back[#back + 1], back[#back + 2] = lower[i], lower[i + 1] end
    -- Curling ends.
    local function append(...) for _, value in ipairs { ... } do band[#band + 1] = value end end
    append("C", x + width / 2 + high * 0.9, upper[#upper] - high * 0.3, x + width / 2 + high * 0.5,
        lower[#lower] + high * 0.1, back[1], back[2])
    for i, value in ipairs(shapes.curve(back)) do if i > 3 then band[#band + 1] = value end end
    append("C", x - width / 2 - high * 0.9, lower[2] + high * 0.3, x - width / 2 - high * 0.5, upper[2] - high * 0.1,
        upper[1], upper[2], "Z")
    shapes.outline(c, band, palette.ink, unit * 1.1)
    shapes.outline(c, band, palette.foam, unit * 0.55)
    shapes.fill(c, band, palette.teal)
    c:save()
    c:path(band)
    c:clip()
    c:path(shapes.curve(edge(high * 0.62)))
    c:stroke(mix(palette.teal, palette.deep, 0.4), high * 0.42)
    c:path(shapes.curve(edge(-high * 0.42)))
    c:stroke(mix(palette.teal, palette.foam, 0.45), unit * 0.45)
    c:restore()
    letters.draw(c, text, x, y - 3 * unit * 0.44, {
        unit = unit * 0.44, brush = unit * 0.74, gap = unit * 0.62, align = 0.5, rim = unit * 0.34, fill = palette.foam,
        place = function(i, count)
            local t = (i - 0.5) / count * 0.94 + 0.03
            return 0, math.sin((t * 1.5 + phase) * 2 * math.pi) * unit * 0.9, 0
        end,
    })
end

return logo
