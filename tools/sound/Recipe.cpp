/*
 * Turns a recipe's lines into voices placed in time, and these into scores. ReadRecipe feeds the
 * lines to one Reader, whose state carries over from line to line, so a tempo, instrument or
 * section must stand before the lines that use it. A voice line adds its repeats directly;
 * notation is only stored, and becomes voices when its section is played. Finish comes last and
 * copies the score for each member of a family. Errors start as plain RecipeErrors and get file
 * and line in ReadRecipe.
 */
#include "Recipe.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <sstream>

namespace {

// Notation of one instrument in one section: the tokens of its line.
struct Line {
    std::string instrument;
    std::vector<std::string> tokens;
};

struct Section {
    std::vector<Line> lines;
    size_t bar = 8;  // in steps
    // The longest line sets the section's length; Play repeats the others to fill it.
    size_t Steps() const {
        size_t steps = 0;
        for (const Line& line : lines) steps = std::max(steps, line.tokens.size());
        return steps;
    }
};

// Takes the text only if all of it is a number: "12x" stops after two of three characters and is
// refused. When stod throws, read stays 0, so text without a number and numbers out of range end
// in the same error.
double Number(const std::string& text) {
    size_t read = 0;
    double number = 0;
    try {
        number = std::stod(text, &read);
    } catch (const std::exception&) {
    }
    if (read == 0 || read != text.size()) throw RecipeError("not a number: " + text);
    return number;
}

// A note such as "c#5", or a number of Hz.
double Pitch(const std::string& text) {
    static const std::string Letters = "c d ef g a b";  // their places are semitones above c
    const size_t semitone = text.empty() ? std::string::npos : Letters.find(text[0]);
    // The blanks in Letters would match a blank, so that is ruled out. What doesn't begin with a
    // note's letter is read as Hz.
    if (semitone == std::string::npos || text[0] == ' ') return Number(text);
    size_t octave = 1;
    int shift = 0;
    // A b in second place is a flat only if an octave follows it, as in "eb4".
    if (text.size() > 1 && (text[1] == '#' || (text[1] == 'b' && text.size() > 2))) {
        shift = text[1] == '#' ? 1 : -1;
        octave = 2;
    }
    // Semitones above c4, of which a4 is the ninth. "c#5" gives 0 + 1 + 12 = 13, and 440 *
    // 2^(4/12) is about 554 Hz.
    const double key = static_cast<double>(semitone) + shift + 12 * (Number(text.substr(octave)) - 4);
    return 440 * std::pow(2, (key - 9) / 12);
}

// "c4>c5" glides, while text without an arrow gives the same value at both ends and so stays
// steady. The reader passed in decides whether notes are understood or plain numbers only.
Glide ReadGlide(const std::string& text, double (*read)(const std::string&)) {
    const size_t arrow = text.find('>');
    const double from = read(text.substr(0, arrow));
    return {from, arrow == std::string::npos ? from : read(text.substr(arrow + 1))};
}

Wave ReadWave(const std::string& text) {
    static const std::map<std::string, Wave> Waves{
        {"sine", Wave::Sine},   {"triangle", Wave::Triangle}, {"square", Wave::Square},
        {"saw", Wave::Saw},     {"noise", Wave::Noise},       {"fm", Wave::Fm},
        {"pluck", Wave::Pluck}, {"bell", Wave::Bell},         {"glass", Wave::Glass},
        {"wood", Wave::Wood},   {"flute", Wave::Flute}};
    const auto found = Waves.find(text);
    if (found == Waves.end()) throw RecipeError("no such wave: " + text);
    return found->second;
}

// A voice with its repeats: count, seconds between them, semitones from one to the next, which take turns.
struct VoiceLine {
    Voice voice;
    int repeat = 1;
    double every = 0.1;
    std::vector<double> steps{0};
};

// Reads "0,4,7" as three numbers. The result is never empty, which AddRepeats needs to take its
// steps in turn.
std::vector<double> Numbers(const std::string& text) {
    std::vector<double> numbers;
    std::istringstream parts(text);
    for (std::string part; std::getline(parts, part, ',');) numbers.push_back(Number(part));
    if (numbers.empty()) throw RecipeError("a number is missing");
    return numbers;
}

// The wave must come first; the rest may stand in any order, and a later word overrides an earlier
// one of the same name. A word without "=" is the pitch.
VoiceLine ReadVoice(std::istringstream& words) {
    static const std::map<std::string, double Voice::*> Values{
        {"at", &Voice::At},           {"length", &Voice::Length},  {"attack", &Voice::Attack}, {"decay", &Voice::Decay},
        {"release", &Voice::Release}, {"volume", &Voice::Volume},  {"pan", &Voice::Pan},       {"ratio", &Voice::Ratio},
        {"depth", &Voice::Depth},     {"vibrato", &Voice::Vibrato}};
    VoiceLine line;
    std::string word;
    if (!(words >> word)) throw RecipeError("a wave is missing");
    line.voice.Shape = ReadWave(word);
    while (words >> word) {
        const size_t equals = word.find('=');
        if (equals == std::string::npos) {
            line.voice.Pitch = ReadGlide(word, Pitch);
            continue;
        }
        const std::string name = word.substr(0, equals);
        const std::string value = word.substr(equals + 1);
        const auto number = Values.find(name);
        if (number != Values.end())
            line.voice.*number->second = Number(value);
        else if (name == "low")
            line.voice.Low = ReadGlide(value, Number);
        else if (name == "high")
            line.voice.High = ReadGlide(value, Number);
        else if (name == "repeat")
            line.repeat = static_cast<int>(Number(value));
        else if (name == "every")
            line.every = Number(value);
        else if (name == "step")
            line.steps = Numbers(value);
        else
            throw RecipeError("no such value: " + name);
    }
    return line;
}

// Twelve semitones double the pitch. Both ends get the same factor, so a glide keeps its interval.
void Transpose(Voice& voice, double semitones) {
    const double factor = std::pow(2, semitones / 12);
    voice.Pitch.From *= factor;
    voice.Pitch.To *= factor;
}

// The first repeat keeps the line's own time and pitch, and the steps add up from there: repeat=4
// with step=3,-2 sounds at 0, 3, 1 and 4 semitones.
void AddRepeats(const VoiceLine& line, std::vector<Voice>& voices) {
    double semitones = 0;
    for (int i = 0; i < line.repeat; ++i) {
        Voice voice = line.voice;
        voice.At += i * line.every;
        Transpose(voice, semitones);
        voices.push_back(voice);
        semitones += line.steps[i % line.steps.size()];
    }
}

// Holds everything known so far about one recipe. Call Read for each line in order, then Finish.
class Reader {
public:
    explicit Reader(std::string name) { m_score.Name = std::move(name); }

