// Configuration texts for one test, handed out in place of the game's own.
#pragma once

#include <gtest/gtest.h>

#include "core/CustomConfig.h"
#include "core/GameEnviroment.h"
#include "core/GameFacts.h"
#include "core/GlobalVars.h"
#include "leveldata/CapsConfig.h"

class TestTexts {
public:
    TestTexts() {
        GameEnviroment::Instance() = {};
        GameEnviroment::Instance().EnableAsyncOperation = false;
        CapsConfig::Instance.reset();
        GameFacts::DownloadedText = [this](const std::string& name) -> std::optional<std::string> {
            const auto text = Texts.find(name);
            return text == Texts.end() ? std::nullopt : std::optional(text->second);
        };
    }
    ~TestTexts() {
        GameEnviroment::Instance() = {};
        CapsConfig::Instance.reset();
        GameFacts::DownloadedText = [](const std::string&) { return std::nullopt; };
    }

    TestTexts(const TestTexts&) = delete;
    TestTexts& operator=(const TestTexts&) = delete;

    std::map<std::string, std::string> Texts;
};

class ConfigTest : public testing::Test, public TestTexts {};
