-- Plays the game as it ships, from the start to a game over, and checks that no file is missing.
local function await(screen)
    until_(function() return class() == "states." .. screen and not subclass() end, 5)
end

until_(function() return class() == "states.FlashingState" end, 1)
tap("ESCAPE")
await("TitleState")
until_(function() return get("state.skippedIntro") end, 15)
tap("ENTER")
await("MainMenuState")
mouse(670, 80)
frames(2)
click()
await("FreeplayState")
tap("DOWN")
tap("SPACE")
run(0.5)
tap("ESCAPE")
tap("ENTER")

-- A song with good hits, bad hits and misses, a pause, a game over and another try.
await("PlayState")
until_(function() return get("state.startedCountdown") end, 5)
run(5)
set("state.cpuControlled", true)
run(15)
set("state.cpuControlled", false)
for _ = 1, 20 do
    for _, key in ipairs { "LEFT", "DOWN", "UP", "RIGHT" } do tap(key) end
    run(0.1)
end
tap("ENTER")
expect(subclass() == "substates.PauseSubState", "the song is paused")
run(0.5)
tap("ENTER")
run(0.5)
set("state.health", 0)
until_(function() return get("state.isDead") end, 1)
run(3)
tap("ENTER")
until_(function() return class() == "states.PlayState" and not get("state.isDead") end, 10)

for _, complaint in ipairs { "returning null", "NOT FOUND", "issing", "rror" } do
    local at = log():find(complaint, 1, true)
    expect(not at, "the log reports no missing file: " .. (at and log():sub(math.max(1, at - 60), at + 100) or ""))
end
