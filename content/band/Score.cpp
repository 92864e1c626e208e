#include "Score.h"

#include "Instruments.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <istream>
#include <sstream>

namespace {

using Words = std::vector<std::string>;

Words split(const std::string& line) {
    std::istringstream stream(line);
    Words words;
    for (std::string word; stream >> word && word != "#";) words.push_back(word);
    return words;
}

std::vector<std::string> cut(const std::string& text, char separator) {
    std::vector<std::string> parts;
    std::istringstream stream(text);
    for (std::string part; std::getline(stream, part, separator);) parts.push_back(part);
    return parts;
}

std::string trim(const std::string& text) {
    size_t first = text.find_first_not_of(' '), last = text.find_last_not_of(' ');
    return first == std::string::npos ? "" : text.substr(first, last - first + 1);
}

double number(const std::string& text) {
    char* end = nullptr;
    double value = std::strtod(text.c_str(), &end);
    if (text.empty() || *end) throw ScoreError("\"" + text + "\" is not a number");
    return value;
}

/// Read a note's letter and signs from the start of a text: C is 0, B 11. The rest stays in the text.
int pitchClass(std::string& text) {
    static const std::string letters = "C D EF G A B";
    size_t place = text.empty() ? std::string::npos : letters.find(text[0]);
    if (place == std::string::npos || text[0] == ' ') throw ScoreError("\"" + text + "\" is not a note");
    int value = int(place);
    size_t used = 1;
    for (; used < text.size() && (text[used] == '#' || text[used] == 'b'); used++)
        value += text[used] == '#' ? 1 : -1;
    text.erase(0, used);
    return (value + 12) % 12;
}

struct Chord {
    explicit Chord(std::string text) {
        static const std::map<std::string, std::vector<int>> kinds = {
            {"", {0, 4, 7}},         {"m", {0, 3, 7}},         {"5", {0, 7}},
            {"7", {0, 4, 7, 10}},    {"m7", {0, 3, 7, 10}},    {"maj7", {0, 4, 7, 11}},
            {"6", {0, 4, 7, 9}},     {"m6", {0, 3, 7, 9}},     {"sus2", {0, 2, 7}},
            {"sus4", {0, 5, 7}},     {"7sus4", {0, 5, 7, 10}}, {"add9", {0, 2, 4, 7}},
            {"madd9", {0, 2, 3, 7}}, {"dim", {0, 3, 6}},       {"aug", {0, 4, 8}}};
        std::string whole = text;
        root = bass = pitchClass(text);
        if (size_t slash = text.find('/'); slash != std::string::npos) {
            std::string low = text.substr(slash + 1);
            bass = pitchClass(low);
            text.erase(slash);
        }
        auto kind = kinds.find(text);
        if (kind == kinds.end()) throw ScoreError("unknown chord \"" + whole + "\"");
        intervals = kind->second;
    }

    int root = 0, bass = 0;
    std::vector<int> intervals;
};

/// The chord's tones within an octave, laid so that they move as little as possible from the last ones.
std::vector<int> voice(const Chord& chord, const std::vector<int>& last, int middle) {
    std::vector<int> best;
    double least = 1e9;
    for (int bottom = middle - 10; bottom <= middle + 3; bottom++) {
        std::vector<int> tones;
        for (int interval : chord.intervals) {
            int above = ((chord.root + interval - bottom) % 12 + 12) % 12;
            tones.push_back(bottom + above);
        }
        std::sort(tones.begin(), tones.end());
        if (tones.front() != bottom) continue;
        double center = 0, moved = 0;
        for (int tone : tones) center += double(tone) / double(tones.size());
        for (int tone : tones) {
            int nearest = 12;
            for (int before : last) nearest = std::min(nearest, std::abs(tone - before));
            if (!last.empty()) moved += nearest;
        }
        double cost = moved + 0.4 * std::abs(center - middle);
        for (size_t i = 1; i < tones.size(); i++)
            if (tones[i] - tones[i - 1] == 1) cost += 6; // a semitone grates
        if (cost < least) {
            least = cost;
            best = tones;
        }
    }
    return best;
}

double accent(int step) {
    return step % Score::stepsPerBar == 0 ? 1 : step % 4 == 0 ? 0.94 : step % 2 == 0 ? 0.88 : 0.82;
}

struct Melody {
    int steps = 0;
    std::vector<Tone> tones;
};

struct Act {
    std::string performer, melody;
    bool below; ///< as the second voice
};

struct Line {
    const Chord& chordAt(int step) const {
        const std::vector<Chord>& bar = bars[size_t(step / Score::stepsPerBar)];
        return bar[size_t(step % Score::stepsPerBar) * bar.size() / Score::stepsPerBar];
    }

