#include "GameFolder.h"
#include "backend/BaseStage.h"
#include "backend/ClientPrefs.h"
#include "backend/CurrentSong.h"
#include "backend/KelvoCamera.h"
#include "backend/Paths.h"
#include "backend/Song.h"
#include "backend/StageData.h"
#include "core/Json.h"
#include "core/Log.h"
#include "display/Image.h"
#include "flixel/FlxG.h"
#include "flixel/FlxState.h"
#include "flixel/system/frontEnds/BitmapFrontEnd.h"
#include "kelvolua/ModchartSprite.h"
#include "objects/BGSprite.h"
#include "states/stages/StageWeek1.h"

namespace {
class StageTest : public GameFolder {
protected:
    StageTest() {
        ClientPrefs::start();
        Paths::currentTrackedAssets.clear();
        FlxG::bitmap->clearCache();
        registerClasses<ModchartSprite>();
    }
    ~StageTest() override { CurrentSong::isStoryMode = false; }

    // Writes an image with two frames, "a" and "b".
    static void paintSheet() {
        write("tweaks/images/sheet.png");
        savePng({40, 10, std::vector<std::uint32_t>(400, 0xFFFFFFFF)}, "tweaks/images/sheet.png");
        write("tweaks/images/sheet.xml", R"(<TextureAtlas>
            <SubTexture name="a0000" x="0" y="0" width="20" height="10"/>
            <SubTexture name="b0000" x="20" y="0" width="20" height="10"/></TextureAtlas>)");
    }
};

TEST_F(StageTest, ReadsFilesAsTheyAre) {
    EXPECT_EQ(StageData::getStageFile("gone").size(), 13u);
    write("tweaks/stages/bare.json", "{defaultZoom: 0.5, // written by hand\n boyfriend: [7], }");
    const Record bare = StageData::getStageFile("bare");
    EXPECT_EQ(bare.size(), 2u);
    EXPECT_EQ(StageData::defaultZoom(bare), 0.5);
    EXPECT_EQ(StageData::placeOf(bare, "boyfriend").x, 7);
    EXPECT_EQ(StageData::placeOf(bare, "opponent").y, 100);
    EXPECT_EQ(StageData::defaultZoom({}), 0.9);

    for (const char* text : {"[1, 2]", "5", ""}) {
        write("tweaks/stages/broken.json", text);
        clearTraceLog();
        EXPECT_EQ(StageData::getStageFile("broken").size(), 13u) << text;
        EXPECT_NE(traceLog().find("\"broken\""), std::string::npos) << text;
    }
}

TEST_F(StageTest, FindsTheFolderOfAChartsStage) {
    write("tweaks/stages/far.json", R"({"directory": "week9"})");
    write("tweaks/stages/near.json", "{}");
    StageData::loadDirectory({{"stage", "far"}});
    EXPECT_EQ(StageData::forceNextDirectory, "week9");
    StageData::loadDirectory({{"stage", "near"}});
    EXPECT_EQ(StageData::forceNextDirectory, std::nullopt);
    StageData::loadDirectory({});
    EXPECT_EQ(StageData::forceNextDirectory, "");
}

TEST_F(StageTest, FiltersGoByModeAndQuality) {
    // Whether an object is visible: in free play at high and low quality, then in story mode at both.
    const std::pair<int, const char*> cases[] = {{0, "0000"}, {3, "1111"},  {6, "0010"},
                                                 {9, "0100"}, {14, "0010"}, {8, "0000"}};
    for (const auto& [filters, expected] : cases) {
        std::string used;
        for (const bool isStory : {false, true})
            for (const bool isLow : {false, true}) {
                CurrentSong::isStoryMode = isStory;
                ClientPrefs::data->lowQuality = isLow;
                used += StageData::validateVisibility(filters) ? '1' : '0';
            }
        EXPECT_EQ(used, expected) << filters;
    }
}

TEST_F(StageTest, BuildsObjectsInOrder) {
    paintSheet();
    const auto objects = parseJson(R"([
        {"type": "sprite", "name": "back", "x": 5, "filters": 3, "image": "sheet", "scale": [2, 1], "scroll": [0.5]},
        {"type": "gfGroup"}, {"type": "dad"}, {"type": "boyfriend"},
        {"type": "square", "name": "sky", "filters": 3, "scale": [1280, 720], "color": "0x80000000", "alpha": 0.5},
        {"type": "animatedSprite", "name": "crowd", "filters": 3, "image": "sheet", "firstAnimation": "two",
         "animations": [null, {"anim": "one", "name": "a"}, {"anim": "two", "name": "b", "offsets": [3, 4]}]},
        {"type": "sprite", "name": "hidden", "image": "sheet"},
        {"type": "cloud"}, 7, null])")
                             .to<List<Value>>();
    const auto group = make<FlxTypedGroup>();
    const auto dad = make<FlxSprite>(), boyfriend = make<FlxSprite>();
    const Map byName = StageData::addObjectsToState(objects, nullptr, dad, boyfriend, group);
    ASSERT_EQ(group->length(), 5);
    EXPECT_EQ(group->members[1], dad);
    EXPECT_EQ(group->members[2], boyfriend);
    EXPECT_EQ(boyfriend->ID, 3);
    EXPECT_FALSE(byName.has("gf"));
    EXPECT_FALSE(byName.has("hidden"));

