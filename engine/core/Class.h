// A class table lists the members of a C++ class by name, for scripts. Each class defines its table once,
// beside its implementation:
//
//     const Class& Bar::classTable() {
//         static const Class& table = define<Bar, FlxSpriteGroup>("objects.Bar")
//             .constructor<double, double, std::string>({"normalUI/healthBar"})
//             .field("enabled", &Bar::enabled)
//             .property("percent", &Bar::percent, &Bar::set_percent, &Bar::percent_)
//             .method("setColors", &Bar::setColors);
//         return table;
//     }
//
// The braces in constructor() hold the default values of its last parameters.
#pragma once

#include "core/Value.h"

#include <cstring>
#include <deque>
#include <stdexcept>
#include <typeinfo>
#include <unordered_map>

class Class final : public Object {
public:
    using Arguments = std::span<const Value>;

    struct Member {
        std::string name;
        enum Kind { Field, Property, Method } kind = Field;
        // Read and write the member like `object.name` in a script, with its getter and setter. `write` is
        // null for a read-only member.
        Value (*read)(const Member&, Object*) = nullptr;
        void (*write)(const Member&, Object*, const Value&) = nullptr;
        // Read and write the stored value without the getter and setter. Null for computed properties.
        Value (*readStored)(const Member&, Object*) = nullptr;
        void (*writeStored)(const Member&, Object*, const Value&) = nullptr;
        Value (*invoke)(const Member&, Object*, Arguments) = nullptr;
        // Whether this is a plain number or Bool, which can be read and written directly, offset() bytes from
        // the start of the object.
        enum Storage : std::uint8_t { Other, PlainBool, PlainInt, PlainDouble } storage = Other;
        // The default values of the last parameters. For a constant, its value; for an enumeration value with
        // parameters, its index.
        std::vector<Value> defaults;
        std::size_t parameters = 0;
        bool passesErrors = false; // see passingErrors()

        // What the function pointers above work with. `data`, declared below, is usually the member's offset
        // or address. `getter` and `setter` hold pointers to functions.
        struct Code {
            alignas(8) char bytes[16] = {};
            template<class T> void set(T pointer) {
                static_assert(sizeof pointer <= sizeof bytes);
                std::memcpy(bytes, &pointer, sizeof pointer);
            }
            template<class T> T get() const {
                T pointer;
                std::memcpy(&pointer, bytes, sizeof pointer);
                return pointer;
            }
        } data, getter, setter;
        std::ptrdiff_t offset() const { return data.get<std::ptrdiff_t>(); }
        // From now on, writing null or an object of another class throws an error.
        void forbidNull();

        // Returns argument i, converted to T. Returns the default value if the argument is missing, or if it
        // is null and T can't be null.
        template<class T> std::remove_cvref_t<T> argument(Arguments given, std::size_t i) const {
            using Type = std::remove_cvref_t<T>;
            constexpr bool isPlain = std::is_same_v<Type, bool> || std::is_same_v<Type, std::string>;
            constexpr bool takesNull = !isPlain && (std::is_constructible_v<Type, std::nullptr_t> ||
                                                    std::is_constructible_v<Type, std::nullopt_t>);
            if (i < given.size() && (takesNull || !given[i].isNull())) return given[i].template to<Type>();
            const std::size_t required = parameters - defaults.size();
            if (i >= required && i < parameters) return defaults[i - required].template to<Type>();
            return Value().to<Type>();
        }
    };

    // Only registered classes are found by resolve() and all().
    Class(std::string name, const Class* base, const std::type_info* type, bool isRegistered = true);
    static const Class& classTable();
    ValueKind valueKind() const override { return ValueKind::Class; }
    std::string toString() const override { return name_; }

    const std::string& name() const { return name_; }
    const Class* base() const { return base_; }
    const std::type_info* type() const { return type_; }
    bool isA(const Class& other) const {
        return other.depth_ < ancestry_.size() && ancestry_[other.depth_] == &other;
    }

