// A stream of random numbers whose whole state is one seed: a stream with the same seed gives the same numbers, on
// every machine. Each draw goes through the engine's general generator and leaves that in the stream's state.
#pragma once

#include <cstdint>

class MyRandom {
public:
    // Continues from where the engine's generator stands.
    MyRandom();
    // Seeds the engine's generator too.
    explicit MyRandom(int32_t seed);

    int32_t GetSeed() const { return m_seed; }
    void SetSeed(int32_t seed) { m_seed = seed; }

    // From 0 to 9999.
    int Next();
    // From `min` to below `max`.
    int Next(int min, int max);
    int Range(int min, int max) { return Next(min, max); }
    // From `min` to `max`, both included.
    float Next(float min, float max);

private:
    int32_t m_seed;
};
