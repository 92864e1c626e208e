// A scenario: a Lua file that plays the game and checks what it does.
#pragma once

#include "Player.h"
#include "Report.h"
#include "lua/LuaState.h"

#include <deque>

class Scenario final : public LuaState {
public:
    // What it prints goes to `terminal`.
    Scenario(Player& player, ReportWriter& report, std::FILE* terminal);
    ~Scenario() override;
    // `file` is where it lies, `name` what its errors call it.
    void play(const std::string& name, const std::string& file);

private:
    friend struct ScenarioFunctions;
    Value callGame(std::string_view name, Arguments arguments) override;
    Value luaForm(const Value& value) override;
    // Notes a value that the scenario asks for, so that a failure can show it, and returns the value.
    Value found(const std::string& name, const Value& value);
    // The noted values, a line each, which are then forgotten.
    std::string takeFound();

    Player& player_;
    ReportWriter& report_;
    std::FILE* terminal_;
    std::deque<std::string> dialogAnswers_; // for the next file dialogs; "" and none cancel
    std::deque<std::string> found_;         // values since the last `expect`, newest last
    std::optional<Error> thrown_;           // by the game at last
};
