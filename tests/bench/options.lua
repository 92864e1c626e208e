-- Measures the CPU time of the options, without the work of the graphics driver:
--     GALLIUM_NOOP=1 build/drive tests/bench/options.lua
local function frame()
    local began = os.clock()
    frames(1)
    return (os.clock() - began) * 1000
end
-- Returns the average and the longest time of a frame, in milliseconds, while a key is tapped `count` times.
local function tapping(key, count)
    local sum, longest = 0, 0
    for _ = 1, count do
        press(key)
        local down = frame()
        release(key)
        local up = frame()
        sum, longest = sum + down + up, math.max(longest, down, up)
    end
    return sum / count / 2, longest
end
local function holding(key, count)
    local sum, longest = 0, 0
    press(key)
    for _ = 1, count do
        local time = frame()
        sum, longest = sum + time, math.max(longest, time)
    end
    release(key)
    frames(1)
    return sum / count, longest
end
local function memory()
    local file = io.open("/proc/self/statm")
    local _, pages = file:read("*n", "*n")
    file:close()
    return pages * 4 / 1024
end
local function leave()
    run(0.1) -- the list of keys ignores ESCAPE at first
    press("ESCAPE")
    local longest = 0
    while subclass() do longest = math.max(longest, frame()) end
    release("ESCAPE")
    frames(1)
    return longest
end

enter("options.OptionsState")
run(1)
shot("/dev/null") -- draw once before measuring, so that the graphics driver is ready
for _, page in ipairs { "Gameplay", "Graphics", "Visuals", "Controls", "Note Colors" } do
    local open
    for _ = 1, 2 do -- the second time, the page's pictures are loaded already
        if subclass() then leave() end
        call("state.openSelectedSubstate", page)
        open = frame()
        run(0.5)
    end
    local average, longest = tapping("DOWN", 30)
    local heldAverage, heldLongest = holding("RIGHT", 90)
    local swap = page == "Controls" and select(2, tapping("CONTROL", 4)) or 0
    local close = leave()
    local before = memory()
    for _ = 1, 200 do
        call("state.openSelectedSubstate", page)
        frames(1)
        leave()
    end
    print(string.format("%-12s %.1f ms to open, %.1f to close; a frame %.2f to %.1f, with a held key %.2f to %.1f%s; " ..
        "%.1f MB after 200 visits", page, open, close, average, longest, heldAverage, heldLongest,
        swap > 0 and string.format(", a change of mode %.1f", swap) or "", memory() - before))
end
for _ = 1, 2 do
    local began = os.clock()
    enter("options.NoteOffsetState")
    print(string.format("Calibration  %.1f ms to open", (os.clock() - began) * 1000))
    run(1)
end
