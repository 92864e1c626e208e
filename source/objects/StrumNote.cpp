#include "objects/StrumNote.h"

#include "backend/ClientPrefs.h"
#include "backend/CurrentSong.h"
#include "backend/animation/KelvoAnimationController.h"
#include "flixel/FlxG.h"
#include "objects/Note.h"
#include "objects/NoteSkin.h"

#include <cstdlib>

const Class& StrumNote::classTable() {
    using Me = StrumNote;
    static const Class& table = define<Me, FlxSprite>("objects.StrumNote")
                                    .constructor<double, double, int, int>()
                                    .field("rgbShader", &Me::rgbShader)
                                    .field("resetAnim", &Me::resetAnim)
                                    .field("noteData", &Me::noteData)
                                    .field("direction", &Me::direction)
                                    .field("downScroll", &Me::downScroll)
                                    .field("sustainReduce", &Me::sustainReduce)
                                    .field("player", &Me::player)
                                    .property("texture", &Me::texture, &Me::set_texture, &Me::texture_)
                                    .field("useRGBShader", &Me::useRGBShader)
                                    .method("reloadNote", &Me::reloadNote)
                                    .method("playerPosition", &Me::playerPosition)
                                    .method("playAnim", &Me::playAnim, {false});
    return table;
}

void StrumNote::init(double x, double y, int lane, int player) {
    animation = make<KelvoAnimationController>(this);
    rgbShader = make<RGBShaderReference>(Ref<FlxSprite>(this), Note::initializeGlobalRGBShader(lane));
    rgbShader->set_enabled(false);
    const List<int> colors = Note::colorsOf(lane);
    rgbShader->set_r(colors[0]);
    rgbShader->set_g(colors[1]);
    rgbShader->set_b(colors[2]);
    if (CurrentSong::chart().disableNoteRGB()) useRGBShader = false;
    this->player = player;
    noteData = ID = lane;
    FlxSprite::init(x, y);

    const std::string chartSkin = CurrentSong::chart().arrowSkin();
    set_texture(NoteSkin::choose(chartSkin.size() > 1 ? chartSkin : Note::defaultNoteSkin).key());
    scrollFactor.set();
    playAnim("static");
}

double StrumNote::middleScrollOffset(int lane) { return 310 + (lane > 1 ? FlxG::width / 2. + 25 : 0); }

Ref<StrumNote> StrumNote::createForLane(int lane, int player) {
    const auto& settings = *ClientPrefs::data;
    const int left = settings.middleScroll ? CurrentSong::STRUM_X_MIDDLESCROLL : CurrentSong::STRUM_X;
    const auto receptor = make<StrumNote>(left, settings.downScroll ? FlxG::height - 150 : 50, lane, player);
    receptor->downScroll = settings.downScroll;
    if (player < 1) receptor->set_alpha(!settings.opponentStrums ? 0 : settings.middleScroll ? 0.35 : 1);
    if (player < 1 && settings.middleScroll) receptor->set_x(receptor->x() + middleScrollOffset(lane));
    receptor->playerPosition();
    return receptor;
}

void StrumNote::set_texture(const std::optional<std::string>& texture) {
    if (texture == texture_) return;
    texture_ = texture;
    reloadNote();
}

namespace {
constexpr int lanes = 4;
constexpr const char* staticFrames[lanes] = {"arrowLEFT", "arrowDOWN", "arrowUP", "arrowRIGHT"};
constexpr const char* pressedFrames[lanes] = {"left press", "down press", "up press", "right press"};
constexpr const char* confirmFrames[lanes] = {"left confirm", "down confirm", "up confirm", "right confirm"};
constexpr const char* colorNames[lanes] = {"purple", "blue", "green", "red"};

void addSheetAnimations(FlxAnimationController& animation, int lane) {
    for (int i = 0; i < lanes; ++i) animation.addByPrefix(colorNames[i], staticFrames[i]);
    animation.addByPrefix("static", staticFrames[lane]);
    animation.addByPrefix("pressed", pressedFrames[lane], 24, false);
    animation.addByPrefix("confirm", confirmFrames[lane], 24, false);
}

// The rows of the grid: the resting arrow, two frames for a key press, and two frames for a hit.
void addGridAnimations(FlxAnimationController& animation, int lane) {
    for (int i = 0; i < lanes; ++i) animation.add(colorNames[i], {lanes + i});
    animation.add("static", {lane});
    animation.add("pressed", {lane + lanes, lane + 2 * lanes}, 12, false);
    animation.add("confirm", {lane + 3 * lanes, lane + 4 * lanes}, lane == 2 ? 12 : 24, false);
}
}

void StrumNote::reloadNote() {
    const std::optional<std::string> playing = animation->name();
    Ref<FlxFramesCollection> sheet = NoteSkin::frames(texture_.value_or(""));
    if (!sheet) sheet = NoteSkin::frames(NoteSkin::choose(Note::defaultNoteSkin).key());
    set_frames(sheet);
    if (!sheet) return;
    const int lane = std::abs(noteData % lanes);
    if (CurrentSong::isPixelStage()) {
        set_antialiasing(false);
        setGraphicSize(int(width() * CurrentSong::daPixelZoom));
        addGridAnimations(*animation, lane);
    } else {
        set_antialiasing(ClientPrefs::data->antialiasing);
        setGraphicSize(int(width() * 0.7));
        addSheetAnimations(*animation, lane);
    }
    updateHitbox();
    if (playing) playAnim(*playing, true);
}

void StrumNote::playerPosition() {
    set_x(x() + Note::swagWidth * noteData);
    set_x(x() + 50);
    set_x(x() + FlxG::width / 2.0 * player);
}

void StrumNote::playAnim(const std::string& name, bool force) {
    animation->play(name, force);
    const Ref<FlxAnimation> playing = animation->curAnim();
    if (playing) {
        centerOffsets();
        centerOrigin();
    }
    if (useRGBShader && rgbShader) rgbShader->set_enabled(playing && playing->name != "static");
}

void StrumNote::update(double elapsed) {
    if (resetAnim > 0) {
        resetAnim -= elapsed;
        if (resetAnim <= 0) {
            playAnim("static");
            resetAnim = 0;
        }
    }
    FlxSprite::update(elapsed);
}
