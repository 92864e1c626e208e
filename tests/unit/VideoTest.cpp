#include "core/Background.h"
#include "core/Files.h"
#include "core/Process.h"
#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "hxvlc/flixel/FlxVideoSprite.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

namespace {
class VideoTest : public testing::Test {
protected:
    VideoTest() {
        std::string pattern = testing::TempDir() + "video-XXXXXX";
        folder = mkdtemp(pattern.data());
        folder += '/';
        Video& video = *sprite->bitmap;
        video.onFormatSetup.add([this] {
            log += "size ";
            sizeAtSetup = sprite->width();
        });
        video.onPlaying.add([this] { log += "playing "; });
        video.onEncounteredError.add([this](const std::string&) { log += "error "; });
        video.onEndReached.add([this] { log += "end "; });
    }
    ~VideoTest() override {
        sprite->destroy();
        waitForBackground();
        std::filesystem::remove_all(folder);
    }
    // Does what each frame does for videos, until the condition is true.
    template<class F> void runUntil(F condition) {
        for (int i = 0; i < 1000 && !condition(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            takeResults();
            FlxG::signals->preDraw.dispatch();
        }
    }
    bool hasEnded() const { return log.ends_with("end "); }
    int color() const {
        return sprite->bitmap->bitmapData ? sprite->bitmap->bitmapData->getPixel32(10, 10) : 0;
    }

    std::string folder, log;
    double sizeAtSetup = 0;
    const Ref<FlxVideoSprite> sprite = make<FlxVideoSprite>();
};

TEST_F(VideoTest, PlaysAFilm) {
    const std::string film = folder + "film.mp4";
    run("ffmpeg",
        {"-loglevel", "error", "-f", "lavfi", "-i", "color=red:size=70x50:rate=30:duration=0.3", film});
    ASSERT_TRUE(sprite->load(folder + "FILM.mp4"));
    EXPECT_TRUE(sprite->play());
    sprite->pause();
    runUntil([&] { return color() != 0; });
    EXPECT_EQ(sizeAtSetup, 70);
    EXPECT_EQ(sprite->height(), 50);
    EXPECT_EQ(color() >> 24 & 255, 255);
    EXPECT_GT(color() >> 16 & 255, 240);
    EXPECT_LT(color() & 0xFFFF, 0x1010);
    // The paused video doesn't end. After it is resumed, it plays to its end.
    const auto start = std::chrono::steady_clock::now();
    runUntil([&] { return std::chrono::steady_clock::now() - start > std::chrono::milliseconds(400); });
    EXPECT_FALSE(hasEnded());
    sprite->resume();
    runUntil([&] { return hasEnded(); });
    EXPECT_TRUE(log.starts_with("playing size ")) << log;
    EXPECT_TRUE(hasEnded());
    // A listener may destroy the sprite while the video starts again.
    log.clear();
    sprite->bitmap->onPlaying.add([this] { sprite->destroy(); });
    EXPECT_TRUE(sprite->play());
    runUntil([&] { return !log.empty(); });
    EXPECT_EQ(log, "playing ");
}

TEST_F(VideoTest, EndsABrokenFilm) {
    EXPECT_FALSE(sprite->load(folder + "missing.mp4"));
    EXPECT_FALSE(sprite->play());
    // Playlists are refused, because they can lead to any file or address.
    for (const char* list :
         {"#EXTM3U\n#EXTINF:1,\nhttp://127.0.0.1:1/film.ts\n", "#EXTM3U\1", "<!--ftyp--><MPD/>", ""}) {
        Files::write(folder + "list.mp4", list);
        EXPECT_FALSE(sprite->load(folder + "list.mp4")) << list;
        EXPECT_FALSE(sprite->play());
    }
    Files::write(folder + "broken.mp4", std::string("\0\0\0\x18", 4) + "ftypisom, and no more");
    ASSERT_TRUE(sprite->load(folder + "broken.mp4"));
    EXPECT_TRUE(sprite->play());
    runUntil([&] { return hasEnded(); });
    EXPECT_TRUE(log.ends_with("error end ")) << log;
}
}