    void Read(const std::string& text) {
        std::istringstream words(text);
        std::string word;
        // Empty lines and comments change nothing.
        if (!(words >> word) || word[0] == '#') return;
        if (word == "voice") {
            AddRepeats(ReadVoice(words), m_score.Voices);
        } else if (word == "loudness") {
            m_score.Loudness = NextNumber(words);
        } else if (word == "reverb") {
            m_score.Reverb = NextNumber(words);
        } else if (word == "family") {
            ReadFamily(words);
        } else if (word == "tempo") {
            // Beats a minute, then steps a beat: "tempo 120 2" makes a beat of 0.5 s and steps of
            // 0.25 s. At least one step a beat is kept, so the division below is sound. Voices
            // already played keep their times.
            const double beat = 60 / NextNumber(words);
            m_beatSteps = std::max(1.0, NextNumber(words));
            m_stepLength = beat / m_beatSteps;
        } else if (word == "swing") {
            m_swing = NextNumber(words);
        } else if (word == "instrument") {
            words >> word;
            // Only the voice is kept, as repeats belong to voice lines.
            m_instruments[word] = ReadVoice(words).voice;
        } else if (word == "section") {
            words >> m_section;
            // Opens the section for the notation that follows. Naming a section again starts it
            // empty.
            m_sections[m_section] = {};
        } else if (word == "play") {
            while (words >> word) Play(word);
        } else if (!m_section.empty() && m_instruments.contains(word)) {
            // Instruments are looked up after all the fixed words, so one that is named like such
            // a word can't be reached here.
            ReadNotation(word, words);
        } else {
            throw RecipeError("no such word: " + word);
        }
    }

    std::vector<Score> Finish() {
        if (m_score.Voices.empty()) throw RecipeError("no voice");
        // Without a play line the time is still 0, which marks a sound that simply ends. Otherwise
        // this is the loop's length.
        m_score.Length = m_time;
        // Without a family there is one score, named after the file.
        if (m_family.empty()) return {m_score};
        std::vector<Score> scores;
        for (const auto& [name, semitones] : m_family) {
            Score score = m_score;
            score.Name = name;
            for (Voice& voice : score.Voices) Transpose(voice, semitones);
            scores.push_back(std::move(score));
        }
        return scores;
    }

private:
    static double NextNumber(std::istringstream& words) {
        std::string word;
        // If no word is left, the text stays empty and Number refuses it.
        words >> word;
        return Number(word);
    }

    void ReadFamily(std::istringstream& words) {
        for (std::string word; words >> word;) {
            const size_t equals = word.find('=');
            if (equals == std::string::npos) throw RecipeError("a member needs its semitones: " + word);
            m_family.emplace_back(word.substr(0, equals), Number(word.substr(equals + 1)));
        }
    }

