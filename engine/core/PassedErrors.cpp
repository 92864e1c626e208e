#include "core/PassedErrors.h"

#include <unordered_set>

namespace {
std::unordered_set<const Class::Member*>& marked() {
    static auto& methods = *new std::unordered_set<const Class::Member*>;
    return methods;
}
}

const Class& passingErrors(std::initializer_list<std::string_view> methods, const Class& table) {
    for (const std::string_view name : methods) {
        const Class::Member* method = table.find(name);
        if (!method) method = table.findStatic(name);
        if (!method) throw std::logic_error(table.name() + " has no " + std::string(name));
        marked().insert(method);
    }
    return table;
}

bool passesErrors(const Class::Member& method) { return marked().contains(&method); }
