#include "states/editors/content/indicesText.h"

#include "core/Numbers.h"
#include "core/Split.h"

std::string indicesText(const List<int>& indices) {
    std::string text;
    if (indices)
        for (const int index : indices) text += (text.empty() ? "" : ",") + std::to_string(index);
    return text;
}

List<int> indicesFrom(const std::string& text) {
    List<int> indices;
    // A range such as "0-3" isn't supported here. It gives no indices, which stands for all frames.
    if (text.find_first_not_of("0123456789 ") != text.npos && text.find(',') == text.npos) return indices;
    for (const std::string& piece : split(text, ","))
        if (const auto index = parseInt(piece); index && *index >= 0) indices.push(*index);
    return indices;
}
