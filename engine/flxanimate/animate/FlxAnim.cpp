/*
 * Loads the symbols of an atlas, plays animations over their frames and turns the current frame
 * into a flat list of textured quads. _loadAtlas() has to come first, since addBySymbol() looks
 * names up in the symbols it stores. play() then makes one animation current, and the playback
 * methods act on that one's player. The player only steps through a list of frame numbers;
 * pieces() takes the current number, walks the nested symbols through Flattening and caches the
 * result by symbol and frame.
 */
#include "flxanimate/animate/FlxAnim.h"

#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/graphics/frames/FlxFramesCollection.h"
#include "flxanimate/frames/FlxAnimateFrames.h"

using Loop = FlxSymbol::Element::Loop;

template<> const Class& enumTable<Loop>() {
    static const Class& table = defineEnum<Loop>(
        "flxanimate.animate.Loop",
        {{"Loop", Loop::Loop}, {"PlayOnce", Loop::PlayOnce}, {"SingleFrame", Loop::SingleFrame}});
    return table;
}

const Class& FlxSymbolAnimation::classTable() {
    static const Class& table = define<FlxSymbolAnimation, Object>("flxanimate.animate.FlxSymbolAnimation")
                                    .readOnly("symbol", &FlxSymbolAnimation::symbol)
                                    .readOnly("instance", &FlxSymbolAnimation::instance);
    return table;
}

const Class& FlxMetaData::classTable() {
    static const Class& table = define<FlxMetaData, Object>("flxanimate.animate.FlxMetaData")
                                    .field("name", &FlxMetaData::name)
                                    .field("frameRate", &FlxMetaData::frameRate)
                                    .method("destroy", &FlxMetaData::destroy);
    return table;
}

const Class& FlxAnim::classTable() {
    using Me = FlxAnim;
    // The lists in braces are the defaults of the last parameters and have to agree with those in
    // the header.
    static const Class& table = define<Me, Object>("flxanimate.animate.FlxAnim")
                                    .method("_loadAtlas", &Me::_loadAtlas)
                                    .method("addBySymbol", &Me::addBySymbol, {0, true, 0, 0})
                                    .method("addBySymbolIndices", &Me::addBySymbolIndices, {0, true, 0, 0})
                                    .method("play", &Me::play, {"", false, false, 0})
                                    .method("pause", &Me::pause)
                                    .method("resume", &Me::resume)
                                    .method("stop", &Me::stop)
                                    .method("finish", &Me::finish)
                                    .method("update", &Me::update)
                                    .method("destroy", &Me::destroy)
                                    .property("curFrame", &Me::curFrame, &Me::set_curFrame)
                                    .property("length", &Me::length)
                                    .property("finished", &Me::finished)
                                    .property("isPlaying", &Me::isPlaying)
                                    .property("frameRate", &Me::frameRate, &Me::set_frameRate)
                                    .property("loopType", &Me::loopType, &Me::set_loopType)
                                    .field("onComplete", &Me::onComplete)
                                    .property("curSymbol", &Me::curSymbol)
                                    .field("curInstance", &Me::curInstance)
                                    .field("stageInstance", &Me::stageInstance)
                                    .field("animsMap", &Me::animsMap)
                                    .field("symbolDictionary", &Me::symbolDictionary)
                                    .field("metadata", &Me::metadata);
    return table;
}

