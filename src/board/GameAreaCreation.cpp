// How new pieces come onto the board.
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

// Returns false just when avoidLine is set and no colour keeps the piece out of a line. By then
// the piece stands on the board and is counted, but ShowNew has not run for it.
bool GameArea::CreateBlock(int x, int y, int birthY, bool avoidLine) {
    const StageData& level = *PlayingStageData;
    TSpecialBlock special = TSpecialBlock::Normal;
    // Gen() comes last so that the nut's schedule doesn't move on at a cell where no nut can be
    // born. Nuts may come even with avoidLine set; the other kinds may not.
    if (level.CheckBirth(x, y, TSpecialBlock::Nut) && level.CheckDropAble(x, y) &&
        GetSpecialCounter(TSpecialBlock::Nut).Gen())
        special = TSpecialBlock::Nut;
    else if (!avoidLine && !m_host.IsStageFinish())
        special = ChooseSpecial(x, birthY);

    if (special != TSpecialBlock::Normal) {
        SpecialCounter& counter = GetSpecialCounter(special);
        if (special != TSpecialBlock::Nut && !GameUitil::IsBomb(special)) counter.genLastTime = true;
        counter.AddScheduled(1);
    }
    const bool hasColor = special != TSpecialBlock::Nut && SepcialDropConfig::Of(special).hasColor;
    // Colours are drawn from m_gameSeed, so an extra draw, or another order of the two draws here,
    // would change what the same seed gives.
    const TBlockColor color = hasColor ? GetRandomColor() : TBlockColor::None;
    const bool savesColor = special == TSpecialBlock::Virus || special == TSpecialBlock::FissionVirus;
    const TBlockColor savedColor = savesColor ? GetRandomColor() : TBlockColor::None;

    LogicBlock& block = TakeBlock({x, y}, color);
    block.special = special;
    block.saveColor = savedColor;

    if (special == TSpecialBlock::Normal)
        ++GetGameCounter(color).currentCount;
    else
        GiveKind(block);

    // The piece must already be in its cell, because AvoidLine tests the board around it. ShowNew
    // waits until the colour is settled, or the sprite would be refreshed too early.
    if (avoidLine && !AvoidLine(block)) return false;
    ShowNew(block);
    return true;
}

void GameArea::PlaceBlock(Position cell, TBlockColor color) {
    LogicBlock& block = TakeBlock(cell, color);
    ++GetGameCounter(color).currentCount;
    ShowNew(block);
}

LogicBlock& GameArea::TakeBlock(Position cell, TBlockColor color) {
    LogicBlock& block = *GetFreeCapBlock();
    SetBlock(cell, &block);
    block.m_myArea = this;
    block.m_color = color;
    block.EatDuration = CapsConfig::Instance->EatTime;
    return block;
}

void GameArea::ShowNew(LogicBlock& block) {
    block.RefreshBlockSprite();
    block.InitLockState(static_cast<GridFlag>(PlayingStageData->GridData[block.x][block.y]));
}

// The first special kind whose schedule is due here; Normal when none is. Every kind asked on the way moves its
// schedule on.
TSpecialBlock GameArea::ChooseSpecial(int x, int birthY) {
    // Kind number 5 sets bit 5, which is 32. Kind numbers must stay below the width of unsigned,
    // or the shift is undefined.
    unsigned scheduled = 0;  // a bit for each kind
    for (const auto& [kind, schedule] : m_host.LivePlayingStage().SpecialDrops) scheduled |= 1u << ToNumber(kind);
    if (scheduled == 0) return TSpecialBlock::Normal;
    // The order of this list decides when several kinds are due: the first wins, and those after
    // it are not asked, so their schedules stand still.
    for (const TSpecialBlock special : GameUitil::SpecialDropPrioritylevel) {
        if ((scheduled >> ToNumber(special) & 1) == 0) continue;
        SpecialCounter& counter = GetSpecialCounter(special);
        // In level 180 a Bee passes here whatever the cell; in level 181 CheckSpecialExtendBirth
        // must allow it. A kind barred here doesn't reach Gen(), so its schedule isn't moved.
        const bool bornHere =
            (IsBornAnywhere(special) && PlayingStageData->LoadedStageNum <= LastLevelWithFreeBirths) ||
            PlayingStageData->CheckSpecialExtendBirth(x, birthY, special);
        if (bornHere && counter.Gen()) return special;
    }
    return TSpecialBlock::Normal;
}

void GameArea::GiveKind(LogicBlock& block) {
    const SepcialDropConfig& config = SepcialDropConfig::Of(block.special);
    block.IndirectionEat = config.needIndirectionEat;
    block.specialHitCount = config.hitCount;
    if (block.special == TSpecialBlock::TimeBomb) block.TimeBombCountDown = m_host.LoadedLevel()->TimeBombCountDown;
    if (block.special == TSpecialBlock::Nut) block.nutIndex = GetSpecialCounter(TSpecialBlock::Nut).nutIndex;
}

void GameArea::TurnInto(LogicBlock& block, TSpecialBlock special) {
    // The old kind has to be counted off while block.special still holds it.
    CountOff(block);
    block.special = special;
    if (special == TSpecialBlock::Normal)
        ++GetGameCounter(block.m_color).currentCount;
    else
        CountAndArm(block);
}

// A piece was turned into a special: it is counted, and takes its kind's hits.
void GameArea::CountAndArm(LogicBlock& block) {
    SpecialCounter& counter = GetSpecialCounter(block.special);
    counter.AddScheduled(1);
    block.IndirectionEat = counter.Config().needIndirectionEat;
    block.specialHitCount = counter.Config().hitCount;
}

// Goes through the colours until the piece is part of no line. False when every colour makes one.
bool GameArea::AvoidLine(LogicBlock& block) {
    // With 5 colours a piece of colour 4 tries 4, 5, 1, 2, 3 and then 4 again: the fifth change
    // has brought the first colour back, so the search ends.
    for (int changes = 0; IsHaveLine(block.Cell()); ++changes) {
        if (changes == PlayingStageData->ColorCount) return false;
        block.m_color = GetNextColor(block.m_color);
    }
    return true;
}

TBlockColor GameArea::GetRandomColor() {
    const int number = m_gameSeed.Next();
    const auto& weights = PlayingStageData->colorWeight;
    // A colour listed twice comes up twice as often: with three entries, number 7 takes entry 7 %
    // 3 = 1. Without weights, 5 colours and number 12 give 12 % 5 + 1 = 3.
    if (!weights.empty()) return weights[static_cast<size_t>(number) % weights.size()];
    return static_cast<TBlockColor>(number % PlayingStageData->ColorCount + 1);
}

TBlockColor GameArea::GetNextColor(TBlockColor color) const {
    return static_cast<TBlockColor>(ToNumber(color) % PlayingStageData->ColorCount + 1);
}
