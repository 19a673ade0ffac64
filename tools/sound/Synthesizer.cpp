#include "Synthesizer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <optional>
#include <span>
#include <utility>

namespace {

constexpr double Turn = 2 * std::numbers::pi;
constexpr double HighestSample = 0.95;

// The sine of so many turns. Reading it between the points of a table costs a fifth of calculating it.
double Sine(double turns) {
    constexpr int Points = 4096;
    static const std::array<double, Points + 1> Table = [] {
        std::array<double, Points + 1> table;
        for (int i = 0; i <= Points; ++i) table[i] = std::sin(Turn * i / Points);
        return table;
    }();
    const double place = (turns - std::floor(turns)) * Points;
    const int point = std::min(static_cast<int>(place), Points - 1);
    return std::lerp(Table[point], Table[point + 1], place - point);
}

double At(const Glide& glide, double part) {
    return glide.From == glide.To || glide.From <= 0 ? glide.To : glide.From * std::pow(glide.To / glide.From, part);
}

// White noise that is the same in every build.
class NoiseSource {
public:
    double Next() {
        m_state = m_state * 1664525u + 1013904223u;
        return static_cast<double>(static_cast<int32_t>(m_state)) / 2147483648.0;
    }

private:
    uint32_t m_state = 20261222;
};

// A struck body sounds in several tones at once; the higher ones die sooner. All are in tune with each other, so that
// chords of them stay sweet.
struct Partial {
    double ratio;
    double volume;
    double decay;  // in units of the voice's
};
constexpr std::array<Partial, 5> BellPartials{
    {{1, 1, 1}, {2, 0.5, 0.7}, {3, 0.22, 0.45}, {4, 0.14, 0.3}, {6.7, 0.07, 0.08}}};
constexpr std::array<Partial, 3> GlassPartials{{{1, 1, 1}, {3, 0.3, 0.6}, {6, 0.12, 0.3}}};
constexpr std::array<Partial, 3> WoodPartials{{{1, 1, 1}, {4, 0.35, 0.28}, {10, 0.1, 0.1}}};
// A blown pipe holds its tones together.
constexpr std::array<Partial, 4> FlutePartials{{{1, 1, 1}, {2, 0.34, 1}, {3, 0.16, 1}, {4, 0.05, 1}}};

std::span<const Partial> PartialsOf(Wave shape) {
    switch (shape) {
        case Wave::Bell:
            return BellPartials;
        case Wave::Glass:
            return GlassPartials;
        case Wave::Wood:
            return WoodPartials;
        case Wave::Flute:
            return FlutePartials;
        default:
            return {};
    }
}

// What falls to a tenth in each `decay` seconds keeps this much from one sample to the next.
double Kept(double decay) {
    return decay <= 0 ? 1 : std::pow(10, -1 / (decay * SampleRate));
}

// One pole each: enough to take the edge off a wave, or the rumble from a noise.
class Filters {
public:
    double Next(double sample, double low, double high) {
        if (low > 0) {
            const double step = m_lowStep.Of(low);
            m_low1 += step * (sample - m_low1);
            m_low2 += step * (m_low1 - m_low2);
            sample = m_low2;
        }
        if (high > 0) {
            m_high += m_highStep.Of(high) * (sample - m_high);
            sample -= m_high;
        }
        return sample;
    }

private:
    // Most limits stand still.
    struct Step {
        double limit = 0, step = 0;
        double Of(double wanted) {
            if (wanted != limit) step = 1 - std::exp(-Turn * (limit = wanted) / SampleRate);
            return step;
        }
    };
    Step m_lowStep, m_highStep;
    double m_low1 = 0, m_low2 = 0, m_high = 0;
};

// A plucked string: a wave that runs round, and loses a little of its edge each time.
class String {
public:
    explicit String(double pitch) {
        // Softening holds the wave up for half a sample. The rest of a round is no whole number either: the last part
        // of it, between 0.1 and 1.1 samples, comes from a filter, or high notes would be out of tune.
        const double round = std::max(4.0, SampleRate / pitch) - 0.5;
        m_wave.resize(static_cast<size_t>(round - 0.1));
        const double rest = round - static_cast<double>(m_wave.size());
        m_hold = (1 - rest) / (1 + rest);
        // Plucked at a sixth of its length. Each tone has its strength from that, so that all notes are alike.
        constexpr int Tones = 40;
        const size_t size = m_wave.size();
        for (size_t tone = 1; tone <= std::min<size_t>(Tones, size / 3); ++tone)
            for (size_t i = 0; i < size; ++i)
                m_wave[i] += Sine(static_cast<double>(tone) / 12) / static_cast<double>(tone) *
                             Sine(static_cast<double>(tone * i) / static_cast<double>(size));
    }
    double Next() {
        const double sample = m_wave[m_place];
        const double soft = 0.4995 * (sample + std::exchange(m_last, sample));
        const double held = m_hold * (soft - m_held) + m_lastSoft;
        m_lastSoft = soft;
        m_wave[m_place] = m_held = held;
        m_place = (m_place + 1) % m_wave.size();
        return sample;
    }

private:
    std::vector<double> m_wave;
    size_t m_place = 0;
    double m_hold = 0, m_last = 0, m_lastSoft = 0, m_held = 0;
};

class Oscillator {
public:
    explicit Oscillator(const Voice& voice) : m_voice(voice) {
        if (voice.Shape == Wave::Pluck) m_string.emplace(voice.Pitch.From);
        if (voice.Shape == Wave::Fm) m_tones.push_back({voice.Ratio, voice.Depth, Kept(voice.Decay * 0.6)});
        // The voice itself falls, too: what is left to a tone is to fall faster.
        for (const Partial& partial : PartialsOf(voice.Shape))
            m_tones.push_back(
                {partial.ratio, partial.volume * 0.6, Kept(voice.Decay * partial.decay) / Kept(voice.Decay)});
    }

