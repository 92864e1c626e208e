#include "objects/SongCard.h"

#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "flixel/text/FlxText.h"
#include "flixel/tweens/FlxTween.h"
#include "flixel/util/FlxColor.h"

const Class& SongCard::classTable() {
    using Me = SongCard;
    static const Class& table = define<Me, FlxSpriteGroup>("objects.SongCard")
                                    .constructor<double, double, Record>()
                                    .field("text", &Me::text)
                                    .field("bg", &Me::bg)
                                    .field("padding", &Me::padding)
                                    .field("data", &Me::data)
                                    .method("formString", &Me::formString)
                                    .method("display", &Me::display);
    return table;
}

void SongCard::init(double x, double y, const Record& data) {
    FlxSpriteGroup::init(x, y);
    this->data = data;
    const Value card = data["card"], font = card.get("font"), size = card.get("fontSize");
    text = make<FlxText>(padding, padding);
    text->setFormat(Paths::font(font.isNull() ? "vcr.ttf" : font.toText()), size.isNull() ? 24 : size.toInt(),
                    FlxColor::WHITE, TextAlign::Left, FlxTextBorderStyle::Outline, FlxColor::BLACK);
    text->set_antialiasing(ClientPrefs::data->antialiasing);
    text->set_text(formString());

    bg = make<FlxSprite>();
    bg->makeGraphic(int(text->width() + 2 * padding), int(text->height() + 2 * padding), FlxColor::BLACK);
    bg->set_alpha(0.8);
    add(bg);
    add(text);
}

std::string SongCard::formString() const {
    const Value card = data["card"], credits = data["credits"];
    const auto names = [&](const char* list) {
        std::string all;
        if (const auto people = credits.get(list).to<List<std::string>>())
            for (const std::string& name : people) all += (all.empty() ? "" : ", ") + name;
        return all;
    };
    std::string lines =
        card.get("name").toText() + "\n\nSong: " + names("music") + "\nChart: " + names("chart");
    if (const Value basedOn = card.get("basedOn"); !basedOn.isNull())
        lines += "\nBased on: " + basedOn.toText();
    if (!credits.get("original").isNull()) lines += "\nOriginal: " + names("original");
    return lines;
}

void SongCard::display() {
    // Show the card only once: PlayState::beatHit() calls this on several beats.
    if (std::exchange(isShown_, true)) return;
    constexpr double slide = 0.65; // seconds
    const Ref<SongCard> self = this;
    const double rest = x();
    const auto leave = [self, rest](const Ref<FlxTween>&) {
        FlxTween::tween(self, {{"x", rest}}, slide,
                        {.ease = FlxEase::cubeInOut,
                         .startDelay = self->data["card"].get("duration").toFloat(),
                         .onComplete = [self](const Ref<FlxTween>&) { self->destroy(); }});
    };
    FlxTween::tween(self, {{"x", rest + width()}}, slide, {.ease = FlxEase::cubeInOut, .onComplete = leave});
}
