// What changes once after every move of the player: colour bubbles, round doors and time bombs.
#include "engine/base/Random.h"
#include "play/GameLogic.h"

namespace {

// Seconds.
constexpr float LongestBubbleDelay = 0.25f;
constexpr float DoorTime = 0.6f;
constexpr float ExplosionDelay = 0.5f;
constexpr float ExplosionTime = 2;

}  // namespace

// The bubble takes another colour, and one that makes no line if there is one.
void GameLogic::EffectBubbleChangeColor(int x, int y) {
    const Position cell(x, y);
    GameBlock* bubble = m_blockArea.GetGameBlock(cell);
    if (bubble == nullptr || bubble->special != TSpecialBlock::ColorBubble) return;
    const bool caged = PlayingStageData.CheckFlag(x, y, GridFlag::Cage);
    if (!caged && bubble->CurState() == BlockState::Locked) return;

    const TBlockColor old = bubble->m_color;
    auto candidates = m_canUseColorList;
    candidates.Remove(old);
    if (candidates.Empty()) return;
    MyRandom& random = m_blockArea.m_gameSeed;
    bubble->m_color = candidates[random.Next(0, candidates.Count())];
    while (!candidates.Empty() && m_blockArea.IsHaveLine(cell)) {
        const int next = random.Next(0, candidates.Count());
        if (candidates[next] == bubble->m_color)
            candidates.RemoveAt(next);
        else
            bubble->m_color = candidates[next];
    }

    // The delay is for the eye only: a screen full of bubbles doesn't blink at once.
    const float delay = engine::Random::Range(0.0f, LongestBubbleDelay);
    const float time = delay + m_view.GetDuration("BubbleChangeColor");
    m_view.PlayBubbleChange(*bubble, old, delay);
    WhenEnded(time, [this, cell] {
        GameBlock* block = m_blockArea.GetGameBlock(cell);
        if (block == nullptr) return;
        block->RefreshBlockSprite();
        if (PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage)) m_view.ProcessGridSprites(cell.x, cell.y, true);
        if (block->special == TSpecialBlock::ColorBubble) block->EnableAndPlayAnim("BubbleBlockIdle");
    });
    RaiseEffectDuration(time);
}

void GameLogic::EffectProcessRoundDoor() {
    constexpr GridFlag Held = GridFlag::Cage | GridFlag::TreasureBox | GridFlag::CollectBox;
    for (const Position cell : m_roundDoorPos) {
        GridData& grid = m_blockArea.Grid(cell);
        ++grid.doorRound;
        if (grid.doorRound >= (grid.doorOpen ? grid.doorOpenRound : grid.doorCloseRound)) {
            grid.doorOpen = !grid.doorOpen;
            grid.doorRound = 0;
            grid.doorChange = true;
        }
        m_view.ProcessGridSprites(cell.x, cell.y, true);

        LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr || PlayingStageData.CheckFlag(cell.x, cell.y, Held)) continue;
        block->SetCurState(grid.doorOpen ? BlockState::Normal : BlockState::Locked);
        if (grid.doorOpen) m_blockArea.SetIdleStateEatPos(cell);
    }
    m_blockArea.IdleStateCheckEat();
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
    m_effectStateDuration = DoorTime;
}

void GameLogic::ProcessTimeBombCountDown() {
    for (const Position cell : UsedCells()) {
        GameBlock* bomb = m_blockArea.GetGameBlock(cell);
        if (bomb == nullptr || bomb->special != TSpecialBlock::TimeBomb || bomb->TimeBombCountDown < 1) continue;
        if (m_blockArea.IsCovered(cell)) continue;
        m_view.PlayAnimation({.name = "TimeBombCountDown", .cell = cell});
        bomb->DisplayHp = true;
        --bomb->TimeBombCountDown;
        bomb->RefreshBlockSprite();
    }
}

void GameLogic::AddTimeBombCountDownStep(int step) {
    m_blockArea.m_timeBombIsBombed = false;
    for (const Position cell : UsedCells()) {
        GameBlock* bomb = m_blockArea.GetGameBlock(cell);
        if (bomb == nullptr || bomb->special != TSpecialBlock::TimeBomb) continue;
        bomb->TimeBombCountDown += step;
        bomb->RefreshBlockSprite();
    }
}

float GameLogic::PlayTimeBombBombedAnimation() {
    for (const Position cell : UsedCells()) {
        const LogicBlock* bomb = m_blockArea.GetBlock(cell);
        if (bomb == nullptr || bomb->special != TSpecialBlock::TimeBomb || bomb->TimeBombCountDown != 0) continue;
        AddDelayFunc(ExplosionDelay, [this, cell] {
            m_view.AddGridParticleEffect("TimeBombFinalExplode", "BigBomb", cell);
            BombExplodeEffect(cell, 3, 4, false);
        });
        break;
    }
    return ExplosionTime;
}
