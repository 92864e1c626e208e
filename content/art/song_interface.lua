-- What lies over a song: bars, judgements, countdown, digits.
local letters = require "letters"
local palette = require "palette"
local shapes = require "shapes"

-- A frame of rope whose inside stays clear: coloured strips lie behind it.
local function bar(width, height)
    local c = canvas(width, height)
    local edge = shapes.box(1.5, 1.5, width - 3, height - 3, 5)
    c:path(edge)
    c:stroke(palette.foam, 3)
    return c
end

save("images/normalUI/healthBar", bar(600, 20))
save("images/normalUI/timeBar", bar(400, 20))

-- A word in the middle of a canvas, as large as it fits.
local function word(text, width, height, paint, style)
    local c = canvas(width, height)
    local unit = (height * 0.94) / (6 + 2.1 + 0.9)
    style = style or {}
    style.unit, style.brush, style.rim = unit, unit * 2.1, unit * 0.42
    style.gap = unit * 0.9
    local needed = letters.width(text, style) + 2 * style.rim
    local size = math.min(1, width * 0.96 / needed)
    c:translate(width / 2, height / 2)
    c:scale(size, size)
    c:translate(0, -3 * unit)
    style.align, style.fill = 0.5, paint
    letters.draw(c, text, 0, 0, style)
    return c
end

save("images/normalUI/ready", word("READY", 760, 300, palette.foam))
