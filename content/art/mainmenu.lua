-- The main menu: the pier by day, signs for buttons and a gull.
local beam = require "beam"
local dib = require "dib"
local harbour = require "harbour"
local letters = require "letters"
local logo = require "logo"
local palette = require "palette"
local quill = require "quill"
local shapes = require "shapes"
local tilda = require "tilda"

local FOLDER = "images/sorvelmenus/mainmenu/"
local mix, fade = palette.mix, palette.fade
local LINE = mix(palette.deep, palette.ink, 0.5)

-- The menu shows the mod's logo on a sailcloth that hangs a little askew.
local CLOTH = { x = 820, y = 375, width = 400, height = 310, angle = -3.8 }

local function onCloth(c, draw)
    c:save()
    c:translate(CLOTH.x, CLOTH.y)
    c:rotate(CLOTH.angle)
    draw(CLOTH.width / 2, CLOTH.height / 2)
    c:restore()
end

local function box()
    local c = canvas(1280, 720)
    local day, horizon = harbour.day, 408
    harbour.sky(c, 1280, horizon, day, 1)
    c:path(shapes.circle(1130, 120, 330))
    c:fill { radial = { 1130, 120, 330 }, { 0, fade(palette.lamp, 0.5) }, { 0.2, fade(palette.lamp, 0.2) },
        { 1, fade(palette.lamp, 0) } }
    shapes.fill(c, shapes.circle(1130, 120, 46), mix(palette.lamp, palette.foam, 0.5))
    for i, cloud in ipairs { { 160, 300, 300 }, { 470, 240, 220 }, { 1130, 250, 300 }, { 720, 130, 360 } } do
        harbour.cloud(c, cloud[1], cloud[2], cloud[3], day, i + 30, 0.75)
    end
    harbour.sea(c, 1280, horizon, 600, day)
    harbour.shore(c, 1280, horizon, 21, day, 11)
    harbour.glints(c, 1280, horizon, 560, day, 120, nil, 8)
    harbour.waves(c, 1280, {
        { 478, 5, 150, 0, mix(palette.teal, palette.deep, 0.12), 720 },
        { 514, 7, 210, 0.4, mix(palette.teal, palette.deep, 0.26), 720 },
    })
    harbour.deck(c, 1280, 430, 584, 720, 66, { palette.rope, mix(palette.rope, palette.sand, 0.35) }, 2)
    c:rectangle(0, 584, 1280, 136)
    c:fill { linear = { 0, 584, 0, 720 }, { 0, fade(palette.ink, 0.5) }, { 0.5, fade(palette.ink, 0.12) },
        { 1, fade(palette.plum, 0.35) } }
    -- Two masts carry the cloth and a horizontal pole. The upper signs hang from this pole.
    for _, x in ipairs { 592, 1052 } do
        local mast = shapes.box(x - 12, 20, 24, 560, 4)
        shapes.outline(c, mast, LINE, 4)
        shapes.shade(c, mast, mix(palette.rope, palette.sand, 0.2), 7)
        for y = 180, 500, 160 do
            for i = 0, 2 do
                local turn = shapes.rope({ x - 13, y + i * 8, x, y + 3 + i * 8, x + 13, y + i * 8 }, 7)
                shapes.outline(c, turn, LINE, 2)
                shapes.fill(c, turn, palette.sand)
            end
        end
    end
    local yard = shapes.capsule(520, 24, 11, 1110, 24, 11)
    shapes.outline(c, yard, LINE, 4)
    shapes.shade(c, yard, palette.rope, 7)
    for _, x in ipairs { 618, 722, 812, 934 } do harbour.line(c, x, 18, x, 60, 0, 6, palette.sand, LINE) end
    onCloth(c, function(w, h)
        local function sail(dx, dy)
            return { "M", -w + dx, -h + dy, "C", -w * 0.4 + dx, -h + 12 + dy, w * 0.4 + dx,
                -h + 12 + dy, w + dx, -h + dy,
                "C", w - 11 + dx, -h * 0.4 + dy, w - 11 + dx, h * 0.4 + dy, w + dx, h + dy,
                "C", w * 0.4 + dx, h - 12 + dy, -w * 0.4 + dx, h - 12 + dy, -w + dx, h + dy,
                "C", -w + 11 + dx, h * 0.4 + dy, -w + 11 + dx, -h * 0.4 + dy, -w + dx, -h + dy, "Z" }
        end
        shapes.fill(c, sail(9, 14), fade(palette.ink, 0.25))
        shapes.outline(c, sail(0, 0), LINE, 5)
        shapes.shade(c, sail(0, 0), mix(palette.sand, palette.foam, 0.5), 16,
            mix(palette.sand, palette.rope, 0.2), palette.foam)
        c:save()
        c:path(sail(0, 0))
        c:clip()
        for x = -w + 100, w - 90, 100 do
            c:path { "M", x, -h, "C", x + 7, -h / 3, x + 7, h / 3, x, h }
            c:stroke(mix(palette.sand, palette.rope, 0.35), 2.5)
            c:path { "M", x + 6, -h, "C", x + 13, -h / 3, x + 13, h / 3, x + 6, h }
            c:stroke(mix(palette.sand, palette.rope, 0.5), 2, { 7, 8 })
        end
        c:restore()
    end)
    return c
