// What the layers below the gameplay screen know of the song that is played. Scripts find these as members of
// PlayState.
#pragma once

#include "backend/Chart.h"

struct CurrentSong {
    static inline Record SONG{nullptr}; // the chart; null when none is loaded
    static Chart chart() { return Chart(SONG); }
    // The options show the player's own skins; the chart's come back before it is edited.
    static void putSkinsAside();
    static void bringSkinsBack();

    static inline bool isStoryMode = false;
    static inline int storyWeek = 0;       // index into WeekData::weeksList
    static inline int storyDifficulty = 1; // index into Difficulty::list

    // The style of the interface: "normal", "pixel", or a name of its own, which may end in "-pixel". Its
    // pictures lie in uiPrefix + "UI/" and end in uiPostfix.
    static inline std::string stageUI = "normal", uiPrefix, uiPostfix;
    static std::string set_stageUI(const std::string& style);
    static bool isPixelStage() { return stageUI == "pixel" || stageUI.ends_with("-pixel"); }
    static inline double daPixelZoom = 6; // the scale of pixel art

    // Where the rows of receptors begin.
    static inline int STRUM_X = 42, STRUM_X_MIDDLESCROLL = -278;

    // Of the running song; 1 while there is none.
    static inline double songSpeed = 1, playbackRate = 1;
};
