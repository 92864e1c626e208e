// Who made the game: one long page of cards, whose pictures lead to the people's own pages.
#pragma once

#include "backend/MusicBeatState.h"
#include "flixel/FlxSprite.h"

class FlxSpriteGroup;

class SpecialImage final : public FlxSprite {
public:
    static const Class& classTable();
    std::string special; // where a click leads, "" for nowhere
};

class SorvelCreditsState final : public MusicBeatState {
public:
    static const Class& classTable();

    Ref<FlxSpriteGroup> credGroup; // the whole page, which moves as one
    List<Ref<SpecialImage>> pics;
    int initYoffset = 200; // of the first card

    // Null when there is nothing to read.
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
        Record entry; // null once its texts are there
    };
    std::vector<Card> cards_;
    double pageHeight_ = 0;
};
