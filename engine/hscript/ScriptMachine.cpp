/*
 * Runs compiled scripts: loop() executes instructions that work on registers, with one frame for
 * each running function. ScriptFunction::call() enters through run(), which sets up a frame and
 * starts loop(). A call to a function of the same interpreter only pushes a frame in that loop(),
 * while other calls go out through C++ and may nest another run(). The nested runs share the
 * register block, `currentFrame_` and `passesErrors`, so whatever ends a function must also put
 * these back. position() and locals() read the `pc` saved in the frame, so an instruction stores
 * it there before it calls code that may need it. An error unwinds the frames up to a matching
 * handler, or leaves loop() as a ScriptError.
 */
#include "hscript/ScriptMachine.h"

#include "core/Log.h"
#include "core/Numbers.h"
#include "core/Path.h"
#include "core/Unicode.h"
#include "core/core.h"
#include "haxe/ValueException.h"
#include "hscript/Interp.h"
#include "hscript/Iris.h"
#include "hscript/ScriptError.h"
#include "hscript/ScriptFunction.h"

#include <cmath>
#include <cstdlib>
#include <memory>
#include <typeinfo>

// While loop() executes a function, it advances its own copy of `pc`, and the one here lags behind
// until it is saved. A saved `pc` points to the instruction after the one being executed. The
// frame doesn't own the function: run() or the register before `base` keeps it alive.
struct ScriptMachine::Frame {
    ScriptFunction* function;
    const ScriptOp* pc;
    // The function's registers. Its result goes into the register before them, where the caller finds it.
    Value* base;
};

