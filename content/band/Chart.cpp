#include "Chart.h"

#include "Score.h"

#include <rapidjson/prettywriter.h>
#include <rapidjson/stringbuffer.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

using Writer = rapidjson::PrettyWriter<rapidjson::StringBuffer>;

constexpr int opponentLanes = 4;
constexpr int holdFrom = 6; ///< steps: shorter tones are taps

double milliseconds(const Score& score, int step) { return std::round(score.seconds(step) * 1e6) / 1e3; }

void write(Writer& json, double number) {
    if (number == std::floor(number))
        json.Int64(int64_t(number));
    else
        json.Double(number);
}

/// What an easier chart leaves of the tones that are sung.
struct Ease {
    double apart; ///< milliseconds between two tones
    double pace;  ///< milliseconds a tone, over a whole bar
    int finest;   ///< steps of the finest grid on which a tone may stand
};

constexpr Ease easy = {590, 600, 2}, normal = {190, 350, 2};

/// Those on strong beats stay first, then the others as long as they fit.
std::vector<Tone> thin(const Score& score, const std::vector<Tone>& tones, const Ease& ease) {
    const double bar = milliseconds(score, Score::stepsPerBar);
    std::vector<int> places(size_t(score.bars), int(std::lround(bar / ease.pace)));
    std::vector<Tone> kept;
    for (int grid = 8; grid >= ease.finest; grid /= 2) {
        for (const Tone& tone : tones) {
            int& free = places[size_t(tone.step / Score::stepsPerBar)];
            const bool close = std::any_of(kept.begin(), kept.end(), [&](const Tone& other) {
                return milliseconds(score, std::abs(tone.step - other.step)) < ease.apart;
            });
            if (tone.step % grid || close || free == 0) continue;
            kept.push_back(tone);
            free--;
        }
    }
    std::sort(kept.begin(), kept.end(), [](const Tone& a, const Tone& b) { return a.step < b.step; });
    return kept;
}

} // namespace

std::string chart(const Score& score, Difficulty difficulty) {
    struct Singer {
        const char* name;
        int lanes;
        std::vector<Tone> tones;
    } singers[] = {{"bf", 0, {}}, {"dad", opponentLanes, {}}, {"gf", opponentLanes, {}}};
    for (Singer& singer : singers) {
        auto part = score.parts.find(singer.name);
        if (part == score.parts.end()) continue;
        singer.tones = difficulty == Difficulty::easy     ? thin(score, part->second, easy)
                       : difficulty == Difficulty::normal ? thin(score, part->second, normal)
                                                          : part->second;
    }

    rapidjson::StringBuffer text;
    Writer json(text);
    json.SetIndent(' ', 1);
    json.SetFormatOptions(rapidjson::kFormatSingleLineArray);
    json.StartObject();
    json.Key("song"), json.String(score.title.c_str());
    json.Key("bpm"), write(json, score.bpm);
    json.Key("speed"), json.Double(score.speed[size_t(difficulty)]);
    json.Key("offset"), json.Int(0);
    json.Key("needsVoices"), json.Bool(true);
    json.Key("player1"), json.String("bf");
    json.Key("player2"), json.String("dad");
    json.Key("gfVersion"), json.String("gf");
    json.Key("stage"), json.String("stage");
    json.Key("format"), json.String("kelvo_v1");

    json.Key("events"), json.StartArray();
    for (const SongEvent& event : score.events) {
        json.StartArray(), write(json, milliseconds(score, event.step));
        json.StartArray(), json.StartArray();
        for (const std::string* word : {&event.name, &event.value1, &event.value2})
            json.String(word->c_str());
        json.EndArray(), json.EndArray(), json.EndArray();
    }
    json.EndArray();

    json.Key("notes"), json.StartArray();
    bool player = false, third = false; // a bar without voices keeps the camera where it is
    for (int bar = 0; bar < score.bars; bar++) {
        const int first = bar * Score::stepsPerBar, end = first + Score::stepsPerBar;
        auto sings = [&](const Singer& singer) {
            auto part = score.parts.find(singer.name);
            return part != score.parts.end() &&
                   std::any_of(part->second.begin(), part->second.end(), [&](const Tone& tone) {
                       return tone.step < end && tone.step + tone.length > first;
                   });
        };
        if (sings(singers[0]) || sings(singers[1]) || sings(singers[2])) {
            player = sings(singers[0]);
            third = !player && !sings(singers[1]);
        }
        json.StartObject();
        json.Key("sectionBeats"), json.Int(4);
        json.Key("mustHitSection"), json.Bool(player);
        json.Key("gfSection"), json.Bool(third);
        json.Key("altAnim"), json.Bool(false);
        json.Key("changeBPM"), json.Bool(false);
        json.Key("sectionNotes"), json.StartArray();
        for (const Singer& singer : singers) {
            for (const Tone& tone : singer.tones) {
                if (tone.step < first || tone.step >= end) continue;
                json.StartArray();
                write(json, milliseconds(score, tone.step));
                json.Int(tone.lane + singer.lanes);
                write(json, tone.length < holdFrom ? 0 : milliseconds(score, tone.length - 2));
                if (&singer == &singers[2] && !third) json.String("GF Sing");
                json.EndArray();
            }
        }
        json.EndArray(), json.EndObject();
    }
    json.EndArray(), json.EndObject();
    return text.GetString();
}
