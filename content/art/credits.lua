-- The credits: a tile for the background and the portraits beside the cards.
local letters = require "letters"
local palette = require "palette"
local shapes = require "shapes"

-- A fishing net that continues across the edges when the tile is repeated.
local tile = canvas(160, 160)
tile:paint(palette.dusk)
local CORD = palette.mix(palette.dusk, palette.foam, 0.45)
for _, x in ipairs { 0, 160 } do -- a fish in every other mesh
    local shade = palette.mix(palette.dusk, palette.deep, 0.45)
    shapes.fill(tile, shapes.ellipse(x - 5, 80, 24, 12), shade)
    shapes.fill(tile, shapes.polygon({ x + 13, 80, x + 32, 67, x + 32, 93 }, 4), shade)
end
for _, layer in ipairs { { palette.deep, 9, 3 }, { CORD, 6, 0 } } do
    for _, side in ipairs { -1, 1 } do
        for middle = -80, 240, 160 do
            local points = {}
            for x = -160, 160, 80 do -- the cord passes 6 pixels below the knots at the tile's corners
                points[#points + 1], points[#points + 2] = middle + x,
                80 + side * x + layer[3] + (x % 160 == 0 and 0 or 6)
            end
            shapes.fill(tile, shapes.rope(points, layer[2]), layer[1])
        end
    end
end
for _, knot in ipairs { { 0, 0 }, { 160, 0 }, { 0, 160 }, { 160, 160 }, { 80, 80 } } do
    shapes.fill(tile, shapes.circle(knot[1], knot[2] + 2, 11), palette.deep)
    shapes.fill(tile, shapes.circle(knot[1], knot[2], 9), palette.mix(palette.dusk, palette.foam, 0.6))
end
save("images/sorvelmenus/gridpiece", tile)

-- A round window framed with rope.
local function portrait(sky, draw)
    local c = canvas(260, 260)
    shapes.fill(c, shapes.circle(130, 130, 126), palette.ink)
    shapes.fill(c, shapes.circle(130, 130, 119), palette.rope)
    for i = 0, 27 do
        c:save()
        c:translate(130, 130)
        c:rotate(i * 360 / 28)
        shapes.fill(c, shapes.rope({ 102, -5, 110, 2, 117, 12 }, 4), palette.dark(palette.rope))
        c:restore()
    end
    shapes.fill(c, shapes.circle(130, 130, 103), palette.ink)
    c:save()
    c:path(shapes.circle(130, 130, 97))
    c:clip()
    c:paint { linear = { 0, 30, 0, 230 }, { 0, sky }, { 1, palette.mix(sky, palette.foam, 0.35) } }
    draw(c)
    c:restore()
    return c
end

local function sea(c, y)
    shapes.fill(c, shapes.wave(0, 260, y, 7, 90, 300), palette.dusk)
    shapes.fill(c, shapes.wave(0, 260, y + 18, 7, 90, 300, 0.4), palette.deep)
end

local function solid(c, rim, list)
    for _, item in ipairs(list) do shapes.outline(c, item[1], palette.ink, rim) end
    for _, item in ipairs(list) do shapes.shade(c, item[1], item[2], item[3] or 9) end
end

-- Draws a face on the thing in a portrait.
local function face(c, x, y, apart, size)
    for _, side in ipairs { -1, 1 } do
        shapes.fill(c, shapes.ellipse(x + side * apart / 2, y, 6.5 * size, 10 * size), palette.ink)
    end
    local smile = { x - 9 * size, y + 22 * size, x, y + 28 * size, x + 9 * size, y + 22 * size }
    shapes.fill(c, shapes.rope(smile, 5 * size), palette.ink)
end

-- For people without a picture: a stone.
save("images/sorvelmenus/sorvelcredits/placeholder", portrait(palette.teal, function(c)
    sea(c, 178)
    solid(c, 6, { { shapes.curve({ 72, 150, 84, 100, 130, 80, 176, 98, 194, 150, 176, 192, 130, 202, 86, 194 }, true),
        palette.mix(palette.dusk, palette.foam, 0.45), 14 } })
    face(c, 135, 138, 42, 1)
    sea(c, 204)
end))

save("images/sorvelmenus/sorvelcredits/lifebelt", portrait(palette.lamp, function(c)
    sea(c, 176)
    local x, y, radius, width = 130, 132, 53, 44
    local belt = shapes.arc(x, y, radius, 0, 360, width)
    shapes.outline(c, belt, palette.ink, 6)
    shapes.shade(c, belt, palette.foam, 14)
    for _, middle in ipairs { 0, 90, 180 } do
        c:save()
        c:translate(x, y)
        c:rotate(middle)
        c:path { "M", 0, 0, "L", 90, -46, "L", 90, 46, "Z" }
        c:clip()
        c:rotate(-middle)
        shapes.shade(c, shapes.arc(0, 0, radius, 0, 360, width), palette.coral, 14)
        c:restore()
    end
    face(c, x, y - 60, 32, 0.8)
    sea(c, 206)
end))

-- The band's squeeze box.
save("images/sorvelmenus/sorvelcredits/squeezebox", portrait(palette.plum, function(c)
    sea(c, 184)
    local folds = {}
    for i = 0, 5 do folds[#folds + 1] = { shapes.box(88 + i * 14, 90, 16, 84, 5), palette.sand, 5 } end
    solid(c, 6, folds)
    for _, x in ipairs { 60, 168 } do
        solid(c, 6, { { shapes.box(x, 80, 32, 104, 10), palette.teal, 8 } })
        for i = 0, 3 do shapes.fill(c, shapes.circle(x + 16, 99 + i * 22, 5.5), palette.foam) end
    end
    face(c, 130, 122, 34, 0.95)
    sea(c, 204)
end))

-- The harbour master's lantern.
save("images/sorvelmenus/sorvelcredits/lantern", portrait(palette.deep, function(c)
    c:paint { radial = { 130, 138, 110 }, { 0, palette.fade(palette.lamp, 0.85) },
        { 1, palette.fade(palette.lamp, 0) } }
    sea(c, 196)
    solid(c, 6, { { shapes.arc(130, 84, 24, 180, 360, 9), palette.rope } })
    solid(c, 6, {
        { shapes.box(94, 104, 72, 78, 22), palette.lamp, 12 },
        { shapes.polygon({ 84, 106, 112, 74, 148, 74, 176, 106 }, 10), palette.coral },
        { shapes.box(84, 176, 92, 18, 8), palette.coral },
    })
    face(c, 131, 136, 30, 0.95)
end))

-- Letters on a sheet of sailcloth, for each font.
for name, sheet in pairs {
    letters = { "Aa", palette.coral, palette.plum }, ["letters-round"] = { "Oo", palette.teal, palette.lamp },
    ["letters-pixel"] = { "Gg", palette.dusk, palette.teal }, ["letters-brush"] = { "Kk", palette.plum, palette.deep },
} do
    local text, colour, sky = unpack(sheet)
    save("images/sorvelmenus/sorvelcredits/" .. name, portrait(sky, function(c)
        sea(c, 190)
        solid(c, 6, { { shapes.polygon({ 66, 72, 194, 66, 198, 184, 70, 190 }, 12), palette.sand, 12 } })
        letters.draw(c, text, 132, 101, { unit = 9.2, brush = 15.5, rim = 5, align = 0.5, fill = colour,
            edge = palette.dark(colour) })
    end))
end
