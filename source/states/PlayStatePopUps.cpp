#include "backend/Rating.h"
#include "flixel/sound/FlxSound.h"
#include "objects/HitPopUps.h"
#include "objects/NoteRules.h"
#include "states/PlayState.h"

void PlayState::popUpScore(const Ref<Note>& note) {
    vocals->set_volume(1);
    const HitPopUps popUps{comboGroup, playbackRate(), showRating, showCombo, showComboNum};
    popUps.show(*judge(note), combo);
}

Ref<Rating> PlayState::judge(const Ref<Note>& note) {
    const Ref<Rating> rating = rateHit(note, ratingsData, playbackRate());
    totalNotesHit += rating->ratingMod;
    if (rating->noteSplash && !note->noteSplashData()["disabled"].toBool()) spawnNoteSplashOnNote(note);
    if (practiceMode || cpuControlled) return rating;

    songScore += rating->score;
    if (!note->ratingDisabled) {
        ++songHits;
        ++totalPlayed;
        RecalculateRating();
    }
    return rating;
}
