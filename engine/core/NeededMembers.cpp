#include "core/NeededMembers.h"

#include "core/Error.h"
#include "core/Split.h"

namespace {
using Write = void (*)(const Class::Member&, Object*, const Value&);

std::string shown(const Value& value) {
    if (value.isText()) return '"' + value.asText() + '"';
    return value.held() ? "a " + value.held()->getClass().name() : value.toText();
}

// In the place of the member's own write function, which `setter` keeps.
void writeNeeded(const Class::Member& member, Object* self, const Value& value) {
    const auto write = member.setter.get<Write>();
    const Value before = member.read(member, self);
    write(member, self, value);
    if (!member.read(member, self).isNull()) return;
    write(member, self, before);
    throw Error(member.name + " can't be " + shown(value));
}
}

const Class& needing(const std::string& members, const Class& table) {
    for (const std::string& name : split(members, " ")) {
        const Class::Member* found = nullptr;
        for (const auto* const own : {&table.members(), &table.statics()})
            for (const Class::Member& member : *own)
                if (member.name == name && member.kind == Class::Member::Field && member.write)
                    found = &member;
        if (!found) throw std::logic_error(table.name() + " has no field " + name);
        auto& member = const_cast<Class::Member&>(*found); // its table is still being made
        member.setter.set(member.write);
        member.write = member.writeStored = &writeNeeded;
    }
    return table;
}
