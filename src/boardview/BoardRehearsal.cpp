/*
 * Sets up a scene and steps it by hand, so that a board can run and be checked without a window.
 * BoardScene is the first base of BoardRehearsal, so folders, roots and animations are ready
 * before BoardScreen copies its templates, and are torn down after it. DrawGraphics draws the
 * board, moves the scene on by one frame and then looks for stale cells.
 */
#include "boardview/BoardRehearsal.h"

#include "anim/AgileManager.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/render/Atlas.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "play/GameLogic.h"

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
    CheckCells();
}

// Once in each rest, when what was still under way has arrived.
void BoardRehearsal::CheckCells() {
    constexpr double Patience = 0.5;
    const double before = m_restTime;
    // Motion sets the clock back to 0, and cells are checked just in the frame that crosses half a
    // second: with frames of 0.2 s, the third goes from 0.4 to 0.6 and checks, and the fourth
    // returns at once.
    m_restTime = GameLogic::Singleton->IsAtRest() ? m_restTime + engine::Time::FrameTime() : 0;
    if (before >= Patience || m_restTime < Patience) return;
    for (const Position cell : BoardGeometry::UsedCells())
        if (const std::string change = Redraw(cell); !change.empty())
            throw engine::Error("the picture of " + std::to_string(cell.x) + "," + std::to_string(cell.y) +
                                " was an old one: " + change);
}
