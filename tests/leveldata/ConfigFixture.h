// Configuration texts for one test, handed out in place of the game's own.
#pragma once

#include <gtest/gtest.h>

#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/TestFacts.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/CustomConfig.h"

// Both ends reset the process-wide GameEnviroment and CapsConfig, so a setting made by one test
// cannot reach the next.
class TestConfig {
public:
    TestConfig() {
        GameEnviroment::Instance() = {};
        GameEnviroment::Instance().EnableAsyncOperation = false;
        CapsConfig::Instance.reset();
    }
    ~TestConfig() {
        GameEnviroment::Instance() = {};
        CapsConfig::Instance.reset();
    }

    TestConfig(const TestConfig&) = delete;
    TestConfig& operator=(const TestConfig&) = delete;

private:
    TestTexts m_backEnd;

public:
    // Bound to a member of this same object, so m_backEnd must stay declared above it; a default
    // copy would still refer to the source's map.
    std::map<std::string, std::string>& Texts = m_backEnd.Texts;
};

class ConfigTest : public testing::Test, public TestConfig {};
