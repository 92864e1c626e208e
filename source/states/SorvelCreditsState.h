// The credits: a long page with a card for each person. A click on a card's picture opens that person's web
// page.
#pragma once

#include "backend/MusicBeatState.h"
#include "flixel/FlxSprite.h"

class FlxSpriteGroup;

class SpecialImage final : public FlxSprite {
public:
    static const Class& classTable();
    std::string special; // address that a click opens; empty: none
};

class SorvelCreditsState final : public MusicBeatState {
public:
    static const Class& classTable();

    Ref<FlxSpriteGroup> credGroup; // the whole page, which is scrolled
    List<Ref<SpecialImage>> pics;
    int initYoffset = 200; // y coordinate of the first card

    // Returns the content of "data/credits.json". Null if it can't be read.
    Record load();
    void create() override;
    void update(double elapsed) override;

private:
    void addHead();
    void addCard(const Record& entry);
    void fill(const Ref<FlxSpriteGroup>& card, const Record& entry) const;
    void showCardsInSight();
    void scroll(double elapsed);

    struct Card {
        Ref<FlxSpriteGroup> group;
        Record entry; // null once the texts have been created
    };
    std::vector<Card> cards_;
    double pageHeight_ = 0;
};
