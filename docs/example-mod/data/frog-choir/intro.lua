-- A short cutscene: a sentence on a dark screen, before the countdown.
function doStartCountdown()
    if not seenCutscene then return Function_Stop end -- when the song is restarted, there is no cutscene
end

-- The game calls this function because doStartCountdown() has stopped the countdown.
function presongCutscene()
    makeLuaSprite('night')
    makeGraphic('night', screenWidth, screenHeight, '06140F')
    setObjectCamera('night', 'other')
    addLuaSprite('night', true)

    makeLuaText('sentence', 'The pond is listening.', screenWidth, 0, 320)
    setTextSize('sentence', 48)
    setObjectCamera('sentence', 'other')
    addLuaText('sentence')

    runTimer('reading', 2) -- seconds
end

function onTimerCompleted(tag)
    if tag ~= 'reading' then return end
    removeLuaText('sentence')
    doTweenAlpha('dawn', 'night', 0, 0.5)
end

function onTweenCompleted(tag)
    if tag ~= 'dawn' then return end
    removeLuaSprite('night')
    startCountdown()
end
