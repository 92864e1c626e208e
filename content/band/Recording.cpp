#include "Recording.h"

#include "Instruments.h"
#include "Score.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

/// Hands are never quite even: 0 to 1, another for each stroke.
double loose(uint32_t stroke) { return double((stroke * 2654435761u >> 8) % 1000) / 1000; }

double decibels(double value) { return std::pow(10, value / 20); }

/// A track and what of it goes out into the room.
struct Microphone {
    Sound& track;
    Sound echo = Sound(track.size());
};

void perform(const Score& score, const Instrument& instrument, const std::vector<Tone>& tones, double gain,
             int passes, Microphone& microphone) {
    const int players = instrument.width > 0 ? 2 : 1;
    int finger = 0;
    for (size_t i = 0; i < tones.size(); i++) {
        const Tone& tone = tones[i];
        finger = i && tones[i - 1].step == tone.step ? finger + 1 : 0;
        const uint32_t number = uint32_t(2 * i + 1);
        const double strength =
            tone.strength * (instrument.role == Role::voice ? 1 : 0.92 + 0.12 * loose(number));
        const double late =
            finger * instrument.strum + (instrument.role == Role::chords ? 0.004 * loose(number + 1) : 0);
        const double level = gain * std::pow(strength, 1.5) / std::sqrt(players);
        for (int player = 0; player < players; player++) {
            const Samples samples =
                instrument.play({tone.pitch ? 440 * std::pow(2, (tone.pitch - 69) / 12.0) : 0,
                                 score.seconds(tone.length), strength, tone.lane, number + uint32_t(player)});
            const double place =
                std::clamp(instrument.place + (player ? 1 : -1) * instrument.width, -1.0, 1.0);
            for (int pass = 0; pass < passes; pass++) {
                const double seconds =
                    score.seconds(tone.step + pass * score.bars * Score::stepsPerBar) + late;
                const size_t start = size_t(std::lround(seconds * sampleRate));
                microphone.track.add(samples, start, level, place);
                microphone.echo.add(samples, start, level * instrument.room, place);
            }
        }
    }
}

} // namespace

Recording::Recording(const Score& score, int passes) {
    const double seconds = score.seconds(score.bars * Score::stepsPerBar);
    for (Sound* track : {&band, &player, &opponent})
        *track = Sound(size_t(std::lround(seconds * sampleRate)) * size_t(passes));
    Microphone microphones[] = {{band}, {player}, {opponent}};
    for (const auto& [performer, tones] : score.parts) {
        const Instrument& instrument = *findInstrument(performer);
        const auto mix = score.mix.find(performer);
        const double gain = decibels(instrument.loudness) * (mix == score.mix.end() ? 1 : mix->second);
        perform(score, instrument, tones, gain, passes,
                microphones[instrument.role != Role::voice ? 0
                            : performer == "bf"            ? 1
                                                           : 2]);
    }
    for (const Microphone& microphone : microphones) microphone.track.add(room(microphone.echo), 1);
}

void Recording::master() {
    compress(band);
    for (Sound* track : {&band, &player, &opponent}) {
        const double loudness = track->loudness();
        if (loudness > 0) track->scale(decibels(-15.5) / loudness);
        limit({track}, decibels(-6));
    }
    duck(band, {&player, &opponent});
    limit({&band, &player, &opponent}, decibels(-1.6));
}
