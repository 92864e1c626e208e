#include "backend/BaseStage.h"

#include "backend/Countdown.h"
#include "backend/CurrentSong.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/FlxSubState.h"

const Class& BaseStage::classTable() {
    using Me = BaseStage;
    static const Class& table = define<Me, FlxBasic>("backend.BaseStage")
                                    .constructor<>()
                                    .field("curBeat", &Me::curBeat)
                                    .field("curDecBeat", &Me::curDecBeat)
                                    .field("curStep", &Me::curStep)
                                    .field("curDecStep", &Me::curDecStep)
                                    .field("curSection", &Me::curSection)
                                    .property("game", &Me::game)
                                    .property("onPlayState", &Me::onPlayState)
                                    .property("paused", &Me::paused)
                                    .property("songName", &Me::songName)
                                    .property("isStoryMode", &Me::isStoryMode)
                                    .property("seenCutscene", &Me::seenCutscene)
                                    .property("inCutscene", &Me::inCutscene, &Me::set_inCutscene)
                                    .property("canPause", &Me::canPause, &Me::set_canPause)
                                    .property("members", &Me::members)
                                    .property("boyfriend", &Me::boyfriend)
                                    .property("dad", &Me::dad)
                                    .property("gf", &Me::gf)
                                    .property("boyfriendGroup", &Me::boyfriendGroup)
                                    .property("dadGroup", &Me::dadGroup)
                                    .property("gfGroup", &Me::gfGroup)
                                    .property("unspawnNotes", &Me::unspawnNotes)
                                    .property("camGame", &Me::camGame)
                                    .property("camHUD", &Me::camHUD)
                                    .property("camOther", &Me::camOther)
                                    .property("camHigh", &Me::camHigh)
                                    .property("defaultCamZoom", &Me::defaultCamZoom, &Me::set_defaultCamZoom)
                                    .property("camFollow", &Me::camFollow)
                                    .method("create", &Me::create)
                                    .method("createPost", &Me::createPost)
                                    .method("countdownTick", &Me::countdownTick)
                                    .method("startSong", &Me::startSong)
                                    .method("beatHit", &Me::beatHit)
                                    .method("stepHit", &Me::stepHit)
                                    .method("sectionHit", &Me::sectionHit)
                                    .method("closeSubState", &Me::closeSubState)
                                    .method("openSubState", &Me::openSubState)
                                    .method("eventCalled", &Me::eventCalled)
                                    .method("eventPushed", &Me::eventPushed)
                                    .method("eventPushedUnique", &Me::eventPushedUnique)
                                    .method("goodNoteHit", &Me::goodNoteHit)
                                    .method("opponentNoteHit", &Me::opponentNoteHit)
                                    .method("noteMiss", &Me::noteMiss)
                                    .method("noteMissPress", &Me::noteMissPress)
                                    .method("add", &Me::add)
                                    .method("remove", &Me::remove, {false})
                                    .method("insert", &Me::insert)
                                    .method("addBehindGF", &Me::addBehindGF)
                                    .method("addBehindBF", &Me::addBehindBF)
                                    .method("addBehindDad", &Me::addBehindDad)
                                    .method("setDefaultGF", &Me::setDefaultGF)
                                    .method("getStageObject", &Me::getStageObject)
                                    .method("setStartCallback", &Me::setStartCallback)
                                    .method("setEndCallback", &Me::setEndCallback)
                                    .method("startCountdown", &Me::startCountdown)
                                    .method("endSong", &Me::endSong)
                                    .method("moveCameraSection", &Me::moveCameraSection)
                                    .method("moveCamera", &Me::moveCamera);
    return table;
}

void BaseStage::init() {
    if (!FlxG::state) {
        traceError("Invalid state for the stage added!");
        return destroy();
    }
    if (const auto stages = read("stages").to<List<Ref<BaseStage>>>()) stages.push(this);
    create();
}

namespace {
// This folder can't include PlayState, so its class is looked up by name.
const Class* songScreen() { return Class::resolve("states.PlayState"); }

bool write(std::string_view name, const Value& value) {
    if (!FlxG::state || !Class::memberOf(FlxG::state, name)) return false;
    Value(FlxG::state).set(name, value);
    return true;
}
}

Value BaseStage::read(std::string_view name) { return Value(FlxG::state).get(name); }

Ref<FlxSprite> BaseStage::character(std::string_view name) {
    const Class* const type = Class::resolve("objects.Character");
    const Value object = read(name);
    return type && type->includes(object) ? object.to<Ref<FlxSprite>>() : nullptr;
}

Ref<FlxState> BaseStage::game() const { return FlxG::state; }
bool BaseStage::onPlayState() const { return songScreen() && songScreen()->includes(FlxG::state); }
bool BaseStage::isStoryMode() const { return CurrentSong::isStoryMode; }
bool BaseStage::seenCutscene() const { return Value(songScreen()).get("seenCutscene").toBool(); }

bool BaseStage::set_inCutscene(bool inCutscene) {
    write("inCutscene", inCutscene);
    return inCutscene;
}

bool BaseStage::set_canPause(bool canPause) {
    write("canPause", canPause);
    return canPause;
}

double BaseStage::set_defaultCamZoom(double zoom) {
    write("defaultCamZoom", zoom);
    return defaultCamZoom();
}

Ref<FlxBasic> BaseStage::add(const Ref<FlxBasic>& object) { return game()->add(object); }
Ref<FlxBasic> BaseStage::remove(const Ref<FlxBasic>& object, bool splice) {
    return game()->remove(object, splice);
}
Ref<FlxBasic> BaseStage::insert(int position, const Ref<FlxBasic>& object) {
    return game()->insert(position, object);
}

Ref<FlxBasic> BaseStage::addBehind(std::string_view group, const Ref<FlxBasic>& object) {
    const auto shown = readAs<FlxBasic>(group);
    const std::ptrdiff_t position = shown ? game()->members.indexOf(shown) : -1;
    return position < 0 ? add(object) : insert(int(position), object);
}

void BaseStage::setDefaultGF(const std::string& name) {
    const Record& chart = CurrentSong::SONG;
    if (chart && chart["gfVersion"].to<std::string>().empty()) chart.set("gfVersion", name);
}

Ref<Object> BaseStage::getStageObject(const std::string& name) const {
    const auto variables = read("variables").to<Map>();
    return variables ? variables[name].object() : nullptr;
}

Value BaseStage::song() const { return onPlayState() ? Value(songScreen()).get("instance") : Value(); }

void BaseStage::setStartCallback(Function<void()> callback) {
    if (const Value screen = song(); !screen.isNull()) screen.set("startCallback", callback);
}
void BaseStage::setEndCallback(Function<void()> callback) {
    if (const Value screen = song(); !screen.isNull()) screen.set("endCallback", callback);
}
bool BaseStage::startCountdown() {
    const Value screen = song();
    return !screen.isNull() && screen.call("startCountdown").toBool();
}
bool BaseStage::endSong() {
    const Value screen = song();
    return !screen.isNull() && screen.call("endSong").toBool();
}
void BaseStage::moveCameraSection() {
    if (const Value screen = song(); !screen.isNull()) screen.call("moveCameraSection");
}
void BaseStage::moveCamera(bool isDad) {
    const Value opponent[] = {isDad};
    if (const Value screen = song(); !screen.isNull()) screen.call("moveCamera", opponent);
}