end
save(FOLDER .. "box", box())

-- Cords and clips hold the corners of the cloth.
local front = canvas(1280, 720)
onCloth(front, function(w, h)
    for _, corner in ipairs { { -1, -1 }, { 1, -1 }, { 1, 1 }, { -1, 1 } } do
        local x, y = corner[1] * (w - 15), corner[2] * (h - 15)
        harbour.line(front, x, y, corner[1] * (w + 33), y + corner[2] * 22, 0, 7, palette.rope, LINE)
        shapes.outline(front, shapes.circle(x, y, 12), LINE, 4)
        shapes.fill(front, shapes.circle(x, y, 12), palette.lamp)
        shapes.fill(front, shapes.circle(x, y, 5), LINE)
    end
end)
save(FOLDER .. "boxFront", front)

local function board(c, x, y, width, height, colour, radius) -- a wooden sign
    local shape = shapes.box(x, y, width, height, radius)
    shapes.outline(c, shape, palette.ink, 5)
    shapes.shade(c, shape, colour, 10)
    c:save()
    c:path(shape)
    c:clip()
    local random = harbour.random(width)
    for i = 1, 3 do
        local line = y + height * i / 4 + random(-3, 3)
        c:path(shapes.curve { x, line, x + width * 0.3, line + random(-3, 3), x + width * 0.7,
            line + random(-3, 3), x + width, line })
        c:stroke(mix(colour, palette.ink, 0.22), 2.5)
    end
    c:restore()
end

local sign = canvas(540, 180)
for _, x in ipairs { 110, 430 } do harbour.line(sign, x, -8, x, 24, 0, 9, palette.sand, palette.ink) end
board(sign, 12, 16, 516, 148, mix(palette.rope, palette.deep, 0.12), 26)
for _, place in ipairs { { 36, 40 }, { 504, 40 }, { 36, 140 }, { 504, 140 } } do
    shapes.fill(sign, shapes.circle(place[1], place[2], 6), mix(palette.rope, palette.ink, 0.6))
end
logo.name(sign, 270, 88, 9.4, function(i) return i % 2 * 4 end)
save(FOLDER .. "some_tivi_", sign)

-- The plank on which two texts scroll, and the post on which the gull stands.
local plank = canvas(1280, 720)
local post = shapes.box(116, 538, 122, 40, 10)
shapes.outline(plank, post, palette.ink, 5)
shapes.shade(plank, post, mix(palette.rope, palette.sand, 0.3), 9)
shapes.outline(plank, shapes.box(-20, 552, 1320, 64, 0), palette.ink, 4)
plank:rectangle(0, 552, 1280, 64)
plank:fill(palette.deep)
plank:rectangle(0, 552, 1280, 6)
plank:fill(mix(palette.deep, palette.dusk, 0.8))
plank:rectangle(0, 608, 1280, 8)
plank:fill(mix(palette.deep, palette.ink, 0.5))
save(FOLDER .. "b_border", plank)

