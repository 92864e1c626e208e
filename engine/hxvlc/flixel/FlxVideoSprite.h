// A sprite that shows a film.
#pragma once

#include "flixel/FlxSprite.h"
#include "hxvlc/openfl/Video.h"

class FlxVideoSprite : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0);

    // These call the functions of Video that have the same names.
    bool load(const std::string& location, const List<std::string>& options = nullptr) {
        return bitmap->load(location, options);
    }
    bool play() { return bitmap->play(); }
    void pause() { bitmap->pause(); }
    void resume() { bitmap->resume(); }
    void togglePaused() { bitmap->togglePaused(); }
    void stop() { bitmap->stop(); }
    void destroy() override;

    bool autoPause() const { return bitmap->autoPause; }
    void set_autoPause(bool pauses) { bitmap->autoPause = pauses; }
    bool autoVolumeHandle() const { return bitmap->autoVolumeHandle; }
    void set_autoVolumeHandle(bool follows) { bitmap->autoVolumeHandle = follows; }

    Ref<Video> bitmap;
};
