// Cuts the text of a script into tokens, with `#if` … `#end` already decided.
#pragma once

#include "core/Value.h"

#include <string_view>
#include <vector>

struct ScriptToken {
    // A text with values in it is TemplateBegin, then texts and the tokens of each value between ValueBegin
    // and ValueEnd, then TemplateEnd.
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
    std::string_view text; // as it stands in the script
    Value value;           // of a constant; the two halves of a pattern are text and value
    int partner = -1;      // of an opening bracket: the token that closes it

    bool is(std::string_view symbol) const { return (kind == Symbol || kind == Name) && text == symbol; }
};

// The tokens point into the text.
std::vector<ScriptToken> scriptTokens(std::string_view text);
