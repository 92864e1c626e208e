#include "backend/Rating.h"

#include "backend/ClientPrefs.h"
#include "core/Log.h"

const Class& Rating::classTable() {
    static const Class& table = define<Rating, Object>("backend.Rating")
                                    .constructor<std::string>()
                                    .field("name", &Rating::name)
                                    .field("image", &Rating::image)
                                    .field("hitWindow", &Rating::hitWindow)
                                    .field("ratingMod", &Rating::ratingMod)
                                    .field("score", &Rating::score)
                                    .field("noteSplash", &Rating::noteSplash)
                                    .field("hits", &Rating::hits)
                                    .staticMethod("loadDefault", &loadDefault);
    return table;
}

void Rating::init(const std::string& name) {
    this->name = image = name;
    try {
        hitWindow = Value(ClientPrefs::data).get(name + "Window");
    } catch (const std::exception& error) {
        traceError(error.what());
    }
}

List<Ref<Rating>> Rating::loadDefault() {
    struct Entry {
        const char* name;
        double ratingMod;
        int score;
        bool noteSplash;
    };
    // Keep this order: PlayState::updateRatingFC uses the indices.
    constexpr Entry entries[] = {{"epic", 1, 500, true},
                                 {"sick", 0.9825, 350, true},
                                 {"good", 0.67, 200, false},
                                 {"bad", 0.34, 100, false},
                                 {"shit", 0, 50, false}};
    List<Ref<Rating>> ratings;
    for (const Entry& entry : entries) {
        const Ref<Rating> rating = make<Rating>(entry.name);
        rating->ratingMod = entry.ratingMod;
        rating->score = entry.score;
        rating->noteSplash = entry.noteSplash;
        ratings.push(rating);
    }
    return ratings;
}
