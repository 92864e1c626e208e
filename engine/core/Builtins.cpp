// The methods that scripts can call on texts, lists, maps, functions and iterators.
#include "core/Iterator.h"
#include "core/Split.h"
#include "core/Unicode.h"
#include "core/core.h"

#include <algorithm>

// Counts code points, not bytes, on the first call and keeps the number in length_.
std::size_t Text::length() const {
    if (length_ == unknown) length_ = codePointCount(text);
    return length_;
}

// Converts an index in code points to an offset in bytes. An index at or past the end gives the
// size in bytes. If both lengths are equal, each code point is one byte and no search is needed.
// For "aé", which has 2 code points in 3 bytes, index 2 gives 3.
std::size_t Text::offsetOf(std::size_t index) const {
    if (index >= length()) return text.size();
    return length() == text.size() ? index : codePointOffset(text, index);
}

// The reverse of offsetOf(): counts the code points that lie before the byte offset.
std::size_t Text::indexAt(std::size_t offset) const {
    return length() == text.size() ? offset : codePointCount(std::string_view(text).substr(0, offset));
}

// The code points from `from` up to but not including `to`. Both may lie past the end, but `from`
// must not be greater than `to`, or the subtraction wraps around.
std::string_view Text::part(std::size_t from, std::size_t to) const {
    const std::size_t start = offsetOf(from);
    return std::string_view(text).substr(start, offsetOf(to) - start);
}