namespace {
using Op = ScriptOp;

// The registers of all running functions, in one block. The system only provides the pages that are used.
// Registers that belong to no running function hold no references. calloc() fills the block with zeros, which
// are null values.
constexpr std::size_t registerCount = 1 << 18;
Value* const firstRegister = static_cast<Value*>(std::calloc(registerCount, sizeof(Value)));
// One past the last register. A function is refused if `base + registers` reaches this address, so
// the register after its own ones still exists. That is where run() puts the result of a nested
// call.
Value* const lastRegister = firstRegister + registerCount;

// Casts an object whose class is exactly T. Returns null for other classes, even if they are derived from T.
// Comparing addresses is faster than comparing with ==, and works because each class has only one type_info
// in the program.
template<class T> T* exactly(Object& object) {
    return &typeid(object) == &typeid(T) ? static_cast<T*>(&object) : nullptr;
}
// Gives null for functions of another class too, so callers must treat null as "not this kind of
// function" and not as "not a function".
template<class T> T* functionAs(const Value& value) {
    return value.isFunction() ? exactly<T>(*value.object()) : nullptr;
}
// Lists of a derived or different class give null. They have to go through at() and put(), because
// their elements may not be stored as Values.
ListData<Value>* plainList(const Value& value) {
    return value.isList() ? exactly<ListData<Value>>(*value.object()) : nullptr;
}

void drop(Value& value) {
    // Relies on the order of ValueKind: the kinds before Text hold no reference, so such a value
    // can stay in an unused register.
    if (value.kind() >= ValueKind::Text) value = Value();
}
// Assigns a number to a register. This is faster than operator=, except in the rare case that the old value
// is a reference.
template<class T> [[gnu::always_inline]] inline void store(Value& place, T number) {
    // construct_at() overwrites the register without running a destructor, so a reference that is
    // still in it must be released first.
    drop(place);
    std::construct_at(&place, number);
}

// Sets missing arguments to null and releases surplus ones.
[[gnu::noinline]] void fit(Value* arguments, int given, int taken) {
    // With 1 argument given and 3 taken, registers 1 and 2 become null. With 3 given and 1 taken,
    // registers 1 and 2 are released, because they may lie beyond the registers that leave()
    // clears.
    for (int i = given; i < taken; ++i) arguments[i] = Value();
    for (int i = taken; i < given; ++i) drop(arguments[i]);
}

// Numbers.

[[noreturn]] void invalidOperation(const Value& value) {
    throw Error("Invalid operation on " + std::string(Class::ofKind(value.kind()).name()));
}
// Null and booleans count as numbers here and are converted by toInt(). Texts, lists, objects and
// the like throw.
double number(const Value& value) {
    if (value.isInt()) return value.asInt();
    if (value.isFloat()) return value.asFloat();
    if (!value.isNull() && !value.isBool()) invalidOperation(value);
    return value.toInt();
}
// True for null and booleans as well. This is only meaningful after number() has accepted the
// value, which is why calculateOther() converts both operands before it asks.
bool isWhole(const Value& value) { return !value.isFloat(); }
// The result is unsigned, so that the shifts and the complement in loop() are well defined. Floats
// are wrapped to 32 bits first.
std::uint32_t bits(const Value& value) {
    return std::uint32_t(value.isInt() ? value.asInt() : wrapToInt(number(value)));
}

// The arithmetic for calculate(). Integers are added as unsigned numbers, because signed overflow
// is undefined in C++. The sum wraps around: 2147483647 + 1 gives -2147483648.
struct Add {
    static int whole(int a, int b) { return int(std::uint32_t(a) + std::uint32_t(b)); }
    static double fraction(double a, double b) { return a + b; }
};
// Wraps around like Add. Op::Negate uses it as well, as 0 - x.
struct Subtract {
    static int whole(int a, int b) { return int(std::uint32_t(a) - std::uint32_t(b)); }
    static double fraction(double a, double b) { return a - b; }
};
// Wraps around like Add: 65536 * 65536 gives 0, the low 32 bits of the product.
struct Multiply {
    static int whole(int a, int b) { return int(std::uint32_t(a) * std::uint32_t(b)); }
    static double fraction(double a, double b) { return a * b; }
};
// The two versions differ for a divisor of 0: integers throw, while fmod() gives NaN.
struct Modulo {
    static int whole(int a, int b) {
        if (b == 0) throw Error("Mod by 0 Error.");
        // The smallest int % -1 overflows and can stop the whole program, although the remainder
        // is simply 0. Otherwise the result has the sign of `a`: -7 % 3 is -1.
        return b == -1 ? 0 : a % b;
    }
    static double fraction(double a, double b) { return std::fmod(a, b); }
};

// Handles operands that aren't both numbers. Add joins them if at least one is a text, so "a" + 1
// gives "a1". Otherwise null and booleans take part as whole numbers, and the result is a float
// only if one operand is a float.
template<class Operation>
[[gnu::noinline]] void calculateOther(Value& result, const Value& a, const Value& b) {
    if (std::is_same_v<Operation, Add> && (a.isText() || b.isText())) {
        result = Value(a.toText() + b.toText());
        return;
    }
    // Both operands are converted even if the whole version is used below, because number() throws
    // for values that can't be calculated with.
    const double first = number(a), second = number(b);
    if (isWhole(a) && isWhole(b))
        result = Operation::whole(a.toInt(), b.toInt());
    else
        result = Operation::fraction(first, second);
}
// Two ints give an int, and a float on either side gives a float. `result` may be the register of
// an operand: the number is calculated before store() touches the place.
template<class Operation>
[[gnu::always_inline]] inline void calculate(Value& result, const Value& a, const Value& b) {
    if (a.isInt() && b.isInt())
        store(result, Operation::whole(a.asInt(), b.asInt()));
    else if (a.isNumber() && b.isNumber())
        store(result, Operation::fraction(a.asNumber(), b.asNumber()));
    else
        calculateOther<Operation>(result, a, b);
}
// Gives a float even for two ints: 7 / 2 is 3.5. Dividing by 0 gives infinity or NaN instead of an
// error.
void divide(Value& result, const Value& a, const Value& b) { result = number(a) / number(b); }

// Comparisons with < and <=. They are false if one value is null, or if only one of them is a text.
struct Less {
    template<class T> static bool holds(const T& a, const T& b) { return a < b; }
};
struct LessEqual {
    template<class T> static bool holds(const T& a, const T& b) { return a <= b; }
};
// Texts are compared with each other by their characters. The test for null must come before
// number(), which would accept null as a number. Booleans are compared as numbers, and other kinds
// such as lists throw.
template<class Comparison> [[gnu::noinline]] bool compareOther(const Value& a, const Value& b) {
    if (a.isText() && b.isText()) return Comparison::holds(a.asText(), b.asText());
    if (a.isNull() || b.isNull() || a.isText() || b.isText()) return false;
    return Comparison::holds(number(a), number(b));
}
// There is no version for > and >=, as loop() swaps the operands instead: `x > 5` is tested as `5
// < x`.
template<class Comparison> [[gnu::always_inline]] inline bool compare(const Value& a, const Value& b) {
    if (a.isInt() && b.isInt()) return Comparison::holds(a.asInt(), b.asInt());
    if (a.isNumber() && b.isNumber()) return Comparison::holds(a.asNumber(), b.asNumber());
    return compareOther<Comparison>(a, b);
}
bool equal(const Value& a, const Value& b) {
    return a.isInt() && b.isInt() ? a.asInt() == b.asInt() : a == b;
}
bool isTrue(const Value& value) { return value.isBool() ? value.asBool() : value.toBool(); }

// Members.

const Class::Member* findMember(const Value& value, ScriptSite& site) {
    const bool isStatic = value.isClass();
    const Class* type = isStatic                             ? static_cast<const Class*>(value.held())
                        : value.isObject() || value.isEnum() ? &value.held()->getClass()
                                                             : &Class::ofKind(value.kind());
    // The site remembers the last lookup, including a failed one, so a repeated access to the same
    // class needs no search by name. `isStatic` is part of the key because a class and its
    // instances lead to the same `type` but have different members.
    if (site.type != type || site.isStatic != isStatic) {
        site.member = isStatic ? type->findStatic(site.name) : type->find(site.name);
        site.type = type;
        site.isStatic = isStatic;
        site.passesErrors = site.member && site.member->passesErrors;
        // Stays null unless the member belongs to an object and can be read, so that known() sends
        // other cases to the slower functions.
        site.instanceType = nullptr;
        if (value.isObject() && site.member && site.member->read) {
            site.instanceType = type;
            site.storage = site.member->storage;
            // The offset is only taken for members that are plain numbers in memory. For other
            // members `offset` keeps an old value and must not be used.
            if (site.storage != Class::Member::Other) site.offset = site.member->offset();
        }
    }
    return site.member;
}

[[noreturn]] void throwNullReference(const ScriptSite& site) {
    throw Error("Null Object Reference: " + site.path);
}

// The general way to read a member, which also fills the cache of the site. Records have no class
// members to look up, so they are searched by name, and a missing field is null.
void readMember(Value& result, const Value& object, ScriptSite& site) {
    if (object.isNull()) throwNullReference(site);
    if (object.isRecord()) {
        const Value* field = static_cast<RecordData*>(object.object())->table.find(site.name);
        // Copies the field before assigning it. `result` may be the register that holds the
        // record, so the assignment could free the record together with the field.
        result = field ? Value(*field) : Value();
        return;
    }
    const Class::Member* member = findMember(object, site);
    // Methods and unknown names are left to get(). A member that exists but can't be read gives
    // null.
    if (!member || member->kind == Class::Member::Method)
        result = object.get(site.name);
    else
        result = member->read ? member->read(*member, object.object()) : Value();
}

// Reports a value that became 0 because it isn't a number. The script continues.
[[gnu::noinline]] void reportLostNumber(const std::string& name, const Value& written, const Value& now) {
    const std::string message = lostNumberWarning(name, written, now);
    // An empty message means that there is nothing to report.
    if (message.empty()) return;
    // This reads the `pc` in the frame, so the instructions that write members and elements have
    // to save it first.
    const ScriptMachine::Position position = ScriptMachine::position();
    Iris::report(Iris::error, message, position.file, position.line);
}

// The general way to write a member. Names that are unknown or have no writer are left to set().
void writeMember(const Value& object, const Value& value, ScriptSite& site) {
    if (object.isNull()) throwNullReference(site);
    if (object.isRecord()) return static_cast<RecordData*>(object.object())->table.set(site.name, value);
    const Class::Member* member = findMember(object, site);
    if (!member || !member->write) return object.set(site.name, value);
    member->write(*member, object.object(), value);
    // Values that are neither a number nor a boolean are read back, to find out whether the
    // conversion lost them. Without a reader there is nothing to compare with.
    if (value.isNumber() || value.isBool() || !member->read) return;
    reportLostNumber(site.name, value, member->read(*member, object.object()));
}

// Returns the object if its class is the one that the site has cached and the member can be read, else null.
[[gnu::always_inline]] inline Object* known(const Value& value, const ScriptSite& site) {
    // This one comparison is the whole check on the fast path: `instanceType` is set by
    // findMember(), so the first access at a site fails here and takes the slow path, which fills
    // the cache.
    return value.isObject() && &value.object()->getClass() == site.instanceType ? value.object() : nullptr;
}
// Accesses a data member that is a plain number directly in memory, without a conversion or call.
template<class T> T& plainMember(Object* object, const ScriptSite& site) {
    // Only valid after known() has returned the object, and if T fits `storage`: double for
    // PlainDouble, int for PlainInt.
    return *reinterpret_cast<T*>(reinterpret_cast<char*>(object) + site.offset);
}
[[gnu::always_inline]] inline void readMemberQuickly(Value& result, const Value& object, ScriptSite& site) {
    Object* const self = known(object, site);
    if (!self)
        readMember(result, object, site);
    else if (site.storage == Class::Member::PlainDouble)
        store(result, plainMember<double>(self, site));
    else if (site.storage == Class::Member::PlainInt)
        store(result, plainMember<int>(self, site));
    else
        result = site.member->read(*site.member, self);
}
// A value is stored directly if it has the same type as the member. An int for a double member is
// converted by the member's writer. Values that aren't numbers go to writeMember(), which can
// report a lost number.
void writeMemberQuickly(const Value& object, const Value& value, ScriptSite& site) {
    Object* const self = known(object, site);
    if (!self)
        writeMember(object, value, site);
    else if (site.storage == Class::Member::PlainDouble && value.isFloat())
        plainMember<double>(self, site) = value.asFloat();
    else if (site.storage == Class::Member::PlainInt && value.isInt())
        plainMember<int>(self, site) = value.asInt();
    else if (site.member->write && value.isNumber())
        site.member->write(*site.member, self, value);
    else
        writeMember(object, value, site);
}

// Throws when a script uses a list like a map, with a text as the index. The text "2" isn't converted to 2.
void checkIndex(const Value& object, const Value& index) {
    if (object.isList() && index.isText()) throw Error("A list has no element \"" + index.asText() + "\"");
}
// Reads a name that is neither a variable nor an import.
[[gnu::noinline]] void readOther(Value& result, ScriptLink& link, int name) {
    // A member of the interpreter's owner is tried if there is an owner, and resolve() otherwise.
    // `members` and `globals` have the same order, so one index serves both.
    if (const Value* owner = link.interp->owner())
        readMemberQuickly(result, *owner, link.members[name]);
    else
        result = link.interp->resolve(link.globals[name]->name);
}

[[gnu::always_inline]] inline void readElement(Value& result, const Value& object, const Value& index) {
    if (const auto* list = plainList(object); list && index.isInt()) {
        // As an unsigned number, -1 becomes 4294967295, so a single comparison rejects negative
        // indexes as well as those past the end. Both read as null.
        const std::size_t i = std::uint32_t(index.asInt());
        if (i < list->items.size())
            result = list->items[i];
        else
            result = Value();
        return;
    }
    checkIndex(object, index);
    result = object.at(index);
}
void writeElement(const Value& object, const Value& index, const Value& value) {
    auto* const list = plainList(object);
    // Only an existing element of a plain list is replaced directly. Maps, indexes outside the
    // list and lists whose `walks` isn't zero are left to put().
    if (list && index.isInt() && !list->walks) {
        const std::size_t i = std::uint32_t(index.asInt());
        if (i < list->items.size()) {
            list->items[i] = value;
            return;
        }
    }
    checkIndex(object, index);
    object.put(index, value);
    // A list that isn't a plain one may convert the value to its element type, so the element is
    // read back to see whether a number was lost.
    if (object.isList() && !list && !value.isNumber())
        reportLostNumber("[" + index.toText() + "]", value, object.at(index));
}

// Makes one text from `count` registers in a row. For 'a $b' with b = 3, the registers hold "a "
// and 3, and the result is "a 3".
Value join(const Value* first, int count) {
    std::string text;
    for (int i = 0; i < count; ++i) {
        if (first[i].isText())
            text += first[i].asText();
        else
            text += first[i].toText();
    }
    return Value(std::move(text));
}

// `list` must be a ListData<Value>, since the cast relies on it. changing() has to come before the
// insertion.
void append(const Value& list, const Value* first, int count) {
    auto& items = *static_cast<ListData<Value>*>(list.object());
    items.changing();
    items.items.insert(items.items.end(), first, first + count);
}

// Loops over lists, maps, texts and iterators. state[0] is the list or iterator, state[1] the next index
// (null for an iterator), and state[2] the map if the loop wants both keys and values.

bool hasMember(const Value& value, const char* name) { return !value.get(name).isNull(); }
Value callMember(const Value& value, const char* name) {
    // Lets an error in the iterator's function reach the script that runs the loop, where it can
    // be caught. Without the flag, ScriptFunction::call() would report the error and return null.
    ScriptMachine::passesErrors = true;
    Value result = value.call(name);
    // A function that isn't a script's may leave the flag set, and then an unrelated later call
    // would pass its errors on. If the call throws, loop() clears the flag.
    ScriptMachine::passesErrors = false;
    return result;
}

void beginWalk(Value* state, bool pairs) {
    // Kept separately, because state[0] is replaced below while the original is still needed.
    const Value iterable = state[0];
    state[1] = 0;
    state[2] = Value();
    if (iterable.isNull()) ::throwNullReference();
    // The list itself is walked, not a copy, so elements that are added during the loop are
    // visited too.
    if (iterable.isList()) return;
    if (iterable.isMap()) {
        const Map map = iterable.to<Map>();
        List<Value> items;
        // Collects the entries up front, so the script may change the map during the loop. For a
        // map with a = 1 and b = 2, this gives [1, 2], or the keys [a, b] if the loop wants pairs.
        for (const auto& entry : map.data()->table.entries())
            if (entry.present) items.push(pairs ? entry.key : entry.value);
        state[0] = Value(items);
        if (pairs) state[2] = iterable;
        return;
    }
    // A text is walked as a list of its character codes: "hi" becomes [104, 105]. In a loop over
    // pairs the keys are then the indexes, because state[2] stays null.
    if (iterable.isText()) {
        List<Value> codes;
        for (std::string_view rest = iterable.asText(); !rest.empty();) {
            const CodePoint next = firstCodePoint(rest);
            codes.push(int(next.code));
            rest.remove_prefix(next.bytes);
        }
        state[0] = Value(codes);
        return;
    }
    const char* maker = pairs ? "keyValueIterator" : "iterator";
    // A value without such a method is taken as an iterator itself. If the method returns a list,
    // that list is walked by index.
    if (hasMember(iterable, maker)) state[0] = callMember(iterable, maker);
    if (state[0].isList()) return;
    if (!hasMember(state[0], "hasNext")) throw Error("Can't iterate over " + iterable.toText());
    // Null instead of an index tells nextItem() to call `hasNext` and `next`.
    state[1] = Value();
}

// Puts the next item into state[3], or its key and value into state[3] and state[4]. Returns false if there
// is none. Not inlined, so that ScriptMachine::loop() can keep its own variables in CPU registers.
[[gnu::noinline]] bool nextItem(Value* state, bool pairs) {
    if (!state[1].isInt()) {
        if (!callMember(state[0], "hasNext").toBool()) return false;
        Value next = callMember(state[0], "next");
        if (!pairs) {
            state[3] = std::move(next);
            return true;
        }
        state[3] = next.get("key");
        state[4] = next.get("value");
        return true;
    }
    const auto& list = static_cast<const ListBase&>(*state[0].held());
    // The length is read again in each round, because the body of the script's loop may have
    // changed the list. This goes around more than once only to skip removed keys.
    for (int index; std::size_t(index = state[1].asInt()) < list.length();) {
        // Advances before the item is read, so that `continue` below moves on to the next key.
        state[1] = index + 1;
        if (!pairs) {
            readElement(state[3], state[0], index);
        } else if (state[2].isNull()) {
            state[3] = index;
            readElement(state[4], state[0], index);
        } else {
            // The value is looked up now, so the script sees changes made since the loop began. If
            // b is removed during the first round of a loop over a and b, index 1 is skipped,
            // index 2 is past the end, and the loop stops.
            const Map map = state[2].to<Map>();
            state[3] = list.valueAt(index);
            // Skip a key that was removed after the loop began.
            if (!map.has(state[3])) continue;
            state[4] = map.get(state[3]);
        }
        return true;
    }
    return false;
}

// Throws if the value isn't a class, so instructions that want another message or a plain `false`
// check isClass() first.
const Class& classOf(const Value& value) {
    if (!value.isClass()) throw Error("Invalid type");
    return static_cast<const Class&>(*value.held());
}

// Wraps a thrown value that isn't an exception, such as a text, so that the script gets an
// Exception in either case. thrownBy() takes the wrapping off again.
Value asException(const Value& thrown) {
    return thrown.to<Ref<Exception>>() ? thrown : Value(make<ValueException>(thrown));
}
// The value to throw. When a script throws a ValueException that it has caught, this is the original value.
Value thrownBy(const Value& value) {
    const auto exception = value.to<Ref<ValueException>>();
    return exception ? exception->value : value;
}

// The value called `name` in the enumeration that `value` belongs to. Null when there is none.
Value constructorOf(const Value& value, const std::string& name) {
    if (!value.isEnum()) return {};
    const Class::Member* member = static_cast<const EnumValue*>(value.held())->type.findStatic(name);
    // A static member belongs to no object, so it is read with null.
    return member && member->read ? member->read(*member, nullptr) : Value();
}
// The arguments of an enumeration value if it was made by the constructor `name`, else null. A
// match without arguments gives an empty list, so the two cases can be told apart.
Value enumArguments(const Value& value, const std::string& name) {
    if (!value.isEnum()) return {};
    const auto& made = static_cast<const EnumValue&>(*value.held());
    if (made.name != name) return {};
    return List<Value>(made.arguments);
}
}

