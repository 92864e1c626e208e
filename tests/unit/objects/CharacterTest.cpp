#include "objects/Character.h"

#include "../backend/GameFolder.h"
#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/CurrentSong.h"
#include "backend/Paths.h"
#include "backend/Song.h"
#include "core/Json.h"
#include "core/Log.h"
#include "display/Image.h"
#include "flixel/FlxG.h"
#include "flixel/system/frontEnds/BitmapFrontEnd.h"
#include "flxanimate/KelvoFlxAnimate.h"
#include "haxe/format/JsonPrinter.h"

namespace {
class CharacterTest : public GameFolder {
protected:
    CharacterTest() {
        ClientPrefs::start();
        Paths::currentTrackedAssets.clear();
        FlxG::bitmap->clearCache();
        Conductor::stepCrochet = 125;
        paintSheet("sheet", {"idle", "left", "right", "up", "up miss"});
        write(
            "assets/shared/characters/bf.json",
            R"({"image": "sheet", "scale": 1, "flip_x": false, "animations": [{"anim": "idle", "name": "idle"}]})");
    }
    ~CharacterTest() override { Conductor::songPosition = 0; }

    // Writes a sprite sheet with four frames of 20 by 10 pixels for each name.
    static void paintSheet(const std::string& key, const std::vector<std::string>& names) {
        const std::string path = "assets/shared/images/" + key;
        const int count = int(names.size()) * 4;
        write(path + ".png");
        savePng({20 * count, 10, std::vector<std::uint32_t>(std::size_t(200 * count), 0xFFFFFFFF)},
                path + ".png");
        std::string xml = "<TextureAtlas imagePath=\"sheet.png\">";
        for (int i = 0; i < count; ++i)
            xml += "<SubTexture name=\"" + names[i / 4] + "000" + std::to_string(i % 4) + "\" x=\"" +
                   std::to_string(20 * i) + "\" y=\"0\" width=\"20\" height=\"10\"/>";
        write(path + ".xml", xml + "</TextureAtlas>");
    }

    // Creates a character whose file has these fields besides its image.
    static Ref<Character> with(const std::string& fields, bool isPlayer = false,
                               const std::string& name = "someone") {
        write("tweaks/characters/" + name + ".json",
              R"({"image": "sheet")" + (fields.empty() ? "" : ", " + fields) + "}");
        return make<Character>(0, 0, name, isPlayer);
    }
    static std::string animations(const std::vector<std::string>& names) {
        std::string list;
        for (const std::string& name : names)
            list += (list.empty() ? "" : ",") + (R"({"fps": 24, "anim": ")" + name + R"(", "name": "idle"})");
        return R"("scale": 1, "animations": [)" + list + "]";
    }
};

TEST_F(CharacterTest, ReadsWhatTheFileSaysAndFillsInTheRest) {
    struct Case {
        const char *fields, *member, *value;
    };
    const Case cases[] = {{R"("scale": 0.5)", "width", "10"},
                          {R"("scale": 0.5)", "height", "5"},
                          {"", "width", "0"},
                          {R"("position": [5])", "positionArray", "[5,0]"},
                          {"", "positionArray", "[0,0]"},
                          {R"("camera_position": "left")", "cameraPosition", "[0,0]"},
                          {R"("healthbar_colors": [10, 20])", "healthColorArray", "[161,161,161]"},
                          {R"("healthbar_colors": [10, 20, 30, 40])", "healthColorArray", "[10,20,30,40]"},
                          {"", "singDuration", "4"},
                          {R"("sing_duration": 0)", "singDuration", "0"},
                          {"", "healthIcon", "null"},
                          {R"("vocals_file": "Dad")", "vocalsFile", "Dad"},
                          {R"("no_antialiasing": true)", "antialiasing", "false"},
                          {"", "antialiasing", "true"},
                          {R"("flip_x": false)", "flipX", "false"},
                          {R"("flip_x": true)", "flipX", "true"},
                          {"", "flipX", "true"},
                          {R"("animations": [1, null, "x", []])", "danceIdle", "false"}};
    for (const auto& [fields, member, value] : cases)
        EXPECT_EQ(Value(with(fields)).get(member).toText(), value) << fields << " " << member;
    EXPECT_TRUE(with(R"("flip_x": false)", true)->flipX());
    EXPECT_FALSE(with(R"("flip_x": true)", true)->flipX());
}

TEST_F(CharacterTest, GivesItsFileBackWithTheChangesOnly) {
    const std::string file = R"({"note":"mine","image":"sheet","scale":"2","position":[5],"animations":[)"
                             R"({"anim":"idle","name":"up","by":"me"}]})";
    const auto written = [](const Ref<Character>& character) { return jsonText(character->toRecord()); };
    const auto character = make<Character>(0, 0, "bf");
    character->loadCharacterFile(parseJson(file).to<Record>());
    EXPECT_EQ(written(character),
              R"({"animations":[{"anim":"idle","name":"up","by":"me"}],"image":"sheet","position":[5],)"
              R"("flip_x":true,"scale":"2","_editor_isPlayer":false,"note":"mine"})");

    character->positionArray.set(1, 7.);
    character->healthColorArray.set(0, 1);
    character->vocalsFile = "Me";
    character->animationsArray[0].set("fps", 12);
    character->isPlayer = true;
    EXPECT_EQ(written(character),
              R"({"animations":[{"anim":"idle","name":"up","by":"me","fps":12}],"vocals_file":"Me",)"
              R"("image":"sheet","position":[5,7],"flip_x":true,"healthbar_colors":[1,161,161],)"
              R"("scale":"2","_editor_isPlayer":true,"note":"mine"})");
}

TEST_F(CharacterTest, TakesAnimationsFromSeveralSheets) {
    paintSheet("more", {"wave"});
    write("tweaks/characters/two.json", R"({"image": "sheet, more", "scale": 1, "animations": [
        {"anim": "idle", "name": "wave", "fps": 24.9, "loop": 1, "indices": [], "offsets": [5]},
        {"anim": "some", "name": "up", "indices": [2, 0, 99], "offsets": [3, -4]}]})");
    const auto character = make<Character>(0, 0, "two");
    const Ref<FlxAnimation> idle = character->animation->getByName("idle"),
                            some = character->animation->getByName("some");
    ASSERT_TRUE(idle && some);
    EXPECT_EQ(idle->numFrames(), 4);
    EXPECT_EQ(idle->frameRate, 24);
    EXPECT_TRUE(idle->looped);
    EXPECT_EQ(some->numFrames(), 2);
    EXPECT_EQ(some->frameRate, 0);
    EXPECT_EQ(character->offset.x(), 0);
    character->playAnim("some");
    EXPECT_EQ(character->offset.y(), -4);
    character->playAnim("unknown");
    EXPECT_EQ(character->offset.y(), -4);
    EXPECT_EQ(character->getAnimationName(), "unknown");
}

