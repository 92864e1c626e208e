-- Measures the CPU time of the chart editor with ten minutes of music, 10,000 notes and 500 events:
--     GALLIUM_NOOP=1 build/drive tests/bench/charting.lua
local function write(path, text)
    os.execute("mkdir -p '" .. path:match("(.*)/") .. "'")
    local file = assert(io.open(path, "wb"))
    file:write(text)
    file:close()
end
local function number(value) -- as four bytes, the lowest first
    return string.char(value % 256, math.floor(value / 256) % 256, math.floor(value / 65536) % 256, 0)
end
local samples = ("\128"):rep(600 * 8000)
write("assets/songs/long/Inst.ogg", "RIFF" .. number(#samples + 36) .. "WAVEfmt " .. number(16) .. "\1\0\1\0" ..
    number(8000) .. number(8000) .. "\1\0\8\0data" .. number(#samples) .. samples)

-- Opens a chart with the notes in sections of this many beats.
local function open(beats)
    local sections, events = {}, {}
    for i = 0, 9999 do
        local section = math.floor(i * 60 / (400 * beats)) + 1
        sections[section] = sections[section] or {}
        table.insert(sections[section], string.format("[%d, %d, %d]", i * 60, i % 8, i % 16 == 0 and 300 or 0))
    end
    for i, notes in ipairs(sections) do
        sections[i] = string.format('{"sectionBeats": %d, "sectionNotes": [%s]}', beats, table.concat(notes, ","))
    end
    for i = 1, 500 do events[i] = string.format('[%d, [["Hey!", "", ""]]]', i * 1200) end
    write("assets/shared/data/long/long.json", '{"song": "Long", "bpm": 150, "format": "kelvo_v1", "player1": "bf",' ..
        '"player2": "dad", "events": [' .. table.concat(events, ",") .. '], "notes": [' .. table.concat(sections, ",") .. "]}")
    call("backend.Song.loadFromJson", "long", "long")
    enter("states.editors.ChartingState")
end

local function measure(what, act)
    local start = os.clock()
    act()
    print(string.format("%-20s %6.1f ms", what, (os.clock() - start) * 1000))
end
local function frameTimes(what, count)
    local sum, longest = 0, 0
    for _ = 1, count do
        local start = os.clock()
        frames(1)
        local time = (os.clock() - start) * 1000
        sum, longest = sum + time, math.max(longest, time)
    end
    print(string.format("%-20s %6.2f ms a frame, %.1f ms the longest", what, sum / count, longest))
end
local function command(key)
    press("CONTROL")
    tap(key)
    release("CONTROL")
    frames(1)
end

open(4)
measure("opening it again", function() open(4) end)
run(1)
tap("SPACE")
frameTimes("playing", 1200)
tap("SPACE")
press("S")
frameTimes("scrolling", 300)
release("S")
measure("zoom", function() tap("X") end)
measure("play-test", function() tap("F12") frames(1) end)

open(1500)
run(1)
measure("selecting all", function() command("A") end)
measure("copying", function() command("C") end)
measure("pasting", function() command("V") end)
measure("dropping", function() click() frames(1) end)
measure("undo", function() command("Z") end)
measure("backup", function() call("state.backUp") end)
