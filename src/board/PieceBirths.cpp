/*
 * Makes new pieces and puts them onto the board. CreateBlock settles the kind first, books it with
 * its counter, draws the colours it needs, then takes a piece from the pool and fills it in.
 * PlaceBlock skips the choice and takes the colour it is given. Both end in ShowNew, which must
 * come after kind and colour are final.
 */
#include "board/PieceBirths.h"

#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "leveldata/CapsConfig.h"

namespace {

// Levels up to this one drop some kinds at every birth cell; later ones list the kinds by cell.
constexpr int LastLevelWithFreeBirths = 180;

bool IsBornAnywhere(TSpecialBlock special) {
    return special == TSpecialBlock::WenXiang || special == TSpecialBlock::TimeBomb ||
           special == TSpecialBlock::RandomBox || special == TSpecialBlock::Bee;
}

}  // namespace

bool PieceBirths::CreateBlock(int x, int y, int birthY, bool avoidLine) {
    TSpecialBlock special = TSpecialBlock::Normal;
    // Gen is asked last, so a cell where no nut can be born leaves the nut's schedule alone. This
    // branch doesn't look at avoidLine, so a nut can come onto the opening board too.
    if (m_level.CheckBirth(x, y, TSpecialBlock::Nut) && m_level.CheckDropAble(x, y) &&
        m_board.GetSpecialCounter(TSpecialBlock::Nut).Gen())
        special = TSpecialBlock::Nut;
    else if (!avoidLine && !m_host.IsStageFinish())
        special = ChooseSpecial(x, birthY);

    if (special != TSpecialBlock::Normal) {
        SpecialCounter& counter = m_board.GetSpecialCounter(special);
        if (special != TSpecialBlock::Nut && !GameUitil::IsBomb(special)) counter.genLastTime = true;
        counter.AddScheduled(1);
    }
    const bool hasColor = special != TSpecialBlock::Nut && SepcialDropConfig::Of(special).hasColor;
    const TBlockColor color = hasColor ? m_board.GetRandomColor() : TBlockColor::None;
    const bool savesColor = special == TSpecialBlock::Virus || special == TSpecialBlock::FissionVirus;
    const TBlockColor savedColor = savesColor ? m_board.GetRandomColor() : TBlockColor::None;

    LogicBlock& block = TakeBlock({x, y}, color);
    block.special = special;
    block.saveColor = savedColor;

    if (special == TSpecialBlock::Normal)
        ++m_board.GetGameCounter(color).currentCount;
    else
        GiveKind(block);

    // On false the piece already stands in its cell and has been counted, but ShowNew has not run
    // for it.
    if (avoidLine && !AvoidLine(block)) return false;
    ShowNew(block);
    return true;
}

void PieceBirths::PlaceBlock(Position cell, TBlockColor color) {
    LogicBlock& block = TakeBlock(cell, color);
    ++m_board.GetGameCounter(color).currentCount;
    ShowNew(block);
}

// The first special kind whose schedule is due here; Normal when none is. Every kind asked on the way moves its
// schedule on.
TSpecialBlock PieceBirths::ChooseSpecial(int x, int birthY) {
    // The shift needs kind numbers below 32.
    unsigned scheduled = 0;  // a bit for each kind
    for (const auto& [kind, schedule] : m_host.LivePlayingStage().SpecialDrops) scheduled |= 1u << ToNumber(kind);
    if (scheduled == 0) return TSpecialBlock::Normal;
    for (const TSpecialBlock special : GameUitil::SpecialDropPrioritylevel) {
        if ((scheduled >> ToNumber(special) & 1) == 0) continue;
        SpecialCounter& counter = m_board.GetSpecialCounter(special);
        // Up to level 180 a Bee can come at any birth cell. From 181 on it needs an entry for this
        // column and birth row, as the other kinds do at every level.
        const bool bornHere = (IsBornAnywhere(special) && m_level.LoadedStageNum <= LastLevelWithFreeBirths) ||
                              m_level.CheckSpecialExtendBirth(x, birthY, special);
        if (bornHere && counter.Gen()) return special;
    }
    return TSpecialBlock::Normal;
}

LogicBlock& PieceBirths::TakeBlock(Position cell, TBlockColor color) {
    LogicBlock& block = *m_board.GetFreeCapBlock();
    m_board.SetBlock(cell, &block);
    block.m_myArea = &m_board;
    block.m_color = color;
    block.EatDuration = CapsConfig::Instance->EatTime;
    return block;
}

// The lock is read from the grid at the piece's own x and y, so the piece must have been set on
// its cell before.
void PieceBirths::ShowNew(LogicBlock& block) {
    block.RefreshBlockSprite();
    block.InitLockState(static_cast<GridFlag>(m_level.GridData[block.x][block.y]));
}

// Needs `special` to be set already, since everything here is looked up by it.
void PieceBirths::GiveKind(LogicBlock& block) {
    const SepcialDropConfig& config = SepcialDropConfig::Of(block.special);
    block.IndirectionEat = config.needIndirectionEat;
    block.specialHitCount = config.hitCount;
    if (block.special == TSpecialBlock::TimeBomb) block.TimeBombCountDown = m_host.LoadedLevel()->TimeBombCountDown;
    if (block.special == TSpecialBlock::Nut) block.nutIndex = m_board.GetSpecialCounter(TSpecialBlock::Nut).nutIndex;
}

// Goes through the colours until the piece is part of no line. False when every colour makes one.
bool PieceBirths::AvoidLine(LogicBlock& block) {
    // With 4 colours and a start at 2, it tries 2, 3, 4 and 1. The fifth look finds 2 again after
    // four changes and gives up. A piece without a colour passes at once, because IsHaveLine
    // denies it a line.
    for (int changes = 0; m_board.IsHaveLine(block.Cell()); ++changes) {
        if (changes == m_level.ColorCount) return false;
        block.m_color = GetNextColor(block.m_color);
    }
    return true;
}

// Colours run from 1 to ColorCount, which must not be 0. With 5 colours, 2 gives 3, and 5 gives 5
// % 5 + 1 = 1.
TBlockColor PieceBirths::GetNextColor(TBlockColor color) const {
    return static_cast<TBlockColor>(ToNumber(color) % m_level.ColorCount + 1);
}
