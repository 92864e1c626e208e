#include "kelvolua/PropertyPath.h"

#include "backend/MusicBeatState.h"
#include "core/Numbers.h"
#include "kelvolua/TambloLua.h"
#include "states/PlayState.h"

namespace {
constexpr std::size_t mostKept = 10000; // limits the cache, because scripts can build new paths without end
}

std::shared_ptr<const PropertyPath> PropertyPath::of(const std::string& text) {
    static std::unordered_map<std::string, std::shared_ptr<const PropertyPath>> paths;
    if (const auto found = paths.find(text); found != paths.end()) return found->second;
    if (paths.size() >= mostKept) paths.clear();
    return paths.emplace(text, std::make_shared<PropertyPath>(text)).first->second;
}

PropertyPath::PropertyPath(std::string_view text) {
    for (std::size_t end = 0; end != text.npos;) {
        end = text.find('.');
        steps_.emplace_back(text.substr(0, end));
        if (end != text.npos) text.remove_prefix(end + 1);
    }
}

PropertyPath::Step::Step(std::string_view text) {
    const std::size_t start = text.find('[');
    const std::string_view member = text.substr(0, start);
    name = member;
    if (!member.empty()) path.emplace(member);
    isGame = text == "game" || text == "instance" || text == "this";
    if (start == text.npos) return;
    text.remove_prefix(start + 1);
    while (true) {
        const std::size_t end = std::min(text.find('['), text.size());
        indexes.push_back(parseInt(text.substr(0, end > 0 ? end - 1 : 0)).value_or(0)); // without the "]"
        if (end == text.size()) return;
        text.remove_prefix(end + 1);
    }
}

Value PropertyPath::Step::member(const Value& object) const {
    return path && !object.isMap() ? path->get(object) : object.get(name.asText());
}

// Returns the value to which the first index applies: for "members[2]", the value of "members".
Value PropertyPath::Step::container(const Value& object) const {
    const Map variables = MusicBeatState::getVariables();
    return variables.has(name) ? variables.get(name) : member(object);
}

Value PropertyPath::Step::read(const Value& object, bool allowMaps) const {
    if (indexes.empty()) {
        if (allowMaps && object.isNull()) throwNullReference();
        if (allowMaps && object.isMap()) return object.at(name);
        const Value tagged = MusicBeatState::getVariables().get(name);
        return tagged.isNull() ? member(object) : tagged;
    }
    Value target = container(object);
    for (const int index : indexes) target = target.at(index);
    return target;
}

static void reportLostNumber(const std::string& name, const Value& written, const Value& now) {
    const std::string message = lostNumberWarning(name, written, now);
    if (!message.empty()) TambloLua::luaError(message);
}

// A script may write a text in place of an object by mistake, such as a label's new text in place of the
// label. Then the member would become null and the game would fail later. Instead, this restores the object
// and throws.
void PropertyPath::writeMember(const Value& object, const std::string& name, const Value& value) {
    const Value before = value.isText() ? object.get(name) : Value();
    object.set(name, value);
    if (value.isNumber() || value.isBool()) return;
    const Value now = object.get(name);
    reportLostNumber(name, value, now);
    const bool wasObject = before.isObject() || before.isList() || before.isMap() || before.isFunction();
    if (!wasObject || !now.isNull()) return;
    object.set(name, before);
    throw Error(name + " can't be \"" + value.asText() + "\"");
}

void PropertyPath::writeElement(const Value& list, const std::string& name, const Value& index,
                                const Value& value) {
    list.put(index, value);
    if (list.isList() && !value.isNumber())
        reportLostNumber(name + "[" + index.toText() + "]", value, list.at(index));
}

Value PropertyPath::Step::write(const Value& object, const Value& value, bool allowMaps) const {
    if (indexes.empty()) {
        if (allowMaps && object.isNull()) throwNullReference();
        const Map variables = MusicBeatState::getVariables();
        if (allowMaps && object.isMap())
            object.put(name, value);
        else if (variables.has(name))
            variables.set(name, value);
        else if (path && !object.isMap() && value.isNumber())
            path->set(object, value);
        else
            writeMember(object, name.asText(), value);
        return value;
    }
    Value target = container(object);
    for (std::size_t i = 0; i + 1 < indexes.size(); ++i) target = target.at(indexes[i]);
    writeElement(target, name.asText(), indexes.back(), value);
    return target;
}

Value PropertyPath::follow(std::size_t count, bool allowMaps) const {
    const Step& first = steps_.front();
    Value object = first.isGame ? Value(PlayState::instance) : first.read(MusicBeatState::getState(), false);
    for (std::size_t i = 1; i < count; ++i) object = steps_[i].read(object, allowMaps);
    return object;
}

Value PropertyPath::readLast(const Value& object, bool allowMaps) const {
    return steps_.back().read(object, allowMaps);
}

Value PropertyPath::writeLast(const Value& object, const Value& value, bool allowMaps) const {
    return steps_.back().write(object, value, allowMaps);
}

Value PropertyPath::readFrom(const Value& object, bool allowMaps) const {
    Value reached = object;
    for (const Step& step : steps_) reached = step.read(reached, allowMaps);
    return reached;
}

Value PropertyPath::writeFrom(const Value& object, const Value& value, bool allowMaps) const {
    Value holder = object;
    for (std::size_t i = 0; i + 1 < steps_.size(); ++i) holder = steps_[i].read(holder, allowMaps);
    return writeLast(holder, value, allowMaps);
}