    // A further line for the same instrument continues its tokens, so long notation can be split
    // over several lines.
    void ReadNotation(const std::string& instrument, std::istringstream& words) {
        std::vector<Line>& lines = m_sections[m_section].lines;
        auto line = std::find_if(lines.begin(), lines.end(), [&](const Line& l) { return l.instrument == instrument; });
        if (line == lines.end()) line = lines.insert(line, Line{instrument, {}});
        const size_t start = line->tokens.size();
        // Only the first bar is measured: "c4 - e4 - | g4 - c5 - |" gives 4. Counting from start
        // leaves out tokens of earlier lines.
        size_t bar = 0;  // the first one's steps
        for (std::string word; words >> word;) {
            if (word != "|")
                line->tokens.push_back(word);
            else if (bar == 0)
                bar = line->tokens.size() - start;
        }
        if (bar > 0) m_sections[m_section].bar = bar;
        // PlayStep takes the step modulo the number of tokens, which therefore must not be 0.
        if (line->tokens.empty()) throw RecipeError("no notes");
    }

    // Adds a section at the tune's end. Shorter lines start again until the section ends.
    void Play(const std::string& name) {
        const auto found = m_sections.find(name);
        if (found == m_sections.end()) throw RecipeError("no such section: " + name);
        const size_t steps = found->second.Steps();
        for (const Line& line : found->second.lines)
            for (size_t step = 0; step < steps; ++step) PlayStep(line, step, steps, found->second.bar);
        // The time moves on only after all lines are placed, so that they sound together.
        m_time += static_cast<double>(steps) * m_stepLength;
    }

    void PlayStep(const Line& line, size_t step, size_t steps, size_t bar) {
        const std::string& token = line.tokens[step % line.tokens.size()];
        if (token == "." || token == "-") return;
        // Counts the note's own step and each "-" after it: "c4 - - ." is held for 3. The
        // section's end cuts a note off, even if its line would go on when it starts again.
        size_t held = 1;
        while (step + held < steps && line.tokens[(step + held) % line.tokens.size()] == "-") ++held;

        // "c4+e4+g4" is a chord of three voices, and "x" plays the instrument at its own pitch.
        std::istringstream notes(token);
        for (std::string note; std::getline(notes, note, '+');) {
            Voice voice = m_instruments[line.instrument];
            if (note != "x") voice.Pitch = ReadGlide(note, Pitch);
            // Swing delays every second step: with steps of 0.25 s and a swing of 0.2, the odd
            // ones come 0.05 s late.
            voice.At = m_time + static_cast<double>(step) * m_stepLength + (step % 2 == 1 ? m_swing * m_stepLength : 0);
            // What rings by itself keeps ringing; the rest ends with its steps.
            if (voice.Decay == 0) voice.Length = static_cast<double>(held) * m_stepLength;
            // A bar begins strongest, and a beat is stronger than what lies between.
            const size_t place = step % bar;
            // With a bar of 8 and 2 steps a beat, step 0 gets 1, steps 2, 4 and 6 get 0.92, and
            // the odd ones 0.82.
            voice.Volume *= place == 0 ? 1.0 : std::fmod(place, m_beatSteps) == 0 ? 0.92 : 0.82;
            // Nobody plays like a clock: notes are up to 6 ms late, and a little stronger or weaker.
            const auto number = static_cast<double>(m_score.Voices.size());
            voice.At += 0.006 * std::fmod(number * 0.618, 1);
            voice.Volume *= 0.94 + 0.12 * std::fmod(number * 0.755, 1);
            m_score.Voices.push_back(voice);
        }
    }

    Score m_score;
    std::vector<std::pair<std::string, double>> m_family;
    std::map<std::string, Voice> m_instruments;
    std::map<std::string, Section> m_sections;
    // The section that notation goes to; empty until the first one is opened.
    std::string m_section;
    // This and the step length match "tempo 120 2", for recipes that name no tempo.
    double m_beatSteps = 2;
    double m_stepLength = 0.25;  // seconds
    double m_swing = 0;          // how late the second of two steps comes, in steps
    // Where the next played section begins, in seconds.
    double m_time = 0;
};

}  // namespace

std::vector<Score> ReadRecipe(const std::filesystem::path& file) {
    std::ifstream stream(file);
    if (!stream) throw RecipeError(file.string() + ": can't be read");
    Reader reader(file.stem().string());
    int number = 0;
    try {
        for (std::string line; std::getline(stream, line);) {
            ++number;
            reader.Read(line);
        }
        // Finish stands inside the try as well, so a recipe without voices is reported with the
        // number of its last line.
        return reader.Finish();
    } catch (const RecipeError& error) {
        throw RecipeError(file.string() + ":" + std::to_string(number) + ": " + error.what());
    }
}