TEST_F(CharacterTest, RefusesWhatIsNoCharacterAndNamesIt) {
    for (const char* text : {"{", "[1]", "", "{}", R"({"image": null})"}) {
        write("tweaks/characters/broken.json", text);
        clearTraceLog();
        const auto character = make<Character>(0, 0, "broken");
        EXPECT_FALSE(character->missingCharacter);
        EXPECT_NE(traceLog().find("Error loading character file of \"broken\": "), std::string::npos) << text;
        character->update(0.1);
        character->dance();
    }
    const auto stranger = make<Character>(0, 0, "../../../etc/passwd");
    EXPECT_TRUE(stranger->missingCharacter);
    EXPECT_EQ(stranger->getAnimationName(), "idle");
    write("tweaks/characters/good.json", R"({"image": "sheet", "scale": 1})");
    stranger->changeCharacter("good");
    EXPECT_FALSE(stranger->missingCharacter);
    EXPECT_FALSE(stranger->missingText);
}

TEST_F(CharacterTest, ChoosesHowToDance) {
    const auto character = with(animations({"danceLeft", "danceRight", "idle-alt"}));
    EXPECT_EQ(character->getAnimationName(), "danceRight");
    character->dance();
    EXPECT_EQ(character->getAnimationName(), "danceLeft");
    EXPECT_EQ(character->danceEveryNumBeats, 1);
    character->idleSuffix = "-alt";
    character->recalculateDanceIdle();
    EXPECT_EQ(character->danceEveryNumBeats, 2);
    character->dance();
    EXPECT_EQ(character->getAnimationName(), "idle-alt");
    character->danceEveryNumBeats = 3;
    character->idleSuffix = "";
    character->recalculateDanceIdle();
    EXPECT_EQ(character->danceEveryNumBeats, 2);
    character->specialAnim = true;
    character->dance();
    EXPECT_EQ(character->getAnimationName(), "idle-alt");
}

TEST_F(CharacterTest, SheDancesOnFromWhereSheSang) {
    const auto girlfriend =
        with(animations({"singLEFT", "singUP", "singDOWN", "singLEFT-alt"}), false, "gf-x");
    std::string sides;
    for (const char* name : {"singLEFT", "singUP", "singDOWN", "singLEFT-alt", "singRIGHT"}) {
        girlfriend->playAnim(name);
        sides += girlfriend->danced ? '1' : '0';
    }
    EXPECT_EQ(sides, "10110");
}

