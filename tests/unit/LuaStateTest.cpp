#include "lua/LuaState.h"

#include "core/core.h"
#include "lua/LuaFunction.h"

#include <gtest/gtest.h>

namespace {
// Functions for the scripts: "echo" returns its first argument, "keep" stores its arguments, "fail" throws,
// "where" returns the script's file and current line, and "hook" calls the script's onHook().
struct TestState : LuaState {
    Value callGame(std::string_view name, Arguments arguments) override {
        if (name == "keep") kept.assign(arguments.begin(), arguments.end());
        if (name == "where") return where();
        if (name == "fail") throw Error("it %s failed");
        if (name == "hook") {
            const LuaResult result = call("onHook", arguments);
            if (result.status == LuaResult::Failed) throw Error(result.value.toText());
            return result.value;
        }
        return name == "echo" && !arguments.empty() ? arguments[0] : Value();
    }
    std::vector<Value> kept;
};

class LuaStateTest : public testing::Test {
protected:
    LuaStateTest() {
        for (const char* name : {"echo", "keep", "fail", "hook", "where"}) state->addFunction(name);
    }
    ~LuaStateTest() override {
        state->kept.clear();
        state->close();
    }
    // Returns the value of a Lua expression as text, or its error.
    std::string eval(const std::string& expression) {
        const LuaResult result = state->run("return " + expression, "=test");
        return (result.status == LuaResult::Failed ? "error: " : "") + result.value.toText();
    }

    Ref<TestState> state = new TestState;
};

TEST_F(LuaStateTest, readsValuesFromLua) {
    const std::pair<const char*, const char*> cases[] = {
        {"{10, 20}", "[10,20]"},
        {"{x = 1, [2] = 5, [1.5] = 6, [true] = 7}", "{1.5: 6, 2: 5, x: 1}"},
        {"{}", "{}"},
        {"{[3] = 'c'}", "[null,null,c]"},
        {"{[0] = 'a', 'b'}", "{0: a, 1: b}"},
        {"{[-1] = 'a'}", "{-1: a}"},
        {"'a\\0b' == echo('a\\0b')", "true"},
        {"io.stdout", "null"},
        {"{{1, {y = 2}}, print}", "[[1,{y: 2}],<function>]"},
        {"{[1000001] = 1}", "error: index 1000001 lies far outside the list"},
        {"_G", "error: table nested too deeply"},
    };
    for (const auto& [lua, text] : cases) EXPECT_EQ(eval(lua), text) << lua;
    for (const int whole : {-1, 0, 2, 255})
        EXPECT_TRUE(state->run("return " + std::to_string(whole), "=").value.isInt());
    for (const double other : {-2., 1.5, 256.})
        EXPECT_TRUE(state->run("return " + std::to_string(other), "=").value.isFloat());
}

TEST_F(LuaStateTest, writesValuesToLua) {
    state->set("record", Record{{"list", List<int>{1, 2, 3}}, {"none", Value()}, {"text", "t"}});
    EXPECT_EQ(eval("#record.list + record.list[3] .. record.text .. tostring(record.none)"), "6tnil");

    Map byObject, byNumber;
    byObject.set("a", 1);
    byNumber.set(5, 1);
    state->set("maps", List<Value>{byObject, byNumber, Value(&LuaState::classTable()), 4});
    EXPECT_EQ(eval("maps[1].a .. type(maps[2]) .. type(maps[3]) .. maps[4]"), "1nilnil4");

    const List<Value> endless;
    endless.push(endless);
    EXPECT_EQ(state->call("print", std::vector<Value>{endless}).value.toText(), "table nested too deeply");
    endless.clear();
}

TEST_F(LuaStateTest, tellsWhatBecameOfACall) {
    state->run("number = 1; function fine(a, b) return a + b end; function odd() error({}) end", "=test");
    const std::vector<Value> numbers = {1, 2};
    EXPECT_EQ(state->call("fine", numbers).value, Value(3));
    EXPECT_EQ(state->call("none").status, LuaResult::Missing);
    EXPECT_EQ(state->call("number").status, LuaResult::NoFunction);
    const LuaResult odd = state->call("odd");
    EXPECT_EQ(odd.status, LuaResult::Failed);
    EXPECT_EQ(odd.value, Value(""));
    EXPECT_EQ(state->run("x = = 1", "@songs/a.lua").value,
              Value("songs/a.lua:1: unexpected symbol near '='"));
}

TEST_F(LuaStateTest, turnsErrorsOfTheGameIntoLuaErrors) {
    EXPECT_EQ(eval("select(2, pcall(fail))"), "it %s failed");
    EXPECT_EQ(eval("fail()"), "error: it %s failed");
    EXPECT_EQ(eval("type(select(2, pcall(echo, _G)))"), "string");
}

TEST_F(LuaStateTest, answersCoroutines) {
    // A coroutine of the script calls the game, which calls the script again.
    const char* code = "function onHook(n) return n + 1 end\n"
                       "local answers = {}\n"
                       "local c = coroutine.wrap(function(a) while true do\n"
                       "  a = coroutine.yield(hook(a) .. where()) end end)\n"
                       "for i = 1, 3 do answers[i] = c(i) end\n"
                       "return answers";
    EXPECT_EQ(state->run(code, "@a.lua").value.toText(), "[2a.lua:4,3a.lua:4,4a.lua:4]");
    EXPECT_FALSE(state->isRunning());
}

TEST_F(LuaStateTest, endsEndlessRecursion) {
    state->run("function onHook() return hook() end", "=test");
    const LuaResult result = state->call("onHook");
    EXPECT_EQ(result.status, LuaResult::Failed);
    EXPECT_NE(result.value.toText().find("overflow"), std::string::npos) << result.value.toText();
    EXPECT_EQ(eval("echo(1)"), "1");
}

TEST_F(LuaStateTest, ignoresMetatablesOfItsGlobals) {
    state->run("setmetatable(_G, {__index = error, __newindex = error})", "=test");
    EXPECT_EQ(state->call("onUpdate").status, LuaResult::Missing);
    state->set("x", 1);
    EXPECT_EQ(state->get("x"), Value(1));
    EXPECT_TRUE(state->get("y").isNull());
}

TEST_F(LuaStateTest, keepsFunctions) {
    state->run("local function add(a, b) return a + b end; keep(add, add, print)", "=test");
    const std::vector<Value> kept = state->kept;
    EXPECT_EQ(kept[0].to<Function<int(int, int)>>()(2, 3), 5);
    EXPECT_EQ(kept[0], kept[1]);
    EXPECT_FALSE(kept[0] == kept[2]);
    EXPECT_THROW(kept[0](), Error);

    state->close();
    EXPECT_TRUE(kept[0]().isNull());
    EXPECT_TRUE(state->get("print").isNull());
    EXPECT_EQ(state->run("", "=").status, LuaResult::Missing);
}

TEST_F(LuaStateTest, letsFinalizersCallTheGame) {
    state->run("local p = newproxy(true); getmetatable(p).__gc = function() keep(print, 1); hook() end",
               "=test");
    state->close();
    EXPECT_EQ(state->kept, (std::vector<Value>{Value(), 1}));
}
}
