#include "std/EReg.h"

#include "core/Unicode.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace {
std::string messageOf(int error) {
    unsigned char message[256];
    pcre2_get_error_message(error, message, sizeof message);
    return reinterpret_cast<const char*>(message);
}

const unsigned char* bytesOf(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
}

const Class& EReg::classTable() {
    static const Class& table = define<EReg, Object>("EReg")
                                    .constructor<std::string, std::string>()
                                    .method("match", &EReg::match)
                                    .method("matched", &EReg::matched)
                                    .method("matchedLeft", &EReg::matchedLeft)
                                    .method("matchedRight", &EReg::matchedRight)
                                    .method("matchedPos", &EReg::matchedPos)
                                    .method("map", &EReg::map)
                                    .staticMethod("escape", &EReg::escape)
                                    .method("replace", &EReg::replace)
                                    .method("split", &EReg::split);
    return table;
}

void EReg::init(const std::string& pattern, const std::string& options) {
    std::uint32_t flags = PCRE2_UTF | PCRE2_NEVER_BACKSLASH_C; // forbid \C, which would split letters
    for (const char option : options) {
        if (option == 'i') flags |= PCRE2_CASELESS;
        if (option == 'm') flags |= PCRE2_MULTILINE;
        if (option == 's') flags |= PCRE2_DOTALL;
        if (option == 'g') isGlobal_ = true;
    }
    int error = 0;
    std::size_t place = 0;
    code_.reset(pcre2_compile(bytesOf(pattern), pattern.size(), flags, &error, &place, nullptr),
                pcre2_code_free);
    if (!code_)
        throw Error("Invalid pattern " + pattern + ": " + messageOf(error) + " at " + std::to_string(place));
}

bool EReg::find(std::string_view text, std::size_t from, Groups& groups) const {
    if (!code_) throwNullReference();
    const std::unique_ptr<pcre2_match_data, decltype(&pcre2_match_data_free)> data(
        pcre2_match_data_create_from_pattern(code_.get(), nullptr), pcre2_match_data_free);
    // The text is known to be valid UTF-8. Without PCRE2_NO_UTF_CHECK, each match would check all of it
    // again, which could take minutes for a long text.
    const int count =
        pcre2_match(code_.get(), bytesOf(text), text.size(), from, PCRE2_NO_UTF_CHECK, data.get(), nullptr);
    groups.clear();
    if (count == PCRE2_ERROR_NOMATCH) return false;
    if (count < 0) throw Error("Could not search the text: " + messageOf(count));
    const std::size_t* const places = pcre2_get_ovector_pointer(data.get());
    groups.resize(pcre2_get_ovector_count(data.get()));
    for (std::size_t i = 0; i < groups.size(); ++i)
        if (places[2 * i] != PCRE2_UNSET && places[2 * i] <= places[2 * i + 1])
            groups[i] = text.substr(places[2 * i], places[2 * i + 1] - places[2 * i]);
    return groups[0].data();
}

bool EReg::match(const std::string& text) {
    text_ = validUtf8(text);
    return find(text_, 0, groups_);
}

std::string_view EReg::whole() const {
    if (groups_.empty()) throw Error("Nothing was matched");
    return groups_[0];
}

std::string EReg::matchedLeft() const { return {text_.data(), whole().data()}; }

std::string EReg::matchedRight() const {
    return {whole().data() + whole().size(), text_.data() + text_.size()};
}

Record EReg::matchedPos() const {
    return {{"pos", codePointCount(matchedLeft())}, {"len", codePointCount(whole())}};
}

std::string EReg::escape(const std::string& text) {
    std::string pattern;
    for (const char c : text) {
        if (std::string_view("\\^$.|?*+()[]{}/").find(c) != std::string_view::npos) pattern += '\\';
        pattern += c;
    }
    return pattern;
}

std::optional<std::string> EReg::matched(int group) const {
    whole();
    if (group < 0 || std::size_t(group) >= groups_.size() || !groups_[group].data()) return std::nullopt;
    return std::string(groups_[group]);
}

// Visits the first match, or with option "g" all matches.
template<class Visit> void EReg::findEach(std::string_view text, Visit visit) const {
    Groups groups;
    std::size_t from = 0;
    while (from <= text.size() && find(text, from, groups)) {
        visit(groups);
        if (!isGlobal_) return;
        from = groups[0].data() + groups[0].size() - text.data();
        // After an empty match, skip one character, so that the same match isn't found again.
        if (groups[0].empty()) from += from < text.size() ? firstCodePoint(text.substr(from)).bytes : 1;
    }
}

std::string EReg::map(const std::string& given, const Function<std::string(Ref<EReg>)>& change) const {
    const std::string text = validUtf8(given);
    std::string changed;
    const char* rest = text.data();
    findEach(text, [&](const Groups& groups) {
        // The function gets an EReg of its own, which holds this match.
        const Ref<EReg> found = make<EReg>("");
        found->text_ = text;
        for (const std::string_view group : groups)
            found->groups_.push_back(
                group.data() ? std::string_view(found->text_).substr(group.data() - text.data(), group.size())
                             : std::string_view());
        changed.append(rest, groups[0].data());
        changed += change(found);
        rest = groups[0].data() + groups[0].size();
    });
    return changed.append(rest, text.data() + text.size());
}

std::string EReg::replace(const std::string& given, const std::string& by) const {
    const std::string text = validUtf8(given);
    std::string replaced;
    const char* rest = text.data();
    findEach(text, [&](const Groups& groups) {
        replaced.append(rest, groups[0].data());
        rest = groups[0].data() + groups[0].size();
        for (std::size_t i = 0; i < by.size(); ++i) {
            const char next = by[i] == '$' && i + 1 < by.size() ? by[i + 1] : '\0';
            if (next >= '0' && next <= '9') {
                const std::size_t group = next - '0';
                if (group < groups.size()) replaced += groups[group];
                ++i;
            } else {
                replaced += by[i];
                if (next == '$') ++i;
            }
        }
    });
    return replaced.append(rest, text.data() + text.size());
}

List<std::string> EReg::split(const std::string& given) const {
    const std::string text = validUtf8(given);
    List<std::string> parts;
    const char* rest = text.data();
    findEach(text, [&](const Groups& groups) {
        // Ignore an empty match at the start or end, because it would add an empty part.
        if (groups[0].empty() &&
            (groups[0].data() == text.data() || groups[0].data() == text.data() + text.size()))
            return;
        parts.push(std::string(rest, groups[0].data()));
        rest = groups[0].data() + groups[0].size();
    });
    parts.push(std::string(rest, text.data() + text.size()));
    return parts;
}
