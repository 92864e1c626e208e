#include "backend/CurrentSong.h"

#include "backend/CoolUtil.h"

std::string CurrentSong::set_stageUI(const std::string& style) {
    stageUI = style;
    uiPrefix = style == "normal" ? "" : CoolUtil::trim(style.substr(0, style.find("-pixel")));
    uiPostfix = isPixelStage() ? "-pixel" : "";
    return style;
}
