// A regular expression.
#pragma once

#include "core/core.h"

#include <memory>

struct pcre2_real_code_8;

class EReg : public Object {
public:
    static const Class& classTable();
    // Options: "g" all matches instead of the first, "i" any letter case, "m" ^ and $ at every line, "s" a
    // dot is also a line break. Throws for a pattern that makes no sense.
    void init(const std::string& pattern, const std::string& options = "");

    bool match(const std::string& text);
    // What the last match found: the whole, or one of the groups in brackets. Nothing for a group not taken.
    std::optional<std::string> matched(int group) const;
    // The text before it, behind it, and its place as a record of `pos` and `len`.
    std::string matchedLeft() const;
    std::string matchedRight() const;
    Record matchedPos() const;
    // Each match, or the first, by what the function makes of it.
    std::string map(const std::string& text, const Function<std::string(Ref<EReg>)>& change) const;
    // The text as a pattern that finds just it.
    static std::string escape(const std::string& text);
    // $1 to $9 in `by` stand for groups, $$ for a dollar.
    std::string replace(const std::string& text, const std::string& by) const;
    List<std::string> split(const std::string& text) const;

private:
    using Groups = std::vector<std::string_view>; // without data: not taken
    bool find(std::string_view text, std::size_t from, Groups& groups) const;
    template<class Visit> void findEach(std::string_view text, Visit visit) const;

    std::shared_ptr<pcre2_real_code_8> code_;
    std::string_view whole() const; // what the last match found
    bool isGlobal_ = false;
    std::string text_;
    Groups groups_;
};
