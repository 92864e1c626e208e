-- Measures the CPU time that free play needs to start the preview of a song, and to open the question about its
-- score. Then measures the credits with 500 cards:
--     GALLIUM_NOOP=1 build/drive tests/bench/credits.lua
local function time(action, count)
    local began = os.clock()
    action()
    return (os.clock() - began) * 1000 / (count or 1)
end
local function frame() frames(1) end

enter("states.FreeplayState")
run(1)
for _ = 1, 3 do
    press("SPACE")
    local listen = time(frame)
    release("SPACE")
    run(0.3)
    tap("ESCAPE")
    press("R")
    local ask = time(frame)
    release("R")
    run(0.5)
    tap("ESCAPE")
    print(string.format("Song      %.1f ms until one listens, %.1f for the question", listen, ask))
    tap("DOWN")
end

local cards = {}
for i = 1, 500 do
    cards[i] = ('{"name": "Somebody %d", "roles": "One role and another", "quote": "Two lines of words that mean little, %d", "icon": "lantern"}')
        :format(i, i)
end
save("assets/shared/data/credits.json", '{"credits": [' .. table.concat(cards, ",") .. "]}")
for _ = 1, 2 do -- the second time, the pictures are loaded already
    local open = time(function() enter("states.SorvelCreditsState") end)
    local rest = time(function() frames(200) end, 200)
    press("DOWN") press("SHIFT")
    local scroll = time(function() frames(600) end, 600)
    release("DOWN") release("SHIFT")
    print(string.format("Credits   %.1f ms to open; a frame %.2f, scrolling %.2f", open, rest, scroll))
end