ScriptLink::ScriptLink(Ref<Interp> interp, std::shared_ptr<ScriptProgram> program)
    : interp(std::move(interp)), program(std::move(program)) {
    setFreedAtOnce();
    globals.reserve(this->program->globals.size());
    // The parameters of the same names were moved from above, so the members have to be used
    // through `this`.
    for (const std::string& name : this->program->globals) {
        // The address is kept for as long as the link exists, so the interpreter must not move its
        // globals.
        globals.push_back(&this->interp->global(name));
        members.push_back({name, name});
    }
}
ScriptLink::~ScriptLink() = default;

Value ScriptFunction::call(std::span<const Value> arguments) {
    if (link->interp->isEnded()) {
        traceOnce("A function of " + link->program->file + " was called after the script had ended");
        return {};
    }
    // If the flag is set, the caller wants the error itself. It is cleared before the function
    // runs, so that calls made inside don't inherit it. Without it, an error ends here: it is
    // reported, and the caller gets null.
    if (std::exchange(ScriptMachine::passesErrors, false)) {
        // Set the flag again, because a method such as a list's `sort` may call the function several times.
        const Value result = ScriptMachine::run(*this, arguments);
        ScriptMachine::passesErrors = true;
        return result;
    }
    try {
        return ScriptMachine::run(*this, arguments);
    } catch (const ScriptError& error) {
        Iris::reportError(error);
    } catch (const std::exception& error) {
        // This error, such as a stack overflow, was thrown before the function began.
        Iris::reportError(ScriptError(thrownValue(error), link->program->file, code.lines.front()));
    }
    return {};
}

