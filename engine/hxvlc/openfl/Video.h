// Plays a film into a bitmap.
#pragma once

#include "flixel/util/FlxSignal.h"
#include "openfl/display/BitmapData.h"
#include "video/Film.h"

#include <memory>

class Video final : public Object {
public:
    static const Class& classTable();
    ~Video() override;

    // A path, or an http address. False when there is no such file or no library for films.
    bool load(const std::string& location, const List<std::string>& options = nullptr);
    // From the beginning, or on from a pause.
    bool play();
    // Before its first picture the film goes on to that and stands there.
    void pause() { isPaused_ = true; }
    void resume() { isPaused_ = false; }
    void togglePaused() { isPaused_ = !isPaused_; }
    void stop();
    void destroy();

    // All come in the step of the frame that takes in results. A film that breaks has an end as well.
    FlxSignal onOpening{this}, onPlaying{this}, onPaused{this}, onStopped{this}, onFormatSetup{this},
        onEndReached{this};
    FlxTypedSignal<std::string> onEncounteredError{this};

    bool isPlaying() const { return film_ && !isPaused_ && !isHeld_; }
    // Milliseconds; the position runs from 0 to 1.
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
    // With the window's focus, and with the volume of all sounds.
    bool autoPause = true, autoVolumeHandle = true;

    // From onFormatSetup on.
    Ref<BitmapData> bitmapData;

private:
    void take(int filmNumber, Film::Event event);
    void finish(const std::string& problem);
    void letGo();
    void followFrame();
    void followVirtualTime(double elapsed);

    Film::Source source_;
    std::shared_ptr<Film> film_; // the playing under way
    int filmNumber_ = 0;
    Function<void()> followFrame_;           // as the game's signal knows it
    bool isPaused_ = false, isHeld_ = false; // by its user, by the game
    bool isStill_ = false, hasPicture_ = false;
    double rate_ = 1, volume_ = 100, heardVolume_ = 0;
    // In virtual time a film lasts as long as its frames say, however fast it is decoded.
    double lastFrame_ = 0, virtualTime_ = 0;
};
