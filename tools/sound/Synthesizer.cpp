#include "Synthesizer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <span>

namespace {

constexpr double Turn = 2 * std::numbers::pi;
constexpr double HighestSample = 0.95;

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

// A struck body sounds in several tones at once; the higher ones die sooner.
struct Partial {
    double ratio;
    double volume;
    double decay;  // in units of the voice's
};
constexpr std::array<Partial, 5> BellPartials{
    {{1, 1, 1}, {2.0, 0.55, 0.7}, {3.01, 0.28, 0.45}, {4.23, 0.2, 0.3}, {6.8, 0.1, 0.15}}};
constexpr std::array<Partial, 4> GlassPartials{{{1, 1, 1}, {2.32, 0.5, 0.8}, {4.25, 0.32, 0.5}, {6.63, 0.2, 0.3}}};
constexpr std::array<Partial, 3> WoodPartials{{{1, 1, 1}, {3.93, 0.35, 0.28}, {9.4, 0.14, 0.1}}};

std::span<const Partial> PartialsOf(Wave shape) {
    switch (shape) {
        case Wave::Bell:
            return BellPartials;
        case Wave::Glass:
            return GlassPartials;
        case Wave::Wood:
            return WoodPartials;
        default:
            return {};
    }
}

// Falls to a tenth in each `decay` seconds.
double Fall(double time, double decay) {
    return decay <= 0 ? 1 : std::pow(10, -time / decay);
}

// One pole each: enough to take the edge off a wave, or the rumble from a noise.
class Filters {
public:
    double Next(double sample, double low, double high) {
        if (low > 0) {
            const double step = 1 - std::exp(-Turn * low / SampleRate);
            m_low1 += step * (sample - m_low1);
            m_low2 += step * (m_low1 - m_low2);
            sample = m_low2;
        }
        if (high > 0) {
            m_high += (1 - std::exp(-Turn * high / SampleRate)) * (sample - m_high);
            sample -= m_high;
        }
        return sample;
    }

private:
    double m_low1 = 0, m_low2 = 0, m_high = 0;
};

class Oscillator {
public:
    explicit Oscillator(const Voice& voice) : m_voice(voice), m_partials(PartialsOf(voice.Shape)) {
        if (voice.Shape == Wave::Pluck) {
            m_string.resize(static_cast<size_t>(std::max(2.0, SampleRate / voice.Pitch.From)));
            for (double& sample : m_string) sample = m_noise.Next();
        }
    }

    double Next(double time, double pitch) {
        m_phase += pitch / SampleRate;
        const double part = m_phase - std::floor(m_phase);
        switch (m_voice.Shape) {
            case Wave::Sine:
                return std::sin(Turn * part);
            case Wave::Triangle:
                return 4 * std::abs(part - 0.5) - 1;
            case Wave::Square:
                return Odd(pitch);
            case Wave::Saw:
                return AllTones(pitch);
            case Wave::Noise:
                return m_noise.Next();
            case Wave::Fm: {
                const double strength = m_voice.Depth * Fall(time, m_voice.Decay * 0.6);
                return std::sin(Turn * m_phase + strength * std::sin(Turn * m_phase * m_voice.Ratio));
            }
            case Wave::Pluck:
                return NextOfString();
            default:
                return Struck(time, pitch);
        }
    }

private:
    // Sums of tones below the limit of hearing, so that high notes stay clean.
    double Odd(double pitch) const {
        double sum = 0;
        for (int tone = 1; tone <= 15 && tone * pitch < 16000; tone += 2) sum += std::sin(Turn * tone * m_phase) / tone;
        return sum;
    }
    double AllTones(double pitch) const {
        double sum = 0;
        for (int tone = 1; tone <= 16 && tone * pitch < 16000; ++tone) sum += std::sin(Turn * tone * m_phase) / tone;
        return sum * 0.7;
    }
    double Struck(double time, double pitch) const {
        double sum = 0;
        for (const Partial& partial : m_partials)
            if (partial.ratio * pitch < 18000)
                sum += partial.volume * Fall(time, m_voice.Decay * partial.decay) / Fall(time, m_voice.Decay) *
                       std::sin(Turn * m_phase * partial.ratio);
        return sum * 0.6;
    }
    double NextOfString() {
        const size_t next = (m_place + 1) % m_string.size();
        const double sample = m_string[m_place];
        m_string[m_place] = 0.498 * (sample + m_string[next]);
        m_place = next;
        return sample;
    }

    const Voice& m_voice;
    std::span<const Partial> m_partials;
    NoiseSource m_noise;
    std::vector<double> m_string;
    size_t m_place = 0;
    double m_phase = 0;
};

void AddVoice(const Voice& voice, bool loop, Recording& recording) {
    Oscillator oscillator(voice);
    Filters filters;
    const double left = voice.Volume * std::sqrt((1 - voice.Pan) / 2) * std::numbers::sqrt2;
    const double right = voice.Volume * std::sqrt((1 + voice.Pan) / 2) * std::numbers::sqrt2;
    const auto start = static_cast<size_t>(voice.At * SampleRate);
    const auto count = static_cast<size_t>(voice.Length * SampleRate);
    for (size_t i = 0; i < count; ++i) {
        const double time = static_cast<double>(i) / SampleRate;
        const double part = time / voice.Length;
        const double bend = voice.Vibrato * std::sin(Turn * 5 * time) * std::min(1.0, time * 4);
        const double pitch = At(voice.Pitch, part) * (bend == 0 ? 1 : std::pow(2, bend / 12));
        const double envelope = std::min(1.0, time / std::max(voice.Attack, 1e-4)) * Fall(time, voice.Decay) *
                                std::min(1.0, (voice.Length - time) / std::max(voice.Release, 1e-4));
        const double sample =
            filters.Next(oscillator.Next(time, pitch), At(voice.Low, part), At(voice.High, part)) * envelope;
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
        constexpr std::array<int, 3> Smears{556, 441, 225};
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
            smear.Push(sum + old * 0.5f);
            sum = old - sum * 0.5f;
        }
        return sum * 0.12f;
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
    std::array<Delay, 3> m_smears;
};

// For a loop the room is heard in its second round, when it rings as it will ever after.
void AddRoom(std::vector<float>& samples, double strength, bool loop, int spread) {
    Room room(spread);
    if (loop)
        for (float sample : samples) room.Next(sample);
    for (float& sample : samples) sample += static_cast<float>(strength) * room.Next(sample);
}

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
    // Limiting takes a little away again, so it is measured and corrected a few times.
    double gain = 1;
    Recording result;
    for (int round = 0; round < 6; ++round) {
        result = recording;
        for (auto* side : {&result.Left, &result.Right})
            for (float& sample : *side) sample = Limit(sample * gain);
        gain *= std::pow(10, (loudness - MeasureLoudness(result, loop)) / 20);
    }
    recording = std::move(result);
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
    double sum = 0, loudest = 1e-12;
    const auto power = [&](size_t i) {
        return (double(recording.Left[i]) * recording.Left[i] + double(recording.Right[i]) * recording.Right[i]) / 2;
    };
    for (size_t i = 0; i < count; ++i) {
        sum += power(i);
        if (i >= window) sum -= power(i - window);
        if (i + 1 >= window) loudest = std::max(loudest, sum);
    }
    return 10 * std::log10(loudest / static_cast<double>(std::max<size_t>(window, 1)));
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
