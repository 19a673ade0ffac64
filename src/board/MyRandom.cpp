/*
 * Each draw loads m_seed into the engine's shared generator, draws, and reads the advanced seed
 * back, so draws made elsewhere in between don't disturb the stream.
 */
#include "board/MyRandom.h"

#include "engine/base/Random.h"

namespace Generator = engine::Random;

MyRandom::MyRandom() : m_seed(Generator::Seed()) {}

MyRandom::MyRandom(int32_t seed) : m_seed(seed) {
    Generator::SetSeed(seed);
}

int MyRandom::Next() {
    return Next(0, 10000);
}

int MyRandom::Next(int min, int max) {
    Generator::SetSeed(m_seed);
    const int number = Generator::Range(min, max);
    m_seed = Generator::Seed();
    return number;
}

float MyRandom::Next(float min, float max) {
    Generator::SetSeed(m_seed);
    const float number = Generator::Range(min, max);
    m_seed = Generator::Seed();
    return number;
}
