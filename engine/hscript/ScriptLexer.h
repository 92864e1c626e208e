// Splits the text of a script into tokens. Parts that an `#if` excludes are left out.
#pragma once

#include "core/Value.h"

#include <string_view>
#include <vector>

struct ScriptToken {
    // A text with values in it, such as 'a $b', starts with TemplateBegin and ends with TemplateEnd. Between
    // them are the plain parts as Constants, and the tokens of each value between ValueBegin and ValueEnd.
    enum Kind : std::uint8_t {
        End,
        Constant,
        Name,
        Symbol,
        Pattern,
        TemplateBegin,
        ValueBegin,
        ValueEnd,
        TemplateEnd,
        Broken // the rest of the script can't be read: `value` says why
    };
    Kind kind;
    int line;
    std::string_view text; // as written in the script
    // The value of a constant. For a regular expression, `text` is the pattern and `value` has its options.
    Value value;
    int partner = -1; // for an opening bracket: the index of the closing one

    bool is(std::string_view symbol) const { return (kind == Symbol || kind == Name) && text == symbol; }
};

// The tokens refer to the text, so the text must exist as long as they do.
std::vector<ScriptToken> scriptTokens(std::string_view text);
