// What a stretch of a text looks like. What is null is as in the rest.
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
