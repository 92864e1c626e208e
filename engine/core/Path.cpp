#include "core/Path.h"

#include "core/Numbers.h"
#include "core/core.h"

#include <charconv>
#include <cmath>

Path::Path(std::string_view text) {
    const auto fail = [text] { throw Error("Invalid path: " + std::string(text)); };
    std::string_view rest = text;
    while (true) {
        const std::size_t end = std::min(rest.find_first_of(".["), rest.size());
        if (end == 0 && !(steps_.empty() && rest.starts_with('['))) fail();
        if (end > 0) steps_.push_back({rest.substr(0, end)});
        rest.remove_prefix(end);
        while (rest.starts_with('[')) {
            int index = 0;
            const char* const last = rest.data() + rest.size();
            const auto [stop, error] = std::from_chars(rest.data() + 1, last, index);
            if (error != std::errc() || stop == last || *stop != ']') fail();
            steps_.push_back({index});
            rest.remove_prefix(stop + 1 - rest.data());
        }
        if (rest.empty()) return;
        if (!rest.starts_with('.')) fail();
        rest.remove_prefix(1);
    }
}

Value Path::holder(const Value& root) const {
    Value value = root;
    for (std::size_t i = 0; i + 1 < steps_.size(); ++i) value = steps_[i].read(value);
    return value;
}

Path Path::last() const { return Path(steps_.back()); }
Value Path::get(const Value& root) const { return steps_.back().read(holder(root)); }
void Path::set(const Value& root, const Value& value) const { steps_.back().write(holder(root), value); }

// Returns whether the key is a field or property of the object. Caches the result in `type` and `member`.
bool Path::Step::finds(const Value& from) const {
    if (!from.isObject() || !key.isText()) return false;
    const Class& now = from.held()->getClass();
    if (&now != type) {
        type = &now;
        member = now.find(key.asText());
    }
    return member && member->kind != Class::Member::Method;
}

Value Path::Step::read(const Value& from) const {
    if (finds(from) && member->read) return member->read(*member, from.object());
    if (key.isInt() || from.isMap()) return from.at(key);
    return from.get(key.asText());
}

void Path::Step::write(const Value& to, const Value& value) const {
    if (finds(to) && member->write) return member->write(*member, to.object(), value);
    if (key.isInt() || to.isMap()) return to.put(key, value);
    to.set(key.asText(), value);
}

std::string lostNumberWarning(const std::string& name, const Value& written, const Value& now) {
    const bool isKept = written.isText() ? !std::isnan(parseFloat(written.asText()))
                                         : written.isNumber() || written.isBool() || written.isEnum();
    return isKept || !now.isNumber() ? "" : name + " needs a number, not " + written.toText();
}
