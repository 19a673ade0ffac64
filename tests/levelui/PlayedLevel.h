// A scene for what follows a level: one that is set up, on a board that nobody sees.
#pragma once

#include "anim/AnimComponents.h"
#include "cloud/CloudRoom.h"
#include "core/IAdsAdapter.h"
#include "leveldata/CapsConfig.h"
#include "levelui/LevelScene.h"
#include "play/ChallengeRun.h"
#include "play/GameLogic.h"
#include "ui/RegisterParts.h"

// Every video can be played, and is watched at once.
class Videos : public IAdsAdapter {
public:
    Videos() { Take(); }
    bool CanPlayVideo(const std::string&) override { return true; }
    bool IsGiftAdAvailable(const std::string&) override { return true; }
    void ShowVideo(engine::Call callBack, const std::string&) override { callBack(); }
    void ShowGiftAd(engine::Call callBack, const std::string&) override { callBack(); }
};

class PlayedLevel : public LevelScene {
protected:
    void SetUp() override {
        LevelScene::SetUp();
        RegisterUIParts();
        RegisterCloudParts();
        RegisterAnimComponents();
        CapsConfig::Create();
        GlobalVars::CurStageData->StepLimit = 20;
        GlobalVars::CurStageData->StarScore = {1000, 2000, 4000};
        GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
        Logic = std::make_unique<GameLogic>(View);
    }
    void TearDown() override {
        Logic = nullptr;
        ChallengeRun::Current() = {};
        CapsConfig::Instance.reset();
        LevelScene::TearDown();
    }

    SilentLevelView View;
    std::unique_ptr<GameLogic> Logic;
};
