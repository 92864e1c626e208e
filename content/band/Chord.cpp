#include "Chord.h"

#include "Score.h"

#include <algorithm>
#include <cstdlib>
#include <map>

int takeNote(std::string& text) {
    static const std::string letters = "C D EF G A B";
    const size_t place = text.empty() || text[0] == ' ' ? std::string::npos : letters.find(text[0]);
    if (place == std::string::npos) throw ScoreError("\"" + text + "\" is not a note");
    int note = int(place);
    size_t used = 1;
    for (; used < text.size() && (text[used] == '#' || text[used] == 'b'); used++)
        note += text[used] == '#' ? 1 : -1;
    text.erase(0, used);
    return (note + 12) % 12;
}

Chord::Chord(std::string name) {
    static const std::map<std::string, std::vector<int>> kinds = {
        {"", {0, 4, 7}},         {"m", {0, 3, 7}},         {"5", {0, 7}},
        {"7", {0, 4, 7, 10}},    {"m7", {0, 3, 7, 10}},    {"maj7", {0, 4, 7, 11}},
        {"6", {0, 4, 7, 9}},     {"m6", {0, 3, 7, 9}},     {"sus2", {0, 2, 7}},
        {"sus4", {0, 5, 7}},     {"7sus4", {0, 5, 7, 10}}, {"add9", {0, 2, 4, 7}},
        {"madd9", {0, 2, 3, 7}}, {"dim", {0, 3, 6}},       {"aug", {0, 4, 8}},
    };
    const std::string whole = name;
    root = bass = takeNote(name);
    if (size_t slash = name.find('/'); slash != std::string::npos) {
        std::string low = name.substr(slash + 1);
        bass = takeNote(low);
        name.erase(slash);
    }
    const auto kind = kinds.find(name);
    if (kind == kinds.end()) throw ScoreError("unknown chord \"" + whole + "\"");
    intervals = kind->second;
}

std::vector<int> Chord::voiced(const std::vector<int>& before, int middle) const {
    std::vector<int> best;
    double least = 1e9;
    for (int bottom = middle - 10; bottom <= middle + 3; bottom++) {
        std::vector<int> tones;
        for (int interval : intervals) tones.push_back(bottom + ((root + interval - bottom) % 12 + 12) % 12);
        std::sort(tones.begin(), tones.end());
        if (tones.front() != bottom) continue;

        double cost = 0, center = 0;
        for (int tone : tones) {
            center += double(tone) / double(tones.size());
            int moved = before.empty() ? 0 : 12;
            for (int other : before) moved = std::min(moved, std::abs(tone - other));
            cost += moved;
        }
        cost += 0.4 * std::abs(center - middle);
        for (size_t i = 1; i < tones.size(); i++)
            if (tones[i] - tones[i - 1] == 1) cost += 6; // two tones a semitone apart sound harsh
        if (cost < least) {
            least = cost;
            best = tones;
        }
    }
    return best;
}

int Chord::below(int pitch) const {
    for (int tone = pitch - 3;; tone--)
        for (int interval : intervals)
            if ((tone - root - interval) % 12 == 0) return tone;
}