Value ScriptMachine::call(const Value& function, std::span<const Value> arguments) {
    // Set only for script functions, since these are the ones that take the flag back. If the
    // function throws, the line that clears it is skipped, and the `catch` in loop() does so
    // instead.
    passesErrors = functionAs<ScriptFunction>(function);
    Value result = function(arguments);
    passesErrors = false;
    return result;
}

ScriptMachine::Position ScriptMachine::position() {
    if (!currentFrame_) return {};
    const ScriptCode& code = currentFrame_->function->code;
    // `lines` has one entry per instruction. The saved `pc` is already one further, so with `pc`
    // at index 5 the running instruction is 4.
    return {code.program->file, code.lines[currentFrame_->pc - code.ops.data() - 1]};
}

Map ScriptMachine::locals(const Interp& interp) {
    Map found;
    // Only the innermost running function is looked at, and only if it belongs to this
    // interpreter.
    if (!currentFrame_ || currentFrame_->function->link->interp != &interp) return found;
    const ScriptCode& code = currentFrame_->function->code;
    const auto place = currentFrame_->pc - code.ops.data();
    for (const ScriptCode::Local& local : code.locals) {
        // `place` is one more than the index of the running instruction. A local with `from` 3 and
        // `to` 8 is therefore found while instructions 3 to 7 run.
        if (place <= local.from || place > local.to) continue;
        const Value& value = currentFrame_->base[local.place];
        // A variable that is shared with inner functions is kept in a cell, so its value has to be
        // taken out of there.
        const auto* cell = value.isObject() ? exactly<ScriptCell>(*value.object()) : nullptr;
        found.set(local.name, cell ? cell->value : value);
    }
    return found;
}

