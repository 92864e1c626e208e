// A value of any type, as scripts, files, saved data and tweens use it. 16 bytes.
#pragma once

#include "core/Object.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class Callable;
class EnumValue;
class ListBase;
class MapData;
class RecordData;
class Text;
class Value;

// Converts a C++ type to a Value and back. Most specialisations are in Convert.h.
template<class T> struct Convert;
template<class T>
concept Convertible = requires(const T& t) {
    Convert<std::remove_cvref_t<T>>::toValue(t);
};

class Value {
public:
    using Kind = ValueKind;

    Value() : kind_(Kind::Null), bits_(0) {}
    Value(std::nullptr_t) : Value() {}
    Value(bool value) : kind_(Kind::Bool), bits_(value) {}
    Value(int value) : kind_(Kind::Int), bits_(std::uint32_t(value)) {}
    Value(double value) : kind_(Kind::Float), float_(value) {}
    Value(const char* text) : Value(std::string_view(text)) {}
    Value(std::string_view text);
    Value(const std::string& text) : Value(std::string_view(text)) {}
    Value(std::string&& text);
    // The kind comes from the object: a list gives a List value, a function a Function value.
    Value(const Object* object) : kind_(object ? object->valueKind() : Kind::Null), bits_(0) {
        object_ = object;
        if (object) object->retain();
    }
    template<class T>
    requires(Convertible<T> && !std::is_same_v<std::remove_cvref_t<T>, Value>) Value(const T& value)
        : Value(Convert<T>::toValue(value)) {}

    Value(const Value& other) : kind_(other.kind_), bits_(other.bits_) {
        if (isHeld()) object_->retain();
    }
    Value(Value&& other) noexcept
        : kind_(std::exchange(other.kind_, Kind::Null)), bits_(std::exchange(other.bits_, 0)) {}
    Value& operator=(const Value& other) {
        if (other.isHeld()) other.object_->retain();
        replace(other.kind_, other.bits_);
        return *this;
    }
    Value& operator=(Value&& other) noexcept {
        std::swap(kind_, other.kind_);
        std::swap(bits_, other.bits_);
        return *this;
    }
    // Assigns a number or Bool directly, which is faster than a swap with a temporary Value.
    template<class T>
    requires(std::is_same_v<T, int> || std::is_same_v<T, double> || std::is_same_v<T, bool>) Value&
    operator=(T value) {
        const Value plain = value;
        replace(plain.kind_, plain.bits_);
        return *this;
    }
    ~Value() {
        if (isHeld()) object_->release();
    }

    Kind kind() const { return kind_; }
    bool isNull() const { return kind_ == Kind::Null; }
    bool isBool() const { return kind_ == Kind::Bool; }
    bool isInt() const { return kind_ == Kind::Int; }
    bool isFloat() const { return kind_ == Kind::Float; }
    bool isNumber() const { return isInt() || isFloat(); }
    bool isText() const { return kind_ == Kind::Text; }
    bool isList() const { return kind_ == Kind::List; }
    bool isMap() const { return kind_ == Kind::Map; }
    bool isRecord() const { return kind_ == Kind::Record; }
    bool isFunction() const { return kind_ == Kind::Function; }
    bool isEnum() const { return kind_ == Kind::Enum; }
    bool isClass() const { return kind_ == Kind::Class; }
    bool isObject() const { return kind_ == Kind::Object; }

    // The stored value without conversion: check the kind first.
    bool asBool() const { return bits_ != 0; }
    int asInt() const { return int_; }
    double asFloat() const { return float_; }
    double asNumber() const { return isInt() ? int_ : float_; }
    const std::string& asText() const;
    const Object* held() const { return isHeld() ? object_ : nullptr; }
    Object* object() const { return isHeld() ? const_cast<Object*>(object_) : nullptr; }

    // Conversions to C++ types. A value that is written to a member by name is converted with to<T>().
    bool toBool() const { return isBool() ? asBool() : toInt() != 0; }
    int toInt() const;
    double toFloat() const;
    // The value as text, as in `"" + value` in a script. Null becomes "null", but "" with to<std::string>().
    std::string toText() const;
    template<class T> T to() const { return Convert<T>::fromValue(*this); }

    // Access to members and elements, as in scripts: getters and setters are called. If this value is null,
    // get() returns null, set() does nothing, and the other functions throw.
    Value get(std::string_view name) const;
    void set(std::string_view name, const Value& value) const;
    Value at(const Value& index) const;
    void put(const Value& index, const Value& value) const;
    Value call(std::string_view method, std::span<const Value> arguments = {}) const;
    // Calls a function value.
    Value operator()(std::span<const Value> arguments = {}) const;

    friend bool operator==(const Value& a, const Value& b);

private:
    bool isHeld() const { return kind_ >= Kind::Text; }
    void replace(Kind kind, std::uint64_t bits) {
        const bool wasHeld = isHeld();
        const Object* const old = object_;
        kind_ = kind;
        bits_ = bits;
        if (wasHeld) old->release();
    }

    Kind kind_;
    union {
        std::uint64_t bits_;
        std::int32_t int_;
        double float_;
        const Object* object_;
    };
};

std::size_t hashValue(const Value& value);

// A text as scripts hold it. It never changes.
class Text final : public Object {
public:
    explicit Text(std::string_view text) : text(text) { setFreedAtOnce(); }
    explicit Text(std::string&& text) : text(std::move(text)) { setFreedAtOnce(); }
    static const Class& classTable();
    std::string toString() const override { return text; }
    ValueKind valueKind() const override { return ValueKind::Text; }
    const std::string text;

    // Positions count code points. Finding a position is fast in ASCII texts; other texts are searched from
    // the start.
    std::size_t length() const;
    std::size_t offsetOf(std::size_t index) const; // byte offset of a code point, at most the text's size
    std::size_t indexAt(std::size_t offset) const;
    std::string_view part(std::size_t from, std::size_t to) const;

protected:
    const Class& partClass() const override { return classTable(); }

private:
    static constexpr std::size_t unknown = std::size_t(-1);
    mutable std::size_t length_ = unknown;
};

// A value of an enumeration. Class::enumValue() returns it.
class EnumValue final : public Object {
public:
    EnumValue(const Class& type, std::string name, int index)
        : type(type), name(std::move(name)), index(index) {
        setFreedAtOnce();
    }
    std::string toString() const override { return name; }
    ValueKind valueKind() const override { return ValueKind::Enum; }
    const Class& type;
    const std::string name;
    const int index;
    std::vector<Value> arguments;

protected:
    const Class& partClass() const override { return type; }
};

inline const std::string& Value::asText() const { return static_cast<const Text*>(object_)->text; }
