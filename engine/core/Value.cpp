#include "core/Numbers.h"
#include "core/core.h"

#include <cmath>

namespace {
// A method that a script reads without calling it, as in `f = object.method`. Reading the method again gives
// an equal value.
class BoundMethod final : public Callable {
public:
    BoundMethod(Object* self, const Class::Member& member) : self_(self), member_(member) {}
    Value call(std::span<const Value> arguments) override {
        return member_.invoke(member_, self_.get(), arguments);
    }
    bool equals(const Callable& other) const override {
        auto* method = dynamic_cast<const BoundMethod*>(&other);
        return method && method->self_ == self_ && &method->member_ == &member_;
    }

private:
    Ref<Object> self_;
    const Class::Member& member_;
};

[[noreturn]] void invalidField(std::string_view name) { throw Error("Invalid field:" + std::string(name)); }

// Writing an element past the end lengthens the list, up to this index. Without the limit, a wrong index in a
// script could use up the memory.
constexpr int largestNewIndex = 1'000'000;
}

void CallDepth::throwOverflow() { throw Error("Stack overflow"); }

Value::Value(std::string&& text) : Value(static_cast<const Object*>(new Text(std::move(text)))) {}
Value::Value(std::string_view text) : Value(static_cast<const Object*>(new Text(text))) {}

int Value::toInt() const {
    switch (kind_) {
    case Kind::Bool: return asBool();
    case Kind::Int: return int_;
    case Kind::Float: return wrapToInt(float_);
    case Kind::Text: return parseInt(asText()).value_or(0);
    case Kind::Enum: return static_cast<const EnumValue*>(object_)->index;
    default: return 0;
    }
}

double Value::toFloat() const {
    switch (kind_) {
    case Kind::Int: return int_;
    case Kind::Float: return float_;
    case Kind::Text: {
        const double number = parseFloat(asText());
        return std::isnan(number) ? 0 : number;
    }
    default: return toInt();
    }
}

std::string Value::toText() const {
    switch (kind_) {
    case Kind::Null: return "null";
    case Kind::Bool: return asBool() ? "true" : "false";
    case Kind::Int: return std::to_string(int_);
    case Kind::Float: return numberText(float_);
    default: return object_->toString();
    }
}

bool operator==(const Value& a, const Value& b) {
    if (a.isNumber() && b.isNumber()) return a.asNumber() == b.asNumber();
    if (a.kind_ != b.kind_) return false;
    if (a.bits_ == b.bits_) return true;
    if (a.isText()) return a.asText() == b.asText();
    if (a.isFunction())
        return static_cast<const Callable*>(a.object_)->equals(*static_cast<const Callable*>(b.object_));
    if (a.isEnum()) {
        const auto& left = static_cast<const EnumValue&>(*a.object_);
        const auto& right = static_cast<const EnumValue&>(*b.object_);
        return &left.type == &right.type && left.index == right.index && left.arguments == right.arguments;
    }
    return false;
}

std::size_t hashValue(const Value& value) {
    switch (value.kind()) {
    case Value::Kind::Null: return 0;
    case Value::Kind::Bool: return value.asBool();
    case Value::Kind::Int:
    case Value::Kind::Float: return std::hash<double>()(value.asNumber());
    case Value::Kind::Text: return std::hash<std::string>()(value.asText());
    case Value::Kind::Enum: return std::hash<int>()(value.toInt());
    case Value::Kind::Function: return 1; // equal functions can be different objects
    default: return std::hash<const void*>()(value.held());
    }
}

Value Value::get(std::string_view name) const {
    if (isNull()) return {};
    if (isRecord())
        if (const Value* field = static_cast<const RecordData*>(object_)->table.find(name)) return *field;
    const Class::Member* member = Class::memberOf(*this, name);
    if (!member) {
        Value own;
        if (object()) object()->readMember(name, own);
        return own;
    }
    if (member->kind == Class::Member::Method) return Value(new BoundMethod(object(), *member));
    return member->read ? member->read(*member, object()) : Value();
}

