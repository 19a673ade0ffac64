// A player, the windows and the room of the map; a MapController can be made.
#pragma once

#include "anim/CameraEffectManager.h"
#include "cloud/CloudRoom.h"
#include "economy/PlayerFixture.h"
#include "engine/scene/Scene.h"
#include "map/MapController.h"
#include "map/MapRoom.h"
#include "ui/WindowFixture.h"

class MapFixture : public PlayerFixture, public TestWindows {
protected:
    MapFixture() {
        RegisterCloudParts();
        CapsConfig::Instance->LoadBlockerDatas();
        GameEnviroment::Instance().EnableAsyncOperation = false;
        CapsConfig::LoadItems();
        GlobalVars::cameraGame = engine::Scene::FindAny("GameRoot").Get<engine::ScreenRoot>()->ViewCamera->Owner();
        m_effects = std::make_unique<CameraEffectManager>();
    }
    ~MapFixture() override {
        GameEnviroment::Instance() = {};
        GlobalVars::cameraGame = GlobalVars::cameraMap = {};
    }

    const std::unique_ptr<Room> Map = StartMap();

private:
    std::unique_ptr<CameraEffectManager> m_effects;
};
