// Global access to the running game: its current state, cameras, input, sound and settings.
#pragma once

#include "core/core.h"
#include "flixel/util/FlxSignal.h"

class BitmapFrontEnd;
class CameraFrontEnd;
class FlxCamera;
class FlxGame;
class FlxGamepadManager;
class FlxKeyboard;
class FlxMouse;
class FlxRandom;
class FlxRect;
class FlxSave;
class FlxState;
class SoundFrontEnd;
class Stage;

// `FlxG.signals`: signals for events that concern the whole game.
class SignalFrontEnd final : public Object {
public:
    static const Class& classTable();
    FlxTypedSignal<int, int> gameResized{this};
    FlxSignal preStateSwitch{this}, postStateSwitch{this}, preUpdate{this}, postUpdate{this}, preDraw{this},
        postDraw{this}, focusGained{this}, focusLost{this};
};

class FlxG {
public:
    static const Class& classTable();

    // In game pixels, not in pixels of the window.
    static int width, height;
    static Ref<FlxGame> game;
    static Ref<Stage> stage;
    static Ref<FlxState> state;
    static Ref<FlxCamera> camera;
    static Ref<CameraFrontEnd> cameras;
    static Ref<BitmapFrontEnd> bitmap;
    static Ref<SoundFrontEnd> sound;
    static Ref<FlxKeyboard> keys;
    static Ref<FlxMouse> mouse;
    static Ref<FlxGamepadManager> gamepads;
    static Ref<FlxRandom> random;
    static Ref<FlxSave> save;
    static Ref<SignalFrontEnd> signals;
    static Ref<FlxRect> worldBounds;

    // `elapsed` is the time since the last frame in seconds: at most `maxElapsed`, and then multiplied by
    // `timeScale`.
    static double elapsed, timeScale, animationTimeScale, maxElapsed;
    static bool fixedTimestep;

    static void switchState(Ref<FlxState> next);
    // Restarts the current state: creates it again with the same arguments.
    static void resetState();
    static int updateFramerate();
    static void set_updateFramerate(int rate);
    static int drawFramerate();
    static void set_drawFramerate(int rate);
    static bool fullscreen();
    static void set_fullscreen(bool fullscreen);
    static bool autoPause();
    static void set_autoPause(bool pauses);
    // Opens an address in the player's browser or mail program. Ignores addresses other than http, https and
    // mailto.
    static void openURL(const std::string& address);

    // Makes justPressed() false for everything that was pressed before this call. Held keys stay pressed.
    static void dropJustPressed();
};