namespace {
// Past the end, both offsets in part() are the text's size, so the result is empty. The index is
// widened before 1 is added, so the largest int can't overflow.
std::string charAt(Text& self, int index) {
    return index < 0 ? std::string() : std::string(self.part(index, std::size_t(index) + 1));
}

// Null for an index outside the text, where charAt() gives an empty text.
std::optional<int> charCodeAt(Text& self, int index) {
    if (index < 0 || std::size_t(index) >= self.length()) return std::nullopt;
    return int(firstCodePoint(std::string_view(self.text).substr(self.offsetOf(index))).code);
}

// find() works on bytes, so the start is converted to an offset and the place found is converted
// back to an index.
int indexOf(Text& self, const std::string& part, int from) {
    const std::size_t found = self.text.find(part, self.offsetOf(std::max(from, 0)));
    return found == std::string::npos ? -1 : int(self.indexAt(found));
}

// `from` is the last index at which a match may start, so the match itself may reach beyond it.
int lastIndexOf(Text& self, const std::string& part, std::optional<int> from) {
    if (from && *from < 0) return -1;
    const std::size_t found = self.text.rfind(part, from ? self.offsetOf(*from) : std::string::npos);
    return found == std::string::npos ? -1 : int(self.indexAt(found));
}

// An empty separator splits the text into its code points, and an empty text then gives an empty
// list.
List<std::string> splitText(Text& self, const std::string& separator) {
    if (!separator.empty()) return List<std::string>(split(self.text, separator));
    List<std::string> parts;
    std::string_view rest = self.text;
    while (!rest.empty()) {
        const std::size_t bytes = firstCodePoint(rest).bytes;
        parts.push(std::string(rest.substr(0, bytes)));
        rest.remove_prefix(bytes);
    }
    return parts;
}

// A negative start counts from the end.
std::string substr(Text& self, int start, std::optional<int> count) {
    // Calculated in 64 bits so that start + count can't overflow. With length 5, start -2 and
    // count 10, `from` is 3 and `to` is 13, which part() cuts to the last two characters. A
    // negative count puts `to` before `from` and gives an empty text.
    const auto length = std::int64_t(self.length());
    const std::int64_t from = start < 0 ? std::max<std::int64_t>(length + start, 0) : start;
    const std::int64_t to = count ? from + *count : length;
    return from < to ? std::string(self.part(from, to)) : std::string();
}

// Unlike in substr(), negative positions count as 0 and positions in the wrong order are swapped:
// substring(4, 1) gives the characters 1 to 3.
std::string substring(Text& self, int start, std::optional<int> end) {
    const std::size_t from = std::max(start, 0);
    const std::size_t to = end ? std::size_t(std::max(*end, 0)) : std::max(self.length(), from);
    return std::string(self.part(std::min(from, to), std::max(from, to)));
}

// Converts a position to an index from 0 to the list's length. A negative position counts from the end.
std::size_t placeIn(const ListBase& list, int position) {
    // With length 5, position -2 gives 3, -9 gives 0 and 9 gives 5.
    const auto length = std::int64_t(list.length());
    return std::clamp<std::int64_t>(position < 0 ? length + position : position, 0, length);
}

// Returns the new length.
int push(ListBase& self, const Value& value) {
    self.insertValue(self.length(), value);
    return int(self.length());
}

// Gives null for an index outside the list. This also covers `pop` on an empty list, where
// length() - 1 wraps around to the largest std::size_t.
Value takeAt(ListBase& self, std::size_t index) {
    if (index >= self.length()) return {};
    const Value taken = self.valueAt(index);
    self.removeAt(index);
    return taken;
}

int findIn(ListBase& self, const Value& value, int from) {
    for (std::size_t i = placeIn(self, from); i < self.length(); ++i)
        if (self.valueAt(i) == value) return int(i);
    return -1;
}

// Searches backwards from `from`, which is itself included, hence the + 1. With length 3 and from
// 3, the loop starts at index 3, which the length check skips, and goes on with 2.
int findLastIn(ListBase& self, const Value& value, std::optional<int> from) {
    for (std::size_t i = from ? placeIn(self, *from) + 1 : self.length(); i-- > 0;)
        if (i < self.length() && self.valueAt(i) == value) return int(i);
    return -1;
}

// Removes the first equal element and leaves later ones. Returns whether there was one.
bool removeFrom(ListBase& self, const Value& value) {
    const int index = findIn(self, value, 0);
    if (index >= 0) self.removeAt(index);
    return index >= 0;
}

// Returns a new list with the same element type.
Ref<ListBase> slice(ListBase& self, int from, std::optional<int> to) {
    // emptyLike() keeps the element type. If the start isn't before the end, the loop doesn't run
    // and the new list stays empty.
    const Ref<ListBase> part = self.emptyLike();
    const std::size_t end = to ? placeIn(self, *to) : self.length();
    for (std::size_t i = placeIn(self, from); i < end; ++i)
        part->insertValue(part->length(), self.valueAt(i));
    return part;
}

// Removes elements and returns them as a list of the same type. With length 5, position -2 and
// count 9, `start` is 3 and `removed` is cut to 2. A negative count removes nothing.
Ref<ListBase> splice(ListBase& self, int position, int count) {
    const std::size_t start = placeIn(self, position);
    const std::size_t removed = std::min<std::size_t>(std::max(count, 0), self.length() - start);
    const Ref<ListBase> part = slice(self, int(start), int(start + removed));
    if (removed > 0) self.removeAt(start, removed);
    return part;
}

// Copies the elements into a separate list. The methods below that call a script's function loop
// over such a copy, so the function may change the original list meanwhile.
List<Value> valuesOf(const ListBase& list) {
    List<Value> values;
    for (std::size_t i = 0; i < list.length(); ++i) values.push(list.valueAt(i));
    return values;
}

// Overwrites elements in place and doesn't change the length. The second check matters after
// sort(), whose compare function may have shortened the list.
void putAll(ListBase& self, const List<Value>& values) {
    for (std::size_t i = 0; i < values.size() && i < self.length(); ++i) self.putValue(i, values[i]);
}

void reverse(ListBase& self) {
    auto values = valuesOf(self);
    std::reverse(values.data()->items.begin(), values.data()->items.end());
    putAll(self, values);
}

// Sorts a copy and writes it back afterwards, so `compare` sees the list in its old order
// throughout. A negative result means that `a` comes first.
void sort(ListBase& self, const Function<int(Value, Value)>& compare) {
    const auto values = valuesOf(self);
    values.sort([&](const Value& a, const Value& b) { return compare(a, b) < 0; });
    putAll(self, values);
}

std::string join(ListBase& self, const std::string& separator) {
    std::string text;
    for (std::size_t i = 0; i < self.length(); ++i) text += (i ? separator : "") + self.valueAt(i).toText();
    return text;
}

// Gives a list of plain values rather than one of the same type, since the two lists may hold
// different types. Neither is changed.
List<Value> concat(ListBase& self, const Ref<ListBase>& other) {
    const auto all = valuesOf(self);
    for (const Value& value : valuesOf(*other)) all.push(value);
    return all;
}

// The result keeps the element type, because its elements all come from this list.
Ref<ListBase> filter(ListBase& self, const Function<bool(Value)>& takes) {
    const Ref<ListBase> taken = self.emptyLike();
    for (const Value& value : valuesOf(self))
        if (takes(value)) taken->insertValue(taken->length(), value);
    return taken;
}

// The result holds plain values, because `change` may return another type than the list's.
List<Value> mapEach(ListBase& self, const Function<Value(Value)>& change) {
    List<Value> changed;
    for (const Value& value : valuesOf(self)) changed.push(change(value));
    return changed;
}

constexpr int longestList = 100'000'000; // so that a wrong number in a script can't use up the memory

// A negative length empties the list.
void changeLength(ListBase& self, int length) {
    if (length > longestList) throw Error("A list can't be " + std::to_string(length) + " long");
    self.resize(std::max(length, 0));
}

// The result of a function's `bind`: a function for which some arguments are already set. In `given`, the
// class Function stands for each argument that the caller still has to pass.
class BoundArguments final : public Callable {
public:
    // Copies the given values, since the span only refers to the caller's memory.
    BoundArguments(Ref<Callable> function, std::span<const Value> given)
        : function_(std::move(function)), given_(given.begin(), given.end()) {}
    // Fills the open places from left to right and appends what is left over. With 1, open, 3
    // bound, a call with 2 and 4 passes 1, 2, 3, 4. If the caller passes too few, the remaining
    // open places become null.
    Value call(std::span<const Value> rest) override {
        std::vector<Value> all = given_;
        for (Value& argument : all) {
            if (argument != Value(&Callable::classTable())) continue;
            argument = rest.empty() ? Value() : rest.front();
            // subspan() must not go past the end, so nothing is dropped once `rest` is empty.
            rest = rest.subspan(std::min<std::size_t>(1, rest.size()));
        }
        all.insert(all.end(), rest.begin(), rest.end());
        return function_->call(all);
    }
    bool isAlive() const override { return function_->isAlive(); }

private:
    const Ref<Callable> function_;
    const std::vector<Value> given_;
};

Value bindArguments(Callable& self, std::span<const Value> given) {
    return Value(static_cast<const Object*>(new BoundArguments(&self, given)));
}

// A handle to the same data, not a copy: what `set`, `remove` and `clear` do through it changes
// self.
Map mapOf(MapData& self) { return Map(&self); }

List<Value> valuesOf(MapData& self) {
    List<Value> values;
    mapOf(self).forEach([&](const Value&, const Value& value) { values.push(value); });
    return values;
}

// Each entry is a new record with the fields `key` and `value`, so changing an entry doesn't
// change the map.
List<Value> entriesOf(MapData& self) {
    List<Value> entries;
    mapOf(self).forEach([&](const Value& key, const Value& value) {
        entries.push(Record{{"key", key}, {"value", value}});
    });
    return entries;
}

// The callers pass a list built for this purpose, so a script may change the list or map while it
// iterates, and the iterator still goes through the earlier contents.
Ref<Iterator> iteratorOver(const List<Value>& items) { return new Iterator(items); }
}

