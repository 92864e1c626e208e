-- A modchart: the receptors sway to the music, and the player's spin once in each bar.
local startX, startY = {}, {}

function onSongStart()
    for i = 0, 7 do
        startX[i] = getPropertyFromGroup('strumLineNotes', i, 'x')
        startY[i] = getPropertyFromGroup('strumLineNotes', i, 'y')
    end
end

function onUpdatePost()
    if not startX[0] then return end -- the song hasn't started yet
    local beat = getSongPosition() / crochet
    for i = 0, 7 do
        local angle = (beat / 2 + i / 4) * math.pi
        setPropertyFromGroup('strumLineNotes', i, 'x', startX[i] + 12 * math.cos(angle))
        setPropertyFromGroup('strumLineNotes', i, 'y', startY[i] + 20 * math.sin(angle))
    end
end

function onBeatHit()
    if curBeat % 4 ~= 0 then return end
    for i = 4, 7 do -- the player's receptors
        local angle = getPropertyFromGroup('strumLineNotes', i, 'angle')
        noteTweenAngle('spin' .. i, i, angle + 360, crochet / 500, 'quadOut')
    end
end
