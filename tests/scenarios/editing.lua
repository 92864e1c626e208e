-- What all editors share: questions, unsaved work, the window, errors and files.
local prompts = "states.editors.content."
local function isAsked(name) return subclass() == prompts .. name end
local function message() return get("state.outputTxt.text") end
local function edit(text)
    clickOn(100, 118)
    with("CONTROL", "A")
    write(text)
    clickOn(640, 600)
end
enter("tests.EditorScreen")
expect(get("flixel.FlxG.mouse.visible"), "the pointer is there")
tap("ESCAPE")
run(1)
expect(class() == "states.editors.MasterEditorMenu", "a key leaves an editor without work")
set("backend.Mods.currentModDirectory", "tweak1")
enter("tests.EditorScreen")

-- Whoever types can save what is there; Escape only ends the typing.
local folder = "tweaks/tweak1/data/"
clickOn(100, 118)
write("draft")
dialog(folder .. "draft")
with("CONTROL", "S")
frames(2)
expect(read(folder .. "draft.txt") == "draft" and not get("state.unsavedProgress"), "the text is saved as it stands")
clickOn(100, 118)
tap("ESCAPE")
run(1)
expect(class() == "tests.EditorScreen" and not get("backend.ui.KelvoUIInputText.focusOn"), "nobody is thrown out in mid-word")

-- A question takes no answer in its first moment, then keys and buttons.
edit("a")
dialog(folder .. "notes v1.2")
call("state.save")
edit("b")
frames(2)
expect(message() == "Saved to: " .. folder .. "notes v1.2.txt", "it has the extension of its kind")
expect(log():find("File dialog at [^\n]*/" .. folder .. "notes.txt"), "the dialog starts where the files are")
expect(get("state.unsavedProgress"), "what changed meanwhile isn't saved")

closeWindow()
frames(1)
expect(isAsked("ExitConfirmationPrompt"), "the window asks")
closeWindow()
frames(1)
expect(not isOver() and not get("substate.subState"), "once")
tap("ESCAPE")
expect(isAsked("ExitConfirmationPrompt"), "a key in the first moment is no answer")
run(0.2)
tap("ESCAPE")
expect(not subclass() and not isOver(), "and stays open")

-- Loading asks first, and over the question the window does.
dialog(folder .. "notes v1.2.txt")
call("state.open")
frames(2)
expect(isAsked("Prompt"), "the new text is about to go")
closeWindow()
frames(1)
expect(isAsked("ExitConfirmationPrompt"), "the window's question lies on top")
answer("Cancel")
expect(isAsked("Prompt") and get("state.text") == "b", "the first question waits")
answer("OK")
expect(not subclass() and get("state.text") == "a", "the file is there")
expect(not get("state.unsavedProgress"), "and nothing else")

-- Errors leave the editor open.
dialog(folder .. "none.json")
call("state.open")
frames(2)
expect(message():find("none.json"), "a missing file is named")
expect(get("state.fileDialog.completed"), "and another can be chosen")
set("state.isTorn", true)
run(1)
expect(message() == "Error: the text is torn", "an error is told")
expect(get("state.outputTxt.time") < 2.1, "once, though it comes in every frame")
set("state.isTorn", false)
dialog("", folder .. "a.json", folder .. "b.json")
call("state.save")
frames(2)
call("state.save")
frames(2)
expect(get("state.fileDialog.path") == folder .. "a.json.txt", "one answer for each dialog")

-- With everything saved the window closes at once.
closeWindow()
expect(isOver(), "nothing is lost")
