-- Dialogues: portraits of the three singers and the bubbles with their words.
local beam = require "beam"
local dib = require "dib"
local figure = require "figure"
local palette = require "palette"
local shapes = require "shapes"
local tilda = require "tilda"

-- How far the mouth is open in the frames of a talking loop.
local TALK = { 0.55, 1, 0.7, 0.35, 0.9, 0.6 }

-- Saves the portraits of a singer. `place` is { x, y, size }: the point (x, y) of the figure is drawn at the
-- middle of the picture's lower edge. Each expression has `pose`, with the mouth closed, and `talk(open)`, which
-- returns the changes that open the mouth.
local function portraits(name, who, place, expressions)
    local frames = {}
    local function frame(pose)
        local c = canvas(600, 600)
        c:translate(300, 600)
        c:scale(place[3], place[3])
        c:translate(-place[1], -place[2])
        who:draw(c, pose)
        return c
    end
    who.rim = 5
    for expression, look in pairs(expressions) do
        for i, open in ipairs(TALK) do
            frames[#frames + 1] = { ("%s loop%04d"):format(expression, i - 1),
                frame(figure.with(look.pose, look.talk(open))) }
        end
        frames[#frames + 1] = { expression .. " idle0000", frame(look.pose) }
    end
    table.sort(frames, function(a, b) return a[1] < b[1] end)
    saveAtlas("images/dialogue/" .. name, frames)
end

local function dibTalks(mouth, size, x)
    return function(open)
        return { face = { mouth = mouth, open = 0.35 + open * 0.65, mouthSize = size, y = -3 * open, x = x },
            belly = { tipX = open * 8, tipY = -open * 5 } }
    end
end
portraits("BF", dib, { 212, 372, 1.62 }, {
    talk = { pose = { face = { lx = -0.8 } }, talk = dibTalks("round", 0.72) },
    happy = {
        pose = { face = { eyes = "happy", mouth = "smile", mouthSize = 0.8, brow = 8 },
            armFront = { handX = -18, handY = -172, bend = -0.24, thumb = -1 } },
        talk = dibTalks("laugh", 0.68),
    },
    angry = {
        pose = { face = { lx = -0.8, lid = 0.26, slant = 0.5, cross = 24, brow = -8, mouth = "frown", mouthSize = 0.7 },
            body = { angle = -4 } },
        talk = dibTalks("wide", 0.72),
    },
})

local function beamTalks(mouth, size)
    return function(open)
        return { mouth = { mouth = mouth, open = 0.3 + open * 0.7, size = size, y = 12 },
            moustache = { lift = open * 14 }, head = { y = -open * 5 } }
    end
end
portraits("DAD", beam, { 206, 628, 1.36 }, {
    talk = { pose = { eyes = { lx = 0.8 } }, talk = beamTalks("round", 0.85) },
    happy = { pose = { eyes = { eyes = "happy" }, brows = { rise = 8, cross = -8 }, moustache = { lift = 18 } },
        talk = beamTalks("laugh", 0.66) },
    angry = {
        pose = { eyes = { lx = 0.8, lid = 0.2 }, brows = { rise = -8, cross = 26 }, moustache = { lift = -14 },
            head = { angle = 4 } },
        talk = beamTalks("wide", 0.78),
    },
})

-- Tilda's portrait often covers Tilda on the stage. More hair fills the gaps in the portrait, so that she
-- doesn't show through them.
table.insert(tilda, 1, { "mane", on = "float", paint = function(add)
    add(shapes.curve({ 350, 304, 256, 300, 206, 390, 182, 500, 170, 640, 530, 640, 518, 500, 494, 390, 444, 300 }, true),
        palette.dark(tilda.hair), { flat = true })
end })

local function tildaTalks(most)
    return function(open)
        return { bell = { open = open * most, angle = (open - 0.6) * 7 },
            clapper = { open = open * most, swing = (open - 0.6) * 30 } }
    end
end
portraits("GF", tilda, { 350, 592, 1.34 }, {
    talk = { pose = { face = { lx = 0 } }, talk = tildaTalks(0.8) },
    happy = { pose = { face = { eyes = "happy", rise = 8 }, hairLeft = { lift = 8 }, hairRight = { lift = 8 } },
        talk = tildaTalks(1.1) },
    angry = { pose = { face = { lid = 0.28, slant = 0.5, cross = 24, rise = -6 }, float = { angle = -4 } },
        talk = tildaTalks(1) },
})

-- A speech bubble. `body` is { x, y, width, height }, and `tail` the x of its tail. `loud` gives it a jagged
-- edge, which depends on `seed`. With a `size` below 1, it is still growing out of the tail.
local function bubble(body, tail, loud, size, seed)
    local c = canvas(1260, 440)
    local x, y, width, height = unpack(body)
    c:translate(tail, y)
    c:scale(size, size)
    c:translate(-tail, -y)
    local inset = loud and 40 or 16
    local left, top, right, bottom = x + inset, y + inset, x + width - inset, y + height - inset
    local shape
    if loud then
        local points = {}
        local state = seed * 71 + 5
        local function jags(x1, y1, x2, y2, count, outX, outY)
            for i = 0, count - 1 do
                state = state * 16807 % 2147483647
                local out = 14 + state % 12
                local t = i / count
                points[#points + 1], points[#points + 2] = x1 + (x2 - x1) * t, y1 + (y2 - y1) * t
                t = (i + 0.5) / count
                points[#points + 1], points[#points + 2] = x1 + (x2 - x1) * t + outX * out,
                    y1 + (y2 - y1) * t + outY * out
            end
        end
        jags(left, top, right, top, 17, 0, -1)
        jags(right, top, right, bottom, 4, 1, 0)
        jags(right, bottom, left, bottom, 17, 0, 1)
        jags(left, bottom, left, top, 4, -1, 0)
        shape = shapes.polygon(points, 6)
    else
        shape = shapes.box(left, top, right - left, bottom - top, 54)
    end
    local horn = shapes.polygon({ tail - 46, top + 30, tail - 14, y - (loud and 44 or 26), tail + 46, top + 30 }, 8)
    for _, pass in ipairs { { palette.ink, 14 }, { palette.foam, 8 }, { palette.deep, 0 } } do
        for _, part in ipairs { shape, horn } do shapes.outline(c, part, pass[1], pass[2]) end
    end
    -- A sheen along the upper edge.
    if not loud then
        shapes.fill(c, shapes.capsule(left + 50, top + 12, 3, tail - 90, top + 12, 3),
            palette.mix(palette.deep, palette.dusk, 0.7))
    end
    return c
end

local frames = {}
for _, look in ipairs {
    { "speech bubble normal", "Speech Bubble Normal Open", { 20, 70, 1220, 256 }, 1130 },
    { "speech bubble middle", "Speech Bubble Middle Open", { 20, 70, 1220, 256 }, 630 },
    { "AHH speech bubble", "speech bubble loud open", { 0, 142, 1260, 256 }, 1130, true },
    { "AHH Speech Bubble middle", "speech bubble Middle loud open", { 0, 103, 1260, 256 }, 630, true },
} do
    local prefix, opening, body, tail, loud = unpack(look)
    local still = {}
    for i = 1, 3 do
        still[i] = (loud or i == 1) and bubble(body, tail, loud, 1, i) or still[1]
        frames[#frames + 1] = { ("%s%04d"):format(prefix, i - 1), still[i] }
    end
    for i, size in ipairs { 0.12, 0.5, 0.82, 0.97 } do
        frames[#frames + 1] = { ("%s%04d"):format(opening, i - 1), bubble(body, tail, loud, size, i) }
    end
    frames[#frames + 1] = { opening .. "0004", still[1] }
end
saveAtlas("images/speech_bubble", frames)
