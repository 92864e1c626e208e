#include "kelvolua/ExtraFunctions.h"

#include "backend/CoolUtil.h"
#include "backend/MusicBeatState.h"
#include "backend/Paths.h"
#include "core/Files.h"
#include "core/Numbers.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/input/gamepad/FlxGamepadInputID.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/math/FlxRandom.h"
#include "flixel/util/FlxSave.h"
#include "kelvolua/InputQueries.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/TambloLua.h"

#include <cmath>

namespace {
using Text = std::string;
using enum InputQueries::State;

// Whether any gamepad has this button in `state`. For an unknown name, the result is true if a gamepad has no
// button in that state.
template<InputQueries::State state> bool anyGamepad(const Text& input) {
    const int button = FlxGamepadInputID::fromString(upperCase(input)).value_or(FlxGamepadInputID::NONE);
    return FlxG::gamepads->anyHasState(button, state);
}

template<InputQueries::State state> bool action(const Text& name) {
    return InputQueries::action<state>(CoolUtil::trim(name));
}

// The name under which the screen's variables hold a save file that a script has opened.
Text slotKey(const Text& name) { return "save_" + name; }

Ref<FlxSave> slot(const Text& name, const Text& function) {
    const Ref<FlxSave> save = MusicBeatState::getVariables().get(slotKey(name)).to<Ref<FlxSave>>();
    if (!save) TambloLua::luaError(function + ": Save file not initialized: " + name);
    return save;
}

void initSaveData(const Text& name, const Text& folder) {
    const Map variables = MusicBeatState::getVariables();
    if (variables.has(slotKey(name)))
        return TambloLua::luaTrace("initSaveData: Save file already initialized: " + name);
    // Put the file into a separate folder. Among the game's save files, it could replace one of them.
    const bool isOwnFolder = folder.find_first_not_of("./\\ ") != folder.npos;
    const auto save = make<FlxSave>();
    save->bind(name, CoolUtil::getSavePath() + "/" + (isOwnFolder ? folder : "kelvoenginemods"));
    variables.set(slotKey(name), save);
}

void flushSaveData(const Text& name) {
    if (const Ref<FlxSave> save = slot(name, "flushSaveData")) save->flush();
}

Value getDataFromSave(const Text& name, const Text& field, const Value& otherwise) {
    const Ref<FlxSave> save = slot(name, "getDataFromSave");
    return save && save->data && save->data.has(field) ? save->data.get(field) : otherwise;
}

void setDataFromSave(const Text& name, const Text& field, const Value& value) {
    if (const Ref<FlxSave> save = slot(name, "setDataFromSave")) save->data.set(field, value);
}

void eraseSaveData(const Text& name) {
    if (const Ref<FlxSave> save = slot(name, "eraseSaveData")) save->erase();
}

// ---- Files

// Returns the path of a file. Scripts must not leave the game's folder: for a file outside, this returns null
// or a path that doesn't exist.
std::optional<Text> resolvePath(const Text& path, bool isAbsolute, bool ignoreMods = false) {
    return isAbsolute ? Paths::inGameFolder(path) : Paths::getPath(path, "TEXT", {}, !ignoreMods);
}

bool checkFileExists(const Text& path, bool isAbsolute) {
    const auto file = resolvePath(path, isAbsolute);
    return file && Files::exists(*file);
}

bool saveFile(const Text& path, const Text& content, bool isAbsolute) {
    const auto file = Paths::inGameFolder(isAbsolute ? path : "tweaks/" + path);
    if (!file) return false;
    try {
        Files::write(*file, content);
        return true;
    } catch (const std::exception& error) {
        TambloLua::luaError("saveFile: Error trying to save " + path + ": " + error.what());
        return false;
    }
}

bool deleteFile(const Text& path, bool ignoreMods, bool isAbsolute) {
    const auto file = resolvePath(path, isAbsolute, ignoreMods);
    if (!file || !Files::exists(*file)) return false;
    try {
        Files::remove(*file);
        return true;
    } catch (const std::exception& error) {
        TambloLua::luaError("deleteFile: Error trying to delete " + path + ": " + error.what());
        return false;
    }
}

List<Text> directoryFileList(const Text& folder) {
    const auto path = Paths::inGameFolder(folder);
    return path && Files::exists(*path) ? List<Text>(Files::list(*path)) : List<Text>();
}

// ---- Texts

bool stringStartsWith(const Text& text, const Text& start) { return text.starts_with(start); }
bool stringEndsWith(const Text& text, const Text& end) { return text.ends_with(end); }
Value stringSplit(const Text& text, const Text& separator) {
    return Value(text).call("split", std::vector<Value>{separator});
}
Text stringTrim(const Text& text) { return CoolUtil::trim(text); }

// ---- Random numbers

// Returns the numbers in a text such as "1, 2". The random functions must not return these numbers.
template<class T, class Read> List<T> excluded(const Text& text, Read read) {
    List<T> numbers;
    if (text.empty()) return numbers;
    for (const Value& piece : stringSplit(text, ",").to<List<Value>>())
        if (const std::optional<T> number = read(CoolUtil::trim(piece.toText()))) numbers.push(*number);
    return numbers;
}

int getRandomInt(int min, int max, const Text& exclude) {
    const auto read = [](const Text& piece) { return std::optional(parseInt(piece).value_or(0)); };
    return FlxG::random->Int(min, max, excluded<int>(exclude, read));
}

double getRandomFloat(double min, double max, const Text& exclude) {
    const auto read = [](const Text& piece) {
        const double number = parseFloat(piece);
        return std::isnan(number) ? std::nullopt : std::optional(number);
    };
    return FlxG::random->Float(min, max, excluded<double>(exclude, read));
}

bool getRandomBool(double chance) { return FlxG::random->Bool(chance); }
}

