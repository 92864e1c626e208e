-- The question of whether to install a new version, and the ways in which the update can fail. No server runs
-- at the address that this scenario sets.
local function text() return get("state.progTxt.text") end
set("backend.ClientPrefs.data.checkForUpdates", 1)
set("states.TitleState.updateVersion", "Tweak 9")
enter("states.OutdatedState")
expect(get("state.warnText.text"):find("MODHAVEN") and get("state.warnText.text"):find("UPDATE : Tweak 9$"),
    "the text names the page and the new version")
run(0.5)
tap("ENTER")
run(1)
expect(class() == "states.OutdatedState", "the question stays open")

set("backend.ClientPrefs.data.checkForUpdates", 2)
enter("states.OutdatedState")
tap("ENTER")
run(0.5)
expect(class() == "states.OutdatedState", "an ENTER pressed right after the start doesn't accept the update")
press("ENTER") press("ESCAPE") frames(1) release("ENTER") release("ESCAPE")
until_(function() return class() == "states.UpdatingState" end, 2)
expect(not get("states.OutdatedState.leftState"),
    "pressing ENTER and ESCAPE together doesn't skip the update as well")
expect(text():find("This build has no update address"), "the text says that there is no server for updates")
expect(get("states.UpdatingState.updateVersion") == "Tweak 9", "the screen has the version that was offered")

set("backend.VersionFile.address", "http://127.0.0.1:1/version")
os.execute("touch -d yesterday QZRSorvelDparlo.zip.unsaved-1")
enter("states.UpdatingState")
expect(not io.open("QZRSorvelDparlo.zip.unsaved-1"), "the unfinished download of an earlier game is deleted")
run(0.2)
expect(text():find("127.0.0.1") and text():find("unchanged"),
    "the text gives the reason and says that the game is unchanged")
local archive = get("state.file.nativePath")
io.open(archive, "w"):close()
call("state.install")
expect(text():find("checksum is missing"), "a download that can't be checked isn't installed")
expect(not io.open(archive), "the refused download is deleted")
expect(not isOver(), "the game stays open, so that the player can read the text")
io.open(archive, "w"):close()
tap("ESCAPE")
expect(isOver() and get("states.UpdatingState.leftState"), "ESCAPE closes the game")
expect(not io.open(archive), "a cancelled download is deleted")
