#include "states/SorvelCreditsState.h"

#include "backend/Controls.h"
#include "backend/CoolUtil.h"
#include "backend/DiscordClient.h"
#include "backend/Paths.h"
#include "backend/RecordFile.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/Label.h"
#include "backend/ui/MenuSounds.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/addons/display/FlxBackdrop.h"
#include "flixel/group/FlxSpriteGroup.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "states/MainMenuState.h"

const Class& SpecialImage::classTable() {
    static const Class& table = define<SpecialImage, FlxSprite>("states.SpecialImage")
                                    .constructor<double, double>({0, 0})
                                    .field("special", &SpecialImage::special);
    return table;
}

const Class& SorvelCreditsState::classTable() {
    using Me = SorvelCreditsState;
    static const Class& table = define<Me, MusicBeatState>("states.SorvelCreditsState")
                                    .constructor<>()
                                    .field("credGroup", &Me::credGroup)
                                    .field("pics", &Me::pics)
                                    .field("initYoffset", &Me::initYoffset)
                                    .method("load", &Me::load);
    return table;
}

namespace {
constexpr double cardDistance = 400, cardHeight = 315;
const std::string pictureFolder = "sorvelmenus/sorvelcredits/";

void center(FlxSprite& sprite) { sprite.set_x((MusicBeatState::artWidth - sprite.width()) / 2); }

// Parses the credits, and ignores everything after the last brace.
Value parseCredits(std::string_view text) {
    const std::size_t end = text.rfind('}');
    return end == text.npos ? Value() : parseJson(text.substr(0, end + 1));
}

std::string textOf(const Record& entry, const char* key) {
    return entry[key].isNull() ? "" : entry[key].toText();
}
}

Record SorvelCreditsState::load() {
    const std::string path = Paths::getPath("data/credits.json");
    trace(path);
    return readRecord(path, parseCredits);
}

// Doesn't call the base function, which would start a fade-in.
void SorvelCreditsState::create() {
    Paths::clearStoredMemory();
    Paths::clearUnusedMemory();
    letterbox();
    FlxG::mouse->set_visible(true);
    credGroup = make<FlxSpriteGroup>();
    addHead();
    DiscordClient::changePresence("In the Menus");
    if (const Record file = load())
        if (const auto entries = file["credits"].to<List<Value>>())
            for (const Value& entry : entries)
                if (const auto card = entry.to<Record>()) addCard(card);
    pageHeight_ = credGroup->height();
    showCardsInSight();
    add(credGroup);
}

void SorvelCreditsState::addHead() {
    const auto backdrop = make<FlxBackdrop>(Paths::image("sorvelmenus/gridpiece"));
    credGroup->add(backdrop);
    backdrop->scrollFactor.set(0.25, 0.25);
    backdrop->set_alpha(0.5);
    const auto bar = makeBox(0, 40, 1100, 100);
    center(*bar);
    credGroup->add(bar);
    const auto help = makeLabel(0, 50, 1000,
                                "Up and Down to scroll | Shift to go faster\n"
                                "Clicking on most entries will open their social",
                                35, TextAlign::Center);
    center(*help);
    credGroup->add(help);
}

// Adds a card without its texts. They are created when the card comes into view, because there may be
// hundreds of cards.
void SorvelCreditsState::addCard(const Record& entry) {
    const bool isLeft = cards_.size() % 2 == 0;
    const auto card = make<FlxSpriteGroup>(0, double(cards_.size()) * cardDistance + initYoffset);
    const auto picture = make<SpecialImage>(isLeft ? 75 : 950, 15);
    picture->special = textOf(entry, "link");
    const std::string icon = pictureFolder + textOf(entry, "icon");
    picture->loadGraphic(Paths::image(Paths::hasImage(icon) ? icon : pictureFolder + "placeholder"));
    picture->set_antialiasing(false);
    pics.push(picture);
    card->add(picture);
    const auto box = makeBox(0, -15, 450, cardHeight);
    center(*box);
    card->add(box);
    credGroup->add(card);
    cards_.push_back({card, entry});
}

void SorvelCreditsState::fill(const Ref<FlxSpriteGroup>& card, const Record& entry) const {
    const std::string quote = textOf(entry, "quote");
    const struct {
        std::string text;
        int size;
        double width;
        const char* font;
    } lines[] = {{textOf(entry, "name"), 36, 400, "vcr.ttf"},
                 {textOf(entry, "roles"), 28, 400, "vcr.ttf"},
                 {quote.empty() ? "" : '"' + quote + '"', 24, 435, "vcr-Italic.ttf"},
                 {textOf(entry, "additional"), 24, 435, "vcr.ttf"}};
    // Reduce the font sizes until the texts fit into the box.
    constexpr double room = cardHeight - 30, smallest = 0.4;
    std::vector<Ref<FlxText>> texts;
    for (double size = 1; size >= smallest; size -= 0.1) {
        texts.clear();
        double y = 0;
        for (const auto& line : lines) {
            const auto text =
                makeLabel(0, y, line.width, line.text, int(line.size * size), TextAlign::Center);
            text->set_font(Paths::font(line.font));
            center(*text);
            if (!line.text.empty()) y += text->height();
            texts.push_back(text);
        }
        if (y <= room) break;
    }
    for (const Ref<FlxText>& text : texts) {
        // Cut off text that still doesn't fit.
        const double rest = room - text->y();
        if (rest < text->size()) continue;
        if (text->height() > rest) text->set_fieldHeight(rest);
        card->add(text);
    }
}

void SorvelCreditsState::showCardsInSight() {
    for (Card& card : cards_) {
        const double y = card.group->y();
        const bool isInSight = y > -cardDistance && y < artHeight + cardDistance;
        card.group->set_exists(isInSight);
        if (isInSight && card.entry) fill(card.group, std::exchange(card.entry, nullptr));
    }
}

void SorvelCreditsState::update(double elapsed) {
    MusicBeatState::update(elapsed);
    if (controls()->BACK()) {
        playSound("cancelMenu");
        switchState(make<MainMenuState>());
    }
    scroll(elapsed);
    if (!FlxG::mouse->justPressed()) return;
    for (const Ref<SpecialImage>& picture : pics)
        if (!picture->special.empty() && FlxG::mouse->overlaps(picture))
            CoolUtil::browserLoad(picture->special);
}

void SorvelCreditsState::scroll(double elapsed) {
    const int way = int(controls()->UI_UP()) - int(controls()->UI_DOWN());
    if (way == 0) return;
    const double speed = FlxG::keys->pressed(FlxKey::SHIFT) ? 600 : 300; // pixels per second
    credGroup->set_y(std::clamp(credGroup->y() + way * speed * elapsed, -pageHeight_, 0.0));
    showCardsInSight();
}