    std::string groove;
    std::vector<std::vector<Chord>> bars;
    std::vector<Act> acts;
};

using Groove = std::map<std::string, std::string>; ///< pattern by performer

struct Reader {
    explicit Reader(Score& result) : score(result) {}

    void read(std::istream& text) {
        std::string line;
        while (std::getline(text, line)) {
            Words words = split(line);
            if (words.empty()) continue;
            try {
                if (line[0] == ' ')
                    continueCommand(line, words);
                else
                    startCommand(line, words);
            } catch (const ScoreError& error) {
                throw ScoreError("in \"" + trim(line) + "\": " + error.what());
            }
        }
    }

    void startCommand(const std::string& line, const Words& words) {
        command = words[0];
        auto word = [&](size_t index) {
            if (index >= words.size()) throw ScoreError("a word is missing");
            return words[index];
        };
        if (command == "title")
            score.title = trim(line.substr(5));
        else if (command == "bpm")
            score.bpm = number(word(1));
        else if (command == "length")
            length = number(word(1));
        else if (command == "speed")
            score.speed = {number(word(1)), number(word(2)), number(word(3))};
        else if (command == "mix")
            score.mix[word(1)] = number(word(2));
        else if (command == "scale" || command == "mode") {
            std::vector<int>& tones = command == "scale" ? scale : mode;
            tones.clear();
            if (command == "scale") letters.clear();
            for (size_t i = 1; i < words.size(); i++) {
                std::string note = words[i];
                tones.push_back(pitchClass(note));
                if (command == "scale") letters[words[i][0]] = tones.back();
            }
        } else if (command == "phrase") {
            melody = &melodies[word(1)];
            *melody = {};
            for (int lane = 0; lane < 4; lane++) {
                std::string note = word(size_t(lane) + 2);
                lanes[lane] = pitchClass(note);
                lanes[lane] += 12 * (int(number(note)) + 1);
                if (lane && lanes[lane] <= lanes[lane - 1]) throw ScoreError("tones have to rise");
            }
        } else if (command == "tune") {
            melody = &melodies[word(1)];
            *melody = {};
        } else if (command == "groove") {
            groove = &grooves[word(1)];
            if (words.size() > 2) *groove = find(grooves, words[2]);
        } else if (command == "form")
            form.clear();
        else if (command == "event") {
            auto parts = cut(line.substr(line.find(word(2))), '|');
            parts.resize(3);
            auto at = cut(word(1), '.');
            if (at.size() != 2) throw ScoreError("an event stands at a bar and a beat");
            int step = int(number(at[0]) - 1) * Score::stepsPerBar + int(number(at[1]) - 1) * 4;
            score.events.push_back({step, trim(parts[0]), trim(parts[1]), trim(parts[2])});
        } else if (command == "backwards") {
            backwards = true;
            score.events.clear(); // they stood at other places
        } else
            throw ScoreError("unknown command");
    }

    void continueCommand(const std::string& line, const Words& words) {
        if (command == "phrase" || command == "tune") {
            for (const std::string& bar : words) addBar(bar, command == "phrase");
        } else if (command == "groove") {
            const bool more = words[0].size() == Score::stepsPerBar; // the row above goes on
            if (!more) row = words[0];
            if (!findInstrument(row)) throw ScoreError("nobody is called " + row);
            std::string pattern = more ? (*groove)[row] : "";
            for (size_t i = more ? 0 : 1; i < words.size(); i++) pattern += words[i];
            if (pattern.size() % Score::stepsPerBar) throw ScoreError("a bar has 16 steps");
            if (pattern.empty())
                groove->erase(row);
            else
                (*groove)[row] = pattern;
        } else if (command == "form")
            addLine(line);
        else
            throw ScoreError("this belongs to nothing");
    }

