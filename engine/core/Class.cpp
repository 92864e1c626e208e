/*
 * Holds what scripts can look up by name: classes with their members, and enums with their
 * constructors. A new class starts with a copy of its base's member table, so the base must have
 * its members before a derived class is made. Lookups go from a name to a Class through the
 * registry, then to a Member, whose function pointers read, write or call. Enums use the same
 * tables, with their constructors stored as static members.
 */
#include "core/core.h"

#include <algorithm>
#include <cctype>

namespace {
// Created on first use, so that static objects in other files can register classes in any order,
// and never deleted, so that it still works while the program ends.
std::unordered_map<std::string, const Class*>& registry() {
    static auto& classes = *new std::unordered_map<std::string, const Class*>;
    return classes;
}

// The characters are taken as unsigned because std::tolower() is undefined for negative ones, such
// as the bytes of "é" where char is signed.
bool sameIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

// Describes a value for an error message: a text in quotes, another object by its class, the rest
// as text.
std::string shown(const Value& value) {
    if (value.isText()) return '"' + value.asText() + '"';
    return value.held() ? "a " + value.held()->getClass().name() : value.toText();
}
}

// Wraps the property's writer in one that undoes a write that leaves null, then throws. It checks
// what is read back, not the value passed, because a value that isn't null may still be stored as
// null. The property needs both a reader and a writer.
void Class::Member::forbidNull() {
    using Write = void (*)(const Member&, Object*, const Value&);
    // The old writer must be saved before it is replaced, or the new one would call itself
    // forever.
    setter.set(write);
    write = writeStored = [](const Member& m, Object* self, const Value& value) {
        const auto write = m.setter.get<Write>();
        const Value before = m.read(m, self);
        write(m, self, value);
        if (!m.read(m, self).isNull()) return;
        write(m, self, before);
        throw Error(m.name + " can't be " + shown(value));
    };
}

Class::Class(std::string name, const Class* base, const std::type_info* type, bool isRegistered)
    : name_(std::move(name)), base_(base), type_(type) {
    retain(); // class tables are never deleted
    if (base_) {
        ancestry_ = base_->ancestry_;
        table_ = base_->table_;
        createEmpty_ = nullptr;
    }
    // `ancestry_` runs from the root to this class, and `depth_` is this class's index in it: 0
    // without a base, 1 for a class derived from that.
    depth_ = ancestry_.size();
    ancestry_.push_back(this);
    if (isRegistered) registry().insert_or_assign(name_, this);
}

const Class& Class::classTable() {
    static const Class& table = define<Class, Object>("Class");
    return table;
}

// The kind is used as an index, so the order here must match that of ValueKind.
const Class& Class::ofKind(ValueKind kind) {
    constexpr auto plain = [](const char* name) { return new Class(name, nullptr, nullptr); };
    static const Class* const classes[] = {
        plain("Dynamic"),        plain("Bool"),           plain("Int"),           plain("Float"),
        &Text::classTable(),     &ListBase::classTable(), &MapData::classTable(), &RecordData::classTable(),
        &Callable::classTable(), plain("Enum"),           &Class::classTable(),   &Object::classTable()};
    return *classes[int(kind)];
}

// Null belongs to no class. An Int also counts as a Float, but a Float counts as an Int only if it
// is whole: 3.0 does, 3.5 doesn't.
bool Class::includes(const Value& value) const {
    if (value.isNull()) return false;
    if (this == &ofKind(ValueKind::Null) || this == &ofKind(value.kind())) return true;
    if (value.isInt()) return this == &ofKind(ValueKind::Float);
    if (value.isFloat()) return this == &ofKind(ValueKind::Int) && value.asFloat() == value.toInt();
    return value.held() && value.held()->getClass().isA(*this);
}

const Class::Member* Class::find(std::string_view name) const {
    auto found = table_.find(name);
    return found != table_.end() ? found->second : accessor(name);
}

// Creates the method `get_x` or `set_x` for a property x that has a getter or setter, so that scripts can
// call it.
const Class::Member* Class::accessor(std::string_view name) const {
    const bool reads = name.starts_with("get_");
    if (!reads && !name.starts_with("set_")) return nullptr;
    auto found = table_.find(name.substr(4));
    if (found == table_.end() || found->second->kind != Member::Property) return nullptr;
    const Member* property = found->second;
    if (!(reads ? bool(property->read) : bool(property->write))) return nullptr;
    // `table_` keeps a pointer to this member, so `accessors_` must be a container that doesn't
    // move its elements as it grows.
    Member& m = accessors_.emplace_back();
    m.name = name;
    m.kind = Member::Method;
    // `invoke` can't capture the property, so it finds it in `data`.
    m.data.set(property);
    if (reads)
        m.invoke = [](const Member& m, Object* self, Arguments) {
            const auto* property = m.data.get<const Member*>();
            return property->read(*property, self);
        };
    else
        m.invoke = [](const Member& m, Object* self, Arguments given) {
            // Returns what the property holds after the write, which may differ from the value
            // passed. A missing argument counts as null.
            const auto* property = m.data.get<const Member*>();
            property->write(*property, self, given.empty() ? Value() : given[0]);
            return property->read ? property->read(*property, self) : Value();
        };
    table_.emplace(m.name, &m);
    return &m;
}

