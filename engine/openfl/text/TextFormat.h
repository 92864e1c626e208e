// How a text looks. A member that is null leaves this property of the text unchanged.
#pragma once

#include "display/TextLayout.h"

class TextFormat final : public Object {
public:
    static const Class& classTable();
    void init(std::optional<std::string> font = {}, std::optional<int> size = {},
              std::optional<int> color = {});

    std::optional<std::string> font;
    std::optional<int> size, color;
    std::optional<bool> bold, italic, underline;
    std::optional<TextAlign> align;
    std::optional<double> letterSpacing;
};