    void addBar(const std::string& bar, bool sung) {
        if (bar.size() != Score::stepsPerBar) throw ScoreError("a bar has 16 steps");
        for (char character : bar) {
            int step = melody->steps++;
            if (character == '.') continue;
            if (character == '-') {
                if (melody->tones.empty() || melody->tones.back().step + melody->tones.back().length != step)
                    throw ScoreError("nothing to hold");
                melody->tones.back().length++;
                continue;
            }
            Tone tone{step, 1, 0, accent(step), -1};
            if (sung) {
                if (character < '1' || character > '4') throw ScoreError("a phrase has tones 1 to 4");
                tone.lane = character - '1';
                tone.pitch = lanes[tone.lane];
            } else
                tone.pitch = letter(character);
            melody->tones.push_back(tone);
        }
    }

    int letter(char character) const {
        bool high = character >= 'a';
        auto note = letters.find(high ? char(character - 'a' + 'A') : character);
        if (note == letters.end()) throw ScoreError("a tune has letters of the scale");
        return note->second + (high ? 72 : 60);
    }

    void addLine(const std::string& line) {
        size_t colon = line.find(':');
        Words words = split(line.substr(0, colon));
        if (words.size() < 2) throw ScoreError("a line has a groove and chords");
        Line result;
        result.groove = words[0];
        find(grooves, words[0]);
        for (size_t i = 1; i < words.size(); i++) {
            result.bars.emplace_back();
            for (const std::string& chord : cut(words[i], ',')) result.bars.back().emplace_back(chord);
        }
        if (colon != std::string::npos) {
            for (const std::string& act : cut(line.substr(colon + 1), ',')) {
                Words parts = split(act);
                const bool below = parts.size() == 3 && parts[1] == "below";
                if (parts.size() != (below ? 3 : 2)) throw ScoreError("an act is a performer and a phrase");
                if (!findInstrument(parts[0])) throw ScoreError("nobody is called " + parts[0]);
                if (find(melodies, parts.back()).steps != int(result.bars.size()) * Score::stepsPerBar)
                    throw ScoreError(parts.back() + " is of another length");
                result.acts.push_back({parts[0], parts.back(), below});
            }
        }
        form.push_back(std::move(result));
    }

    template<class T> const T& find(const std::map<std::string, T>& all, const std::string& name) const {
        auto found = all.find(name);
        if (found == all.end()) throw ScoreError("there is no " + name);
        return found->second;
    }

    void perform() {
        if (backwards) turnRound();
        std::map<std::string, std::vector<int>> hands; // how each performer held the last chord
        for (size_t i = 0; i < form.size(); i++) {
            const Line& line = form[i];
            int start = score.bars * Score::stepsPerBar;
            const Chord& next = form[(i + 1) % form.size()].bars.front().front();
            for (const auto& [performer, pattern] : find(grooves, line.groove))
                accompany(*findInstrument(performer), pattern, line, start, next, hands[performer]);
            for (const Act& act : line.acts) {
                for (Tone tone : melodies[act.melody].tones) {
                    if (act.below) tone.pitch = below(tone.pitch, line.chordAt(tone.step));
                    tone.step += start;
                    tone.pitch += findInstrument(act.performer)->transposed;
                    score.parts[act.performer].push_back(tone);
                }
            }
            score.bars += int(line.bars.size());
        }
        if (length > 0) score.bpm = 15 * Score::stepsPerBar * score.bars / length;
        for (auto& [performer, tones] : score.parts) {
            if (!mode.empty() && findInstrument(performer)->role != Role::drum)
                for (Tone& tone : tones) tone.pitch = inMode(tone.pitch);
            std::stable_sort(tones.begin(), tones.end(),
                             [](const Tone& a, const Tone& b) { return a.step < b.step; });
        }
    }