// Built once, on the first call. The functions that take Text& become methods of the script's
// String, and their positions are code points throughout.
const Class& Text::classTable() {
    static const Class& table = define<Text, Object>("String")
                                    .property("length", &Text::length)
                                    .method("charAt", &charAt)
                                    .method("charCodeAt", &charCodeAt)
                                    .method("indexOf", &indexOf)
                                    .method("lastIndexOf", &lastIndexOf)
                                    .method("split", &splitText)
                                    .method("substr", &substr)
                                    .method("substring", &substring)
                                    .method(
                                        "toUpperCase", +[](Text& self) { return upperCase(self.text); })
                                    .method(
                                        "toLowerCase", +[](Text& self) { return lowerCase(self.text); })
                                    .method("toString", &Text::toString)
                                    .staticMethod(
                                        "fromCharCode", +[](int code) {
                                            // Takes a single code point, which may need several
                                            // bytes in the text.
                                            std::string text;
                                            appendCodePoint(text, char32_t(code));
                                            return text;
                                        });
    return table;
}

// passingErrors() follows `sort`, `filter` and `map`, the three methods that call a function
// passed by the script. There is no constructor here, because Class::create() handles lists
// itself.
const Class& ListBase::classTable() {
    static const Class& table =
        define<ListBase, Object>("Array")
            .property("length", &ListBase::length)
            .method("push", &push)
            .method(
                "pop", +[](ListBase& self) { return takeAt(self, self.length() - 1); })
            .method(
                "shift", +[](ListBase& self) { return takeAt(self, 0); })
            .method(
                "unshift", +[](ListBase& self, const Value& value) { self.insertValue(0, value); })
            .method(
                "insert", +[](ListBase& self, int position,
                              const Value& value) { self.insertValue(placeIn(self, position), value); })
            .method("remove", &removeFrom)
            .method("indexOf", &findIn)
            .method("lastIndexOf", &findLastIn)
            .method(
                "contains", +[](ListBase& self, const Value& value) { return findIn(self, value, 0) >= 0; })
            .method("concat", &concat)
            .method(
                "copy", +[](ListBase& self) { return slice(self, 0, std::nullopt); })
            .method("slice", &slice)
            .method("splice", &splice)
            .method("reverse", &reverse)
            .method("sort", &sort)
            .passingErrors()
            .method("join", &join)
            .method("filter", &filter)
            .passingErrors()
            .method("map", &mapEach)
            .passingErrors()
            .method("resize", &changeLength)
            .method(
                "iterator", +[](ListBase& self) { return iteratorOver(valuesOf(self)); })
            .method("toString", &ListBase::toString);
    return table;
}

