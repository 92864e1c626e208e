-- Pictures for the editors. The widgets come first. The game doesn't scale them, so edges on whole pixels look
-- sharp.
local harbour = require "harbour"
local palette = require "palette"
local shapes = require "shapes"

local WIDGETS = "../embed/images/kelvo-ui/"

-- Saves two frames side by side. draw(c, isSecond) draws each of them, with the canvas moved to its place.
local function pair(name, width, height, draw)
    local c = canvas(width * 2, height)
    for frame = 0, 1 do
        c:save()
        c:translate(frame * width, 0)
        draw(c, frame == 1)
        c:restore()
    end
    save(WIDGETS .. name, c)
end

local function plate(c, width, height, radius, colour)
    shapes.fill(c, shapes.box(0, 0, width, height, radius), palette.ink)
    shapes.fill(c, shapes.box(1, 1, width - 2, height - 2, radius - 1), palette.light(colour))
    shapes.fill(c, shapes.box(1, 2, width - 2, height - 3, radius - 1), colour)
end

local function line(c, points, colour, width)
    local shape = shapes.polygon(points, 0.5, true)
    shape.width = width
    shapes.fill(c, shape, colour)
end

pair("checkbox", 16, 16, function(c, on)
    plate(c, 16, 16, 4, on and palette.teal or palette.foam)
    if on then line(c, { 4, 8, 7, 11, 12, 5 }, palette.foam, 2.4) end
end)

pair("radio", 16, 16, function(c, on)
    shapes.fill(c, shapes.circle(8, 8, 8), palette.ink)
    shapes.fill(c, shapes.circle(8, 8, 7), on and palette.teal or palette.foam)
    if on then shapes.fill(c, shapes.circle(8, 8, 3.2), palette.foam) end
end)

for name, upright in pairs { stepper_plus = true, stepper_minus = false } do
    pair(name, 16, 16, function(c, pressed)
        plate(c, 16, 16, 4, pressed and palette.lamp or palette.foam)
        c:rectangle(4, 7, 8, 2)
        if upright then c:rectangle(7, 4, 2, 8) end
        c:fill(palette.ink)
    end)
end

pair("dropdown_button", 20, 20, function(c, pressed)
    plate(c, 20, 20, 4, pressed and palette.lamp or palette.foam)
    line(c, { 6, 8, 10, 12, 14, 8 }, palette.ink, 2.2)
end)

for name, side in pairs { arrow_up = -1, arrow_down = 1 } do
    pair(name, 18, 24, function(c, pressed)
        plate(c, 18, 24, 4, pressed and palette.lamp or palette.foam)
        line(c, { 5, 12 - 2.5 * side, 9, 12 + 2.5 * side, 13, 12 - 2.5 * side }, palette.ink, 2.2)
    end)
end

local function solid(c, rim, list)
    for _, item in ipairs(list) do shapes.outline(c, item[1], palette.ink, rim) end
    for _, item in ipairs(list) do shapes.shade(c, item[1], item[2], item[3] or 8) end
end

-- An event in a chart: a signal flag. Shown at a third of its size.
local flag = canvas(120, 120)
solid(flag, 8, {
    { shapes.capsule(30, 18, 5, 30, 104, 5), palette.rope, 3 },
    { shapes.polygon({ 34, 20, 70, 28, 106, 18, 98, 48, 106, 76, 70, 84, 34, 74 }, 7), palette.coral, 12 },
})
shapes.fill(flag, shapes.circle(67, 51, 13), palette.foam)
flag:blur(2.5) -- so that its edges don't flicker at that size
save("images/editors/eventIcon", flag)

-- The chart editor's marker beside the time line. Its colour shows to which steps notes snap.
local pointer = canvas(80, 80)
shapes.fill(pointer, { "M", 0, 0, "L", 80, 0, "L", 0, 54, "Z" }, { 1, 1, 1 })
save("images/editors/vortex_indicator", pointer)

-- The sign for an autosave: an arrow into a chest.
local chest = canvas(120, 120)
solid(chest, 7, { { shapes.box(14, 58, 92, 50, 10), palette.rope, 10 } })
solid(chest, 0, { { shapes.box(14, 70, 92, 7, 1), palette.dark(palette.rope), 0 } })
solid(chest, 6, { { shapes.box(51, 66, 18, 20, 5), palette.lamp, 4 } })
solid(chest, 6, { { shapes.polygon({ 60, 60, 34, 34, 50, 34, 50, 10, 70, 10, 70, 34, 86, 34 }, 5), palette.teal, 6 } })
save("images/editors/autosave", chest)

-- The background behind the week's characters: the pier in the evening, with room for three of them.
local week = canvas(1280, 400)
harbour.sky(week, 1280, 240, harbour.dusk, 6)
for i, cloud in ipairs { { 210, 96, 300 }, { 640, 60, 260 }, { 1010, 130, 340 } } do
    harbour.cloud(week, cloud[1], cloud[2], cloud[3], harbour.dusk, i + 50, 0.5)
end
harbour.sea(week, 1280, 240, 330, harbour.dusk)
harbour.shore(week, 1280, 240, 17, harbour.dusk, 14)
harbour.glints(week, 1280, 240, 318, harbour.dusk, 90, nil, 5)
harbour.deck(week, 1280, 216, 316, 400, 60,
    { palette.mix(palette.rope, palette.deep, 0.45), palette.mix(palette.rope, palette.dusk, 0.35) }, 9)
week:rectangle(0, 316, 1280, 84)
week:fill { linear = { 0, 316, 0, 400 }, { 0, palette.fade(palette.ink, 0.35) },
    { 0.6, palette.fade(palette.ink, 0.05) }, { 1, palette.fade(palette.ink, 0.4) } }
for i = 0, 6 do
    if i < 6 then
        harbour.line(week, 40 + i * 200, 280, 240 + i * 200, 280, 18, 6,
            palette.mix(palette.sand, palette.dusk, 0.45), palette.deep)
    end
    harbour.post(week, 40 + i * 200, 324, 52, 28, palette.deep)
end
save("images/menubackgrounds/menu_stage", week)

local lock = canvas(80, 80)
solid(lock, 6, { { shapes.arc(40, 34, 16, 180, 360, 9), palette.foam, 3 } })
solid(lock, 6, { { shapes.box(16, 34, 48, 36, 9), palette.lamp, 8 } })
shapes.fill(lock, shapes.capsule(40, 49, 5, 40, 57, 3.5), palette.ink)
saveAtlas("images/campaign_menu_UI_assets", { { "lock0000", lock } })