TEST_F(CharacterTest, SingsForAsLongAsItsFileSays) {
    const std::string poses = animations({"idle", "singUP", "singLEFTmiss", "singUP-loop"});
    const auto opponent = with(poses), player = with(poses, true);
    for (const Ref<Character>& character : {opponent, player}) {
        character->playAnim("singUP");
        for (int i = 0; i < 54; ++i) character->update(0.01);
        EXPECT_EQ(character->getAnimationName(), "singUP-loop");
        character->update(0.02);
    }
    EXPECT_EQ(opponent->getAnimationName(), "idle");
    EXPECT_EQ(opponent->holdTimer, 0);
    EXPECT_EQ(player->getAnimationName(), "singUP-loop");

    player->playAnim("singLEFTmiss");
    player->update(1);
    player->update(0);
    EXPECT_EQ(player->getAnimationName(), "idle");
    EXPECT_TRUE(player->isAnimationFinished());
}

TEST_F(CharacterTest, GreetsForItsTime) {
    const auto character = with(animations({"idle", "hey"}));
    CurrentSong::playbackRate = 2;
    character->playAnim("hey");
    character->specialAnim = true;
    character->heyTimer = 0.6;
    character->update(0.29);
    EXPECT_EQ(character->getAnimationName(), "hey");
    character->update(0.02);
    CurrentSong::playbackRate = 1;
    EXPECT_EQ(character->getAnimationName(), "idle");
    EXPECT_EQ(character->heyTimer, 0);
}

TEST_F(CharacterTest, AChartPlaysTheSpeaker) {
    write("assets/shared/data/some-song/speaker.json", R"({"song": {"song": "speaker", "bpm": 100, "notes": [
        {"sectionNotes": [[1000, 3, 0], [500, 0, 0], 7]}, null, {"mustHitSection": true}]}})");
    Song::loadedSongName = "Some Song";
    const auto speaker = with(animations({"shoot1", "shoot2", "shoot3", "shoot4"}), false, "speaker");
    Song::loadedSongName.reset();
    EXPECT_TRUE(speaker->skipDance);
    ASSERT_EQ(speaker->animationNotes.size(), 2u);
    speaker->update(0.01);
    EXPECT_EQ(speaker->getAnimationName(), "shoot1");
    Conductor::songPosition = 1001;
    speaker->update(0.01);
    EXPECT_EQ(speaker->animationNotes.size(), 1u);
    speaker->update(0.01);
    EXPECT_TRUE(speaker->getAnimationName() == "shoot3" || speaker->getAnimationName() == "shoot4");
}

TEST_F(CharacterTest, ABrokenFigureIsNotDrawnAndStaysAlive) {
    write("tweaks/images/figure/Animation.json", R"({"AN": 5})");
    write("tweaks/characters/figure.json",
          R"({"image": "figure", "scale": 1, "animations": [{"anim": "idle", "name": "rest"}]})");
    const auto character = make<Character>(0, 0, "figure");
    EXPECT_TRUE(character->isAnimateAtlas);
    EXPECT_TRUE(character->isAnimationNull());
    EXPECT_FALSE(character->set_animPaused(false));
    character->playAnim("idle", true);
    character->finishAnimation();
    character->update(0.1);
    character->draw();
    character->changeCharacter("bf");
    EXPECT_FALSE(character->atlas);
    character->destroy();
    character->destroy();
}

TEST_F(CharacterTest, FiguresComeFromPathsAndTexts) {
    const std::string animation = "\xEF\xBB\xBF"
                                  R"({"AN": {"SN": "main", "STI": {"SI": {"SN": "main",
        "TRP": {"x": 7, "y": 9}}}, "TL": {"L": []}}, "SD": {"S": []}, "MD": {"FRT": 24}})";
    const std::string json = R"({"ATLAS": {"SPRITES": [
        {"SPRITE": {"name": "a", "x": 0, "y": 0, "w": 9, "h": 9, "rotated": false}}]}, "meta": {}})";
    const std::string xml =
        R"(<TextureAtlas><SubTexture name="a" x="0" y="0" width="9" height="9"/></TextureAtlas>)";
    write("map.json", json);
    write("map.xml", "\xEF\xBB\xBF" + xml);
    write("Animation.json", animation);
    const Value picture = Paths::image("sheet");
    const std::pair<std::string, std::string> sources[] = {
        {json, animation}, {xml, animation}, {"map.xml", animation}, {"map.JSON", "Animation.json"}};
    for (const auto& [map, text] : sources) {
        const auto figure = make<KelvoFlxAnimate>();
        figure->loadAtlasEx(picture, map, text);
        EXPECT_EQ(figure->numFrames(), 1) << map;
        EXPECT_EQ(figure->origin.x(), 7);
    }
    const std::pair<std::string, std::string> broken[] = {
        {"nothing", animation}, {"gone.json", "Animation.json"}, {json, "{"}, {json, "[]"}};
    for (const auto& [map, text] : broken) {
        const auto figure = make<KelvoFlxAnimate>();
        EXPECT_THROW(figure->loadAtlasEx(picture, map, text), std::exception) << map << text;
        figure->resumeAnimation();
        figure->draw();
        figure->destroy();
    }
}
}