    double Next(double pitch) {
        m_phase += pitch / SampleRate;
        switch (m_voice.Shape) {
            case Wave::Sine:
                return Sine(m_phase);
            case Wave::Triangle:
                return 4 * std::abs(m_phase - std::floor(m_phase) - 0.5) - 1;
            case Wave::Square:
                return Odd(pitch);
            case Wave::Saw:
                return AllTones(pitch);
            case Wave::Noise:
                return m_noise.Next();
            case Wave::Fm: {
                Tone& bend = m_tones.front();
                bend.volume *= bend.kept;
                return Sine(m_phase + bend.volume * Sine(m_phase * bend.ratio) / Turn);
            }
            case Wave::Pluck:
                return m_string->Next();
            case Wave::Flute:
                return Struck(pitch) + Breath(pitch);
            default:
                return Struck(pitch);
        }
    }

private:
    struct Tone {
        double ratio, volume, kept;
    };

    // Sums of tones below the limit of hearing, so that high notes stay clean.
    double Odd(double pitch) const {
        double sum = 0;
        for (int tone = 1; tone <= 15 && tone * pitch < 16000; tone += 2) sum += Sine(tone * m_phase) / tone;
        return sum;
    }
    double AllTones(double pitch) const {
        double sum = 0;
        for (int tone = 1; tone <= 16 && tone * pitch < 16000; ++tone) sum += Sine(tone * m_phase) / tone;
        return sum * 0.7;
    }
    double Struck(double pitch) {
        double sum = 0;
        for (Tone& tone : m_tones) {
            tone.volume *= tone.kept;
            if (tone.ratio * pitch < 18000) sum += tone.volume * Sine(m_phase * tone.ratio);
        }
        return sum;
    }
    // Air around the tone, most of it as the note begins.
    double Breath(double pitch) {
        m_breath = 0.03 + (m_breath - 0.03) * 0.9995;
        return m_breath * m_air.Next(m_noise.Next(), 2 * pitch, pitch);
    }