void Value::set(std::string_view name, const Value& value) const {
    if (isNull()) return;
    if (isRecord()) return static_cast<RecordData*>(object())->table.set(name, value);
    const Class::Member* member = Class::memberOf(*this, name);
    const Ref<Object> held = object();
    if (!member && held && held->writeMember(name, value)) return;
    if (!member || !member->write) invalidField(name);
    member->write(*member, object(), value);
}

Value Value::at(const Value& index) const {
    if (isNull()) throwNullReference();
    if (isMap()) return Map(static_cast<MapData*>(object())).get(index);
    if (isRecord()) return get(index.toText());
    // Classes with elements, such as ByteArray, read them in a method `__get`.
    if (isObject() && Class::memberOf(*this, "__get")) return call("__get", {&index, 1});
    if (!isList() || !index.isNumber()) return {};
    const auto& list = static_cast<const ListBase&>(*object_);
    const int i = index.toInt();
    if (i >= 0 && std::size_t(i) < list.length()) return list.valueAt(i);
    // Outside the list: the default value of its element type, such as 0, false or null.
    const Ref<ListBase> one = list.emptyLike();
    one->resize(1);
    return one->valueAt(0);
}

void Value::put(const Value& index, const Value& value) const {
    if (isNull()) throwNullReference();
    if (isMap()) return Map(static_cast<MapData*>(object())).set(index, value);
    if (isRecord()) return set(index.toText(), value);
    if (isObject() && Class::memberOf(*this, "__set")) {
        const Value arguments[] = {index, value};
        call("__set", arguments);
        return;
    }
    if (!isList()) invalidField(index.toText());
    auto& list = static_cast<ListBase&>(*object());
    const int i = index.toInt();
    if (i < 0) return;
    if (std::size_t(i) >= list.length()) {
        if (i > largestNewIndex) throw Error("Index " + std::to_string(i) + " lies far outside the list");
        list.resize(i + 1);
    }
    list.putValue(i, value);
}

Value Value::call(std::string_view method, std::span<const Value> arguments) const {
    if (isNull()) throwNullReference();
    const Value held = *this;
    const Class::Member* member = isRecord() && Record(static_cast<RecordData*>(object())).has(method)
                                      ? nullptr
                                      : Class::memberOf(*this, method);
    if (!member || member->kind != Class::Member::Method) return get(method)(arguments);
    const CallDepth depth;
    return member->invoke(*member, object(), arguments);
}

Value Value::operator()(std::span<const Value> arguments) const {
    if (isNull()) throwNullReference();
    if (!isFunction()) throw Error("Invalid call");
    const CallDepth depth;
    const Ref<Callable> function = static_cast<Callable*>(object());
    return function->call(arguments);
}

namespace {
// Marks a list, record or map while it is converted to text. Without this, a list that contains itself would
// recurse forever; it is printed as "[...]" instead.
class Printing {
public:
    explicit Printing(const Object* container) : container_(container), outer_(innermost_) {
        innermost_ = this;
        depth_ = outer_ ? outer_->depth_ + 1 : 0;
    }
    ~Printing() { innermost_ = outer_; }
    bool goesTooFar() const {
        if (depth_ > deepest) return true;
        for (const Printing* other = outer_; other; other = other->outer_)
            if (other->container_ == container_) return true;
        return false;
    }

private:
    static constexpr int deepest = 200;
    static inline thread_local const Printing* innermost_ = nullptr;
    const Object* container_;
    const Printing* outer_;
    int depth_;
};

template<class Table> std::string entriesText(const Object* holder, const Table& table, const char* between) {
    const Printing printing(holder);
    if (printing.goesTooFar()) return "{...}";
    std::string text = "{";
    for (const auto& entry : table.entries()) {
        if (!entry.present) continue;
        if (text.size() > 1) text += ", ";
        text += Value(entry.key).toText() + between + entry.value.toText();
    }
    return text + "}";
}
}

std::string ListBase::toString() const {
    const Printing printing(this);
    if (printing.goesTooFar()) return "[...]";
    std::string text = "[";
    for (std::size_t i = 0; i < length(); ++i) text += (i ? "," : "") + valueAt(i).toText();
    return text + "]";
}

std::string RecordData::toString() const { return entriesText(this, table, ": "); }
std::string MapData::toString() const { return entriesText(this, table, " => "); }