void FlxAnim::_loadAtlas(const Value& data) {
    // Comes before anything that can throw, so that a broken file leaves no symbols of the
    // previous atlas behind.
    clear();
    const Value animation = exported(data, "ANIMATION", "AN"),
                timeline = exported(animation, "TIMELINE", "TL");
    if (exported(timeline, "LAYERS", "L").isNull()) throw Error("Broken atlas: no main timeline");
    const auto main = make<FlxSymbol>(exported(animation, "SYMBOL_name", "SN").to<std::string>(), timeline);
    // The main timeline can be found by name like other symbols. A dictionary entry of the same
    // name takes its place here, but `main_` still refers to the main timeline.
    const Map symbols{{main->name, main}};
    const Value dictionary = exported(exported(data, "SYMBOL_DICTIONARY", "SD"), "Symbols", "S");
    if (const auto entries = dictionary.to<List<Value>>())
        for (const Value& entry : entries) {
            const std::string name = exported(entry, "SYMBOL_name", "SN").to<std::string>();
            symbols.set(name, make<FlxSymbol>(name, exported(entry, "TIMELINE", "TL")));
        }

    const Value about = exported(data, "metadata", "MD");
    metadata->name = exported(animation, "name", "N").to<std::string>();
    metadata->frameRate = exported(about, "framerate", "FRT").toFloat();
    // Written as a negation so that NaN is replaced too, not just zero and negative rates.
    if (!(metadata->frameRate > 0)) metadata->frameRate = 24;
    // This element only carries the placement and pivot of the whole figure. Its symbol gets the
    // main timeline's name, not its layers.
    stageInstance = make<FlxElement>();
    stageInstance->symbol->name = main->name;
    const Value instance = exported(exported(animation, "StageInstance", "STI"), "SYMBOL_Instance", "SI");
    stageInstance->matrix = exportedMatrix(exported(instance, "Matrix3D", "M3D"));
    const Value pivot = exported(instance, "transformationPoint", "TRP");
    stageInstance->symbol->transformationPoint.set(pivot.get("x").toFloat(), pivot.get("y").toFloat());
    // Sets the placement only. `current_` is still null, so pieces() returns nothing until play()
    // is called.
    curInstance = stageInstance;
    // Stored at the end, when all symbols have been read, so an exception from a broken timeline
    // can't leave half a dictionary.
    symbolDictionary = symbols;
    main_ = main;
}

namespace {
List<int> allFramesOf(const FlxSymbol& symbol) {
    List<int> frames;
    for (int frame = 0; frame < symbol.length; ++frame) frames.push(frame);
    return frames;
}
}

// The player gets frame numbers of the symbol, which pieces() later reads back through curIndex().
// A rate of 0 or less is replaced by the file's, for example 24.
Ref<FlxSymbolAnimation> FlxAnim::build(const std::string& name, const Ref<FlxSymbol>& symbol,
                                       const List<int>& frames, double frameRate, bool looped) const {
    const auto animation = make<FlxSymbolAnimation>();
    animation->symbol = symbol;
    animation->instance->symbol->name = symbol->name;
    animation->player =
        make<FlxAnimation>(nullptr, name, frames, frameRate > 0 ? frameRate : metadata->frameRate, looped);
    return animation;
}

void FlxAnim::addBySymbol(const std::string& name, const std::string& symbol, double frameRate, bool looped,
                          double x, double y) {
    addBySymbolIndices(name, symbol, nullptr, frameRate, looped, x, y);
}

void FlxAnim::addBySymbolIndices(const std::string& name, const std::string& symbol, const List<int>& indices,
                                 double frameRate, bool looped, double x, double y) {
    const auto found = symbolDictionary[symbol].to<Ref<FlxSymbol>>();
    // A symbol wins over a frame label of the same name. Without an atlas both are missing and the
    // list stays empty.
    List<int> frames = found ? allFramesOf(*found) : main_ ? main_->framesOf(symbol) : List<int>();
    if (indices) {
        // The indices are positions in the list, not frame numbers of the symbol. For a label that
        // covers frames 10 to 14, the indices 0, 2, 2 and 9 give 10, 12 and 12: repeats are kept
        // and 9 is skipped.
        const List<int> all = std::exchange(frames, List<int>());
        for (const int index : indices)
            if (index >= 0 && index < int(all.size())) frames.push(all[index]);
    }
    if (frames.empty()) return trace("Found no frames for the symbol or frame label \"" + symbol + "\"");
    const auto animation = build(name, found ? found : main_, frames, frameRate, looped);
    // The offset is kept in the instance, which FlxAnimate applies when it draws. It stays out of
    // the cached pieces, so animations of one symbol can share them.
    animation->instance->matrix = Matrix::move(float(x), float(y));
    // Replaces an animation of the same name, but if that one is playing, it goes on until the
    // next play().
    animsMap.set(name, animation);
}

