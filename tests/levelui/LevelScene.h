// A scene for the windows around a level, with a level that is loaded but not played.
#pragma once

#include <gtest/gtest.h>

#include "anim/AgileManager.h"
#include "anim/EffectManager.h"
#include "core/GameEnviroment.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "leveldata/StageData.h"
#include "ui/WindowFixture.h"

class LevelScene : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        GameEnviroment::Instance() = {};
        GameEnviroment::Instance().CurSkin = SkinName::Dunmarra;
        AgileManager::Init();
        GlobalVars::CurStageData = StageData::CreateStageData();
    }
    void TearDown() override {
        GlobalVars::CurStageData.reset();
        GlobalVars::SetCurAppFlow(TAppFlow::LoginScreen);
        GameEnviroment::Instance() = {};
        AgileManager::Reset();
        GameObjectPool::Instance().Reset();
        WindowTest::TearDown();
    }

    void PlayAll(double seconds) {
        for (double time = 0; time < seconds; time += Frame) {
            Play(Frame);
            AgileManager::Update();
            Effects.Update();
        }
    }

    // The level asks for so many pieces of the first colours.
    static void AskFor(const std::array<int, 4>& counts) {
        for (int i = 0; i < 4; ++i) {
            GlobalVars::CurStageData->CollectColors[i] = static_cast<TBlockColor>(i + 1);
            GlobalVars::CurStageData->CollectCount[i] = counts[i];
        }
    }

    EffectManager Effects;
};
