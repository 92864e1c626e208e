-- The songs that ship can be played through without a miss, by two fingers a hand.
local keys = {[0] = "LEFT", "DOWN", "UP", "RIGHT"}
local function song(field) return get("state." .. field) end

local function playerNotes()
    local notes = {}
    for _, section in ipairs(get("states.PlayState.SONG.notes")) do
        for _, note in ipairs(section.sectionNotes) do
            if note[2] < 4 then notes[#notes + 1] = {time = note[1], lane = note[2], length = note[3]} end
        end
    end
    table.sort(notes, function(a, b) return a.time < b.time end)
    return notes
end

-- The longest run at one finger's limit, and how many lanes are asked for at once.
local function demands(notes)
    local last, shortest, together = {}, math.huge, 0
    for i, note in ipairs(notes) do
        shortest = math.min(shortest, note.time - (last[note.lane] or -math.huge))
        last[note.lane] = note.time + note.length
        local count = 1
        while notes[i + count] and notes[i + count].time - note.time < 1 do count = count + 1 end
        together = math.max(together, count)
    end
    return shortest, together
end

for _, name in ipairs({"low-tide-hello", "rope-and-kettle", "fog-horn-race"}) do
    local counts = {}
    for _, difficulty in ipairs({"-easy", "", "-hard"}) do
        set("backend.Mods.currentModDirectory", "tweak1")
        call("backend.Song.loadFromJson", name .. difficulty, name)
        local notes = playerNotes()
        counts[#counts + 1] = #notes
        local shortest, together = demands(notes)
        expect(shortest >= 100 and together <= 2, name .. difficulty .. " can be played by a person")

        enter("states.PlayState")
        set("state.visible", false) -- nobody looks
        local held, next = {}, 1
        local function isOver() return class() ~= "states.PlayState" or song("endingSong") end
        while not isOver() do
            local now = get("backend.Conductor.songPosition")
            for lane, till in pairs(held) do
                if now >= till then release(keys[lane]) held[lane] = nil end
            end
            while notes[next] and now >= notes[next].time - 8 do
                local note = notes[next]
                if held[note.lane] then release(keys[note.lane]) frames(1) end
                press(keys[note.lane])
                held[note.lane] = note.time + math.max(50, note.length + 20)
                next = next + 1
            end
            frames(1)
        end
        for lane in pairs(held) do release(keys[lane]) end
        expect(song("songMisses") == 0 and next > #notes, name .. difficulty .. " ends without a miss")
        expect(song("songHits") == #notes, "with every note hit")
        run(2)
    end
    expect(counts[1] < counts[2] and counts[2] < counts[3], name .. " gets harder")
end
