// A stage that is written in code. It joins the current screen when it is made, builds its scenery in
// create() and hears of the song from then on. It draws nothing itself.
#pragma once

#include "flixel/FlxSprite.h"
#include "flixel/group/FlxTypedSpriteGroup.h"

class FlxState;
class FlxSubState;
enum class Countdown;

class BaseStage : public FlxBasic {
public:
    static const Class& classTable();
    void init();

    // The screen's counters, as they were at the last hook of their kind.
    int curBeat = 0, curStep = 0, curSection = 0;
    double curDecBeat = 0, curDecStep = 0;

    // Members of the screen that is shown now, by name; null, false or 0 where it has none.
    Ref<FlxState> game() const;
    bool onPlayState() const;
    bool paused() const { return read("paused").toBool(); }
    std::optional<std::string> songName() const { return read("songName").to<std::optional<std::string>>(); }
    bool isStoryMode() const;
    bool seenCutscene() const;
    bool inCutscene() const { return read("inCutscene").toBool(); }
    bool set_inCutscene(bool inCutscene);
    bool canPause() const { return read("canPause").toBool(); }
    bool set_canPause(bool canPause);
    List<Ref<FlxBasic>> members() const { return read("members").to<List<Ref<FlxBasic>>>(); }
    // Characters, though this folder doesn't know them.
    Ref<FlxSprite> boyfriend() const { return character("boyfriend"); }
    Ref<FlxSprite> dad() const { return character("dad"); }
    Ref<FlxSprite> gf() const { return character("gf"); }
    Ref<FlxTypedSpriteGroup> boyfriendGroup() const { return readAs<FlxTypedSpriteGroup>("boyfriendGroup"); }
    Ref<FlxTypedSpriteGroup> dadGroup() const { return readAs<FlxTypedSpriteGroup>("dadGroup"); }
    Ref<FlxTypedSpriteGroup> gfGroup() const { return readAs<FlxTypedSpriteGroup>("gfGroup"); }
    Value unspawnNotes() const { return read("unspawnNotes"); }
    Ref<FlxCamera> camGame() const { return readAs<FlxCamera>("camGame"); }
    Ref<FlxCamera> camHUD() const { return readAs<FlxCamera>("camHUD"); }
    Ref<FlxCamera> camOther() const { return readAs<FlxCamera>("camOther"); }
    Ref<FlxCamera> camHigh() const { return readAs<FlxCamera>("camHigh"); }
    double defaultCamZoom() const { return read("defaultCamZoom").toFloat(); }
    double set_defaultCamZoom(double zoom);
    Ref<FlxObject> camFollow() const { return readAs<FlxObject>("camFollow"); }

    // Hooks. Notes and events come as they are known to scripts.
    virtual void create() {}
    virtual void createPost() {}
    virtual void countdownTick(Countdown /*tick*/, int /*counter*/) {}
    virtual void startSong() {}
    virtual void beatHit() {}
    virtual void stepHit() {}
    virtual void sectionHit() {}
    virtual void closeSubState() {}
    virtual void openSubState(Ref<FlxSubState> /*subState*/) {}
    // Values also as numbers, where they are any; the time is in milliseconds.
    virtual void eventCalled(const std::string& /*name*/, const std::string& /*value1*/,
                             const std::string& /*value2*/, std::optional<double> /*number1*/,
                             std::optional<double> /*number2*/, double /*time*/) {}
    virtual void eventPushed(Record /*event*/) {} // the first of each name
    virtual void eventPushedUnique(Record /*event*/) {}
    virtual void goodNoteHit(Ref<FlxSprite> /*note*/) {}
    virtual void opponentNoteHit(Ref<FlxSprite> /*note*/) {}
    virtual void noteMiss(Ref<FlxSprite> /*note*/) {}
    virtual void noteMissPress(int /*lane*/) {}

    // The screen's drawing list.
    Ref<FlxBasic> add(const Ref<FlxBasic>& object);
    Ref<FlxBasic> remove(const Ref<FlxBasic>& object, bool splice = false);
    Ref<FlxBasic> insert(int position, const Ref<FlxBasic>& object);
    // On top where that group isn't drawn.
    Ref<FlxBasic> addBehindGF(const Ref<FlxBasic>& object) { return addBehind("gfGroup", object); }
    Ref<FlxBasic> addBehindBF(const Ref<FlxBasic>& object) { return addBehind("boyfriendGroup", object); }
    Ref<FlxBasic> addBehindDad(const Ref<FlxBasic>& object) { return addBehind("dadGroup", object); }
    // Where the chart names nobody.
    void setDefaultGF(const std::string& name);
    Ref<Object> getStageObject(const std::string& name) const;

    // These do nothing outside a song.
    void setStartCallback(Function<void()> callback);
    void setEndCallback(Function<void()> callback);
    bool startCountdown();
    bool endSong();
    void moveCameraSection();
    void moveCamera(bool isDad);

private:
    static Value read(std::string_view name);
    template<class T> static Ref<T> readAs(std::string_view name) { return read(name).to<Ref<T>>(); }
    static Ref<FlxSprite> character(std::string_view name);
    Ref<FlxBasic> addBehind(std::string_view group, const Ref<FlxBasic>& object);
    // The running song; null elsewhere.
    Value song() const;
};
