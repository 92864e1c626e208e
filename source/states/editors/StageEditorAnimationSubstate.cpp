#include "states/editors/StageEditorAnimationSubstate.h"

#include "backend/AnimationEntry.h"
#include "backend/StageData.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/addons/display/FlxBackdrop.h"
#include "flixel/addons/display/FlxGridOverlay.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "flixel/text/FlxText.h"
#include "flixel/util/FlxColor.h"
#include "kelvolua/ModchartSprite.h"
#include "states/editors/StageEditorMetaSprite.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/content/OutputLine.h"
#include "states/editors/content/PageBuilder.h"
#include "states/editors/content/addPanel.h"
#include "states/editors/content/animationTexts.h"
#include "states/editors/content/indicesText.h"
#include "states/editors/content/moveFreely.h"
#include "states/editors/content/wantsToSave.h"

const Class& StageEditorAnimationSubstate::classTable() {
    using Me = StageEditorAnimationSubstate;
    static const Class& table = define<Me, MusicBeatSubstate>("states.editors.StageEditorAnimationSubstate")
                                    .field("target", &Me::target)
                                    .field("sprite", &Me::sprite)
                                    .field("curAnim", &Me::curAnim)
                                    .field("minZoom", &Me::minZoom)
                                    .field("maxZoom", &Me::maxZoom)
                                    .field("holdingArrowsTime", &Me::holdingArrowsTime)
                                    .field("animsTxtGroup", &Me::animsTxtGroup)
                                    .field("UI_animationbox", &Me::UI_animationbox)
                                    .field("animationDropDown", &Me::animationDropDown)
                                    .field("animationInputText", &Me::animationInputText)
                                    .field("animationNameInputText", &Me::animationNameInputText)
                                    .field("animationIndicesInputText", &Me::animationIndicesInputText)
                                    .field("animationFramerate", &Me::animationFramerate)
                                    .field("animationLoopCheckBox", &Me::animationLoopCheckBox)
                                    .field("mainAnimTxt", &Me::mainAnimTxt)
                                    .field("outputTxt", &Me::outputTxt)
                                    .method("playAnim", &Me::playAnim, {false})
                                    .method("reloadAnimList", &Me::reloadAnimList, {0});
    return table;
}

void StageEditorAnimationSubstate::init(const Ref<StageEditorMetaSprite>& target,
                                        const Function<void()>& onEdit) {
    MusicBeatSubstate::init();
    this->target = target;
    onEdit_ = onEdit;
}

void StageEditorAnimationSubstate::create() {
    FlxCamera& camera = *FlxG::camera;
    view_ = {camera.scroll.x(), camera.scroll.y(), camera.zoom(), camera.target};
    camera.target = nullptr;
    camera.set_zoom(0.5);
    camera.scroll.set(0, 0);

    constexpr int cell = 50, tile = 2 * cell;
    add(make<FlxBackdrop>(
        FlxGridOverlay::createGrid(cell, cell, tile, tile, true, int(0xFFAAAAAA), int(0xFF666666))));
    animsTxtGroup = make<FlxTypedGroup>();
    animsTxtGroup->set_cameras({FlxG::cameras->list.back()});
    add(animsTxtGroup);
    UI_animationbox = addPanel(*this, FlxG::width - 320, 20, 300, 250, {"Animations"});
    outputTxt = make<OutputLine>();
    addToHud(*this, outputTxt);
    addAnimationsUI();
    reloadAnimList();
    MusicBeatSubstate::create();
}

void StageEditorAnimationSubstate::restoreView() {
    FlxCamera& camera = *FlxG::camera;
    camera.scroll.set(view_.x, view_.y);
    camera.set_zoom(view_.zoom);
    camera.target = view_.target;
}