    void accompany(const Instrument& instrument, const std::string& pattern, const Line& line, int start,
                   const Chord& next, std::vector<int>& hand) {
        std::vector<Tone>& part = score.parts[instrument.name];
        size_t sounding = 0; // how many tones a "-" holds
        const Chord* held = nullptr;
        int steps = int(line.bars.size()) * Score::stepsPerBar;
        for (int step = 0; step < steps; step++) {
            char character = pattern[size_t(step) % pattern.size()];
            const Chord& chord = line.chordAt(step);
            if (character == '-') {
                for (size_t i = part.size() - sounding; i < part.size(); i++) part[i].length++;
                continue;
            }
            sounding = 0;
            if (character == '.') continue;

            Tone tone{start + step, 1, 0, accent(step), -1};
            if (character == 'X' || character == 'x' || character == 'o')
                tone.strength = character == 'X' ? 1 : character == 'x' ? 0.8 : 0.5;
            if (instrument.role == Role::drum) {
                part.push_back(tone);
                sounding = 1;
            } else if (instrument.role == Role::bass) {
                int later = step;
                while (later < steps && &line.chordAt(later) == &chord) later++;
                tone.pitch =
                    bass(character, chord, later < steps ? line.chordAt(later) : next, instrument.transposed);
                part.push_back(tone);
                sounding = 1;
            } else {
                if (&chord != held) hand = voice(chord, hand, instrument.transposed);
                held = &chord;
                int size = int(hand.size());
                int first = std::isdigit(character) ? character - '1' : 0;
                int count = std::isdigit(character) ? 1 : instrument.fingers;
                for (int finger = first; finger < first + count; finger++) {
                    tone.pitch = hand[size_t(finger % size)] + finger / size * 12;
                    part.push_back(tone);
                }
                sounding = size_t(count);
            }
        }
    }

    /// The next tone of the chord that is at least a third lower.
    static int below(int pitch, const Chord& chord) {
        for (int tone = pitch - 3;; tone--)
            for (int interval : chord.intervals)
                if ((tone - chord.root - interval) % 12 == 0) return tone;
    }

    int bass(char character, const Chord& chord, const Chord& next, int lowest) const {
        auto low = [&](int tone) { return lowest + ((tone - lowest) % 12 + 12) % 12; };
        const std::vector<int>& intervals = chord.intervals;
        int root = low(chord.bass);
        switch (character) {
        case '3': return low(chord.root + (intervals.size() > 2 ? intervals[1] : 0));
        case '5': return low(chord.root + (intervals.size() > 2 ? intervals[2] : intervals[1]));
        case '7': return low(chord.root + intervals.back());
        case '8': return root + 12;
        case 'a': { // the tone of the scale below the next root
            int target = low(next.bass), tone = target - 1;
            auto known = [&] { return std::find(scale.begin(), scale.end(), tone % 12) != scale.end(); };
            while (!known() && tone > target - 3) tone--;
            return tone;
        }
        default: return root;
        }
    }

    int inMode(int pitch) const {
        for (size_t i = 0; i < std::min(scale.size(), mode.size()); i++)
            if (pitch % 12 == scale[i]) return pitch + (mode[i] - scale[i] + 18) % 12 - 6;
        return pitch;
    }

    void turnRound() {
        std::reverse(form.begin(), form.end());
        for (Line& line : form) {
            std::reverse(line.bars.begin(), line.bars.end());
            for (auto& bar : line.bars) std::reverse(bar.begin(), bar.end());
        }
        for (auto& [name, tune] : melodies) {
            for (Tone& tone : tune.tones) {
                tone.step = tune.steps - tone.step - tone.length;
                tone.strength = accent(tone.step);
            }
            std::reverse(tune.tones.begin(), tune.tones.end());
        }
    }

    Score& score;
    std::vector<int> scale, mode;
    std::map<char, int> letters;
    std::map<std::string, Melody> melodies;
    std::map<std::string, Groove> grooves = {{"rest", {}}};
    std::vector<Line> form;
    bool backwards = false;
    double length = 0;

    std::string command; // what indented lines go on with
    Melody* melody = nullptr;
    Groove* groove = nullptr;
    std::string row;
    int lanes[4] = {};
};

} // namespace

Score::Score(std::istream& text) {
    Reader reader(*this);
    reader.read(text);
    reader.perform();
}