Value ScriptMachine::run(ScriptFunction& function, std::span<const Value> arguments) {
    // frames[0] is never used, because each function gets the frame after `outer`.
    static Frame frames[CallDepth::most + 1];
    // The function may drop the last other reference to itself or its interpreter while it runs.
    // These two keep both alive until after `guard` has been destroyed.
    const Ref<ScriptFunction> held = &function;
    const Ref<Interp> interp = function.link->interp;
    const CallDepth depth;
    Frame* const outer = currentFrame_ ? currentFrame_ : frames;
    // Leave one register free: the result goes into base[-1].
    Value* base =
        1 + (currentFrame_ ? currentFrame_->base + currentFrame_->function->code.registers : firstRegister);
    const ScriptCode& code = function.code;
    // Checked before a register or frame is written, so the caller's state is untouched if this
    // throws.
    if (base + code.registers >= lastRegister) throw Error("Stack overflow");
    for (int i = 0; i < code.parameters; ++i)
        base[i] = std::size_t(i) < arguments.size() ? Value(arguments[i]) : Value();
    outer[1] = {&function, code.ops.data(), base};

    // Undoes the changes whether loop() returns or throws. It must be created before
    // `currentFrame_` is set below, because it remembers the caller's frame, which is null for the
    // outermost call.
    struct Guard {
        Guard(Interp& interp)
            : interp(interp), caller(currentFrame_), passed(std::exchange(passesErrors, false)) {
            ++interp.running_;
        }
        ~Guard() {
            currentFrame_ = caller;
            passesErrors = passed;
            // An interpreter that was destroyed while its functions were running is ended here,
            // when the last of them has finished.
            if (--interp.running_ == 0 && interp.isDestroyed_ && !interp.isEnded_) interp.end();
        }
        Interp& interp;
        Frame* caller;
        bool passed;
    } const guard(*interp);
    currentFrame_ = outer + 1;
    return loop(outer + 1);
}

// The state of loop(). The functions are inlined, so that the compiler keeps the state in CPU registers.
struct ScriptMachine::Running {
    Frame* frame;
    // The working copy, ahead of `frame->pc` until that is saved.
    const Op* pc;
    Value* registers;
    ScriptCode* code;
    const Value* constants;
    ScriptGlobal* const* globals;