    // The class of all values of a kind: "Int", "String" and so on; "Dynamic" for null.
    static const Class& ofKind(ValueKind kind);
    // Whether the value is an instance of this class. An Int is also a Float, a Float that equals an Int is
    // also an Int, and everything except null is Dynamic.
    bool includes(const Value& value) const;

    // Finds a member of instances, including inherited members. Null when there is no member of that name.
    const Member* find(std::string_view name) const;
    const Member* findStatic(std::string_view name) const;
    // The members that this class itself defines, in order of declaration.
    const std::deque<Member>& members() const { return members_; }
    const std::deque<Member>& statics() const { return statics_; }
    // Returns the names of the fields and properties of instances, and also of the methods if `methods` is
    // true. The members of this class come before the inherited ones.
    std::vector<std::string> fieldNames(bool methods = false) const;

    bool canCreate() const { return create_.invoke; }
    // Creates an instance with these arguments. Throws when the class has no constructor.
    Value create(Arguments arguments) const;
    // Creates an instance without arguments. Null when the class has no constructor.
    Value createEmpty() const { return createEmpty_ ? createEmpty_() : Value(); }

    // Finds a member of an object or, if the value is a class, a static member of the class. Null when there
    // is no member of that name.
    static const Member* memberOf(const Value& value, std::string_view name);

    // Enumerations. enumIndex() accepts a value of the enumeration, its name or its index. For anything else,
    // it returns the index of the first value.
    bool isEnum() const { return isEnum_; }
    Value enumValue(std::string_view name, Arguments arguments) const;
    Value enumValue(int index) const;
    int enumIndex(const Value& value) const;

    // Finds a class by its full name (package and class), case-sensitively. Null when there is none.
    static const Class* resolve(std::string_view fullName);
    static std::vector<const Class*> all();
    // Makes a class available under a second name.
    static void addAlias(const char* fullName, const Class& table);

private:
    template<class T> friend class ClassBuilder;
    friend class EnumBuilder;
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    using Table = std::unordered_map<std::string, const Member*, Hash, std::equal_to<>>;
    const Member* accessor(std::string_view name) const;

    std::string name_;
    const Class* base_;
    const std::type_info* type_;
    std::size_t depth_ = 0;
    std::vector<const Class*> ancestry_; // from the root class down to this class
    std::deque<Member> members_, statics_;
    mutable std::deque<Member> accessors_; // methods get_x and set_x, created when they are first looked up
    mutable Table table_;
    Table staticTable_;
    Member create_;
    Value (*createEmpty_)() = nullptr;
    bool isEnum_ = false;

protected:
    const Class& partClass() const override { return classTable(); }
};

// Returns the class table of T. Throws when T doesn't define classTable(), because the call would then return
// the table of the base class.
template<class T> const Class& tableOf() {
    static const Class& table = [&]() -> const Class& {
        const Class& own = T::classTable();
        if (own.type() && *own.type() != typeid(T))
            throw std::logic_error(std::string("no class table: ") + typeid(T).name());
        return own;
    }();
    return table;
}

// The names of an enumeration's values. Specialised beside each enumeration.
template<class E> const Class& enumTable();

