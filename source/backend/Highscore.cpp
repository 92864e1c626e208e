#include "backend/Highscore.h"

#include "backend/Difficulty.h"
#include "backend/Paths.h"
#include "flixel/FlxG.h"
#include "flixel/util/FlxSave.h"

Map Highscore::weekScores_, Highscore::songScores_, Highscore::songRating_;

const Class& Highscore::classTable() {
    static const Class& table = define<Highscore>("backend.Highscore")
                                    .staticProperty("weekScores", &weekScores, &set_weekScores)
                                    .staticProperty("songScores", &songScores, &set_songScores)
                                    .staticProperty("songRating", &songRating, &set_songRating)
                                    .staticMethod("resetSong", &resetSong, {0})
                                    .staticMethod("resetWeek", &resetWeek, {0})
                                    .staticMethod("saveScore", &saveScore, {0, 0, -1})
                                    .staticMethod("saveWeekScore", &saveWeekScore, {0, 0})
                                    .staticMethod("setScore", &setScore)
                                    .staticMethod("setWeekScore", &setWeekScore)
                                    .staticMethod("setRating", &setRating)
                                    .staticMethod("formatSong", &formatSong)
                                    .staticMethod("getScore", &getScore)
                                    .staticMethod("getRating", &getRating)
                                    .staticMethod("getWeekScore", &getWeekScore)
                                    .staticMethod("load", &load);
    return table;
}

namespace {
void replaceScores(Map& scores, const Value& stored) {
    if (!stored.isMap()) return;
    scores = {};
    stored.to<Map>().forEach([&](const Value& key, const Value& value) {
        if (value.isNumber()) scores.set(key, value);
    });
}

// Whether an equal or better score is already stored, by this game or by another one that is running at the
// same time.
bool isReached(const Map& scores, const char* field, const std::string& key, int score) {
    const auto isIn = [&](const Map& kept) { return kept && kept.has(key) && kept[key].toInt() >= score; };
    if (isIn(scores)) return true;
    const Record others = FlxG::save ? FlxG::save->changedByOthers() : nullptr;
    return others && isIn(others[field].to<Map>());
}

void put(const Map& scores, const char* field, const std::string& key, const Value& value) {
    scores.set(key, value);
    if (!FlxG::save || !FlxG::save->data) return;
    FlxG::save->data.set(field, scores);
    FlxG::save->flush();
}
}

void Highscore::set_weekScores(const Value& scores) { replaceScores(weekScores_, scores); }
void Highscore::set_songScores(const Value& scores) { replaceScores(songScores_, scores); }
void Highscore::set_songRating(const Value& ratings) { replaceScores(songRating_, ratings); }

void Highscore::load() {
    if (!FlxG::save || !FlxG::save->data) return;
    const Record& saved = FlxG::save->data;
    replaceScores(weekScores_, saved["weekScores"]);
    replaceScores(songScores_, saved["songScores"]);
    replaceScores(songRating_, saved["songRating"]);
}

std::string Highscore::formatSong(const std::string& song, int difficulty) {
    return Paths::formatToSongPath(song) + Difficulty::getFilePath(difficulty);
}

void Highscore::saveScore(const std::optional<std::string>& song, int score, int difficulty, double rating) {
    if (!song) return;
    const std::string key = formatSong(*song, difficulty);
    if (isReached(songScores_, "songScores", key, score)) return;
    setScore(key, score);
    if (rating >= 0) setRating(key, rating);
}

void Highscore::saveWeekScore(const std::string& week, int score, int difficulty) {
    const std::string key = formatSong(week, difficulty);
    if (!isReached(weekScores_, "weekScores", key, score)) setWeekScore(key, score);
}

void Highscore::resetSong(const std::string& song, int difficulty) {
    const std::string key = formatSong(song, difficulty);
    setScore(key, 0);
    setRating(key, 0);
}

void Highscore::resetWeek(const std::string& week, int difficulty) {
    setWeekScore(formatSong(week, difficulty), 0);
}

int Highscore::getScore(const std::string& song, int difficulty) {
    const std::string key = formatSong(song, difficulty);
    if (!songScores_.has(key)) setScore(key, 0);
    return songScores_[key].toInt();
}

double Highscore::getRating(const std::string& song, int difficulty) {
    const std::string key = formatSong(song, difficulty);
    if (!songRating_.has(key)) setRating(key, 0);
    return songRating_[key].toFloat();
}

int Highscore::getWeekScore(const std::string& week, int difficulty) {
    const std::string key = formatSong(week, difficulty);
    if (!weekScores_.has(key)) setWeekScore(key, 0);
    return weekScores_[key].toInt();
}

void Highscore::setScore(const std::string& key, int score) { put(songScores_, "songScores", key, score); }
void Highscore::setWeekScore(const std::string& key, int score) {
    put(weekScores_, "weekScores", key, score);
}
void Highscore::setRating(const std::string& key, double rating) {
    put(songRating_, "songRating", key, rating);
}
