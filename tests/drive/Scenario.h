// A scenario: a Lua file that plays the game and checks what it does.
#pragma once

#include "Player.h"
#include "Report.h"
#include "lua/LuaState.h"

#include <deque>

class Scenario final : public LuaState {
public:
    // The scenario's function print() writes to `terminal`.
    Scenario(Player& player, ReportWriter& report, std::FILE* terminal);
    ~Scenario() override;
    // `file` is the scenario's path, and `name` its name in error messages.
    void play(const std::string& name, const std::string& file);

private:
    friend struct ScenarioFunctions;
    Value callGame(std::string_view name, Arguments arguments) override;
    Value luaForm(const Value& value) override;
    // Remembers a value that the scenario has read, so that a failed check can print it. Returns the value.
    Value found(const std::string& name, const Value& value);
    // Returns the remembered values, one on each line, and forgets them.
    std::string takeFound();

    Player& player_;
    ReportWriter& report_;
    std::FILE* terminal_;
    // Paths for the next file dialogs. A dialog is cancelled if its path is "" or no path is left.
    std::deque<std::string> dialogAnswers_;
    std::deque<std::string> found_; // values read since the last `expect`, the newest last
    std::optional<Error> thrown_;   // the last error from a function of the game
};