template<class T> class ClassBuilder {
    using Member = Class::Member;
    using Arguments = Class::Arguments;

public:
    explicit ClassBuilder(Class& table) : table_(table) {}
    operator const Class&() const { return table_; }

    template<class... A> ClassBuilder& constructor(std::vector<Value> defaults = {}) {
        table_.create_ = member("new", Member::Method);
        table_.create_.defaults = std::move(defaults);
        table_.create_.parameters = sizeof...(A);
        table_.create_.invoke = [](const Member& m, Object*, Arguments given) {
            return [&]<std::size_t... I>(std::index_sequence<I...>) {
                return Value(static_cast<const Object*>(make<T>(m.argument<A>(given, I)...).get()));
            }
            (std::index_sequence_for<A...>());
        };
        if constexpr (requires { make<T>(); })
            table_.createEmpty_ = [] { return Value(static_cast<const Object*>(make<T>().get())); };
        return *this;
    }

    // A public data member. If the data member is itself an Object, scripts can only read it.
    template<class M, class C> ClassBuilder& field(const char* name, M C::*pointer) {
        Member& m = add(name, Member::Field);
        setStored(m, pointer);
        m.read = m.readStored;
        m.write = m.writeStored;
        m.storage = std::is_same_v<M, double> ? Member::PlainDouble
                    : std::is_same_v<M, int>  ? Member::PlainInt
                    : std::is_same_v<M, bool> ? Member::PlainBool
                                              : Member::Other;
        return *this;
    }
    // A value that isn't itself a data member of T, but is inside one. `find` returns a reference to the
    // value.
    template<class M> ClassBuilder& field(const char* name, M& (*find)(T&)) {
        Member& m = add(name, Member::Field);
        m.getter.set(find);
        m.read = m.readStored = [](const Member& m, Object* self) {
            return Value(m.getter.get<M& (*)(T&)>()(static_cast<T&>(*self)));
        };
        m.write = m.writeStored = [](const Member& m, Object* self, const Value& value) {
            m.getter.get<M& (*)(T&)>()(static_cast<T&>(*self)) = value.to<M>();
        };
        return *this;
    }
    template<class M, class C> ClassBuilder& readOnly(const char* name, M C::*pointer) {
        field(name, pointer);
        Member& m = table_.members_.back();
        m.write = m.writeStored = nullptr;
        m.storage = Member::Other;
        return *this;
    }
    // A data member or static variable that must never be null, because the game uses it without a check.
    // Writing null or an object of another class to it by name (from Lua, HScript, an event or Reflect)
    // throws an error.
    template<class M, class C> ClassBuilder& needed(const char* name, M C::*pointer) {
        field(name, pointer);
        table_.members_.back().forbidNull();
        return *this;
    }
    template<class M> ClassBuilder& needed(const char* name, M* variable) {
        statics(name, variable);
        table_.statics_.back().forbidNull();
        return *this;
    }

    // Members that are read through a getter and written through a setter. `stored` is the data member that
    // holds the value, if there is one.
    template<class G, class C> ClassBuilder& property(const char* name, G (C::*getter)() const) {
        Member& m = add(name, Member::Property);
        setGetter(m, getter);
        return *this;
    }
    template<class G, class C, class R, class D, class V>
    ClassBuilder& property(const char* name, G (C::*getter)() const, R (D::*setter)(V)) {
        property(name, getter);
        setSetter(table_.members_.back(), setter);
        return *this;
    }
    template<class G, class C, class R, class D, class V, class M, class E>
    ClassBuilder& property(const char* name, G (C::*getter)() const, R (D::*setter)(V), M E::*stored) {
        property(name, getter, setter);
        setStored(table_.members_.back(), stored);
        return *this;
    }

    template<class R, class C, class... A>
    ClassBuilder& method(const char* name, R (C::*function)(A...), std::vector<Value> defaults = {}) {
        return addMethod<R (Object::*)(A...), R, A...>(name, static_cast<R (T::*)(A...)>(function),
                                                       std::move(defaults));
    }
    template<class R, class C, class... A>
    ClassBuilder& method(const char* name, R (C::*function)(A...) const, std::vector<Value> defaults = {}) {
        return addMethod<R (Object::*)(A...) const, R, A...>(
            name, static_cast<R (T::*)(A...) const>(function), std::move(defaults));
    }
    // A method for scripts that is implemented by a free function, whose first parameter is the object.
    template<class R, class... A>
    ClassBuilder& method(const char* name, R (*function)(T&, A...), std::vector<Value> defaults = {}) {
        Member& m = add(name, Member::Method);
        m.getter.set(function);
        m.defaults = std::move(defaults);
        m.parameters = sizeof...(A);
        m.invoke = [](const Member& m, Object* self, Arguments given) {
            const auto function = m.getter.get<R (*)(T&, A...)>();
            return call<R>(
                [&](auto&&... a) -> R {
                    return function(static_cast<T&>(*self), std::forward<decltype(a)>(a)...);
                },
                m, given, Types<A...>());
        };
        return *this;
    }
    // A method that receives its arguments as Values, without conversion.
    ClassBuilder& method(const char* name, Value (*function)(T&, Arguments)) {
        Member& m = add(name, Member::Method);
        m.getter.set(function);
        m.invoke = [](const Member& m, Object* self, Arguments given) {
            return m.getter.get<Value (*)(T&, Arguments)>()(static_cast<T&>(*self), given);
        };
        return *this;
    }

    // Static members: a constant, a variable, a property, a method.
    ClassBuilder& constant(const char* name, Value value) {
        Member& m = addStatic(name, Member::Field);
        m.defaults = {std::move(value)};
        m.read = m.readStored = [](const Member& m, Object*) { return m.defaults[0]; };
        return *this;
    }
    template<class M>
    requires(!std::is_function_v<M>) ClassBuilder& statics(const char* name, M* variable) {
        Member& m = addStatic(name, Member::Field);
        m.data.set(variable);
        m.read = m.readStored = [](const Member& m, Object*) { return Value(*m.data.get<M*>()); };
        m.write = m.writeStored = [](const Member& m, Object*, const Value& value) {
            *m.data.get<M*>() = value.to<std::remove_cv_t<M>>();
        };
        return *this;
    }
    template<class G> ClassBuilder& staticProperty(const char* name, G (*getter)()) {
        Member& m = addStatic(name, Member::Property);
        m.getter.set(getter);
        m.read = [](const Member& m, Object*) { return Value(m.getter.get<G (*)()>()()); };
        return *this;
    }
    template<class G, class R, class V>
    ClassBuilder& staticProperty(const char* name, G (*getter)(), R (*setter)(V)) {
        staticProperty(name, getter);
        Member& m = table_.statics_.back();
        m.setter.set(setter);
        m.write = [](const Member& m, Object*, const Value& value) {
            m.setter.get<R (*)(V)>()(value.to<std::remove_cvref_t<V>>());
        };
        return *this;
    }
    template<class G, class R, class V, class M>
    ClassBuilder& staticProperty(const char* name, G (*getter)(), R (*setter)(V), M* stored) {
        staticProperty(name, getter, setter);
        Member& m = table_.statics_.back();
        m.data.set(stored);
        m.readStored = [](const Member& m, Object*) { return Value(*m.data.get<M*>()); };
        m.writeStored = [](const Member& m, Object*, const Value& value) {
            *m.data.get<M*>() = value.to<M>();
        };
        return *this;
    }
    template<class R, class... A>
    ClassBuilder& staticMethod(const char* name, R (*function)(A...), std::vector<Value> defaults = {}) {
        Member& m = addStatic(name, Member::Method);
        m.getter.set(function);
        m.defaults = std::move(defaults);
        m.parameters = sizeof...(A);
        m.invoke = [](const Member& m, Object*, Arguments given) {
            return call<R>(m.getter.get<R (*)(A...)>(), m, given, Types<A...>());
        };
        return *this;
    }
    ClassBuilder& staticMethod(const char* name, Value (*function)(Arguments)) {
        Member& m = addStatic(name, Member::Method);
        m.getter.set(function);
        m.invoke = [](const Member& m, Object*, Arguments given) {
            return m.getter.get<Value (*)(Arguments)>()(given);
        };
        return *this;
    }

    // Applies to the method that was defined last. If it calls a script function that throws, such as the
    // comparison function of a list's `sort`, the error reaches the script that called the method. With other
    // methods, the error is only reported, and the script function returns null.
    ClassBuilder& passingErrors() {
        last_->passesErrors = true;
        return *this;
    }

private:
    friend class EnumBuilder;
    template<class... A> struct Types {};

    static Member member(const char* name, Member::Kind kind) {
        Member m;
        m.name = name;
        m.kind = kind;
        return m;
    }
    Member& add(const char* name, Member::Kind kind) {
        Member& m = table_.members_.emplace_back(member(name, kind));
        table_.table_.insert_or_assign(m.name, &m);
        last_ = &m;
        return m;
    }
    Member& addStatic(const char* name, Member::Kind kind) {
        Member& m = table_.statics_.emplace_back(member(name, kind));
        table_.staticTable_.insert_or_assign(m.name, &m);
        last_ = &m;
        return m;
    }

    template<class R, class F, class... A>
    static Value call(F&& function, const Member& m, Arguments given, Types<A...>) {
        return [&]<std::size_t... I>(std::index_sequence<I...>)->Value {
            if constexpr (std::is_void_v<R>) {
                function(m.argument<A>(given, I)...);
                return {};
            } else {
                return Value(function(m.argument<A>(given, I)...));
            }
        }
        (std::index_sequence_for<A...>());
    }

    template<class Erased, class R, class... A, class F>
    ClassBuilder& addMethod(const char* name, F function, std::vector<Value> defaults) {
        Member& m = add(name, Member::Method);
        m.getter.set(static_cast<Erased>(function));
        m.defaults = std::move(defaults);
        m.parameters = sizeof...(A);
        m.invoke = &invokeMethod<Erased, R, A...>;
        return *this;
    }
    template<class Erased, class R, class... A>
    static Value invokeMethod(const Member& m, Object* self, Arguments given) {
        const Erased function = m.getter.get<Erased>();
        return call<R>([&](auto&&... a) -> R { return (self->*function)(std::forward<decltype(a)>(a)...); },
                       m, given, Types<A...>());
    }

    template<class G, class C> static void setGetter(Member& m, G (C::*getter)() const) {
        using Erased = G (Object::*)() const;
        m.getter.set(static_cast<Erased>(static_cast<G (T::*)() const>(getter)));
        m.read = [](const Member& m, Object* self) { return Value((self->*m.getter.get<Erased>())()); };
    }
    template<class R, class C, class V> static void setSetter(Member& m, R (C::*setter)(V)) {
        using Erased = R (Object::*)(V);
        m.setter.set(static_cast<Erased>(static_cast<R (T::*)(V)>(setter)));
        m.write = [](const Member& m, Object* self, const Value& value) {
            (self->*m.setter.get<Erased>())(value.to<std::remove_cvref_t<V>>());
        };
    }
    template<class M, class C> static void setStored(Member& m, M C::*pointer) {
        // With single inheritance, a pointer to a data member is its offset from the start of the object.
        static_assert(sizeof pointer == sizeof(std::ptrdiff_t));
        m.data.set(pointer);
        using Type = std::remove_cv_t<M>;
        if constexpr (std::is_base_of_v<Object, Type>) {
            m.readStored = [](const Member& m, Object* self) {
                return Value(static_cast<const Object*>(&at<Type>(m, self)));
            };
        } else {
            m.readStored = [](const Member& m, Object* self) { return Value(at<Type>(m, self)); };
            if constexpr (!std::is_const_v<M>)
                m.writeStored = [](const Member& m, Object* self, const Value& value) {
                    at<Type>(m, self) = value.to<Type>();
                };
        }
    }
    template<class M> static M& at(const Member& m, Object* self) {
        return *reinterpret_cast<M*>(reinterpret_cast<char*>(self) + m.data.get<std::ptrdiff_t>());
    }

    Class& table_;
    Member* last_ = nullptr;
};

// Starts the class table of T. Classes that only have static members need no Base.
template<class T, class Base = void> ClassBuilder<T> define(const char* fullName) {
    const Class* base = nullptr;
    if constexpr (!std::is_void_v<Base>) base = &Base::classTable();
    return ClassBuilder<T>(*new Class(fullName, base, std::is_base_of_v<Object, T> ? &typeid(T) : nullptr));
}

class EnumBuilder {
public:
    explicit EnumBuilder(std::string fullName, bool isRegistered = true);
    // A value with parameters becomes a function that scripts call to create it.
    void add(const char* name, int index, std::size_t parameters = 0);
    Class& table;
};

template<class E>
const Class& defineEnum(const char* fullName, std::initializer_list<std::pair<const char*, E>> names) {
    EnumBuilder builder(fullName);
    for (const auto& [name, value] : names) builder.add(name, int(value));
    return builder.table;
}

// Creates the tables of these classes, so that the classes are found by name.
template<class... T> void registerClasses() { (static_cast<void>(T::classTable()), ...); }
