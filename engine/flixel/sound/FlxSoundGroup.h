// Sounds that share a volume and can be paused together.
#pragma once

#include "flixel/sound/FlxSound.h"

class FlxSoundGroup final : public Object {
public:
    static const Class& classTable();
    void init(double volume = 1) { set_volume(volume); }

    List<Ref<FlxSound>> sounds;
    void add(Ref<FlxSound> sound);
    void remove(Ref<FlxSound> sound);
    void pause();
    void resume();

    double volume() const { return volume_; }
    void set_volume(double volume);

private:
    double volume_ = 1;
};