    // Loads the state from `frame`. Needed after each change of frame, or the next instruction
    // would be read from the wrong function.
    [[gnu::always_inline]] void enter() {
        currentFrame_ = frame;
        code = &frame->function->code;
        pc = frame->pc;
        registers = frame->base;
        constants = code->constants.data();
        globals = frame->function->link.get()->globals.data();
    }
    // Calls a function of the same interpreter without starting another loop(). The caller has already put
    // the arguments into the function's first registers.
    [[gnu::always_inline]] void push(ScriptFunction* function, Value* base, int count) {
        // `base` is the register after the function's own, so base[-1] holds the function and
        // keeps it alive during the call.
        const ScriptCode& called = function->code;
        if (base + called.registers >= lastRegister) throw Error("Stack overflow");
        // Comes before the frame is added. leave() or catchError() takes the count back.
        CallDepth::enter();
        if (count != called.parameters) fit(base, count, called.parameters);
        // The return address: leave() reloads it through enter(), and the caller goes on after its
        // call instruction.
        frame->pc = pc;
        *++frame = {function, called.ops.data(), base};
        enter();
    }
    // Returns from the script's function. Returns true if this loop() was started for that function, and so
    // has to return, too.
    [[gnu::always_inline]] bool leave(Value result, Frame* entry) {
        // `result` was moved out of the registers before this, so clearing them doesn't affect it.
        for (Value *last = registers + code->registers, *each = registers; each != last; ++each) drop(*each);
        // The result replaces the function in its register. This may delete the function and its code, so
        // don't use `code` after this line.
        registers[-1] = std::move(result);
        // The frame and the call depth of the entry function belong to run(), which restores them
        // itself.
        if (frame == entry) return true;
        --frame;
        CallDepth::leave();
        enter();
        return false;
    }
    [[gnu::always_inline]] void callValue(Value* place, int count, int site) {
        auto* function = functionAs<ScriptFunction>(*place);
        // Comparing the links first settles the common case without following both to their
        // interpreters. A function of another interpreter goes through run(), which counts it as
        // running there.
        if (function && (function->link == frame->function->link ||
                         function->link->interp == frame->function->link->interp))
            return push(function, place + 1, count);
        if (!place->isFunction()) throw Error("Invalid call: " + code->sites[site].name);
        frame->pc = pc;
        *place = call(*place, {place + 1, std::size_t(count)});
    }
    // `pc` has already moved past the jump, so the distance counts from the instruction after it.
    [[gnu::always_inline]] void jumpIf(bool condition, const Op& op) {
        if (condition) pc += op.number();
    }
    // The next instruction is a jump. Takes it if the condition is true, else skips it.
    [[gnu::always_inline]] void jumpNextIf(bool condition) {
        // Lands in the same place as executing the jump: from a jump at 10 with distance 4, this
        // goes to 14 and then to 15. If the condition is false, execution goes on at 11.
        if (condition) pc += pc->number();
        ++pc;
    }
};