void StageEditorAnimationSubstate::addAnimationsUI() {
    PageBuilder page(UI_animationbox->getTab("Animations")->menu);
    mainAnimTxt = page.addText(160, 12, "");
    page.addButton(160, 30, "Main Animation", [this] { setMain(); });
    animationInputText = page.addField(15, 85, "Animation name:", 80);
    animationNameInputText = page.addField(15, 120, "Animation Symbol Name/Tag:", 150);
    animationIndicesInputText = page.addField(15, 160, "ADVANCED - Animation Indices:", 250);
    animationFramerate = page.addStepper(185, 85, "Framerate:", {1, 24, 0, 240});
    animationLoopCheckBox = page.addCheckBox(185, 119, "Should it Loop?");
    page.addButton(40, 195, "Add/Update", [this] { addOrUpdate(); });
    page.addButton(160, 195, "Remove", [this] { removeAnimation(); });
    animationDropDown = page.addMenu(15, 30, "Animations:", {""},
                                     [this](int index, const std::string&) { showEntry(index); });
    knownTexts_ = animationTexts(*this);
}

// Returns the object's animations from its record. If it has none, returns a new list that isn't in the
// record yet.
List<Value> StageEditorAnimationSubstate::animations() const {
    const auto listed = target->data.get("animations").to<List<Value>>();
    return listed ? listed : List<Value>();
}

std::string StageEditorAnimationSubstate::nameAt(int index) const {
    return animations()[index].get("anim").toText();
}

// Returns the index of the last animation with that name, because the game shows the last one. Returns -1 if
// there is none.
int StageEditorAnimationSubstate::indexOf(const std::string& name) const {
    int index = int(animations().size()) - 1;
    while (index >= 0 && nameAt(index) != name) --index;
    return index;
}

std::string StageEditorAnimationSubstate::playing() const {
    const Ref<FlxAnimation> animation = sprite->animation->curAnim();
    return animation ? animation->name : "";
}

void StageEditorAnimationSubstate::showEntry(int index) {
    const Value entry = animations()[index];
    if (entry.isNull()) return;
    const AnimationEntry animation(entry, 30, true);
    animationInputText->set_text(animation.name);
    animationNameInputText->set_text(animation.prefix);
    animationIndicesInputText->set_text(indicesText(animation.indices));
    animationFramerate->set_value(animation.frameRate);
    animationLoopCheckBox->set_checked(animation.isLooped);
    animationDropDown->set_selectedIndex(index);
    knownTexts_ = animationTexts(*this);
}

void StageEditorAnimationSubstate::setMain() {
    if (animations().empty()) return;
    target->data.set("firstAnimation", nameAt(curAnim));
    mainAnimTxt->set_text("Main Anim.: " + nameAt(curAnim));
    onEdit_();
}

void StageEditorAnimationSubstate::addOrUpdate() {
    const std::string name = animationInputText->text();
    if (name.empty()) return;
    const List<Value> entries = animations();
    // An existing animation keeps its offsets and its other members in the file.
    const Record old = entries[indexOf(name)].to<Record>(), entry = old ? old : Record();
    for (int i = indexOf(name); i >= 0; i = indexOf(name)) entries.removeAt(i);
    entry.set("anim", name);
    entry.set("name", animationNameInputText->text());
    entry.set("fps", int(std::floor(animationFramerate->value() + 0.5)));
    entry.set("loop", animationLoopCheckBox->checked());
    entry.set("indices", indicesFrom(animationIndicesInputText->text()));
    entries.push(entry);
    target->data.set("animations", entries);
    knownTexts_ = animationTexts(*this);
    onEdit_();
    reloadAnimList(int(entries.size()) - 1);
    trace("Added/Updated animation: " + name);
}

void StageEditorAnimationSubstate::removeAnimation() {
    const std::string name = animationInputText->text();
    const int index = indexOf(name);
    if (index < 0) return;
    const List<Value> entries = animations();
    entries.removeAt(index);
    if (target->data.get("firstAnimation") == Value(name))
        target->data.set("firstAnimation", entries.empty() ? Value() : Value(nameAt(0)));
    knownTexts_ = animationTexts(*this);
    onEdit_();
    trace("Removed animation: " + name);
    reloadAnimList();
}

// Builds the object as the game does, but opaque. It first appears in the middle of the screen.
void StageEditorAnimationSubstate::showSprite() {
    const Record look = target->data.to<Record>().copy();
    look.set("alpha", 1);
    const Ref<ModchartSprite> next = StageData::buildObject(look).as<ModchartSprite>();
    if (sprite) {
        next->setPosition(sprite->x(), sprite->y());
        replace(sprite, next);
    } else {
        next->screenCenter();
        insert(1, next); // in front of the grid
    }
    sprite = next;
}

