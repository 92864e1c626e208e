// What the layers below the gameplay screen know of the song that is played. Scripts find these as statics of
// PlayState.
#pragma once

struct CurrentSong {
    static inline bool isStoryMode = false;
    static inline int storyWeek = 0; // index into WeekData::weeksList
    static inline int storyDifficulty = 1;
    static inline bool isPixelStage = false;
    static inline double daPixelZoom = 6; // the scale of pixel art
};