Value ScriptMachine::loop(Frame* const entry) {
    Running now;
    now.frame = entry;
    now.enter();
    for (;;) {
        // An error leaves the inner loop. After a handler is found, the outer one enters it again,
        // so the instructions themselves don't have to set up a `try`.
        try {
            for (;;) {
                const Op& op = *now.pc++;
                // Fetched again for each instruction, because a call or return changes the
                // registers and constants.
                Value* const R = now.registers;
                const Value* const K = now.constants;
                switch (op.code) {
                case Op::Move: R[op.a] = R[op.b]; break;
                case Op::Constant: R[op.a] = K[op.b]; break;
                case Op::Integer: store(R[op.a], op.number()); break;
                case Op::Null: R[op.a] = Value(); break;
                case Op::GetGlobal: {
                    const ScriptGlobal& global = *now.globals[op.b];
                    // The script's own variables hide imports, and both hide what readOther()
                    // finds.
                    if (global.variable.isSet) {
                        R[op.a] = global.variable.value;
                    } else if (global.import.isSet) {
                        R[op.a] = global.import.value;
                    } else {
                        now.frame->pc = now.pc;
                        readOther(R[op.a], *now.frame->function->link, op.b);
                    }
                    break;
                }
                case Op::SetGlobal: {
                    ScriptGlobal& global = *now.globals[op.b];
                    // A final global gets its value from Op::Declare, which doesn't make this
                    // check.
                    if (global.isFinal) throw Error("Cannot write to final " + global.name);
                    global.variable.isSet = true;
                    global.variable.value = R[op.a];
                    break;
                }
                case Op::Declare: {
                    ScriptGlobal& global = *now.globals[op.b];
                    global.isFinal = op.c;
                    global.variable.isSet = true;
                    global.variable.value = R[op.a];
                    break;
                }
                // Moves a variable into a cell and leaves the cell in its register. Inner
                // functions then share the cell, so they see later changes, and it can outlive the
                // register.
                case Op::NewCell:
                    R[op.a] = Value(static_cast<const Object*>(
                        new ScriptCell(std::move(R[op.a]), now.frame->function->link->interp->cells_)));
                    break;
                case Op::GetCell: R[op.a] = static_cast<const ScriptCell*>(R[op.b].held())->value; break;
                case Op::SetCell: static_cast<ScriptCell*>(R[op.a].object())->value = R[op.b]; break;
                case Op::GetCapture: R[op.a] = now.frame->function->captures[op.b].get()->value; break;
                case Op::SetCapture: now.frame->function->captures[op.a].get()->value = R[op.b]; break;
                case Op::GetField:
                    now.frame->pc = now.pc;
                    readMemberQuickly(R[op.a], R[op.b], now.code->sites[op.c]);
                    break;
                case Op::SetField:
                    now.frame->pc = now.pc;
                    writeMemberQuickly(R[op.a], R[op.b], now.code->sites[op.c]);
                    break;
                case Op::GetIndex: readElement(R[op.a], R[op.b], R[op.c]); break;
                case Op::SetIndex:
                    now.frame->pc = now.pc;
                    writeElement(R[op.a], R[op.b], R[op.c]);
                    break;

                case Op::Add: calculate<Add>(R[op.a], R[op.b], R[op.c]); break;
                case Op::Subtract: calculate<Subtract>(R[op.a], R[op.b], R[op.c]); break;
                case Op::Multiply: calculate<Multiply>(R[op.a], R[op.b], R[op.c]); break;
                case Op::Divide: divide(R[op.a], R[op.b], R[op.c]); break;
                case Op::Modulo: calculate<Modulo>(R[op.a], R[op.b], R[op.c]); break;
                case Op::AddConstant: calculate<Add>(R[op.a], R[op.b], K[op.c]); break;
                case Op::SubtractConstant: calculate<Subtract>(R[op.a], R[op.b], K[op.c]); break;
                case Op::MultiplyConstant: calculate<Multiply>(R[op.a], R[op.b], K[op.c]); break;
                case Op::DivideConstant: divide(R[op.a], R[op.b], K[op.c]); break;
                case Op::ModuloConstant: calculate<Modulo>(R[op.a], R[op.b], K[op.c]); break;
                // Two booleans give a boolean. Otherwise the bits are combined to an int: 6 & 3 is
                // 2.
                case Op::BitAnd:
                    if (R[op.b].isBool() && R[op.c].isBool())
                        R[op.a] = R[op.b].asBool() && R[op.c].asBool();
                    else
                        R[op.a] = int(bits(R[op.b]) & bits(R[op.c]));
                    break;
                case Op::BitOr:
                    if (R[op.b].isBool() && R[op.c].isBool())
                        R[op.a] = R[op.b].asBool() || R[op.c].asBool();
                    else
                        R[op.a] = int(bits(R[op.b]) | bits(R[op.c]));
                    break;
                case Op::BitXor: R[op.a] = int(bits(R[op.b]) ^ bits(R[op.c])); break;
                // Only the low 5 bits of the distance count, since C++ doesn't define shifts by 32
                // or more: 1 << 33 is 1 << 1, which is 2.
                case Op::ShiftLeft: R[op.a] = int(bits(R[op.b]) << (bits(R[op.c]) & 31)); break;
                // Shifts a signed number, so the sign is kept: -8 >> 1 is -4. The unsigned version
                // below fills with zeros: -8 >>> 28 is 15.
                case Op::ShiftRight: R[op.a] = int(bits(R[op.b])) >> (bits(R[op.c]) & 31); break;
                case Op::ShiftRightUnsigned: R[op.a] = int(bits(R[op.b]) >> (bits(R[op.c]) & 31)); break;
                case Op::Negate:
                    // Floats are negated directly, because 0 - 0.0 would give 0.0 instead of -0.0.
                    if (R[op.b].isFloat())
                        R[op.a] = -R[op.b].asFloat();
                    else
                        calculate<Subtract>(R[op.a], 0, R[op.b]);
                    break;
                case Op::Not: R[op.a] = !isTrue(R[op.b]); break;
                case Op::Complement: R[op.a] = int(~bits(R[op.b])); break;
                case Op::Join:
                    now.frame->pc = now.pc;
                    R[op.a] = join(R + op.b, op.c);
                    break;

                // In the comparisons, `op.a` is the outcome for which the jump is taken. A negated
                // `<` can't be turned into `>=`, because both are false if an operand is null.
                case Op::Equal: now.jumpNextIf(equal(R[op.b], R[op.c]) == bool(op.a)); break;
                case Op::Less: now.jumpNextIf(compare<Less>(R[op.b], R[op.c]) == bool(op.a)); break;
                case Op::LessEqual: now.jumpNextIf(compare<LessEqual>(R[op.b], R[op.c]) == bool(op.a)); break;
                case Op::EqualConstant: now.jumpNextIf(equal(R[op.b], K[op.c]) == bool(op.a)); break;
                case Op::LessConstant: now.jumpNextIf(compare<Less>(R[op.b], K[op.c]) == bool(op.a)); break;
                case Op::LessEqualConstant:
                    now.jumpNextIf(compare<LessEqual>(R[op.b], K[op.c]) == bool(op.a));
                    break;
                case Op::GreaterConstant:
                    now.jumpNextIf(compare<Less>(K[op.c], R[op.b]) == bool(op.a));
                    break;
                case Op::GreaterEqualConstant:
                    now.jumpNextIf(compare<LessEqual>(K[op.c], R[op.b]) == bool(op.a));
                    break;
                case Op::Jump: now.pc += op.number(); break;
                case Op::JumpIf: now.jumpIf(isTrue(R[op.a]), op); break;
                case Op::JumpUnless: now.jumpIf(!isTrue(R[op.a]), op); break;
                case Op::JumpIfNull: now.jumpIf(R[op.a].isNull(), op); break;
                case Op::JumpUnlessNull: now.jumpIf(!R[op.a].isNull(), op); break;

                case Op::Call: now.callValue(R + op.a, op.b, op.c); break;
                // The object is in R[op.a] and its `op.b` arguments follow it. The result replaces
                // the object.
                case Op::CallMethod: {
                    ScriptSite& site = now.code->sites[op.c];
                    Value& object = R[op.a];
                    now.frame->pc = now.pc;
                    // Null and records have no class members to call. They go on to readMember(),
                    // which throws for null and finds functions stored in a record.
                    const Class::Member* member =
                        object.isNull() || object.isRecord() ? nullptr : findMember(object, site);
                    if (member && member->kind == Class::Member::Method) {
                        // Some methods call a function that they are given. This decides whether
                        // an error in that function comes back to the script or is reported.
                        passesErrors = site.passesErrors;
                        object = member->invoke(*member, object.object(), {R + op.a + 1, op.b});
                        passesErrors = false;
                        break;
                    }
                    // Tries the static functions of the classes named by `using`, where the first
                    // match wins. The object becomes the first argument, so there is one argument
                    // more.
                    if (!member && !object.isRecord() && !object.isNull()) {
                        const Class::Member* used = nullptr;
                        for (const Class* table : now.frame->function->link->interp->usingClasses_)
                            if (!used) used = table->findStatic(site.name);
                        if (used && used->invoke) {
                            object = used->invoke(*used, nullptr, {R + op.a, op.b + 1u});
                            break;
                        }
                    }
                    // Otherwise the member should hold a function, which is put in the object's
                    // place and called like any other. The object is copied because readMember()
                    // would overwrite it while using it.
                    readMember(object, Value(object), site);
                    now.callValue(R + op.a, op.b, op.c);
                    break;
                }
                case Op::New:
                    if (!R[op.a].isClass()) throw Error("Invalid class: " + now.code->sites[op.c].name);
                    now.frame->pc = now.pc;
                    R[op.a] = classOf(R[op.a]).create({R + op.a + 1, op.b});
                    break;
                case Op::Return:
                    // For the entry function leave() keeps the registers as they are, so R[-1] is
                    // still where the result was put.
                    if (now.leave(std::move(R[op.a]), entry)) return std::move(R[-1]);
                    break;
                case Op::ReturnNull:
                    if (now.leave({}, entry)) return {};
                    break;

                case Op::Function: {
                    ScriptCode& inner = *now.code->functions[op.b];
                    auto* made = new ScriptFunction(inner, now.frame->function->link);
                    // Takes ownership at once, so the function is freed if adding a capture
                    // throws.
                    Value value(static_cast<const Object*>(made));
                    made->captures.reserve(inner.captures.size());
                    // A captured variable is either in a cell in one of this function's registers,
                    // or was itself captured by this function. In both cases the cell is shared,
                    // not copied.
                    for (const ScriptCode::Capture& capture : inner.captures)
                        made->captures.push_back(capture.isRegister
                                                     ? static_cast<ScriptCell*>(R[capture.place].object())
                                                     : now.frame->function->captures[capture.place].get());
                    R[op.a] = std::move(value);
                    break;
                }
                case Op::List:
                    R[op.a] = Value(List<Value>(std::vector<Value>(R + op.b, R + op.b + op.c)));
                    break;
                case Op::Append: append(R[op.a], R + op.b, op.c); break;
                case Op::Map: R[op.a] = Value(Map()); break;
                case Op::Put: R[op.a].put(R[op.b], R[op.c]); break;
                case Op::Record: R[op.a] = Value(Record()); break;
                // Converts both bounds once, before the loop. Op::NextRound relies on them being
                // ints.
                case Op::Range:
                    R[op.a] = R[op.a].toInt();
                    R[op.a + 1] = R[op.a + 1].toInt();
                    break;
                case Op::NextRound: {
                    Value* const state = R + op.a;
                    const int next = state[0].asInt();
                    // state[0] is the next number, state[1] the end, which isn't included, and
                    // state[2] the script's variable. For 0...3 the rounds get 0, 1 and 2, and at
                    // 3 no jump is taken. Assigning to the variable doesn't affect the count.
                    if (next >= state[1].asInt()) break;
                    store(state[0], next + 1);
                    store(state[2], next);
                    now.pc += op.number();
                    break;
                }
                case Op::Walk:
                    now.frame->pc = now.pc;
                    beginWalk(R + op.a, op.b);
                    break;
                case Op::NextItem:
                    now.frame->pc = now.pc;
                    // Jumps if there is an item. At the end, execution simply continues after this
                    // instruction.
                    now.jumpIf(nextItem(R + op.a, false), op);
                    break;
                case Op::NextPair:
                    now.frame->pc = now.pc;
                    now.jumpIf(nextItem(R + op.a, true), op);
                    break;

                case Op::Throw: throw ThrownValue(thrownBy(R[op.a]));
                case Op::Exception: R[op.a] = asException(R[op.b]); break;
                // A right side that isn't a class gives false here, while Op::Cast throws through
                // classOf().
                case Op::Is: R[op.a] = R[op.c].isClass() && classOf(R[op.c]).includes(R[op.b]); break;
                case Op::Cast:
                    // Null passes every cast, and the value itself isn't converted.
                    if (!R[op.a].isNull() && !classOf(R[op.b]).includes(R[op.a])) throw Error("Invalid Cast");
                    break;
                case Op::Constructor: R[op.a] = constructorOf(R[op.b], K[op.c].asText()); break;
                case Op::EnumArguments: R[op.a] = enumArguments(R[op.b], K[op.c].asText()); break;
                case Op::IsList:
                    // Takes the jump if the value isn't a list of exactly `op.b` elements. Null
                    // from Op::EnumArguments counts as no list.
                    now.jumpNextIf(!R[op.a].isList() ||
                                   static_cast<const ListBase*>(R[op.a].held())->length() != op.b);
                    break;
                case Op::Import:
                    now.frame->pc = now.pc;
                    now.frame->function->link->interp->import(K[op.a].asText(), K[op.b]);
                    break;
                case Op::Using:
                    now.frame->pc = now.pc;
                    now.frame->function->link->interp->useClass(K[op.a].asText());
                    break;
                case Op::Enum: now.frame->function->link->interp->declareEnum(classOf(K[op.a])); break;
                // Tells the compiler that it needs no range check for the switch. A new
                // instruction must therefore get a case before a script can contain it.
                default: __builtin_unreachable();
                }
            }
        } catch (const std::exception& error) {
            // catchError() works with the saved state, so it has to be current. This also covers
            // instructions that don't save `pc` themselves.
            now.frame->pc = now.pc;
            currentFrame_ = now.frame;
            passesErrors = false;
            if (!catchError(error, entry)) throw;
            // catchError() may have ended several functions, so the state is reloaded from the
            // frame that has the handler.
            now.frame = currentFrame_;
            now.enter();
        }
    }
}

