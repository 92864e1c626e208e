// Shows one object of any class on a plain background.
#pragma once

#include "backend/MusicBeatState.h"

class ObjectScreen final : public MusicBeatState {
public:
    static const Class& classTable();
    // `arguments` is a JSON list with the arguments of the class's constructor.
    void init(const std::string& className, const std::string& arguments = "[]");
    void create() override;
    Ref<FlxBasic> object;

private:
    std::string className_, arguments_;
};
