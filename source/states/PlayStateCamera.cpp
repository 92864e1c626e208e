#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/KelvoCamera.h"
#include "objects/Character.h"
#include "states/PlayState.h"

void PlayState::startCharacterPos(const Ref<Character>& character, bool gfCheck) {
    if (gfCheck && character->curCharacter.starts_with("gf")) {
        character->setPosition(GF_X, GF_Y);
        character->scrollFactor.set(0.95, 0.95);
        character->danceEveryNumBeats = 2;
    }
    character->setPosition(character->x() + character->positionArray[0],
                           character->y() + character->positionArray[1]);
}

// How far singing draws the camera along.
Ref<FlxPoint> PlayState::getCurCamOffset(const Ref<Character>& character) const {
    const Ref<FlxPoint> offset = FlxPoint::get();
    const auto playing = character && character->animation ? character->animation->curAnim() : nullptr;
    if (!playing || playing->curFrame() >= 4 || playing->name.size() < 4) return offset;
    std::string_view note = std::string_view(playing->name).substr(4); // after "sing"
    if (note.ends_with("-alt")) note.remove_suffix(4);
    if (note == "UP") offset->set_y(-camOffset);
    if (note == "DOWN") offset->set_y(camOffset);
    if (note == "LEFT") offset->set_x(-camOffset);
    if (note == "RIGHT") offset->set_x(camOffset);
    return offset;
}

void PlayState::focusOn(const Ref<Character>& character, double x, double y) {
    const Ref<FlxPoint> middle = character->getMidpoint();
    camFollow->setPosition(middle->x() + x, middle->y() + y);
    if (!ClientPrefs::data->camMovement || !camNoteMovement) return;
    const Ref<FlxPoint> offset = getCurCamOffset(character);
    camFollow->setPosition(camFollow->x() + offset->x(), camFollow->y() + offset->y());
}

void PlayState::moveCamera(bool isDad) {
    if (forcedCharFocus && forcedCharFocus == dad) isDad = true;
    if (forcedCharFocus && forcedCharFocus == boyfriend) isDad = false;
    const Ref<Character>& character = isDad ? dad : boyfriend;
    if (!character) return;
    const List<double>& own = character->cameraPosition;
    const List<double>& stage = isDad ? opponentCameraOffset : boyfriendCameraOffset;
    // The player looks the other way.
    if (isDad)
        focusOn(character, 150 + own[0] + stage[0], -100 + own[1] + stage[1]);
    else
        focusOn(character, -100 - own[0] + stage[0], -100 + own[1] + stage[1]);
}

void PlayState::moveCameraToGirlfriend() {
    if (!gf) return;
    focusOn(gf, gf->cameraPosition[0] + girlfriendCameraOffset[0],
            gf->cameraPosition[1] + girlfriendCameraOffset[1]);
}

void PlayState::moveCameraSection(std::optional<int> index) {
    const Section section = CurrentSong::chart().sections()[std::max(0, index.value_or(curSection))];
    if (!section) return;
    if (gf && section.gfSection()) {
        moveCameraToGirlfriend();
        callOnScripts("onMoveCamera", {"gf"});
        return;
    }
    const bool isDad = !section.mustHitSection();
    moveCamera(isDad);
    callOnScripts("onMoveCamera", {isDad ? "dad" : "boyfriend"});
}

void PlayState::sectionHit() {
    if (const Section section = CurrentSong::chart().sections()[curSection]) {
        if (generatedMusic && !endingSong && !isCameraOnForcedPos) moveCameraSection();
        if (camZooming && camGame->zoom() < 1.35 && ClientPrefs::data->camZooms) {
            camGame->set_zoom(camGame->zoom() + 0.015 * camZoomingMult);
            camHUD->set_zoom(camHUD->zoom() + 0.03 * camZoomingMult);
        }
        if (const auto tempo = section.newTempo()) {
            Conductor::set_bpm(*tempo);
            setOnScripts("curBpm", Conductor::bpm());
            setOnScripts("crochet", Conductor::crochet);
            setOnScripts("stepCrochet", Conductor::stepCrochet);
        }
        setOnScripts("mustHitSection", section.mustHitSection());
        setOnScripts("altAnim", section.altAnim());
        setOnScripts("gfSection", section.gfSection());
    }
    MusicBeatState::sectionHit();
    setOnScripts("curSection", curSection);
    callOnScripts("onSectionHit");
}

void PlayState::stepHit() {
    MusicBeatState::stepHit();
    if (curStep == lastStepHit) return;
    lastStepHit = curStep;
    setOnScripts("curStep", curStep);
    callOnScripts("onStepHit");
}
