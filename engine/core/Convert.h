// Conversions between C++ types and Values. Scripts, files and all writes to members by name use these rules.
#pragma once

#include "core/Class.h"
#include "core/Function.h"
#include "core/List.h"
#include "core/Map.h"

#include <limits>
#include <utility>

// Nothing is converted or copied here: both functions return a reference to their argument, so the
// result is valid only as long as that argument.
template<> struct Convert<Value> {
    static const Value& toValue(const Value& value) { return value; }
    static const Value& fromValue(const Value& value) { return value; }
};

template<> struct Convert<bool> {
    static Value toValue(bool value) { return value; }
    static bool fromValue(const Value& value) { return value.toBool(); }
};

template<> struct Convert<int> {
    static Value toValue(int value) { return value; }
    static int fromValue(const Value& value) { return value.toInt(); }
};

// Other integer types: an Int if the number fits, else a Float.
template<class T>
requires(std::is_integral_v<T> && !std::is_same_v<T, bool> && !std::is_same_v<T, int>) struct Convert<T> {
    // With a 32-bit int, an unsigned 3000000000 becomes the Float 3000000000.0 instead of wrapping
    // to a negative Int.
    static Value toValue(T value) {
        return std::in_range<int>(value) ? Value(int(value)) : Value(double(value));
    }
    static T fromValue(const Value& value) {
        const double number = value.toFloat();
        // Out-of-range numbers are clamped: for an unsigned 8-bit T, -5 gives 0 and 300 gives 255.
        // The negated comparison also catches NaN, which compares false with everything and so
        // becomes the lowest value.
        if (!(number > double(std::numeric_limits<T>::lowest()))) return std::numeric_limits<T>::lowest();
        // The test is >= because double(max) can round up: for a signed 64-bit T it is 2^63, one
        // more than T holds, and casting that number would be undefined.
        return number >= double(std::numeric_limits<T>::max()) ? std::numeric_limits<T>::max() : T(number);
    }
};

template<class T>
requires std::is_floating_point_v<T>
struct Convert<T> {
    static Value toValue(T value) { return double(value); }
    // A float T rounds the number, so 0.1 written to a float reads back as about 0.100000001.
    static T fromValue(const Value& value) { return T(value.toFloat()); }
};

template<> struct Convert<std::string> {
    static Value toValue(const std::string& value) { return value; }
    static std::string fromValue(const Value& value) {
        return value.isNull() ? std::string() : value.toText();
    }
};

// An empty optional is null.
template<class T> struct Convert<std::optional<T>> {
    static Value toValue(const std::optional<T>& value) { return value ? Value(*value) : Value(); }
    static std::optional<T> fromValue(const Value& value) {
        // Null is tested first, so that an optional string keeps null apart from empty text, which
        // the string conversion would merge.
        return value.isNull() ? std::nullopt : std::optional<T>(value.to<T>());
    }
};

template<class T> struct Convert<Ref<T>> {
    static Value toValue(const Ref<T>& object) {
        // Unlike static_cast, this also compiles where T is only forward-declared. It relies on
        // the Object base lying at the very start of T.
        return Value(reinterpret_cast<const Object*>(object.get()));
    }
    static Ref<T> fromValue(const Value& value) {
        Object* object = value.object();
        // The class tables decide whether the cast is allowed: an object of T or of a class
        // derived from it passes, and any other gives null. tableOf() throws if T has no table of
        // its own.
        return object && object->getClass().isA(tableOf<T>()) ? static_cast<T*>(object) : nullptr;
    }
};

template<class T>
requires std::is_base_of_v<Object, T>
struct Convert<T*> {
    // There is no fromValue() for raw pointers; parameters and fields that scripts write use
    // Ref<T> instead.
    static Value toValue(const T* object) { return Value(static_cast<const Object*>(object)); }
};

// This full specialisation takes precedence over the T* one above, which would also match because
// Class derives from Object, and adds the way back from a Value.
template<> struct Convert<const Class*> {
    static Value toValue(const Class* type) { return Value(static_cast<const Object*>(type)); }
    static const Class* fromValue(const Value& value) {
        return value.isClass() ? static_cast<const Class*>(value.held()) : nullptr;
    }
};

// fromValue() returns the value's own list if its elements have type T, else a converted copy. An empty
// record becomes an empty list, because Lua's empty tables arrive as records.
template<class T> struct Convert<List<T>> {
    static Value toValue(const List<T>& list) { return Value(static_cast<const Object*>(list.data())); }
    static List<T> fromValue(const Value& value) {
        // This must precede the isList() test, which would turn the empty record into a null list.
        // A record with entries does become null.
        if (value.isRecord() && static_cast<const RecordData*>(value.held())->table.size() == 0) return {};
        if (!value.isList()) return nullptr;
        // The list is shared here, so changes made through the result show in the script's list. A
        // list of Ints read as List<double> is copied below, and later changes to either stay
        // separate.
        if (auto* same = dynamic_cast<ListData<T>*>(value.object())) return List<T>(same);
        const auto& other = static_cast<const ListBase&>(*value.held());
        List<T> copy;
        for (std::size_t i = 0; i < other.length(); ++i) copy.push(other.valueAt(i).template to<T>());
        return copy;
    }
};

template<> struct Convert<Record> {
    static Value toValue(const Record& record) { return Value(static_cast<const Object*>(record.data())); }
    static Record fromValue(const Value& value) {
        // The result shares the value's own data, so writes through it reach the script's record.
        return Record(value.isRecord() ? static_cast<RecordData*>(value.object()) : nullptr);
    }
};

template<> struct Convert<Map> {
    static Value toValue(const Map& map) { return Value(static_cast<const Object*>(map.data())); }
    static Map fromValue(const Value& value) {
        return Map(value.isMap() ? static_cast<MapData*>(value.object()) : nullptr);
    }
};

template<class Signature> struct Convert<Function<Signature>> {
    static Value toValue(const Function<Signature>& function) {
        return Value(static_cast<const Object*>(function.callable()));
    }
    static Function<Signature> fromValue(const Value& value) {
        // Only the kind of value is tested, and Signature plays no part in the choice: any
        // function is wrapped, anything else gives null.
        if (!value.isFunction()) return nullptr;
        return Function<Signature>(static_cast<Callable*>(value.object()));
    }
};

// Enumerations: fromValue() accepts a value of the enumeration, its name in any letter case, or its index.
// Anything else, such as null, gives the enumeration's first value.
template<class T>
requires std::is_enum_v<T>
struct Convert<T> {
    // The number passed is the one defineEnum() registers for each name, int(value), so tables
    // need not be numbered by position in the list.
    static Value toValue(T value) { return enumTable<T>().enumValue(int(value)); }
    static T fromValue(const Value& value) { return T(enumTable<T>().enumIndex(value)); }
};
