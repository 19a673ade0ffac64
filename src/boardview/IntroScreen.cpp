// How the board comes in when a level starts, and how it leaves.
#include "board/GameArea.h"
#include "boardview/BoardScreen.h"
#include "core/GameAudio.h"
#include "engine/base/Random.h"
#include "engine/render/Screen.h"
#include "engine/scene/Motion.h"
#include "play/GameLogic.h"

namespace {

constexpr float JellyColumnDelay = 0.05f;
constexpr float DelayPerJellyColumn = 0.1f;
constexpr float LongestBlockDelay = 0.5f;
constexpr float DoorDelay = 0.5f;
constexpr float DoorHalfWay = 0.3f;

constexpr float LiftHeight = 270;

const StageData& Level() {
    return GameLogic::Singleton->PlayingStageData;
}

// Pieces and obstacles wait until the jelly lies.
float BaseDelay() {
    int columns = 0;
    for (int x = BoardGeometry::BlockXStart; x <= BoardGeometry::BlockXEnd; ++x)
        for (int y = BoardGeometry::BlockYStart; y <= BoardGeometry::BlockYEnd; ++y) {
            if (!Level().CheckFlag(x, y, AnyJelly)) continue;
            ++columns;
            break;
        }
    return DelayPerJellyColumn * static_cast<float>(columns);
}

}  // namespace

void BoardScreen::PlayIntro() {
    m_stage.GridPanel.SetActive(true);
    const float base = BaseDelay();
    for (const Position cell : BoardGeometry::UsedCells()) {
        if (Level().GridData[cell.x][cell.y] == 0) continue;
        const float doorDelay = Level().CheckFlag(cell.x, cell.y, GridFlag::RoundDoor) ? DoorDelay : 0;
        if (GameBlock* block = GameLogic::Singleton->m_blockArea.GetGameBlock(cell)) {
            // What is held on its cell is there from the start.
            if (block->CurState() == BlockState::Locked && doorDelay == 0) {
                if (block->special == TSpecialBlock::TimeBomb) Effect("TimeBombAlert", cell)->Play();
                continue;
            }
            BringInBlock(*block, cell, base + doorDelay + engine::Random::Range(0.0f, LongestBlockDelay));
        }
        BringInLayers(cell, base, doorDelay);
    }
    After(base, [this] { PlaySound("BlocksIn"); });
}

void BoardScreen::HurryIntro(float seconds) {
    float longest = seconds;
    for (const Waiting& call : m_calls) longest = std::max(longest, call.seconds);
    for (Waiting& call : m_calls) call.seconds *= seconds / longest;
}

void BoardScreen::ShowBoard() {
    m_stage.KeepBackground();
    m_stage.GridPanel.SetActive(true);
    m_specialBlocks.ShowWhole();
    m_grid.ShowDoors();
    for (const Position cell : BoardGeometry::UsedCells())
        if (m_grid.At(cell).layerDoor) m_grid.ProcessGridSprites(cell.x, cell.y, true);
}

void BoardScreen::BringInBlock(GameBlock& block, Position cell, float delay) {
    BlockView& view = ViewOf(block);
    view.SetHidden(true);
    PlayLater(view, "BlockGenerate", delay);
    if (block.special == TSpecialBlock::TimeBomb) Effect("TimeBombAlert", cell, delay)->Play();
    if (block.special == TSpecialBlock::ColorBubble)
        PlayLater(view, "BubbleBlockIdle", delay + GetDuration("BlockGenerate"));
}

void BoardScreen::BringInLayers(Position cell, float delay, float doorDelay) {
    const auto bringIn = [this](engine::Object object, std::string_view clip, float after) {
        if (!object || !object.IsActive()) return;
        object.SetActive(false);
        After(after, [object, clip] {
            if (!object) return;
            object.SetActive(true);
            PlayClip(object, clip);
        });
    };
    const auto has = [cell](GridFlag flags) { return Level().CheckFlag(cell.x, cell.y, flags); };
    GridSprites& parts = m_grid.At(cell);
    const float late = delay + engine::Random::Range(0.07f, 0.17f);
    if (has(AnyJelly) && parts.layer1)
        bringIn(parts.layer1->Owner(), "IceInit", JellyColumnDelay * static_cast<float>(cell.x));
    if (has(AnyStone | GridFlag::Chocolate) && parts.layer2)
        bringIn(parts.layer2->Owner(), has(GridFlag::Chocolate) ? "SelfGrownInit" : "stoneInit",
                has(GridFlag::Chocolate) ? late : late + doorDelay);
    if (parts.bottle) bringIn(parts.bottle.Child("Body"), "BottleInit", engine::Random::Range(0.0f, 0.1f));
    if (parts.bigGrid) bringIn(parts.bigGrid, "bigBlockInit", engine::Random::Range(0.1f, 0.4f));
    for (const engine::Ref<engine::Sprite>& flower : parts.flowerImgs)
        if (flower) bringIn(flower->Owner(), "FlowerInit", late);
    for (const engine::Object& rope : parts.ropes) bringIn(rope, "RopeInit", late);
    if (parts.layerDoor) {
        m_grid.ShowDoorReversed(cell);
        bringIn(parts.layerDoor, "DoorInit", delay);
        After(delay + DoorHalfWay, [this, cell] {
            m_grid.ShowDoors();
            m_grid.TurnDoor(cell);
            m_grid.ProcessGridSprites(cell.x, cell.y, true);
        });
    }
}

void BoardScreen::SlideBoardOut(float delay, float duration) {
    constexpr int OnPhone = 800;  // a wide screen has the board farther from its edge
    const auto way = static_cast<float>(std::max(OnPhone, engine::Screen::Width()));
    m_slide = engine::Motion::MoveX(m_stage.GameArea, -way, duration);
    m_slide.SetDelay(delay).SetEase(engine::Curve::EaseIn()).OnStart([] { GameAudio::PlaySound("BoardOut"); }).Play();
}

void BoardScreen::LiftBoard(bool up, float duration) {
    engine::Motion::MoveY(m_stage.GameArea, up ? LiftHeight : 0, duration).SetEase(engine::Curve::EaseInOut()).Play();
}
