// Plays a film into a bitmap and can play it again. Film, which does the work, plays only once and reports
// its events on other threads.
#pragma once

#include "flixel/util/FlxSignal.h"
#include "openfl/display/BitmapData.h"
#include "video/Film.h"

#include <memory>

class Video final : public Object {
public:
    static const Class& classTable();
    ~Video() override;

    // Takes a path, or an http or https address. Returns false when the file is missing or isn't a film, or
    // when libvlc is missing.
    bool load(const std::string& location, const List<std::string>& options = nullptr);
    // Starts the film, or continues it after a pause.
    bool play();
    // A film that hasn't shown a picture yet runs on to its first one and pauses there.
    void pause() { isPaused_ = true; }
    void resume() { isPaused_ = false; }
    void togglePaused() { isPaused_ = !isPaused_; }
    void stop();
    void destroy();

    // All signals are dispatched on the main thread, by takeResults(). After an error, `onEncounteredError`
    // comes first, then `onEndReached`.
    FlxSignal onOpening{this}, onPlaying{this}, onPaused{this}, onStopped{this}, onFormatSetup{this},
        onEndReached{this};
    FlxTypedSignal<std::string> onEncounteredError{this};

    bool isPlaying() const { return film_ && !isPaused_ && !isHeld_; }
    // `time` and `length` are in milliseconds. `position` goes from 0 to 1.
    double time() const;
    void set_time(double time);
    double length() const { return film_ ? film_->length() : 0; }
    double position() const;
    void set_position(double position) { set_time(position * length()); }
    double rate() const { return rate_; }
    void set_rate(double rate);
    // Percent.
    double volume() const { return volume_; }
    void set_volume(double volume) { volume_ = std::clamp(volume, 0.0, 100.0); }
    // `autoPause`: pause while the game is paused because its window has lost the focus. `autoVolumeHandle`:
    // follow the master volume.
    bool autoPause = true, autoVolumeHandle = true;

    // The current picture. Null until `onFormatSetup`.
    Ref<BitmapData> bitmapData;

private:
    void handleEvent(int filmNumber, Film::Event event);
    void finish(const std::string& problem);
    void releaseFilm();
    void followFrame();
    void followVirtualTime(double elapsed);

    Film::Source source_;
    std::shared_ptr<Film> film_; // null when nothing is playing
    int filmNumber_ = 0;
    Function<void()> followFrame_; // kept so that it can be removed from the signal
    // `isPaused_`: paused by pause(). `isHeld_`: paused because the game is paused. `isStill_`: whether the
    // decoder has been told to pause.
    bool isPaused_ = false, isHeld_ = false;
    bool isStill_ = false, hasPicture_ = false;
    double rate_ = 1, volume_ = 100, heardVolume_ = 0;
    // Tests run on a virtual clock, see Clock. There, `virtualTime_` is the position in the film in
    // milliseconds. It advances with the game's frames, not with the decoder.
    double lastFrame_ = 0, virtualTime_ = 0;
};
