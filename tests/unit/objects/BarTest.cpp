#include "objects/Bar.h"

#include "../backend/GameFolder.h"
#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "display/Image.h"
#include "flixel/FlxG.h"
#include "flixel/system/frontEnds/BitmapFrontEnd.h"
#include "objects/HealthIcon.h"

namespace {
class BarTest : public GameFolder {
protected:
    BarTest() {
        ClientPrefs::start();
        Paths::currentTrackedAssets.clear();
        FlxG::bitmap->clearCache();
    }
    static void paint(const std::string& key, int width, int height) {
        const std::string path = "tweaks/images/" + key + ".png";
        write(path);
        savePng({width, height, std::vector<std::uint32_t>(std::size_t(width) * height, 0xFFFFFFFF)}, path);
    }
};

TEST_F(BarTest, SharesItsInnerWidth) {
    paint("frame", 600, 20);
    double value = 1;
    const auto bar = make<Bar>(
        100, 50, "frame", [&] { return value; }, 0, 2);
    EXPECT_EQ(bar->barWidth(), 594);
    EXPECT_EQ(bar->barHeight(), 14);
    bar->update(0);
    EXPECT_EQ(bar->percent(), 50);
    EXPECT_EQ(bar->leftBar->clipRect()->width, 297);
    EXPECT_EQ(bar->rightBar->clipRect()->x, 300);
    EXPECT_EQ(bar->barCenter, 400);

    for (const auto& [given, percent] : {std::pair(5.0, 100.0), {-1.0, 0.0}}) {
        value = given;
        bar->update(0);
        EXPECT_EQ(bar->percent(), percent);
    }
    bar->set_leftToRight(false);
    EXPECT_EQ(bar->leftBar->clipRect()->width, 594);
    EXPECT_EQ(bar->rightBar->clipRect()->width, 0);

    bar->setBounds(1, 1);
    bar->update(0);
    EXPECT_EQ(bar->percent(), 0);
    bar->setColors({}, 0x102030);
    EXPECT_EQ(bar->leftBar->color(), -1);
    EXPECT_EQ(bar->rightBar->color(), 0x102030);
}

TEST_F(BarTest, LivesWithoutItsPicture) {
    const auto bar = make<Bar>(0, 0, "gone");
    bar->update(0.1);
    EXPECT_EQ(bar->barWidth(), 0);
}

TEST_F(BarTest, IconsAreCutAndCentred) {
    paint("icons/wide", 300, 150);
    paint("icons/icon-wide", 150, 150);
    paint("icons/icon-large-pixel", 320, 160);
    paint("icons/narrow", 10, 100);
    paint("icons/icon-face", 150, 150);
    struct Case {
        const char* name;
        int frames;
        double shift;
        bool isSmooth;
    };
    for (const auto& [name, frames, shift, isSmooth] :
         {Case{"wide", 2, 0, true}, {"large-pixel", 2, 5, false}, {"stranger", 1, 0, true}}) {
        const auto icon = make<HealthIcon>(name, true);
        EXPECT_EQ(icon->numFrames(), frames) << name;
        EXPECT_EQ(icon->offset.x(), shift) << name;
        EXPECT_EQ(icon->antialiasing(), isSmooth) << name;
        EXPECT_TRUE(icon->animation->curAnim()->flipX);
        EXPECT_EQ(icon->getCharacter(), name);
    }
    EXPECT_EQ(make<HealthIcon>("narrow")->numFrames(), 1);

    const auto icon = make<HealthIcon>("wide");
    icon->sprTracker = make<FlxSprite>(100, 200);
    icon->sprTracker->set_width(300);
    icon->update(0);
    EXPECT_EQ(icon->x(), 412);
    EXPECT_EQ(icon->y(), 170);
}
}
