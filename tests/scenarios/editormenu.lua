-- The menu of the editors: choosing a mod, opening each editor and coming back.
local function bar() return get("state.directoryTxt.text") end
local function alpha(row) return get("state.grpTexts.members[" .. row .. "].alpha") end
local function menu()
    enter("states.editors.MasterEditorMenu")
    frames(2)
end

set("backend.Mods.currentModDirectory", "gone")
menu()
expect(bar() == "< NO MOD DIRECTORY LOADED >", "a mod that doesn't exist isn't chosen")
tap("UP")
local last = #get("state.options") - 1
expect(get("state.curSelected") == last and alpha(last) == 1 and alpha(0) == 0.6,
    "keys work while the screen fades in")
tap("LEFT")
expect(bar() == "< LOADED MOD DIRECTORY: TWEAK1 >", "the lists of editors and mods wrap around")
expect(get("backend.Mods.currentModDirectory") == "tweak1", "the editors use the chosen mod")
menu()
expect(bar() == "< LOADED MOD DIRECTORY: TWEAK1 >", "the mod is still chosen when the menu opens again")

-- Once an editor was chosen, further keys are ignored until it opens.
tap("ENTER")
tap("ESCAPE")
tap("RIGHT")
until_(function() return class() == "states.editors.ChartingState" end, 3)
expect(get("backend.Mods.currentModDirectory") == "tweak1", "the editor opens with the mod that was chosen")

-- Into the other editors and back by gamepad.
local function push(button)
    pad(button, true)
    frames(1)
    pad(button, false)
    frames(1)
end
local function await(screen) until_(function() return class() == "states.editors." .. screen and not subclass() end, 3) end
for label, editor in pairs { ["Character Editor"] = "CharacterEditorState", ["Stage Editor"] = "StageEditorState",
    ["Week Editor"] = "WeekEditorState", ["Note Splash Editor"] = "NoteSplashEditorState" } do
    menu()
    for _, option in ipairs(get("state.options")) do
        if option == label then break end
        push("DPAD_DOWN")
    end
    push("A")
    await(editor)
    push("B")
    await("MasterEditorMenu")
    expect(get("flixel.FlxG.sound.music.volume") == 1, "the menu's music plays at its full volume")
end

-- The main menu opens with the mod that was chosen for the editors.
os.execute("mkdir -p tweaks/zebra")
menu()
tap("RIGHT")
expect(bar() == "< LOADED MOD DIRECTORY: ZEBRA >", bar())
tap("ESCAPE")
until_(function() return class() == "states.MainMenuState" end, 3)
expect(get("states.MainMenuState.curTweakName") == "zebra",
    "the main menu has the mod that was chosen for the editors")
