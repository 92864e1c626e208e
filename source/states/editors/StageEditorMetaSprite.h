// An entry of the edited stage. It holds the entry's record from the stage file, and changes this record
// directly, not a copy. It also holds the sprite that the game shows for the entry. Scripts can use the
// record's members as if they were this object's.
#pragma once

#include "core/core.h"

class FlxCamera;
class FlxRect;
class FlxSprite;

class StageEditorMetaSprite final : public Object {
public:
    static const Class& classTable();
    // An entry for a character uses the given sprite. Any other entry creates its own.
    void init(const Value& data, const Ref<FlxSprite>& character = nullptr);

    Value data;
    Ref<FlxSprite> sprite; // null if the game shows nothing for the entry
    std::string type() const { return data.get("type").toText(); }
    bool isCharacter() const { return isCharacter_; }
    // Whether the entry is an object with a sprite. False for characters, and for entries that the game
    // doesn't show.
    bool isEditable() const { return sprite && !isCharacter_; }
    // The entry's name in the list.
    std::string label() const;

    // Changes a member and creates the sprite again, so that it always looks as in the game.
    void set(std::string_view member, const Value& value);
    // Changes one of the two numbers in "scale" or "scroll".
    void setPart(std::string_view member, int axis, double value);
    void moveTo(double x, double y);
    void rebuild();

    // These ignore objects that have none of the flags in `filters`, which are StageData::LOAD_LOW_QUALITY
    // and LOAD_HIGH_QUALITY. Characters don't need a flag.
    void update(int filters, double elapsed);
    void draw(int filters);
    // Returns the rectangle around the whole picture, relative to the camera's view.
    Ref<FlxRect> bounds(const Ref<FlxCamera>& camera) const;

    bool readMember(std::string_view name, Value& value) const override;
    bool writeMember(std::string_view name, const Value& value) override;

private:
    bool isShown(int filters) const;
    bool isCharacter_ = false;
};
