#include "../backend/GameFolder.h"
#include "backend/ClientPrefs.h"
#include "backend/MusicBeatState.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "kelvolua/CustomFlxColor.h"
#include "kelvolua/HScript.h"
#include "std/registerStandardClasses.h"

namespace {
class HScriptHostTest : public GameFolder {
protected:
    HScriptHostTest() {
        registerStandardClasses();
        registerClasses<CustomFlxColor>();
        ClientPrefs::start();
        FlxG::state = make<MusicBeatState>();
        clearTraceLog();
    }
    ~HScriptHostTest() override {
        for (const Ref<HScript>& script : scripts) script->destroy();
        FlxG::state = nullptr;
    }
    Ref<HScript> start(const std::string& file, const Value& values = {}) {
        scripts.push_back(make<HScript>(nullptr, file, values));
        return scripts.back();
    }
    static Value call(const Ref<HScript>& script, const std::string& name) {
        const Ref<IrisCall> made = script->executeCode(name);
        return made ? made->returnValue : Value("no answer");
    }
    static bool isLogged(const std::string& text) { return traceLog().find(text) != std::string::npos; }

    std::vector<Ref<HScript>> scripts;
};

TEST_F(HScriptHostTest, TellsFilesFromCode) {
    write("tweaks/pond/scripts/a.hx", "function where() return this.modFolder + ' ' + this.name;");
    const auto inMod = start("tweaks/pond/scripts/a.hx");
    EXPECT_EQ(call(inMod, "where"), Value("pond tweaks/pond/scripts/a.hx"));
    const auto odd = start("tweaks\\pond\\scripts\\a.hx");
    EXPECT_EQ(call(odd, "where"), Value("null tweaks/pond/scripts/a.hx"));
    EXPECT_EQ(odd->origin, "tweaks\\pond\\scripts\\a.hx");
    EXPECT_EQ(call(start("function f() // a/b\n return 4 / 2;"), "f"), Value(2));
    EXPECT_THROW(start("no/such.hx"), Error);
    EXPECT_THROW(start("throw 'early'"), ThrownValue);
    EXPECT_FALSE(Iris::instances.has(Value("")) && call(inMod, "where").isNull());
}

TEST_F(HScriptHostTest, FindsNamesFromNearToFar) {
    FlxG::state->ID = 7;
    const auto script =
        start("var own = ID;\n"
              "function all() { var FlxG = 1; return [own, ID, FlxG, noSuchThing, Std.int(2.5)]; }\n"
              "function hide() { ID = 3; return [ID, game.ID]; }");
    EXPECT_EQ(call(script, "all").toText(), "[7,7,1,null,2]");
    FlxG::state->ID = 8;
    EXPECT_EQ(call(script, "all").toText(), "[7,8,1,null,2]");
    EXPECT_EQ(call(script, "hide").toText(), "[3,8]");
}

TEST_F(HScriptHostTest, BringsValuesForATime) {
    const auto script = start("function all() return [a, Math == 5, b];", Record{{"a", 1}, {"Math", 5}});
    EXPECT_EQ(call(script, "all").toText(), "[1,true,null]");
    script->set_varsToBring(Record{{"b", 2}});
    EXPECT_EQ(call(script, "all").toText(), "[null,false,2]");
    EXPECT_EQ(call(script, "missing"), Value("no answer"));
    EXPECT_EQ(script->executeCode(std::nullopt), nullptr);
}

// A destroyed script must not keep its screen, with all its images, in memory.
TEST_F(HScriptHostTest, LetsItsScreenGo) {
    const Weak<FlxState> screen = FlxG::state;
    const auto script =
        start("var all = [game, this, () -> all]; setVar('script', all); function f() return all;");
    EXPECT_EQ(call(script, "f").to<List<Value>>().size(), 3);
    script->destroy();
    EXPECT_EQ(call(script, "f"), Value("no answer"));
    scripts.clear();
    FlxG::state->destroy();
    FlxG::state = nullptr;
    Object::sweep();
    EXPECT_FALSE(screen.lock());
}

TEST_F(HScriptHostTest, ColorsChangeForAll) {
    const std::pair<const char*, unsigned> cases[] = {
        {"FlxColor.fromRGB(300, -5, 128)", 0xFFFF0080},
        {"FlxColor.fromHSB(-30, 1, 1)", 0xFFFF0000},
        {"FlxColor.fromHSB(-60, 1, 1)", 0},
        {"FlxColor.fromHSB(Math.NaN, 1, 1)", 0},
        {"FlxColor.fromHSL(60, 1, 0.5, 0.5)", 0x80FFFF00},
        {"FlxColor.fromString('magenta')", 0xFFFF00FF},
        {"FlxColor.fromString('ff8000')", 0},
        {"FlxColor.RED", 0xFFFF0000},
    };
    for (const auto& [code, color] : cases)
        EXPECT_EQ(call(start("function f() return " + std::string(code) + ";"), "f"), Value(int(color)))
            << code;
    start("FlxColor.RED = 5");
    EXPECT_EQ(call(start("function f() return FlxColor.RED;"), "f"), Value(5));
    start("FlxColor.RED = 0xFFFF0000");
}
}
