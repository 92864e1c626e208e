// Plays the symbols of a figure.
#pragma once

#include "flixel/animation/FlxAnimation.h"
#include "flxanimate/animate/FlxSymbol.h"

class FlxAnimateFrames;
class FlxFramesCollection;
class FlxGraphic;

// An animation of a figure: a symbol, and which of its frames.
class FlxSymbolAnimation final : public Object {
public:
    static const Class& classTable();
    Ref<FlxSymbol> symbol;
    Ref<FlxElement> instance = make<FlxElement>();
    Ref<FlxAnimation> player;
};

// About the document.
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

    // Takes what was read from the animation's file. Throws without a main timeline, and is empty then.
    void _loadAtlas(const Value& data);
    // A symbol from beginning to end, or the main timeline from a frame label up to the next. Rate 0: the
    // file's.
    void addBySymbol(const std::string& name, const std::string& symbol, double frameRate = 0,
                     bool looped = true, double x = 0, double y = 0);
    // Only these frames, in this order; null: all.
    void addBySymbolIndices(const std::string& name, const std::string& symbol, const List<int>& indices,
                            double frameRate = 0, bool looped = true, double x = 0, double y = 0);

    // Without a name the current symbol goes on, at first the main timeline.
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
    // As soon as there is an atlas; its symbol's transformation point is the pivot.
    Ref<FlxElement> curInstance, stageInstance;
    Map animsMap, symbolDictionary;
    Ref<FlxMetaData> metadata = make<FlxMetaData>();

    // What is to be drawn now, in the figure's own pixels; kept for each frame of each symbol.
    struct Piece {
        Ref<FlxGraphic> graphic;
        DrawList::Quad quad;
        Tint tint;
    };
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
