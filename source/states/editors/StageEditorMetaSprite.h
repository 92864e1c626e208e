// An entry of the edited stage: its record in the file, which is edited in place, and what the game shows for
// it. Scripts find the record's members as its own.
#pragma once

#include "core/core.h"

class FlxCamera;
class FlxRect;
class FlxSprite;

class StageEditorMetaSprite final : public Object {
public:
    static const Class& classTable();
    // The entry of a character shows the one on the stage; any other makes its own picture.
    void init(const Value& data, const Ref<FlxSprite>& character = nullptr);

    Value data;
    Ref<FlxSprite> sprite; // null for what the game doesn't show
    std::string type() const { return data.get("type").toText(); }
    bool isCharacter() const { return isCharacter_; }
    // A picture of the stage, and not what only the file knows.
    bool isEditable() const { return sprite && !isCharacter_; }
    // As the list shows it.
    std::string label() const;

    // The picture is built anew, so that it always looks as in the game.
    void set(std::string_view member, const Value& value);
    // One of two numbers, for "scale" and "scroll".
    void setPart(std::string_view member, int axis, double value);
    void moveTo(double x, double y);
    void rebuild();

    // Only with one of these qualities; characters always.
    void update(int filters, double elapsed);
    void draw(int filters);
    // Of the whole picture, on the camera's view.
    Ref<FlxRect> bounds(const Ref<FlxCamera>& camera) const;

    bool readMember(std::string_view name, Value& value) const override;
    bool writeMember(std::string_view name, const Value& value) override;

private:
    bool isShown(int filters) const;
    bool isCharacter_ = false;
};
