// The general random source. Its whole state is one 32-bit seed, which can be set and read back, and it gives the same
// numbers on every machine.
#pragma once

#include <cstdint>

namespace engine::Random {

void SetSeed(int32_t seed);
int32_t Seed();

// A whole number from `low` to below `high`; `low` where the range is empty.
int Range(int low, int high);
// A number from `low` to `high`, both included.
float Range(float low, float high);
// A number from 0 to 1, both included.
float Value();

}  // namespace engine::Random
