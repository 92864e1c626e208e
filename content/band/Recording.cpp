#include "Recording.h"

#include "Instruments.h"
#include "Score.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

double decibels(double value) { return std::pow(10, value / 20); }

} // namespace

Recording::Recording(const Score& score, int passes) {
    const size_t length = size_t(std::lround(score.seconds(score.bars * Score::stepsPerBar) * sampleRate));
    for (Sound* track : {&band, &player, &opponent}) *track = Sound(length * size_t(passes));
    std::map<Sound*, Sound> echoes;
    for (const auto& [performer, tones] : score.parts) {
        const Instrument& instrument = *findInstrument(performer);
        Sound& track = instrument.role != Role::voice ? band : performer == "bf" ? player : opponent;
        Sound& echo = echoes.try_emplace(&track, track.size()).first->second;
        const auto mix = score.mix.find(performer);
        const double loudness = decibels(instrument.loudness) * (mix == score.mix.end() ? 1 : mix->second);
        const int players = instrument.width > 0 ? 2 : 1;
        int finger = 0;
        for (size_t i = 0; i < tones.size(); i++) {
            const Tone& tone = tones[i];
            finger = i && tones[i - 1].step == tone.step ? finger + 1 : 0;
            const double seconds = score.seconds(tone.step) + finger * instrument.strum;
            for (int one = 0; one < players; one++) {
                const Samples samples = instrument.play(
                    {tone.pitch ? 440 * std::pow(2, (tone.pitch - 69) / 12.0) : 0, score.seconds(tone.length),
                     tone.strength, tone.lane, uint32_t(2 * i) + uint32_t(one) + 1});
                const double gain = loudness * std::pow(tone.strength, 1.5) / std::sqrt(players);
                const double place =
                    std::clamp(instrument.place + (one ? 1 : -1) * instrument.width, -1.0, 1.0);
                for (int pass = 0; pass < passes; pass++) {
                    const size_t start = size_t(std::lround(seconds * sampleRate)) + length * size_t(pass);
                    track.add(samples, start, gain, place);
                    echo.add(samples, start, gain * instrument.room, place);
                }
            }
        }
    }
    for (const auto& [track, echo] : echoes) track->add(room(echo), 1);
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
