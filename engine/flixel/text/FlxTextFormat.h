// The look of a part of a text. Where a member is null, the part looks like the rest.
#pragma once

#include "core/core.h"

class FlxTextFormat final : public Object {
public:
    static const Class& classTable();
    void init(std::optional<int> fontColor = {}, std::optional<bool> bold = {},
              std::optional<bool> italic = {}, std::optional<int> borderColor = {});

    std::optional<int> fontColor;
    std::optional<bool> bold, italic;
    std::optional<int> borderColor;
};