// Lets the script continue at the innermost `catch` around the error, and ends the functions inside it.
// Without a `catch`, the error leaves the loop() that was started for `entry`: this throws a ScriptError, or
// returns false if `error` already is one.
bool ScriptMachine::catchError(const std::exception& error, Frame* entry) {
    // Taken before frames are removed, so that the report names the place of the error and not
    // that of an outer call.
    const Position where = position();
    for (;; --currentFrame_) {
        const ScriptCode& code = currentFrame_->function->code;
        // In the innermost frame this is the instruction that failed, and in the outer ones the
        // call that led there.
        const int place = int(currentFrame_->pc - code.ops.data()) - 1;
        for (const ScriptCode::Handler& handler : code.handlers) {
            // The first handler that covers the place wins, so for nested ones the inner must come
            // first in `handlers`.
            if (place < handler.from || place >= handler.to) continue;
            currentFrame_->base[handler.thrown] = thrownValue(error);
            currentFrame_->pc = code.ops.data() + handler.target;
            return true;
        }
        // Registers of ended functions must hold no references. Going from the inside out matters:
        // the function itself is still held by a register of its caller.
        for (int i = 0; i < code.registers; ++i) drop(currentFrame_->base[i]);
        // The entry frame's call depth is released by run(), so the loop stops before leave().
        if (currentFrame_ == entry) break;
        CallDepth::leave();
    }
    // Such an error was already given its position by an inner loop(), which is closer to the
    // cause.
    if (dynamic_cast<const ScriptError*>(&error)) return false;
    throw ScriptError(thrownValue(error), where.file, where.line);
}
