// The path by which a script names an object or a value, such as "boyfriend.scale.x" or
// "strumLineNotes.members[2].alpha". Each name is first looked up among the tags, which are the
// names that scripts have given to objects on the current screen, then among the members of the object before
// it.
#pragma once

#include "core/Path.h"
#include "core/core.h"

#include <memory>

class PropertyPath {
public:
    // Cached, so that each text is parsed only once.
    static std::shared_ptr<const PropertyPath> of(const std::string& text);
    explicit PropertyPath(std::string_view text);

    // Whether the path is a single name, with or without indexes.
    bool isSingle() const { return steps_.size() == 1; }
    // The value at the whole path. The first name is a tag, a member of the present screen, or "game",
    // "instance" or "this" for the gameplay screen.
    Value find(bool allowMaps = false) const { return follow(steps_.size(), allowMaps); }
    // The object that has the last member: for "boyfriend.scale.x", the value of "boyfriend.scale". For a
    // single name, it is the value of that name.
    Value holder(bool allowMaps = false) const {
        return follow(isSingle() ? 1 : steps_.size() - 1, allowMaps);
    }

    // Reads the path's last name as a member of `object`.
    Value readLast(const Value& object, bool allowMaps = false) const;
    // Writes `value` to the path's last name as a member of `object`. If that name has an index, returns the
    // changed list, else `value`.
    Value writeLast(const Value& object, const Value& value, bool allowMaps = false) const;
    // Read and write the value at the whole path, which starts at `object`.
    Value readFrom(const Value& object, bool allowMaps = false) const;
    Value writeFrom(const Value& object, const Value& value, bool allowMaps = false) const;

    // Write a member or a list's element, without looking at tags. They report a value of a wrong type to the
    // script's author.
    static void writeMember(const Value& object, const std::string& name, const Value& value);
    // `name` is the list's name, which the report mentions.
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
        std::optional<Path> path; // to the member; null if the name is empty
        std::vector<int> indexes;
    };
    Value follow(std::size_t count, bool allowMaps) const;

    std::vector<Step> steps_;
};
