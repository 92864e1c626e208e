// Plays the animations of a figure: each animation shows frames of a symbol. FlxAnimate is the figure's
// sprite.
#pragma once

#include "flixel/animation/FlxAnimation.h"
#include "flxanimate/animate/FlxSymbol.h"

class FlxAnimateFrames;
class FlxFramesCollection;
class FlxGraphic;

// An animation of a figure: a symbol and which of its frames to play.
class FlxSymbolAnimation final : public Object {
public:
    static const Class& classTable();
    Ref<FlxSymbol> symbol;
    Ref<FlxElement> instance = make<FlxElement>();
    Ref<FlxAnimation> player;
};

// The name and frame rate of the exported animation.
class FlxMetaData final : public Object {
public:
    static const Class& classTable();
    std::string name;
    double frameRate = 24;
    void destroy() {}
};

class FlxAnim final : public Object {
public:
    static const Class& classTable();

    // Takes the parsed content of Animation.json. Throws if it has no main timeline; the figure is empty
    // then.
    void _loadAtlas(const Value& data);
    // Adds an animation called `name`. `symbol` names a symbol, which plays from beginning to end, or a frame
    // label of the main timeline, which plays up to the next label. A frame rate of 0 means the file's.
    // `x` and `y` move the figure while this animation plays.
    void addBySymbol(const std::string& name, const std::string& symbol, double frameRate = 0,
                     bool looped = true, double x = 0, double y = 0);
    // Like addBySymbol(), but plays only the frames with these indices, in this order. They count from the
    // first frame of the symbol or label. Null means all frames.
    void addBySymbolIndices(const std::string& name, const std::string& symbol, const List<int>& indices,
                            double frameRate = 0, bool looped = true, double x = 0, double y = 0);

    // Without a name, plays the current animation, or the main timeline if there is none yet.
    void play(const std::string& name = "", bool force = false, bool reverse = false, int frame = 0);
    void pause();
    void resume();
    void stop();
    void finish();
    void update(double elapsed);
    void destroy();

    int curFrame() const { return player() ? player()->curFrame() : 0; }
    void set_curFrame(int frame);
    int length() const { return player() ? player()->numFrames() : 0; }
    bool finished() const { return player() && player()->finished; }
    bool isPlaying() const { return player() && !player()->finished && !player()->paused; }
    double frameRate() const;
    void set_frameRate(double rate);
    FlxSymbol::Element::Loop loopType() const;
    void set_loopType(FlxSymbol::Element::Loop type);
    Function<void()> onComplete;

    Ref<FlxSymbol> curSymbol() const { return current_ ? current_->symbol : nullptr; }
    // Null until an atlas is loaded. The transformation point of `stageInstance`'s symbol is the pivot.
    Ref<FlxElement> curInstance, stageInstance;
    Map animsMap, symbolDictionary;
    Ref<FlxMetaData> metadata = make<FlxMetaData>();

    struct Piece {
        Ref<FlxGraphic> graphic;
        DrawList::Quad quad;
        Tint tint;
    };
    // The pieces of the current frame, in pixels relative to the figure. They are cached for each frame of
    // each symbol.
    const std::vector<Piece>& pieces(const Ref<FlxFramesCollection>& frames);
    void forgetPieces() { drawn_.clear(); }

private:
    FlxAnimation* player() const { return current_ ? current_->player.get() : nullptr; }
    Ref<FlxSymbolAnimation> build(const std::string& name, const Ref<FlxSymbol>& symbol,
                                  const List<int>& frames, double frameRate, bool looped) const;
    void clear();
    struct Flattening;

    Ref<FlxSymbol> main_;
    Ref<FlxSymbolAnimation> current_;
    std::unordered_map<const FlxSymbol*, std::vector<std::optional<std::vector<Piece>>>> drawn_;
};

template<> const Class& enumTable<FlxSymbol::Element::Loop>();
