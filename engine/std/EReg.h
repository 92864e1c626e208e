// A regular expression.
#pragma once

#include "core/core.h"

#include <memory>

struct pcre2_real_code_8;

class EReg : public Object {
public:
    static const Class& classTable();
    // Options: "g" finds all matches instead of the first, "i" ignores letter case, "m" lets ^ and $ match at
    // each line, "s" lets a dot match line breaks, too. Throws if the pattern is invalid.
    void init(const std::string& pattern, const std::string& options = "");

    bool match(const std::string& text);
    // A part of the last match: group 0 is the whole match, others are the groups in brackets. Returns
    // nullopt for a group that wasn't part of the match.
    std::optional<std::string> matched(int group) const;
    // The text before the last match, the text after it, and its position as a record of `pos` and `len`.
    std::string matchedLeft() const;
    std::string matchedRight() const;
    Record matchedPos() const;
    // Replaces the first match, or with option "g" all matches, by the result of the function.
    std::string map(const std::string& text, const Function<std::string(Ref<EReg>)>& change) const;
    // Converts a text to a pattern that matches exactly this text.
    static std::string escape(const std::string& text);
    // Replaces matches by `by`, in which $0 to $9 stand for groups and $$ for a dollar sign.
    std::string replace(const std::string& text, const std::string& by) const;
    List<std::string> split(const std::string& text) const;

private:
    using Groups = std::vector<std::string_view>; // data() is null for a group that wasn't part of the match
    bool find(std::string_view text, std::size_t from, Groups& groups) const;
    template<class Visit> void findEach(std::string_view text, Visit visit) const;

    std::shared_ptr<pcre2_real_code_8> code_;
    std::string_view whole() const; // the last match; throws when there is none
    bool isGlobal_ = false;
    std::string text_;
    Groups groups_;
};