void StageEditorAnimationSubstate::playAnim(const std::string& name, bool force) {
    if (sprite->animation->exists(name)) sprite->playAnim(name, force);
    if (!sprite->animOffsets.has(playing())) sprite->updateHitbox();
}

void StageEditorAnimationSubstate::reloadAnimList(int selected) {
    showSprite();
    mainAnimTxt->set_text(playing().empty() ? "(No Main Animation)" : "Main Anim.: " + playing());
    animsTxtGroup->clear();
    const List<Value> entries = animations();
    List<std::string> names;
    for (int i = 0; i < int(entries.size()); ++i) {
        const auto line = make<FlxText>(10, 32 + 20 * i, 400, "", 16);
        line->setBorderStyle(FlxTextBorderStyle::Outline, FlxColor::BLACK);
        line->scrollFactor.set(0, 0);
        animsTxtGroup->add(line);
        updateText(i);
        names.push(nameAt(i));
    }
    curAnim = selected;
    if (!names.empty()) playAnim(names[curAnim], true);
    updateTextColors();
    animationDropDown->set_list(names.empty() ? List<std::string>{"NO ANIMATIONS"} : names);
}

void StageEditorAnimationSubstate::updateText(int index) {
    const Value offsets = animations()[index].get("offsets");
    animsTxtGroup->at<FlxText>(index)->set_text(nameAt(index) + ": " +
                                                (offsets.isNull() ? "No offsets" : offsets.toText()));
}

void StageEditorAnimationSubstate::updateTextColors() {
    for (int i = 0; i < animsTxtGroup->length(); ++i)
        animsTxtGroup->at<FlxText>(i)->set_color(i == curAnim ? FlxColor::LIME : FlxColor::WHITE);
}

void StageEditorAnimationSubstate::update(double elapsed) {
    MusicBeatSubstate::update(elapsed);
    if (wantsToSave()) return FlxG::state.as<StageEditorState>()->saveData();
    if (KelvoUIInputText::focusOn()) return;
    chooseByKeys();
    moveOffset(elapsed);
    moveFreely(*FlxG::camera, {0.5, minZoom, double(maxZoom)}, elapsed);
    if (FlxG::keys->justPressed(FlxKey::ESCAPE)) close();
}

void StageEditorAnimationSubstate::chooseByKeys() {
    const FlxKeyboard& keys = *FlxG::keys;
    const int count = int(animations().size()),
              way = keys.justPressed(FlxKey::S) - keys.justPressed(FlxKey::W);
    if (count < 2 || (way == 0 && !keys.justPressed(FlxKey::SPACE))) return;
    curAnim = (curAnim + way + count) % count;
    playAnim(nameAt(curAnim), true);
    updateTextColors();
    if (way != 0 && animationTexts(*this) == knownTexts_) showEntry(curAnim); // don't overwrite typed text
}

// Moves the animation that is playing. It isn't always the selected one: if the selected animation has no
// frames, the previous one is still playing.
void StageEditorAnimationSubstate::moveOffset(double elapsed) {
    const std::string name = playing();
    const int index = indexOf(name);
    if (index < 0) return;
    const FlxKeyboard& keys = *FlxG::keys;
    const Value entry = animations()[index];
    if (keys.justPressed(FlxKey::R) && holdsControl()) {
        entry.to<Record>().remove("offsets");
        sprite->animOffsets.remove(name);
        sprite->updateHitbox();
        updateText(index);
        return onEdit_();
    }

    const NumberPair steps = offsetSteps(holdingArrowsTime, elapsed), drag = drag_.delta();
    const bool isStepped = steps.x != 0 || steps.y != 0;
    if (!isStepped && drag.x == 0 && drag.y == 0) return;
    if (isStepped && !sprite->animOffsets.has(name))
        sprite->offset.set(0, 0);
    else
        sprite->offset.add(steps.x, steps.y);
    sprite->offset.subtract(drag.x, drag.y);
    sprite->offset.set(std::floor(sprite->offset.x() + 0.5), std::floor(sprite->offset.y() + 0.5));
    sprite->addOffset(name, sprite->offset.x(), sprite->offset.y());
    entry.set("offsets", sprite->animOffsets[name]);
    updateText(index);
    onEdit_();
}
