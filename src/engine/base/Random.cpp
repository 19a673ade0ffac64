/*
 * Draws pseudo-random numbers by stepping a counter and scrambling a copy of it, so the counter is
 * the whole state that a seed sets.
 */
#include "engine/base/Random.h"

#include <ctime>

namespace engine {

namespace {

uint32_t s_seed = static_cast<uint32_t>(std::time(nullptr));

// A counter with a strong mixing step: any seed is a good one, 0 too.
uint32_t Next() {
    s_seed += 0x9E3779B9u;
    uint32_t mixed = s_seed;
    mixed = (mixed ^ (mixed >> 16)) * 0x85EBCA6Bu;
    mixed = (mixed ^ (mixed >> 13)) * 0xC2B2AE35u;
    return mixed ^ (mixed >> 16);
}

}  // namespace

void Random::SetSeed(int32_t seed) {
    s_seed = static_cast<uint32_t>(seed);
}
int32_t Random::Seed() {
    return static_cast<int32_t>(s_seed);
}

int Random::Range(int low, int high) {
    if (high <= low) return low;
    // Taken in 64 bits, since high - low can overflow an int.
    const uint64_t span = static_cast<uint64_t>(static_cast<int64_t>(high) - low);
    // Scales 32 random bits by the span and keeps the upper half: for 5 to 8, a draw of 0x80000000
    // gives 1, hence 6.
    return static_cast<int>(low + static_cast<int64_t>((Next() * span) >> 32));
}

float Random::Value() {
    return static_cast<float>(Next() >> 8) / 16777215.0f;
}

float Random::Range(float low, float high) {
    return low + (high - low) * Value();
}

}  // namespace engine
