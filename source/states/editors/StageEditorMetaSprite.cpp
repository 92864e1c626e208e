#include "states/editors/StageEditorMetaSprite.h"

#include "backend/StageData.h"
#include "flxanimate/KelvoFlxAnimate.h"
#include "objects/Character.h"

const Class& StageEditorMetaSprite::classTable() {
    using Me = StageEditorMetaSprite;
    static const Class& table = define<Me, Object>("states.editors.StageEditorMetaSprite")
                                    .field("data", &Me::data)
                                    .field("sprite", &Me::sprite)
                                    .property("label", &Me::label);
    return table;
}

void StageEditorMetaSprite::init(const Value& data, const Ref<FlxSprite>& character) {
    this->data = data;
    isCharacter_ = StageData::reservedNames.contains(type());
    sprite = character;
    rebuild();
}

std::string StageEditorMetaSprite::label() const {
    const std::string type = this->type();
    if (type == "gf") return "- Girlfriend -";
    if (type == "dad") return "- Opponent -";
    if (type == "boyfriend") return "- Boyfriend -";
    const Value name = data.get("name");
    return name.isNull() || isCharacter_ ? type : name.toText();
}

void StageEditorMetaSprite::set(std::string_view member, const Value& value) {
    data.set(member, value);
    rebuild();
}

void StageEditorMetaSprite::setPart(std::string_view member, int axis, double value) {
    const FlxPoint& shown = member == "scale" ? sprite->scale : sprite->scrollFactor;
    const List<double> parts{shown.x(), shown.y()};
    parts.set(axis, value);
    set(member, parts);
}

void StageEditorMetaSprite::moveTo(double x, double y) {
    if (x != sprite->x()) data.set("x", x);
    if (y != sprite->y()) data.set("y", y);
    sprite->setPosition(x, y);
}

void StageEditorMetaSprite::rebuild() {
    if (!isCharacter_) sprite = StageData::buildObject(data);
}

bool StageEditorMetaSprite::isShown(int filters) const {
    return sprite && (isCharacter_ || (data.get("filters").toInt() & filters));
}

void StageEditorMetaSprite::update(int filters, double elapsed) {
    if (isShown(filters)) sprite->update(elapsed);
}

void StageEditorMetaSprite::draw(int filters) {
    if (isShown(filters) && sprite->visible()) sprite->draw();
}

Ref<FlxRect> StageEditorMetaSprite::bounds(const Ref<FlxCamera>& camera) const {
    const Ref<Character> character = sprite.as<Character>();
    if (!character || !character->isAnimateAtlas) return sprite->getScreenBounds(nullptr, camera);
    const KelvoFlxAnimate& figure = *character->atlas;
    const Ref<FlxPoint> corner = figure.getScreenPosition(nullptr, camera);
    return make<FlxRect>(corner->x() - figure.offset.x(), corner->y() - figure.offset.y(), figure.width(),
                         figure.height());
}

bool StageEditorMetaSprite::readMember(std::string_view name, Value& value) const {
    value = data.get(name);
    return !value.isNull();
}

bool StageEditorMetaSprite::writeMember(std::string_view name, const Value& value) {
    set(name, value);
    return true;
}