    const auto back = byName["back"].to<Ref<FlxSprite>>(), sky = byName["sky"].to<Ref<FlxSprite>>(),
               crowd = byName["crowd"].to<Ref<FlxSprite>>();
    EXPECT_EQ(back->width(), 80);
    EXPECT_EQ(back->scrollFactor.x(), 0.5);
    EXPECT_EQ(back->scrollFactor.y(), 1);
    EXPECT_EQ(sky->width(), 1280);
    EXPECT_EQ(sky->color() & 0xFFFFFF, 0);
    EXPECT_FALSE(sky->antialiasing());
    EXPECT_EQ(crowd->animation->name(), "two");
    EXPECT_EQ(crowd->offset.y(), 4);
    EXPECT_TRUE(StageData::addObjectsToState(objects, nullptr, dad, boyfriend, nullptr, true).has("hidden"));
}

// A screen with only some of the members that stages use.
class Screen final : public FlxState {
public:
    static const Class& classTable() {
        static const Class& table = define<Screen, FlxState>("tests.StageTestScreen")
                                        .field("stages", &Screen::stages)
                                        .field("variables", &Screen::variables)
                                        .field("gfGroup", &Screen::gfGroup)
                                        .field("canPause", &Screen::canPause)
                                        .field("defaultCamZoom", &Screen::defaultCamZoom);
        return table;
    }
    List<Ref<BaseStage>> stages;
    Map variables;
    Ref<FlxTypedSpriteGroup> gfGroup;
    bool canPause = true;
    int defaultCamZoom = 1;
};

TEST_F(StageTest, StagesReachTheirScreenByName) {
    clearTraceLog();
    EXPECT_TRUE(make<BaseStage>()->isDestroyed());
    EXPECT_NE(traceLog().find("Invalid state for the stage added!"), std::string::npos);

    const auto screen = make<Screen>();
    FlxG::state = screen;
    const auto stage = make<BaseStage>();
    EXPECT_EQ(screen->stages[0], stage);
    EXPECT_EQ(stage->set_defaultCamZoom(2.5), 2);
    EXPECT_FALSE(stage->set_canPause(false));
    EXPECT_FALSE(screen->canPause);
    EXPECT_FALSE(stage->paused());
    EXPECT_TRUE(stage->set_inCutscene(true)); // the screen has no such member
    EXPECT_FALSE(stage->boyfriend());
    EXPECT_FALSE(stage->startCountdown());
    stage->moveCamera(true);

    const auto first = make<FlxSprite>(), second = make<FlxSprite>();
    screen->gfGroup = make<FlxTypedSpriteGroup>();
    stage->add(make<FlxSprite>());
    stage->addBehindGF(first);
    stage->add(screen->gfGroup);
    stage->addBehindGF(second);
    EXPECT_EQ(screen->members[1], first);
    EXPECT_EQ(screen->members[2], second);
    EXPECT_EQ(screen->members[3], screen->gfGroup);
    FlxG::state = nullptr;
}

TEST_F(StageTest, TheBuiltInStageLeavesOutWhatIsDear) {
    for (const auto& [isLow, pieces] : {std::pair(false, 5), {true, 2}}) {
        ClientPrefs::data->lowQuality = isLow;
        FlxG::state = make<Screen>();
        make<StageWeek1>();
        EXPECT_EQ(FlxG::state->length(), pieces);
        EXPECT_FALSE(FlxG::state->members[0]->active());
    }
    FlxG::state = nullptr;
}

TEST_F(StageTest, SceneryRepeatsItsFirstAnimation) {
    paintSheet();
    const auto crowd = make<BGSprite>("sheet", 1, 2, 0.5, 0.5, List<std::string>("b", "a"));
    crowd->animation->play("a");
    crowd->dance();
    EXPECT_EQ(crowd->animation->name(), "b");
    EXPECT_TRUE(crowd->active());
    const auto still = make<BGSprite>(std::nullopt);
    still->dance();
    EXPECT_FALSE(still->active());
}

TEST_F(StageTest, TheCameraFollowsByTime) {
    const auto target = make<FlxSprite>(1000, 500);
    const auto follow = [&](int frames, double lerp) {
        const auto camera = make<KelvoCamera>(0, 0, 200, 100);
        camera->follow(target, FlxCameraFollowStyle::LockOn, lerp);
        for (int i = 0; i < frames; ++i) camera->update(1 / 60.0 / frames);
        return camera;
    };
    const double reached = follow(1, 1)->scroll.x();
    EXPECT_NEAR(reached, 900 * (1 - std::exp(-1)), 1e-9);
    EXPECT_NEAR(follow(2, 1)->scroll.x(), reached, 1e-9);
    EXPECT_NEAR(follow(1, 1000)->scroll.y(), 450, 1e-9);
    EXPECT_EQ(follow(1, -1)->followLerp(), -1);
    EXPECT_EQ(follow(1, 0)->scroll.x(), 0);

    const auto camera = follow(1, 5);
    camera->follow(target, FlxCameraFollowStyle::ScreenByScreen, 1000);
    camera->scroll.set(850, 450);
    target->set_x(1050);
    camera->update(1);
    camera->updateFollowDelta();
    EXPECT_GT(camera->scroll.x(), 900);
}
}