void ExtraFunctions::addLuaFunctions() {
    LuaFunctions::add("keyboardJustPressed", &InputQueries::keyboard<JustPressed>);
    LuaFunctions::add("keyboardPressed", &InputQueries::keyboard<Pressed>);
    LuaFunctions::add("keyboardReleased", &InputQueries::keyboard<JustReleased>);
    LuaFunctions::add("anyGamepadJustPressed", &anyGamepad<JustPressed>);
    LuaFunctions::add("anyGamepadPressed", &anyGamepad<Pressed>);
    LuaFunctions::add("anyGamepadReleased", &anyGamepad<JustReleased>);
    LuaFunctions::add("gamepadAnalogX", &InputQueries::gamepadAnalogX, {true});
    LuaFunctions::add("gamepadAnalogY", &InputQueries::gamepadAnalogY, {true});
    LuaFunctions::add("gamepadJustPressed", &InputQueries::gamepad<JustPressed>);
    LuaFunctions::add("gamepadPressed", &InputQueries::gamepad<Pressed>);
    LuaFunctions::add("gamepadReleased", &InputQueries::gamepad<JustReleased>);
    LuaFunctions::add("keyJustPressed", &action<JustPressed>);
    LuaFunctions::add("keyPressed", &action<Pressed>);
    LuaFunctions::add("keyReleased", &action<JustReleased>);
    LuaFunctions::add("initSaveData", &initSaveData, {"kelvoenginemods"});
    LuaFunctions::add("flushSaveData", &flushSaveData);
    LuaFunctions::add("getDataFromSave", &getDataFromSave);
    LuaFunctions::add("setDataFromSave", &setDataFromSave);
    LuaFunctions::add("eraseSaveData", &eraseSaveData);
    LuaFunctions::add("checkFileExists", &checkFileExists);
    LuaFunctions::add("saveFile", &saveFile);
    LuaFunctions::add("deleteFile", &deleteFile);
    LuaFunctions::add("getTextFromFile", &Paths::getTextFromFile);
    LuaFunctions::add("directoryFileList", &directoryFileList);
    LuaFunctions::add("stringStartsWith", &stringStartsWith);
    LuaFunctions::add("stringEndsWith", &stringEndsWith);
    LuaFunctions::add("stringSplit", &stringSplit);
    LuaFunctions::add("stringTrim", &stringTrim);
    LuaFunctions::add("getRandomInt", &getRandomInt, {2147483647, ""});
    LuaFunctions::add("getRandomFloat", &getRandomFloat, {1, ""});
    LuaFunctions::add("getRandomBool", &getRandomBool, {50});
}
