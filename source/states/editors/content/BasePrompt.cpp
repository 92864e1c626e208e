#include "states/editors/content/BasePrompt.h"

#include "backend/ui/Backdrop.h"
#include "backend/ui/KelvoUIButton.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "flixel/text/FlxText.h"
#include "flixel/util/FlxAxes.h"
#include "flixel/util/FlxColor.h"
#include "states/editors/content/makeMiddleButton.h"

const Class& BasePrompt::classTable() {
    using Me = BasePrompt;
    static const Class& table =
        define<Me, MusicBeatSubstate>("states.editors.content.BasePrompt")
            .constructor<double, double, std::string, Creator, Updater>({420, 160, "", nullptr, nullptr})
            .field("_sizeX", &Me::_sizeX)
            .field("_sizeY", &Me::_sizeY)
            .field("_title", &Me::_title)
            .field("onCreate", &Me::onCreate)
            .field("onUpdate", &Me::onUpdate)
            .field("bg", &Me::bg)
            .field("titleText", &Me::titleText)
            .field("_blockInput", &Me::_blockInput);
    return table;
}

void BasePrompt::init(double width, double height, const std::string& title, const Creator& onCreate,
                      const Updater& onUpdate) {
    _sizeX = width;
    _sizeY = height;
    _title = title;
    this->onCreate = onCreate;
    this->onUpdate = onUpdate;
    MusicBeatSubstate::init();
}

void BasePrompt::create() {
    set_cameras({FlxG::cameras->list.back()});
    bg = makeBox(0, 0, _sizeX, _sizeY, FlxColor::BLACK, 0.8);
    bg->screenCenter();
    add(bg);
    titleText = make<FlxText>(0, bg->y() + 30, 400, _title, 16);
    titleText->screenCenter(FlxAxes::X);
    titleText->set_alignment(TextAlign::Center);
    add(titleText);
    if (onCreate) onCreate(this);
    MusicBeatSubstate::create();
}

Ref<KelvoUIButton> BasePrompt::addButton(const std::string& label, double distance,
                                         const Function<void()>& onClick) {
    const auto button = makeMiddleButton(distance, bg->y() + 110, label, [this, onClick] {
        if (_blockInput == 0) onClick();
    });
    add(button);
    return button;
}

void BasePrompt::addWarningButton(const std::string& label, double distance,
                                  const Function<void()>& onClick) {
    addButton(label, distance, onClick)->paint(FlxColor::RED);
}

void BasePrompt::addCloseButton() {
    constexpr int size = 40;
    add(make<KelvoUIButton>(
        bg->x() + bg->width() - size, bg->y(), "X", [this] { close(); }, size));
}

PageBuilder BasePrompt::addPage(double x, double y) {
    const auto page = make<FlxSpriteGroup>(bg->x() + x, bg->y() + y);
    add(page);
    PageBuilder builder(page);
    builder.labelDistance = 15;
    return builder;
}

void BasePrompt::update(double elapsed) {
    MusicBeatSubstate::update(elapsed);
    _blockInput = std::max(0., _blockInput - elapsed);
    if (_blockInput == 0 && FlxG::keys->justPressed(FlxKey::ESCAPE)) return close();
    if (onUpdate) onUpdate(this, elapsed);
}

void BasePrompt::destroy() {
    onCreate = nullptr;
    onUpdate = nullptr;
    MusicBeatSubstate::destroy();
}
