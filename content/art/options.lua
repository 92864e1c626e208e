-- Pictures of the option pages.
local palette = require "palette"
local shapes = require "shapes"

-- Check boxes. The game shifts each animation by a different distance. The pictures make up for that: the box is at
-- a different place in each animation.
local BOX = 84

-- `tick`, from 0 to 1, is how much of the check mark is drawn. `swell` enlarges the box (default: 1).
local function checkbox(x, y, tick, swell)
    local c = canvas(160, 160)
    c:translate(x + BOX / 2, y + BOX / 2)
    c:scale(swell or 1, swell or 1)
    local box = shapes.box(-31, -31, 62, 62, 16)
    shapes.outline(c, box, palette.ink, 11)
    shapes.outline(c, box, palette.foam, 6)
    shapes.shade(c, box, palette.mix(palette.deep, palette.teal, tick), 6)
    if tick > 0 then
        -- The check mark begins at the left and goes down to its corner, then to the upper right.
        local corner = math.min(1, tick / 0.35)
        local points = { -20, -4, -20 + 18 * corner, -4 + 20 * corner }
        if tick > 0.35 then
            local rest = (tick - 0.35) / 0.65
            points[5], points[6] = -2 + 40 * rest, 16 - 52 * rest
        end
        local line = shapes.polygon(points, 3, true)
        line.width = 14
        shapes.outline(c, line, palette.ink, 5)
        shapes.shade(c, line, palette.lamp, 6)
    end
    return c
end

local boxes = { { "checkbox0000", checkbox(11, 11, 0) }, { "checkbox finish0000", checkbox(14, 22, 1) } }
local SWELL = { 0.86, 0.94, 1.05, 1.1, 1.08, 1.04, 1.01, 1 }
for i = 0, 7 do
    boxes[#boxes + 1] = { ("checkbox anim%04d"):format(i), checkbox(49, 37, math.min(1, (i + 1) / 5), SWELL[i + 1]) }
    boxes[#boxes + 1] = { ("checkbox anim reverse%04d"):format(i),
        checkbox(39, 40, math.max(0, 1 - (i + 1) / 5), SWELL[i + 1]) }
end
saveAtlas("images/checkboxanim", boxes)

-- Signs for the controls page, which shows the keys of a keyboard or the buttons of a gamepad.
local devices = canvas(164, 60)
local function device(shape)
    shapes.outline(devices, shape, palette.ink, 4)
    shapes.shade(devices, shape, palette.foam, 4)
end
device(shapes.box(7, 10, 68, 40, 8))
for row = 0, 1 do
    for key = 0, 4 do shapes.fill(devices, shapes.box(13 + key * 11.6, 16 + row * 11, 9, 8.5, 2.5), palette.dusk) end
end
shapes.fill(devices, shapes.box(24.6, 38, 32.2, 7.5, 2.5), palette.coral)
devices:translate(82, 0)
device(shapes.curve({ 41, 13, 60, 12, 71, 24, 75, 44, 66, 51, 55, 40, 41, 38, 27, 40, 16, 51, 7, 44,
    11, 24, 22, 12 }, true))
shapes.fill(devices, shapes.box(18.5, 22, 15, 5, 1.5), palette.dusk)
shapes.fill(devices, shapes.box(23.5, 17, 5, 15, 1.5), palette.dusk)
for _, button in ipairs { { 56, 18, "lamp" }, { 62, 24.5, "coral" }, { 50, 24.5, "teal" }, { 56, 31, "plum" } } do
    shapes.fill(devices, shapes.circle(button[1], button[2], 3.6), palette[button[3]])
end
save("images/controllertype", devices)

-- Buttons that copy and paste a colour.
local function button(draw)
    local c = canvas(90, 90)
    c:scale(0.87, 0.87)
    local box = shapes.box(9, 9, 72, 72, 16)
    shapes.outline(c, box, palette.ink, 7)
    shapes.outline(c, box, palette.foam, 3)
    shapes.shade(c, box, palette.deep, 6)
    local function sheet(x, y, width, height, colour)
        local shape = shapes.box(x, y, width, height, 5)
        shapes.outline(c, shape, palette.ink, 3.5)
        shapes.shade(c, shape, colour, 3.5)
    end
    draw(c, sheet)
    return c
end
save("images/noteColorMenu/copy", button(function(_, sheet)
    sheet(24, 21, 29, 36, palette.dusk)
    sheet(36, 33, 29, 36, palette.foam)
end))
save("images/noteColorMenu/paste", button(function(c, sheet)
    sheet(24, 24, 42, 46, palette.rope)
    sheet(36, 18, 18, 11, palette.lamp)
    local arrow = shapes.polygon({ 45, 63, 33, 49, 41, 49, 41, 35, 49, 35, 49, 49, 57, 49 }, 2)
    shapes.outline(c, arrow, palette.foam, 1)
end))

local function hue(degrees, saturation, value)
    local function channel(n)
        local k = (n + degrees / 60) % 6
        return value - value * saturation * math.max(0, math.min(k, 4 - k, 1))
    end
    return { channel(5), channel(3), channel(1) }
end

-- A palette with one pixel for each colour: 20 hues in 5 shades, then greys.
local swatches = canvas(20, 6)
local SHADES = { { 0.35, 1 }, { 0.65, 1 }, { 1, 1 }, { 1, 0.7 }, { 1, 0.4 } }
for x = 0, 19 do
    for y = 0, 5 do
        local shade = SHADES[y + 1]
        swatches:rectangle(x, y, 1, 1)
        swatches:fill(shade and hue(x * 18, shade[1], shade[2]) or hue(0, 0, 1 - x / 19))
    end
end
save("images/noteColorMenu/palette", swatches)

-- The colour wheel: red at the top, the other hues clockwise, and white in the centre.
local wheel = canvas(360, 360)
wheel:path(shapes.circle(180, 180, 180))
wheel:clip()
for degrees = 0, 359.5, 0.5 do
    local a, b = math.rad(degrees - 90.3), math.rad(degrees - 89.2) -- overlaps the next, so that no gaps show
    wheel:move(180, 180)
    wheel:line(180 + 200 * math.cos(a), 180 + 200 * math.sin(a))
    wheel:line(180 + 200 * math.cos(b), 180 + 200 * math.sin(b))
    wheel:fill { radial = { 180, 180, 180 }, { 0, { 1, 1, 1 } }, { 1, hue(degrees, 1, 1) } }
end
save("images/noteColorMenu/colorWheel", wheel)