// Has a constructor, so scripts can create a map by this name. The methods reach the data through
// mapOf(), and the three iterators run over lists made at the time of the call.
const Class& MapData::classTable() {
    static const Class& table =
        define<MapData, Object>("haxe.ds.StringMap")
            .constructor<>()
            .method(
                "get", +[](MapData& self, const Value& key) { return mapOf(self).get(key); })
            .method(
                "set",
                +[](MapData& self, const Value& key, const Value& value) { mapOf(self).set(key, value); })
            .method(
                "exists", +[](MapData& self, const Value& key) { return mapOf(self).has(key); })
            .method(
                "remove", +[](MapData& self, const Value& key) { return mapOf(self).remove(key); })
            .method(
                "keys", +[](MapData& self) { return iteratorOver(List<Value>(mapOf(self).keys())); })
            .method(
                "iterator", +[](MapData& self) { return iteratorOver(valuesOf(self)); })
            .method(
                "keyValueIterator", +[](MapData& self) { return iteratorOver(entriesOf(self)); })
            .method(
                "copy", +[](MapData& self) { return mapOf(self).copy(); })
            .method(
                "clear", +[](MapData& self) { mapOf(self).clear(); })
            .method("toString", &MapData::toString);
    return table;
}

const Class& RecordData::classTable() {
    static const Class& table = define<RecordData, Object>("Record");
    return table;
}

// This table also marks the open places in `bind`: BoundArguments compares its arguments with it,
// which works because there is just one such object.
const Class& Callable::classTable() {
    static const Class& table = define<Callable, Object>("Function").method("bind", &bindArguments);
    return table;
}

const Class& Iterator::classTable() {
    static const Class& table = define<Iterator, Object>("Iterator")
                                    .method("hasNext", &Iterator::hasNext)
                                    .method("next", &Iterator::next);
    return table;
}