    const Voice& m_voice;
    std::vector<Tone> m_tones;
    std::optional<String> m_string;
    NoiseSource m_noise;
    Filters m_air;
    double m_breath = 0.2;
    double m_phase = 0;
};

void AddVoice(const Voice& voice, bool loop, Recording& recording) {
    Oscillator oscillator(voice);
    Filters filters;
    const double left = voice.Volume * std::sqrt((1 - voice.Pan) / 2) * std::numbers::sqrt2;
    const double right = voice.Volume * std::sqrt((1 + voice.Pan) / 2) * std::numbers::sqrt2;
    const auto start = static_cast<size_t>(voice.At * SampleRate);
    const auto count = static_cast<size_t>(voice.Length * SampleRate);
    const double kept = Kept(voice.Decay);
    double fallen = 1;
    for (size_t i = 0; i < count; ++i, fallen *= kept) {
        const double time = static_cast<double>(i) / SampleRate;
        const double part = time / voice.Length;
        const double bend = voice.Vibrato == 0 ? 0 : voice.Vibrato * Sine(5 * time) * std::min(1.0, time * 4);
        const double pitch = At(voice.Pitch, part) * (bend == 0 ? 1 : std::pow(2, bend / 12));
        const double envelope = std::min(1.0, time / std::max(voice.Attack, 1e-4)) * fallen *
                                std::min(1.0, (voice.Length - time) / std::max(voice.Release, 1e-4));
        const double sample =
            filters.Next(oscillator.Next(pitch), At(voice.Low, part), At(voice.High, part)) * envelope;
        size_t place = start + i;
        if (loop) place %= recording.Left.size();
        if (place >= recording.Left.size()) break;
        recording.Left[place] += static_cast<float>(sample * left);
        recording.Right[place] += static_cast<float>(sample * right);
    }
}

// A small room: eight echoes that run into each other, softened, the two sides a little apart.
class Room {
public:
    explicit Room(int spread) {
        constexpr std::array<int, 8> Delays{1116, 1188, 1277, 1356, 1422, 1491, 1557, 1617};
        for (size_t i = 0; i < m_echoes.size(); ++i) m_echoes[i].samples.resize(Delays[i] + spread);
        constexpr std::array<int, 4> Smears{556, 341, 225, 97};
        for (size_t i = 0; i < m_smears.size(); ++i) m_smears[i].samples.resize(Smears[i] + spread);
    }
    float Next(float sample) {
        float sum = 0;
        for (Delay& echo : m_echoes) {
            const float old = echo.samples[echo.place];
            echo.damped = old * 0.75f + echo.damped * 0.25f;
            echo.Push(sample + echo.damped * 0.8f);
            sum += old;
        }
        for (Delay& smear : m_smears) {
            const float old = smear.samples[smear.place];
            const float held = sum + old * 0.6f;
            smear.Push(held);
            sum = old - held * 0.6f;
        }
        return sum * 0.24f;
    }

private:
    struct Delay {
        std::vector<float> samples;
        size_t place = 0;
        float damped = 0;
        void Push(float sample) {
            samples[place] = sample;
            place = (place + 1) % samples.size();
        }
    };
    std::array<Delay, 8> m_echoes;
    std::array<Delay, 4> m_smears;
};

// For a loop the room is heard in its second round, when it rings as it will ever after.
void AddRoom(std::vector<float>& samples, double strength, bool loop, int spread) {
    Room room(spread);
    if (loop)
        for (float sample : samples) room.Next(sample);
    for (float& sample : samples) sample += static_cast<float>(strength) * room.Next(sample);
}

// An ear hears high tones better than low ones: the weighting of ITU-R BS.1770, at our sample rate.
class Ear {
public:
    static constexpr double GainAt1000 = 0.69;  // dB, at 1000 Hz

