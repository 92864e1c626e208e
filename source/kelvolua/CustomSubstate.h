// An overlay that scripts open over the song, fill with their objects and drive by hooks.
#pragma once

#include "backend/MusicBeatSubstate.h"

class CustomSubstate final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    void init(const std::string& name);

    static std::string name; // "unnamed" without an overlay
    static Ref<CustomSubstate> instance;

    static void implement();
    // With `pauseGame` the song halts under it.
    static void openCustomSubstate(const std::string& name, bool pauseGame = false);
    // False when there is none.
    static bool closeCustomSubstate();
    // Adds a tagged object, below others when a position is given.
    static bool insertToCustomSubstate(const std::string& tag, int position = -1);

    void create() override;
    void update(double elapsed) override;
    void destroy() override;

private:
    static void tellScripts(const std::string& name);
    std::string ownName_;
};