void FlxAnim::play(const std::string& name, bool force, bool reverse, int frame) {
    Ref<FlxSymbolAnimation> next =
        name.empty() && current_ ? current_ : animsMap[name].to<Ref<FlxSymbolAnimation>>();
    if (!next && name.empty() && main_) {
        // This animation isn't added to `animsMap`; `current_` keeps it for later calls without a
        // name. It takes over `stageInstance` to keep the exported placement of the figure.
        next = build(name, main_, allFramesOf(*main_), 0, true);
        next->instance = stageInstance;
    }
    if (!next) return traceOnce("No animation called \"" + name + "\"");
    const bool isNew = next != current_;
    current_ = next;
    curInstance = next->instance;
    // An animation that wasn't current is always played with force, as an earlier play() may have
    // left it part of the way through.
    next->player->play(force || isNew, reverse, frame);
}

void FlxAnim::pause() {
    if (player()) player()->pause();
}
void FlxAnim::resume() {
    if (player()) player()->resume();
}
void FlxAnim::stop() {
    if (player()) player()->stop();
}

void FlxAnim::finish() {
    // Returning when already finished keeps `onComplete` from being called a second time.
    if (!player() || finished()) return;
    player()->finish();
    // The local copy matters because the callback may replace `onComplete` or call destroy(),
    // which clears it.
    if (const auto callback = onComplete) callback();
}

void FlxAnim::update(double elapsed) {
    // A finished animation stops here on the next update, so reaching the end calls `onComplete`
    // once.
    if (!isPlaying()) return;
    player()->update(elapsed * FlxG::animationTimeScale);
    if (!finished()) return;
    if (const auto callback = onComplete) callback();
}

void FlxAnim::destroy() {
    onComplete = nullptr;
    clear();
}

// Leaves `onComplete` and `metadata` alone, so a callback set earlier still works after another
// atlas is loaded.
void FlxAnim::clear() {
    current_ = nullptr;
    main_ = nullptr;
    curInstance = stageInstance = nullptr;
    // Create new maps instead of emptying the old ones, which scripts may still use.
    animsMap = Map();
    symbolDictionary = Map();
    // The cache is keyed by the address of a symbol without owning it. Once the symbols are
    // released, a new one could get the same address and be shown with old pieces.
    forgetPieces();
}

void FlxAnim::set_curFrame(int frame) {
    if (player()) player()->set_curFrame(frame);
}

double FlxAnim::frameRate() const { return player() ? player()->frameRate : metadata->frameRate; }

// Changes the current animation only. Without one there is no effect, although frameRate() then
// reports the file's rate.
void FlxAnim::set_frameRate(double rate) {
    if (player()) player()->frameRate = rate;
}

Loop FlxAnim::loopType() const { return player() && !player()->looped ? Loop::PlayOnce : Loop::Loop; }

// A player only knows looped or not, so SingleFrame is stored as not looped and loopType() reports
// it as PlayOnce.
void FlxAnim::set_loopType(Loop type) {
    if (player()) player()->looped = type == Loop::Loop;
}

// Turns a frame of a symbol, with all the symbols in it, into one list of pieces.
struct FlxAnim::Flattening {
    const Map& symbols;
    const FlxFramesCollection& frames;
    float scale; // the size of a piece in the figure, divided by its size in the sprite map
    std::vector<Piece> pieces;

    // The limits stop a symbol that contains itself.
    static constexpr int deepest = 100;
    // Counts visits over the whole frame. The depth limit isn't enough: a symbol that contains
    // itself twice would double the work at each of 100 levels.
    static constexpr int most = 100'000;
    int visits = 0;