    double Next(double sample) { return m_rumble.Next(m_head.Next(sample)); }

private:
    struct Filter {
        double b0, b1, b2, a1, a2;
        double state1 = 0, state2 = 0;
        double Next(double sample) {
            const double result = b0 * sample + state1;
            state1 = b1 * sample - a1 * result + state2;
            state2 = b2 * sample - a2 * result;
            return result;
        }
    };
    Filter m_head{1.530841, -2.650980, 1.169079, -1.663655, 0.712595};
    Filter m_rumble{1.000000, -2.000000, 1.000000, -1.989170, 0.989199};
};

double LastEnd(const Score& score) {
    double end = 0;
    for (const Voice& voice : score.Voices) end = std::max(end, voice.At + voice.Length);
    return end + (score.Reverb > 0 ? 0.6 : 0.0);
}

// Bends what is louder than a limit below full volume, and leaves the rest alone.
float Limit(double sample) {
    constexpr double Knee = 0.7;
    const double size = std::abs(sample);
    if (size <= Knee) return static_cast<float>(sample);
    const double room = HighestSample - Knee;
    return static_cast<float>(std::copysign(Knee + room * std::tanh((size - Knee) / room), sample));
}

void SetLoudness(Recording& recording, double loudness, bool loop) {
    // Limiting takes a little away again, so it is measured and corrected until it fits.
    constexpr int Rounds = 6;
    constexpr double Close = 0.05;  // dB
    double missing = loudness - MeasureLoudness(recording, loop);
    double gain = 1;
    Recording result;
    for (int round = 0; round < Rounds && std::abs(missing) > Close; ++round) {
        gain *= std::pow(10, missing / 20);
        result = recording;
        for (auto* side : {&result.Left, &result.Right})
            for (float& sample : *side) sample = Limit(sample * gain);
        missing = loudness - MeasureLoudness(result, loop);
    }
    if (gain != 1) recording = std::move(result);
}

// A short sound ends where nobody hears it any more.
void CutSilence(Recording& recording) {
    constexpr float Silence = 0.002f;
    constexpr size_t Fade = SampleRate / 50;
    size_t end = recording.Left.size();
    while (end > Fade && std::max(std::abs(recording.Left[end - 1]), std::abs(recording.Right[end - 1])) < Silence)
        --end;
    for (auto* side : {&recording.Left, &recording.Right}) {
        side->resize(end);
        for (size_t i = 0; i < std::min(Fade, end); ++i) (*side)[end - 1 - i] *= static_cast<float>(i) / Fade;
    }
}

}  // namespace

double MeasureLoudness(const Recording& recording, bool loop) {
    const size_t count = recording.Left.size();
    const size_t window = loop ? count : std::min<size_t>(count, SampleRate / 10);
    std::vector<double> power(count);
    for (const auto* side : {&recording.Left, &recording.Right}) {
        Ear ear;
        for (size_t i = 0; i < count; ++i) {
            const double heard = ear.Next((*side)[i]);
            power[i] += heard * heard / 2;
        }
    }
    double sum = 0, loudest = 1e-12;
    for (size_t i = 0; i < count; ++i) {
        sum += power[i];
        if (i >= window) sum -= power[i - window];
        if (i + 1 >= window) loudest = std::max(loudest, sum);
    }
    return 10 * std::log10(loudest / static_cast<double>(std::max<size_t>(window, 1))) - Ear::GainAt1000;
}

Recording Render(const Score& score) {
    const bool loop = score.Length > 0;
    const auto count = static_cast<size_t>((loop ? score.Length : LastEnd(score)) * SampleRate);
    Recording recording{std::vector<float>(count), std::vector<float>(count)};
    for (const Voice& voice : score.Voices) AddVoice(voice, loop, recording);
    if (score.Reverb > 0) {
        AddRoom(recording.Left, score.Reverb, loop, 0);
        AddRoom(recording.Right, score.Reverb, loop, 23);
    }
    SetLoudness(recording, score.Loudness, loop);
    if (loop) return recording;
    CutSilence(recording);
    SetLoudness(recording, score.Loudness, loop);  // of what is left
    return recording;
}
