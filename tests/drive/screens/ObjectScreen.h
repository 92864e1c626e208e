// Shows one object of any class, over the menu's grey.
#pragma once

#include "backend/MusicBeatState.h"

class ObjectScreen final : public MusicBeatState {
public:
    static const Class& classTable();
    // The arguments as a JSON list.
    void init(const std::string& className, const std::string& arguments = "[]");
    void create() override;
    Ref<FlxBasic> object;

private:
    std::string className_, arguments_;
};