-- Buttons are panels; the one that is chosen with the mouse or the keys lights up.
local function button(name, width, height, lines, colour, unit)
    for _, hover in ipairs { false, true } do
        local c = canvas(width, height)
        local panel = shapes.box(9, 9, width - 18, height - 18, 18)
        local fill = hover and palette.lamp or colour
        shapes.outline(c, panel, palette.ink, 9)
        shapes.outline(c, panel, hover and palette.foam or mix(colour, palette.foam, 0.85), 4)
        shapes.shade(c, panel, fill, 7)
        local line = unit * 9.4
        for i, text in ipairs(lines) do
            letters.draw(c, text, width / 2, height / 2 + (i - (#lines + 1) / 2) * line - 3 * unit, {
                unit = unit, brush = unit * 1.85, gap = unit * 1.1, align = 0.5,
                fill = hover and palette.ink or palette.foam,
                rim = hover and 0 or unit * 0.7,
            })
        end
        save(FOLDER .. name .. (hover and "_hover" or "_n_hover"), c)
    end
end
button("freeplay", 180, 90, { "FREE", "PLAY" }, palette.teal, 3.6)
button("credits", 190, 100, { "CREDITS" }, palette.plum, 3.5)
button("options", 220, 64, { "OPTIONS" }, mix(palette.dusk, palette.deep, 0.3), 4)
button("play", 220, 64, { "PLAY!" }, palette.coral, 4.6)

for name, colour in pairs { arrow_n_hover = palette.foam, arrow_hover = palette.lamp } do
    local c = canvas(70, 90)
    local sail = shapes.polygon({ 11, 45, 55, 10, 50, 45, 55, 80 }, 11)
    shapes.outline(c, sail, palette.ink, 8)
    shapes.outline(c, sail, colour, 2.5)
    shapes.shade(c, sail, colour, 6)
    save(FOLDER .. name, c)
end

-- A frame of rope around the whole screen.
local border = canvas(1280, 720)
local edge = shapes.box(9, 9, 1262, 702, 22)
border:rectangle(0, 0, 1280, 720)
border:path(edge)
border:fill(palette.ink, true)
border:path(edge)
border:stroke(palette.ink, 20)
border:path(edge)
border:stroke(palette.rope, 13)
border:path(edge)
border:stroke(mix(palette.sand, palette.foam, 0.2), 11, { 0.1, 17 })
save(FOLDER .. "border", border)

-- The gull nods: down on the beat, up with a flick of the wing.
local frames = {}
local function stand(pose) -- a little to the right, away from the frame of rope
    pose.root = { x = 12 }
    return pose
end
quill:poses(frames, "menu-guy idle", { stand {} })
quill:animate(frames, "menu-guy bop", 10, {
    { 0, stand {} },
    { 2, stand { body = { sy = 0.93, sx = 1.03, tail = -12 }, head = { y = 9, angle = 9 },
        cap = { y = -3, swing = -14 }, wing = { angle = 7 }, face = { eyes = "happy" },
        legBack = { bend = 7 }, legFront = { bend = 7 }, scarf = { wave = -6 } } },
    { 5, stand { body = { sy = 1.03, tail = 8 }, head = { y = -6, angle = -7 }, cap = { y = -5, swing = 10 },
        wing = { angle = -13 }, beak = { open = 0.9 }, face = { eyes = "happy" },
        scarf = { wave = 6 } } },
    { 9, stand {} },
})
saveAtlas(FOLDER .. "menu-guy", frames)

-- The logo of the mod that comes with the game, with its singers and its name.
local name = canvas(380, 290)
name:translate(190, 145)
name:rotate(CLOTH.angle)
local function head(who, parts, pose, x, y, size, originX, originY)
    local only = {}
    for part in parts:gmatch("%w+") do only[part] = true end
    name:save()
    name:translate(x, y)
    name:scale(size, size)
    name:translate(-originX, -originY)
    who:draw(name, pose, nil, only)
    name:restore()
end
head(tilda, "hairLeft hairRight bell clapper face tuft", { bell = { open = 0.8 }, clapper = { open = 0.8 },
    face = { eyes = "happy", rise = 6 }, tuft = { y = 20 }, hairLeft = { x = 30, y = 14, swing = 16, lift = 24 },
    hairRight = { x = -30, y = 14, swing = -16, lift = 24 } }, 0, -2, 0.44, 350, 500)
head(beam, "head eyes moustache hat brows", { eyes = { lx = 0.8 }, moustache = { lift = 16 }, head = { angle = -6 } },
    -104, -4, 0.44, 220, 490)
head(dib, "belly face scarf", { face = { lx = -0.6, mouth = "laugh", mouthSize = 0.8 }, belly = { tipX = -8 } },
    106, 2, 0.4, 206, 354)
letters.draw(name, "TAMBLO", 0, 4, {
    unit = 7.2, brush = 14, gap = 7, align = 0.5, rim = 5, fill = palette.foam,
    edge = mix(palette.foam, palette.dusk, 0.35),
    shadow = { 0, 5, palette.ink }, place = function(i) return 0, i % 2 * 5 - 2, i % 2 * 6 - 3 end,
})
logo.wave(name, "PIER", 0, 93, 110, 10, 0.1)
save("../../tweaks/tweak1/logo", name)
