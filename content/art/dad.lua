-- The opponent.
local beam = require "beam"
local figure = require "figure"

local frames = {}
local rest = beam.rest
beam.shadow = 116

-- He nods from the knees with his chin first; hat, moustache and mittens come after.
beam:animate(frames, "DAD idle", 12, {
    { 0, rest },
    { 2, beam.bent(14, {
        body = { sy = 0.925, sx = 1.035 }, hat = { tipX = -16, tipY = -12 }, moustache = { lift = 14 },
        brows = { rise = 4 },
        eyes = { lx = 0.6, lid = 0.16 },
        armBack = { handX = -14, handY = -20, bend = 0.34 }, armFront = { handX = 14, handY = -20, bend = 0.34 },
    }) },
    { 6, beam.bent(-8, {
        body = { sy = 1.018, sx = 0.99 }, hat = { tipX = 14, tipY = 14 },
        moustache = { lift = -12 }, eyes = { lx = 0.6 },
        armBack = { handX = 6, handY = 10 }, armFront = { handX = -6, handY = 10 }, legFront = { angle = -7, y = -3 },
    }) },
    { 8, beam.bent(-3, { body = { sy = 1.006 }, hat = { tipX = 2, tipY = 2 }, moustache = { lift = 3 },
        eyes = { lx = 0.6 }, legFront = { angle = -6, y = -3 } }) },
    { 11, rest },
})

-- On each beat he sinks onto one leg, and his tower sways after it.
for _, side in ipairs { -1, 1 } do
    local light = side < 0 and "legFront" or "legBack" -- the leg without weight
    local down = beam.bent(side * 15, {
        body = { sy = 0.92, sx = 1.04, angle = side * 2, x = side * 10 },
        hat = { tipX = -side * 22, tipY = -10 }, moustache = { lift = 14 }, brows = { rise = 4 },
        eyes = { lx = 0.6, lid = 0.16 },
        armBack = { handX = -14 + side * 8, handY = -22, bend = 0.34 },
        armFront = { handX = 14 + side * 8, handY = -22, bend = 0.34 }, [light] = { angle = side * 4, y = -3 },
    })
    local up = beam.bent(-side * 7, {
        body = { sy = 1.025, sx = 0.99, angle = side, x = side * 5 }, hat = { tipX = side * 18, tipY = 14 },
        moustache = { lift = -12 }, eyes = { lx = 0.6 },
        armBack = { handX = 6, handY = 10 }, armFront = { handX = -6, handY = 10 },
        [light] = { angle = side * 8, y = -6 },
    })
    beam:animate(frames, side < 0 and "DAD dance left" or "DAD dance right", 8, {
        { 0, beam:mix(rest, down, 0.85) }, { 1, down }, { 4, up }, { 7, beam:mix(rest, up, 0.25) },
    })
end

for _, lane in ipairs { "LEFT", "DOWN", "UP", "RIGHT" } do
    beam:strike(frames, "DAD " .. lane, beam.sing[lane])
    beam:hold(frames, "DAD HOLD " .. lane, beam.sing[lane], "mouth")
end

-- He lifts his hat.
local function hey(hop, height, lift)
    return beam.bent(6, {
        root = { y = -hop }, body = { sy = height, sx = 2 - height }, mouth = { mouth = "laugh", size = 0.74, y = 14 },
        eyes = { eyes = "happy" }, brows = { rise = 10, cross = -8 }, moustache = { lift = 18 + hop * 0.3 },
        hat = { y = -lift, x = lift * 0.5, angle = lift * 0.3 },
        armFront = { handX = -6 + lift * 0.3, handY = -290 - lift * 0.8, bend = -0.3, thumb = -1 },
        armBack = { handX = -10, handY = -60, bend = 0.5 },
        legBack = { angle = hop * 0.3 }, legFront = { angle = -hop * 0.3 },
    })
end
beam:animate(frames, "DAD HEY", 12, {
    { 0, hey(8, 0.95, 10) }, { 3, hey(38, 1.05, 50) }, { 6, hey(0, 0.92, 34) }, { 8, hey(0, 1.02, 46) },
    { 11, hey(0, 1, 40) },
})

saveAtlas("images/characters/DAD", frames)
