// A substate that scripts open over the song. Scripts add their own objects to the substate and control it in
// hooks such as onCustomSubstateUpdate().
#pragma once

#include "backend/MusicBeatSubstate.h"

class CustomSubstate final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    void init(const std::string& name);

    static std::string name; // "unnamed" while no custom substate is open
    static Ref<CustomSubstate> instance;

    static void addLuaFunctions();
    // With `pauseGame`, the song pauses while the substate is open.
    static void openCustomSubstate(const std::string& name, bool pauseGame = false);
    // Returns false if no custom substate is open.
    static bool closeCustomSubstate();
    // Adds the object with this tag at `position` in the drawing order. If `position` is negative, the object
    // is in front of all others. Returns false if no custom substate is open or there is no such object.
    static bool insertToCustomSubstate(const std::string& tag, int position = -1);

    void create() override;
    void update(double elapsed) override;
    void destroy() override;

private:
    static void setName(const std::string& name);
    std::string ownName_;
};
