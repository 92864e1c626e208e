#include "kelvolua/FlxAnimateFunctions.h"

#include "backend/MusicBeatState.h"
#include "backend/Paths.h"
#include "core/Log.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/LuaUtils.h"
#include "kelvolua/ModchartAnimateSprite.h"
#include "states/PlayState.h"

namespace {
using Text = std::string;

void makeFlxAnimateSprite(const Text& tag, double x, double y, const std::optional<Text>& folder) {
    Text key = tag;
    std::erase(key, '.');
    const Map variables = MusicBeatState::getVariables();
    if (const Ref<FlxBasic> old = variables.get(key).to<Ref<FlxBasic>>()) {
        old->kill();
        PlayState::instance->remove(old);
        old->destroy();
    }
    const auto figure = make<ModchartAnimateSprite>(x, y);
    try {
        if (folder) Paths::loadAnimateAtlas(figure, *folder);
    } catch (const std::exception& error) {
        trace("makeFlxAnimateSprite: " + *folder + ": " + error.what());
    }
    variables.set(key, figure);
}

Ref<KelvoFlxAnimate> tagged(const Text& tag) {
    return MusicBeatState::getVariables().get(tag).to<Ref<KelvoFlxAnimate>>();
}

// Returns the path of a file. Throws if it lies outside the game's folder, which scripts must not leave.
std::optional<Text> allowed(const std::optional<Text>& path) {
    if (!path) return {};
    const std::optional<Text> file = Paths::inGameFolder(*path);
    if (!file) throw Error("File not found: " + *path);
    return file;
}

void loadAnimateAtlas(const Text& tag, const Value& folderOrImage, const std::optional<Text>& spriteJson,
                      const std::optional<Text>& animationJson) {
    if (const Ref<KelvoFlxAnimate> figure = tagged(tag))
        Paths::loadAnimateAtlas(figure, folderOrImage, allowed(spriteJson), allowed(animationJson));
}

// Plays a new animation if the figure hasn't played any yet.
void playFirst(const Ref<KelvoFlxAnimate>& figure, const Text& name) {
    if (figure->anim->curSymbol()) return;
    if (const auto own = figure.as<ModchartAnimateSprite>())
        own->playAnim(name, true);
    else
        figure->anim->play(name, true);
}

bool addAnimationBySymbol(const Text& tag, const Text& name, const Text& symbol, double framerate, bool loop,
                          double x, double y) {
    const Ref<KelvoFlxAnimate> figure = tagged(tag);
    if (!figure) return false;
    figure->anim->addBySymbol(name, symbol, framerate, loop, x, y);
    playFirst(figure, name);
    return true;
}

bool addAnimationBySymbolIndices(const Text& tag, const Text& name, const Text& symbol, const Value& indices,
                                 double framerate, bool loop, double x, double y) {
    const Ref<KelvoFlxAnimate> figure = tagged(tag);
    if (!figure) return false;
    figure->anim->addBySymbolIndices(name, symbol, LuaUtils::indicesOf(indices), framerate, loop, x, y);
    playFirst(figure, name);
    return true;
}
}

void FlxAnimateFunctions::addLuaFunctions() {
    LuaFunctions::add("makeFlxAnimateSprite", &makeFlxAnimateSprite);
    LuaFunctions::add("loadAnimateAtlas", &loadAnimateAtlas);
    LuaFunctions::add("addAnimationBySymbol", &addAnimationBySymbol, {24, false, 0, 0});
    LuaFunctions::add("addAnimationBySymbolIndices", &addAnimationBySymbolIndices, {24, false, 0, 0});
}
