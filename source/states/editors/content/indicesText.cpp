#include "states/editors/content/indicesText.h"

std::string indicesText(const List<int>& indices) {
    std::string text;
    if (indices)
        for (const int index : indices) text += (text.empty() ? "" : ",") + std::to_string(index);
    return text;
}
