-- Sounds follow the virtual time of scenarios.
local function number(value, bytes)
    local text = ""
    for _ = 1, bytes do
        text = text .. string.char(value % 256)
        value = math.floor(value / 256)
    end
    return text
end

-- Two seconds of a tone, 16 bits, one channel.
local samples = {}
for i = 0, 2 * 44100 - 1 do
    samples[#samples + 1] = number(math.floor(8000 * math.sin(i * 0.06)) % 65536, 2)
end
local data = table.concat(samples)
local file = io.open("tone.wav", "wb")
file:write("RIFF", number(36 + #data, 4), "WAVEfmt ", number(16, 4), number(1, 2), number(1, 2), number(44100, 4),
    number(88200, 4), number(2, 2), number(16, 2), "data", number(#data, 4), data)
file:close()

call("flixel.FlxG.sound.playMusic", "tone.wav", 0.5)
local music = "flixel.FlxG.sound.music."
expect(get(music .. "playing") and get(music .. "length") == 2000, "the music plays")
run(1)
expect(math.abs(get(music .. "time") - 1000) < 1, "the music's position follows the frames")
set(music .. "pitch", 2)
run(0.25)
expect(math.abs(get(music .. "time") - 1500) < 1, "the music's position follows its pitch")
run(0.5)
expect(math.abs(get(music .. "time") - 500) < 1, "the music starts again after its end")

call(music .. "pause")
run(0.5)
expect(math.abs(get(music .. "time") - 500) < 1 and not get(music .. "playing"),
    "the paused music keeps its position")
call(music .. "fadeIn", 0.5, 0, 0.8)
run(0.25)
expect(math.abs(get(music .. "volume") - 0.4) < 0.02, "the volume has reached half of the fade's target")
run(0.3)
expect(get(music .. "volume") == 0.8, "the volume has reached the fade's target")
enter("tests.SpriteScreen", 0, 0)
expect(get(music .. "playing"), "the music goes on after a change of the screen")

call("flixel.FlxG.sound.play", "missing.wav")
frames(1)
expect(get("flixel.FlxG.sound.list.length") == 0, "a missing sound isn't added to the list")
