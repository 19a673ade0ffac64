// Configuration texts for one test, handed out in place of the game's own.
#pragma once

#include <gtest/gtest.h>

#include "core/CustomConfig.h"
#include "core/GameEnviroment.h"
#include "core/GameFacts.h"
#include "core/GlobalVars.h"
#include "leveldata/CapsConfig.h"

class ConfigTest : public testing::Test {
protected:
    ConfigTest() {
        GameEnviroment::Instance() = {};
        GameEnviroment::Instance().EnableAsyncOperation = false;
        CapsConfig::Instance.reset();
        GameFacts::DownloadedText = [this](const std::string& name) -> std::optional<std::string> {
            const auto text = Texts.find(name);
            return text == Texts.end() ? std::nullopt : std::optional(text->second);
        };
    }
    ~ConfigTest() override {
        GameEnviroment::Instance() = {};
        CapsConfig::Instance.reset();
        GameFacts::DownloadedText = [](const std::string&) { return std::nullopt; };
    }

    std::map<std::string, std::string> Texts;
};
