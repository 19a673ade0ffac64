#include "boardview/BoardRehearsal.h"

#include "anim/AgileManager.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "engine/render/Atlas.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"

namespace {

constexpr int Width = 640, Height = 1136;

}  // namespace

BoardScene::BoardScene(const std::filesystem::path& assets, const std::filesystem::path& atlases) {
    engine::Scene::Reset();
    engine::Screen::SetSize(Width, Height);
    engine::Templates::SetFolder(assets / "windows");
    engine::Atlas::SetFolder(atlases);
    engine::Scene::CreateRoots();
    BoardScreen::RegisterComponents();
    AgileManager::Init();
    GlobalVars::UseSFX.Assume(false);
    GlobalVars::UseMusic.Assume(false);
}

BoardScene::~BoardScene() {
    AgileManager::Reset();
    GameObjectPool::Instance().Reset();
    engine::Scene::Reset();
}

void BoardScene::Update() {
    AgileManager::Update();
    m_effects.Update();
    GameObjectPool::Instance().PoolUpdate();
    engine::Scene::FixedStep();
    engine::Scene::FrameStep();
    engine::Scene::TweenStep();
    engine::Scene::EndFrame();
}

void BoardRehearsal::DrawGraphics() {
    BoardScreen::DrawGraphics();
    Update();
}
