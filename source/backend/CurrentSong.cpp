#include "backend/CurrentSong.h"

#include "backend/CoolUtil.h"

namespace {
constexpr const char* skinFields[] = {"arrowSkin", "splashSkin"};
Record bareChart{nullptr}, skinsAside;
}

void CurrentSong::putSkinsAside() {
    if (!SONG || bareChart == SONG) return;
    bareChart = SONG;
    for (const char* field : skinFields) {
        skinsAside.set(field, SONG[field]);
        SONG.set(field, nullptr);
    }
}

void CurrentSong::bringSkinsBack() {
    if (SONG && bareChart == SONG)
        for (const char* field : skinFields) SONG.set(field, skinsAside[field]);
    bareChart = nullptr;
}

std::string CurrentSong::set_stageUI(const std::string& style) {
    stageUI = style;
    uiPrefix = style == "normal" ? "" : CoolUtil::trim(style.substr(0, style.find("-pixel")));
    uiPostfix = isPixelStage() ? "-pixel" : "";
    return style;
}
