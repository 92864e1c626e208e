#include "objects/Alphabet.h"

#include "../backend/GameFolder.h"
#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "display/Image.h"
#include "flixel/FlxG.h"
#include "flixel/system/frontEnds/BitmapFrontEnd.h"
#include "objects/AttachedText.h"
#include "objects/TypedAlphabet.h"

#include <cmath>

namespace {
// Bold letters have 20 by 110 pixels, others 10 by 70; there is no image of "é".
class AlphabetTest : public GameFolder {
protected:
    AlphabetTest() {
        ClientPrefs::start();
        Paths::currentTrackedAssets.clear();
        FlxG::bitmap->clearCache();
        FlxG::width = 1280;
        write("tweaks/images/alphabet.png");
        savePng({200, 110, std::vector<std::uint32_t>(22000, 0xFFFFFFFF)}, "tweaks/images/alphabet.png");
        std::string xml = "<TextureAtlas>";
        for (const char* name : {"a lowercase", "a uppercase", "plus normal", "question normal"})
            xml += frame(name, 10, 70);
        for (const char* name : {"a bold", "plus bold", "question bold"}) xml += frame(name, 20, 110);
        write("tweaks/images/alphabet.xml", xml + "</TextureAtlas>");
        write("tweaks/images/alphabet.json", R"({"allowed": "Aé +", "characters": {
            "+x": {"animation": "plus", "normal": [3, 5]}, "b": {"animation": "a"}}})");
        AlphaCharacter::loadAlphabetData();
    }
    static std::string frame(const std::string& name, int width, int height) {
        return "<SubTexture name=\"" + name + "0000\" x=\"0\" y=\"0\" width=\"" + std::to_string(width) +
               "\" height=\"" + std::to_string(height) + "\"/>";
    }
    static std::string places(const Ref<Alphabet>& text) {
        std::string places;
        for (const Ref<AlphaCharacter>& letter : text->letters)
            places += (places.empty() ? "" : " ") + std::to_string(int(letter->x())) + "," +
                      std::to_string(int(letter->y()));
        return places;
    }
};

TEST_F(AlphabetTest, LaysOutLetters) {
    struct Case {
        const char* text;
        bool isBold;
        const char* places;
        int rows;
    };
    const Case cases[] = {{"", true, "", 0},
                          {"  b", false, "", 0},
                          {"aA", false, "100,50 112,50", 1},
                          {"a_a", true, "100,50 148,50", 1},
                          {"a\\na", true, "100,50 100,135", 2},
                          {"a  \na", true, "100,50 156,135", 2},
                          {"+a", false, "100,50 115,50", 1}};
    for (const auto& [text, isBold, expected, rows] : cases) {
        const auto shown = make<Alphabet>(100, 50, text, isBold);
        EXPECT_EQ(places(shown), expected) << text;
        EXPECT_EQ(shown->rows, rows) << text;
    }
    const std::string word(70, 'a'); // 840 pixels
    EXPECT_EQ(make<Alphabet>(0, 0, word + " a", false)->rows, 2);
    EXPECT_EQ(make<Alphabet>(0, 0, word + " a", true)->rows, 1);
}

TEST_F(AlphabetTest, KeepsTheGamesLettersWhereAModsAreBroken) {
    write("assets/shared/images/alphabet.json", R"({"allowed": "z"})");
    for (const char* broken : {"{ this is", "{}"}) {
        write("tweaks/images/alphabet.json", broken);
        AlphaCharacter::loadAlphabetData();
        EXPECT_TRUE(AlphaCharacter::allLetters.has("z")) << broken;
    }
}

TEST_F(AlphabetTest, ChoosesPictures) {
    const auto text = make<Alphabet>(0, 0, "aAÉ+", false);
    std::string shown;
    for (const Ref<AlphaCharacter>& letter : text->letters) shown += letter->animation->name().value() + ";";
    EXPECT_EQ(shown, "a lowercase;a uppercase;question normal;plus normal;");
    EXPECT_EQ(text->letters[3]->offset.y(), 5);
}

TEST_F(AlphabetTest, AlignsAndScalesEachLine) {
    const auto text = make<Alphabet>(100, 0, "aa\na", true);
    text->setAlignmentFromString(" Center ");
    text->setAlignmentFromString("centered");
    EXPECT_EQ(text->letters[0]->offset.x(), 20);
    EXPECT_EQ(text->letters[2]->offset.x(), 10);
    text->setScale(0.5);
    EXPECT_EQ(places(text), "100,0 110,0 100,42");
    EXPECT_EQ(text->letters[0]->alignOffset, 0);
    text->letters[1]->set_visible(false);
    text->setScale(0);
    text->setScale(1);
    EXPECT_EQ(places(text), "100,0 120,0 100,85");
    EXPECT_FALSE(text->letters[1]->visible());

    const auto longer = make<Alphabet>(100, 0, "aa");
    longer->createLetters("a");
    longer->set_alignment(Alignment::Centered);
    EXPECT_EQ(longer->letters[0]->offset.x(), 20);
    EXPECT_EQ(longer->letters[2]->offset.x(), 10);
}

TEST_F(AlphabetTest, GlidesAndFollows) {
    const auto item = make<Alphabet>(90, 320, "a");
    item->isMenuItem = true;
    item->targetY = 2;
    item->update(1 / 60.0);
    EXPECT_NEAR(item->x(), 90 + 40 * (1 - std::exp(-0.16)), 1e-9);
    item->snapToPosition();
    EXPECT_EQ(item->y(), 320 + 312);

    const auto follower = make<AttachedText>("a", 10, -5);
    follower->sprTracker = make<FlxSprite>(100, 50);
    follower->sprTracker->set_visible(false);
    follower->update(0);
    EXPECT_EQ(follower->letters[0]->x(), 110);
    EXPECT_EQ(follower->y(), 45);
    EXPECT_FALSE(follower->visible());
}

TEST_F(AlphabetTest, TypesLetterByLetter) {
    int finished = 0;
    const auto typed = [&](const std::string& content, double delay) {
        const auto text = make<TypedAlphabet>(0, 0, content, delay);
        text->sound = "";
        text->onFinish = [&finished] { ++finished; };
        return text;
    };
    const auto shown = [](const Alphabet& text) {
        return std::ranges::count_if(text.letters, [](const auto& letter) { return letter->visible(); });
    };
    const auto text = typed("a a+", 0.05);
    for (int letters = 0; letters < 3; ++letters) {
        EXPECT_EQ(shown(*text), letters);
        EXPECT_EQ(finished, 0);
        text->update(0.05);
    }
    EXPECT_EQ(finished, 1);
    text->finishText();
    EXPECT_EQ(finished, 1);

    text->set_text("aa");
    EXPECT_EQ(shown(*text), 0);
    text->finishText();
    EXPECT_EQ(shown(*text), 2);
    EXPECT_EQ(finished, 2);

    const auto atOnce = typed("aaaa", 0), empty = typed("§", 0.05);
    atOnce->update(0.01);
    EXPECT_EQ(shown(*atOnce), 4);
    empty->update(0.05);
    EXPECT_EQ(finished, 4);
}
}
