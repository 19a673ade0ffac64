// Random boxes: what is in one is drawn when it is eaten.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "leveldata/CapsConfig.h"

namespace {

constexpr int OutcomeCount = 11;
// Row of a plain piece in a new colour. A draw without a config stays below it; a configured
// number outside the table falls back to it.
constexpr int PlainOutcome = 10;

// A row with a stone turns the cell into an obstacle and its other fields go unread. Otherwise the
// piece stays and takes the special, colour and cage given.
struct Outcome {
    TSpecialBlock special = TSpecialBlock::Normal;
    GridFlag stone = GridFlag::None;
    bool newColor = false;
    bool caged = false;
};

// The first is a line bomb whose direction is drawn.
constexpr Outcome Outcomes[OutcomeCount] = {
    {.special = TSpecialBlock::EatLineDir0, .newColor = true},
    {.special = TSpecialBlock::Bomb, .newColor = true},
    {.special = TSpecialBlock::XBomb, .newColor = true},
    {.special = TSpecialBlock::Rainbow},
    {.stone = GridFlag::Stone},
    {.stone = GridFlag::Stone2},
    {.stone = GridFlag::Stone3},
    {.special = TSpecialBlock::WenXiang},
    {.newColor = true, .caged = true},
    {.special = TSpecialBlock::TimeBomb, .newColor = true},
    {.newColor = true},
};

}  // namespace

void GameArea::HitRandomBox(Position pos) {
    if (m_host.IsStageFinish()) return;
    LogicBlock& block = *GetBlock(pos);
    block.hitBy = HitType::None;
    // The piece is reused: it is reset and put back in its cell first, because the draw then
    // changes it in place or takes it off the board.
    block.Reset();
    SetBlock(pos, &block);
    GenRandomBox(block, pos);
    m_needProcessDropDownEnd = true;
    m_view.AddGridParticleEffect(CapsConfig::AddSpecialEffect, GameUitil::GetEatAudioStr(block.special), pos);
    if (GetBlock(pos) != &block) return;  // it became an obstacle of the cell
    block.StopAnim();
    block.RefreshBlockSprite();
}

// A config is a flat list of outcome and weight pairs, and the drawn number walks down the
// weights. With pairs (0, 30) and (4, 70), the number 30 ends at outcome 0, while 31 leaves 1
// after the first pair and ends at outcome 4.
int GameArea::DrawBoxOutcome() {
    const auto& config = PlayingStageData->RandBoxConfig;
    if (!config) return m_gameSeed.Next() % 10;

    const size_t pairs = config->size() / 2;
    int total = 0;
    for (size_t i = 0; i < std::min<size_t>(10, pairs); ++i) total += (*config)[2 * i + 1];
    int number = m_gameSeed.Next(0, total);
    for (size_t i = 0; i < pairs; ++i) {
        number -= (*config)[2 * i + 1];
        if (number <= 0) return (*config)[2 * i];
    }
    // A config without a full pair gives the line bomb row.
    return 0;
}

void GameArea::GenRandomBox(LogicBlock& block, Position p) {
    const int drawn = DrawBoxOutcome();
    const Outcome& outcome = Outcomes[drawn < 0 || drawn >= OutcomeCount ? PlainOutcome : drawn];
    StageData& level = *PlayingStageData;
    if (outcome.stone != GridFlag::None) {
        // The view is handed the piece while it still stands in the cell, so this must come before
        // it is freed.
        if (IsGameType()) m_view.CoverPiece(*GetGameBlock(p));
        MakeBlockFree(p);
        level.AddFlag(p.x, p.y, outcome.stone);
        m_view.ProcessGridSprites(p.x, p.y, true);
        return RefreshGridData(p.x, p.y);
    }

    block.special = outcome.special;
    if (outcome.special == TSpecialBlock::EatLineDir0 && m_gameSeed.Next() % 2 != 0)
        block.special = TSpecialBlock::EatLineDir1;
    if (outcome.newColor) block.m_color = GetRandomColor();
    if (outcome.special == TSpecialBlock::TimeBomb) {
        const int countDown = m_host.LoadedLevel()->TimeBombCountDown;
        // A level that sets 0 gets 10.
        block.TimeBombCountDown = countDown == 0 ? 10 : countDown;
    }
    if (outcome.caged) {
        // The lock on the piece and the cage flag on its cell are set together.
        block.SetCurState(BlockState::Locked);
        level.AddFlag(p.x, p.y, GridFlag::Cage);
        m_view.ProcessGridSprites(p.x, p.y, true);
    }
    if (block.special != TSpecialBlock::Normal) CountAndArm(block);
    block.RefreshBlockSprite();
    block.m_eatStartTime = 0;
    SetIdleStateEatPos(p);
}
