-- Measures the CPU time of songs, without the work of the graphics driver:
--     GALLIUM_NOOP=1 build/drive tests/bench/song.lua

-- Prints how long a song takes to load and how long its frames take. The song has `count` notes, one every
-- `gap` milliseconds. The game plays it by itself for `seconds` seconds.
local function measure(what, count, gap, seconds)
    local notes = {}
    for i = 0, count - 1 do notes[#notes + 1] = string.format("[%.2f, %d, %d]", 500 + i * gap, i % 8, i % 16 == 0 and 300 or 0) end
    save("assets/shared/data/measured/measured.json", '{"song": "Test", "bpm": 150, "speed": 2, "needsVoices": true,' ..
        '"player1": "bf", "player2": "dad", "gfVersion": "gf", "stage": "stage", "format": "kelvo_v1", "events":' ..
        '[[1000, [["Hey!", "", ""], ["Add Camera Zoom", "", ""]]]], "notes": [{"sectionBeats": 4, "mustHitSection": true,' ..
        '"sectionNotes": [' .. table.concat(notes, ",") .. ']}]}')
    local began = os.clock()
    call("backend.Song.loadFromJson", "measured", "measured")
    enter("states.PlayState")
    print(string.format("%s: %.0f ms until it is there", what, (os.clock() - began) * 1000))

    set("state.cpuControlled", true)
    shot("/dev/null") -- draw once before measuring, so that the graphics driver is ready
    local times, sum = {}, 0
    while get("backend.Conductor.songPosition") < seconds * 1000 do
        local start = os.clock()
        frames(1)
        times[#times + 1] = (os.clock() - start) * 1000
        sum = sum + times[#times]
    end
    table.sort(times)
    print(string.format("%s: %.2f ms a frame, %.1f ms the longest", what, sum / #times, times[#times]))
end

measure("a song", 300, 100, 20)
measure("100000 notes", 100000, 1.8, 10)
for i = 1, 10 do
    save("assets/shared/scripts/busy" .. i .. ".lua", [[
        local time = 0
        function onUpdate(elapsed) time = time + elapsed end
        function onUpdatePost(elapsed) setProperty('iconP1.angle', math.sin(time)) end
        function goodNoteHit(index, lane, kind, isHold) end
        function onStepHit() end]])
end
measure("a song with ten scripts", 300, 100, 20)
