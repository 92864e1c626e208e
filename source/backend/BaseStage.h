// The base of stages that are written in code. A stage adds itself to the current screen when it is created,
// and builds its scenery in create(). During the song, the screen calls the stage's hooks. The stage draws
// nothing itself: its objects belong to the screen.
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

    // Copies of the screen's counters, updated before each stepHit(), beatHit() and sectionHit().
    int curBeat = 0, curStep = 0, curSection = 0;
    double curDecBeat = 0, curDecStep = 0;

    // The state of the song. Most of these read a member of the current screen by name, and return null,
    // false or 0 if the screen has no such member.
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
    // These are Characters, but this folder can't include that class.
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

    // Hooks. Notes arrive as FlxSprite, because this folder can't include Note. Events are records of
    // "strumTime" (in milliseconds), "event", "value1" and "value2".
    virtual void create() {}
    virtual void createPost() {}
    virtual void countdownTick(Countdown /*tick*/, int /*counter*/) {}
    virtual void startSong() {}
    virtual void beatHit() {}
    virtual void stepHit() {}
    virtual void sectionHit() {}
    virtual void closeSubState() {}
    virtual void openSubState(Ref<FlxSubState> /*subState*/) {}
    // `number1` and `number2` are the values as numbers, or else the event's defaults. They are empty if
    // there is neither. `time` is in milliseconds.
    virtual void eventCalled(const std::string& /*name*/, const std::string& /*value1*/,
                             const std::string& /*value2*/, std::optional<double> /*number1*/,
                             std::optional<double> /*number2*/, double /*time*/) {}
    virtual void eventPushed(Record /*event*/) {}       // called only for the first event of each name
    virtual void eventPushedUnique(Record /*event*/) {} // called for every event, despite its name
    virtual void goodNoteHit(Ref<FlxSprite> /*note*/) {}
    virtual void opponentNoteHit(Ref<FlxSprite> /*note*/) {}
    virtual void noteMiss(Ref<FlxSprite> /*note*/) {}
    virtual void noteMissPress(int /*lane*/) {}

    // These change the list of objects that the current screen draws, in drawing order.
    Ref<FlxBasic> add(const Ref<FlxBasic>& object);
    Ref<FlxBasic> remove(const Ref<FlxBasic>& object, bool splice = false);
    Ref<FlxBasic> insert(int position, const Ref<FlxBasic>& object);
    // These put an object behind the group of a character. If the screen doesn't draw the group, the object
    // is added on top.
    Ref<FlxBasic> addBehindGF(const Ref<FlxBasic>& object) { return addBehind("gfGroup", object); }
    Ref<FlxBasic> addBehindBF(const Ref<FlxBasic>& object) { return addBehind("boyfriendGroup", object); }
    Ref<FlxBasic> addBehindDad(const Ref<FlxBasic>& object) { return addBehind("dadGroup", object); }
    // Sets the girlfriend's character, unless the chart already names one.
    void setDefaultGF(const std::string& name);
    // Returns an object from the screen's `variables`, such as an object of the stage file. Null if there is
    // none.
    Ref<Object> getStageObject(const std::string& name) const;

    // These do nothing outside a song. The end callback runs in place of endSong(). PlayState never calls the
    // start callback.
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
    // The current PlayState; null outside a song.
    Value song() const;
};