const Class::Member* Class::findStatic(std::string_view name) const {
    auto found = staticTable_.find(name);
    return found == staticTable_.end() ? nullptr : found->second;
}

// Goes from this class up to the root and lists an overridden name once. Methods made by
// accessor() aren't in `members_`, so they don't appear.
std::vector<std::string> Class::fieldNames(bool methods) const {
    std::vector<std::string> names;
    for (const Class* table = this; table; table = table->base_)
        for (const Member& m : table->members_)
            if ((methods || m.kind != Member::Method) && std::ranges::find(names, m.name) == names.end())
                names.push_back(m.name);
    return names;
}

Value Class::create(Arguments arguments) const {
    if (this == &ListBase::classTable()) return List<Value>();
    if (!canCreate()) throw Error("Cannot create an instance of " + name_);
    return create_.invoke(create_, nullptr, arguments);
}

// On a class, a name means a static member; on another object, a member of its class. Values that
// hold no object have none.
const Class::Member* Class::memberOf(const Value& value, std::string_view name) {
    if (value.isClass()) return static_cast<const Class*>(value.held())->findStatic(name);
    return value.held() ? value.held()->getClass().find(name) : nullptr;
}

// A constructor with parameters makes a new value through `invoke`. One without has a single
// shared value in defaults[0].
Value Class::enumValue(std::string_view name, Arguments arguments) const {
    const Member* m = isEnum_ ? findStatic(name) : nullptr;
    if (!m) throw Error("No such constructor: " + name_ + "." + std::string(name));
    if (m->invoke) return m->invoke(*m, nullptr, arguments);
    if (!arguments.empty()) throw Error(name_ + "." + m->name + " takes no arguments");
    return m->defaults[0];
}

// Checking `read` passes over constructors with parameters, whose defaults[0] is just the index.
// An index that fits no constant comes back as a number.
Value Class::enumValue(int index) const {
    for (const Member& m : statics_)
        if (m.read && m.defaults[0].toInt() == index) return m.defaults[0];
    return index;
}

// Takes a name in upper or lower case, a number or an enum value. Whatever matches nothing gives
// the index of the first constructor, or 0 if there are none.
int Class::enumIndex(const Value& value) const {
    if (value.isText())
        for (const Member& m : statics_)
            if (sameIgnoringCase(m.name, value.asText())) return m.defaults[0].toInt();
    if (value.isNumber() || value.isEnum()) {
        const int index = value.toInt();
        for (const Member& m : statics_)
            if (m.defaults[0].toInt() == index) return index;
    }
    return statics_.empty() ? 0 : statics_.front().defaults[0].toInt();
}

const Class* Class::resolve(std::string_view fullName) {
    auto found = registry().find(std::string(fullName));
    return found == registry().end() ? nullptr : found->second;
}

// Sorted because the registry has no fixed order. A class with an alias appears once for each of
// its names.
std::vector<const Class*> Class::all() {
    std::vector<const Class*> classes;
    for (const auto& [name, table] : registry()) classes.push_back(table);
    std::ranges::sort(classes, {}, &Class::name);
    return classes;
}

void Class::addAlias(const char* fullName, const Class& table) {
    registry().insert_or_assign(fullName, &table);
}

EnumBuilder::EnumBuilder(std::string fullName, bool isRegistered)
    : table(*new Class(std::move(fullName), nullptr, nullptr, isRegistered)) {
    table.isEnum_ = true;
}

void EnumBuilder::add(const char* name, int index, std::size_t parameters) {
    ClassBuilder<Object> builder(table);
    if (parameters == 0) {
        builder.constant(name, Value(new EnumValue(table, name, index)));
        return;
    }
    Class::Member& m = builder.addStatic(name, Class::Member::Method);
    m.parameters = parameters;
    // enumValue() and enumIndex() read the index from here.
    m.defaults = {index};
    m.data.set(&table);
    m.invoke = [](const Class::Member& m, Object*, Class::Arguments given) {
        auto* value = new EnumValue(*m.data.get<Class*>(), m.name, m.defaults[0].asInt());
        // With 2 parameters, a third argument is dropped, and a missing second one becomes null
        // through resize().
        value->arguments.assign(given.begin(), given.begin() + std::min(given.size(), m.parameters));
        value->arguments.resize(m.parameters);
        return Value(value);
    };
}
