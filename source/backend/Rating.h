// A rating for a hit, such as "sick": its hit window, and what the hit earns.
#pragma once

#include "core/core.h"

class Rating final : public Object {
public:
    static const Class& classTable();
    void init(const std::string& name);

    std::string name, image;
    Value hitWindow = 0;  // milliseconds; null: the rating has no window
    double ratingMod = 1; // a hit's share in the accuracy, 0 to 1
    int score = 500;
    bool noteSplash = true;
    int hits = 0;

    // The default ratings, from the narrowest hit window to the widest.
    static List<Ref<Rating>> loadDefault();
};