    void add(const FlxSymbol& symbol, int frame, const Matrix& matrix, const Tint& tint, int depth) {
        if (depth > deepest || ++visits > most) return;
        // Goes backwards because the first layer in the file is the top one and has to be drawn
        // last.
        for (auto layer = symbol.layers.rbegin(); layer != symbol.layers.rend(); ++layer) {
            const FlxSymbol::KeyFrame* key = layer->isMask ? nullptr : layer->at(frame);
            if (!key) continue;
            for (const FlxSymbol::Element& element : key->elements) {
                // The element's own matrix applies first, then that of the symbol around it.
                const Matrix place = element.matrix.then(matrix);
                if (!element.isSymbol) {
                    addPiece(element.name, place, tint);
                } else if (const auto child = symbols[element.name].to<Ref<FlxSymbol>>();
                           child && child->length) {
                    // Counts from the start of the key frame. With a start of 10, a first frame of
                    // 2 and frame 15, this is 7. In a child of 5 frames, Loop shows 7 % 5 = 2 and
                    // PlayOnce stays on the last frame, 4; SingleFrame would show 2 throughout.
                    // The check for a length above keeps the remainder from dividing by zero.
                    const int now = element.loop == Loop::SingleFrame
                                        ? element.firstFrame
                                        : element.firstFrame + frame - key->start;
                    const int shown =
                        element.loop == Loop::Loop ? now % child->length : std::min(now, child->length - 1);
                    add(*child, shown, place, combined(element.tint, tint), depth + 1);
                }
            }
        }
    }

    void addPiece(const std::string& name, const Matrix& matrix, const Tint& tint) {
        const Ref<FlxFrame> frame = frames.getByName(name);
        if (!frame || !frame->parent || !(frame->width > 0) || !(frame->height > 0)) return;
        const auto width = float(frame->shownWidth()), height = float(frame->shownHeight());
        const auto corner = [&](float x, float y) {
            const FlxFrame::Place place = frame->onSheet(x, y);
            // The offset is in sprite map pixels, so it is added before scaling: x = 10 with an
            // offset of 4 and a scale of 0.5 gives 7.
            const float inX = (x + float(frame->offsetX)) * scale, inY = (y + float(frame->offsetY)) * scale;
            return Corner{matrix.x(inX, inY), matrix.y(inX, inY), float(place.x / frame->parent->width()),
                          float(place.y / frame->parent->height())};
        };
        pieces.push_back({frame->parent,
                          {corner(0, 0), corner(width, 0), corner(width, height), corner(0, height)},
                          tint});
    }
};

// The cache doesn't record which `frames` it was built from, so whoever changes them has to call
// forgetPieces(), as FlxAnimate::set_frames() does. The returned reference must not be kept past
// that call.
const std::vector<FlxAnim::Piece>& FlxAnim::pieces(const Ref<FlxFramesCollection>& frames) {
    static const std::vector<Piece> none;
    if (!current_ || !frames || length() == 0) return none;
    auto& known = drawn_[current_->symbol.get()];
    const std::size_t frame = std::size_t(std::max(0, player()->curIndex()));
    // Makes room for the whole symbol at once, so that playing on doesn't enlarge the list frame
    // by frame.
    if (known.size() <= frame) known.resize(std::max<std::size_t>(frame + 1, current_->symbol->length));
    // An empty optional means not built yet; a frame without pieces is stored as an empty list and
    // isn't built again.
    if (!known[frame]) {
        // A sprite map with a resolution of 2 gives a scale of 0.5. Other collections are used at
        // full size.
        const auto map = frames.as<FlxAnimateFrames>();
        Flattening flat{symbolDictionary, *frames, map ? float(1 / map->resolution) : 1, {}};
        flat.add(*current_->symbol, int(frame), {}, {}, 0);
        known[frame] = std::move(flat.pieces);
    }
    return *known[frame];
}
