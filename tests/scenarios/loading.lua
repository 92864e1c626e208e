-- The loading screen loads what a song needs. Before another song, it frees old pictures if they take much
-- memory.
local function kept(picture) return get("backend.Paths.currentTrackedAssets")["images/" .. picture .. ".png"] end
local function chart(name, events)
    save("assets/shared/data/" .. name .. "/" .. name .. ".json",
        '{"song": "Test", "bpm": 150, "speed": 2, "needsVoices": true, "player1": "bf", "player2": "bf", "gfVersion": "gf",' ..
        '"stage": "stage", "format": "kelvo_v1", "events": [' .. events .. '], "notes": []}')
    call("backend.Song.loadFromJson", name, name)
end

local events = '[60000, [["Change Character", "dad", "dad"], ["Play Sound", "hitsound", ""]]]'
chart("visited", events)
local opponent = "characters/" .. read("assets/shared/characters/dad.json"):match('"image": "characters/([^"]+)"')
expect(not kept(opponent), "the opponent's image isn't loaded yet")
call("states.LoadingState.prepareToSong")
frames(1)
expect(kept(opponent), "the image of a character that comes later in the song is loaded")
expect(get("backend.Paths.currentTrackedSounds")["assets/shared/sounds/hitsound.ogg"],
    "the sound of a later event is loaded")

save("assets/shared/scripts/large.hx", [[
import openfl.display.BitmapData;
import states.FreeplayState;
import states.LoadingState;
function onCreatePost() { Paths.cacheBitmap('images/large.png', null, new BitmapData(16384, 16384)); }
function onEvent(name) {
    Paths.clearStoredMemory(); // as if no other screen needed them
    if (name == 'Prepare') LoadingState.prepareToSong();
    LoadingState.loadAndSwitchState(new FreeplayState());
}
]])
local function leave(event)
    call("state.triggerEvent", event, "", "", 0)
    until_(function() return class() == "states.FreeplayState" end)
end
for _, event in ipairs({"Leave", "Prepare"}) do
    enter("states.PlayState")
    expect(kept("large") and kept(opponent), "the large image and the opponent's are loaded")
    chart("after-" .. event:lower(), events)
    leave(event)
    expect(not kept("large"), "the large image is freed before another song")
    expect((kept(opponent) ~= nil) == (event == "Prepare"),
        "the opponent's image stays only if the next song was prepared")
end
enter("states.PlayState")
leave("Leave")
expect(kept("large"), "the large image stays for the same song")
