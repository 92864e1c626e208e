// What scripts write to name an object or a value: "boyfriend.scale.x", "strumLineNotes.members[2].alpha".
// Each name is looked up among the tags of the screen first, then among the members of the object before it.
#pragma once

#include "core/Path.h"
#include "core/core.h"

#include <memory>

class PropertyPath {
public:
    // Taken apart once, and kept.
    static std::shared_ptr<const PropertyPath> of(const std::string& text);
    explicit PropertyPath(std::string_view text);

    // One name, maybe with indexes.
    bool isSingle() const { return steps_.size() == 1; }
    // All of the way. The first name may also be a word for the gameplay screen, or a member of this one.
    Value find(bool allowMaps = false) const { return follow(steps_.size(), allowMaps); }
    // The way but for the last name, or the named object itself when there is only one.
    Value holder(bool allowMaps = false) const {
        return follow(isSingle() ? 1 : steps_.size() - 1, allowMaps);
    }

    // The last name, of an object.
    Value readLast(const Value& object, bool allowMaps = false) const;
    // What was written into: the list behind an index; without one this is the value itself.
    Value writeLast(const Value& object, const Value& value, bool allowMaps = false) const;
    // All of the way from an object, which itself is no tag.
    Value readFrom(const Value& object, bool allowMaps = false) const;
    Value writeFrom(const Value& object, const Value& value, bool allowMaps = false) const;

    // One member or element, whatever the tags are. Slips are told to the script's author.
    static void writeMember(const Value& object, const std::string& name, const Value& value);
    static void writeElement(const Value& list, const std::string& name, const Value& index,
                             const Value& value);

private:
    struct Step {
        explicit Step(std::string_view text);
        Value read(const Value& object, bool allowMaps) const;
        Value write(const Value& object, const Value& value, bool allowMaps) const;
        Value member(const Value& object) const;
        Value container(const Value& object) const;

        Value name;
        bool isGame = false;
        std::optional<Path> path; // to the member; none for an empty name
        std::vector<int> indexes;
    };
    Value follow(std::size_t count, bool allowMaps) const;

    std::vector<Step> steps_;
};
