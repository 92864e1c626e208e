// How well a note was hit: the window it asks for and what it earns.
#pragma once

#include "core/core.h"

class Rating final : public Object {
public:
    static const Class& classTable();
    void init(const std::string& name);

    std::string name, image;
    Value hitWindow = 0;  // milliseconds; null: none
    double ratingMod = 1; // what a hit counts towards the accuracy
    int score = 500;
    bool noteSplash = true;
    int hits = 0;

    // New ones, from the narrowest window to the widest.
    static List<Ref<Rating>> loadDefault();
};
