/*
 * Carries out what a hit does to pieces that are more than a colour: some lose a layer, some turn
 * into another piece, some change their cell. HitObstaclePiece picks the handler for five kinds;
 * the other handlers are called directly. They look the piece up by its cell and read the hits it
 * still takes without lowering them, so that count must be up to date before the call. The rules
 * work on the piece and the grid, while steps under IsGameType are for the live board.
 */
#include "board/PieceObstacles.h"

#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "leveldata/CapsConfig.h"

namespace {

constexpr int OutcomeCount = 11;
// Stands in for outcome numbers outside the table. It is also the last entry, which only a level's
// own box configuration can draw.
constexpr int PlainOutcome = 10;

// With a `stone` the cell becomes an obstacle and the other fields are not read.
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

// Only the kind is read from `block`; the handlers fetch the piece again from `p`, so `p` must be
// its cell.
void PieceObstacles::HitObstaclePiece(const LogicBlock& block, Position p) {
    switch (block.special) {
        case TSpecialBlock::WenXiang:
            return HitWenXiang(p);
        case TSpecialBlock::Bee:
            return HitBee(p.x, p.y);
        case TSpecialBlock::SuperVirus:
            return HitSuperVirus(p);
        case TSpecialBlock::Syrup:
            return HitSyrup(p, 0);
        case TSpecialBlock::Flame:
            return HitFlame(p);
        default:
            return;
    }
}

void PieceObstacles::HitSuperVirus(Position pos) {
    LogicBlock* block = m_board.GetBlock(pos);
    if (m_host.IsStageFinish() || block == nullptr) return;
    block->SetEatEffect("", "", "");
    if (!m_board.IsGameType()) return;
    if (block->specialHitCount == 1) {
        m_view.PlayAnimation({.name = "VirusL3Dizzy", .cell = pos});
        // The cast relies on the IsGameType test above, as only the live board holds GameBlocks.
        static_cast<GameBlock*>(block)->Wink();
    } else if (block->specialHitCount == 0) {
        m_view.PlayAnimation(
            {.name = "VirusL3Eat", .target = BoardAnimation::Target::Cell, .cell = pos, .picture = "SuperVirus"});
        m_view.AddGridParticleEffect("VirusL3EatEffect", "", pos);
        // Falling stays stopped while the counter still shows another super virus.
        if (m_board.GetSpecialCounter(TSpecialBlock::SuperVirus).currentCount() < 1) m_board.StopDropping = false;
        block->IndirectionEat = false;
    }
}

void PieceObstacles::HitSyrup(Position pos, float dely) {
    LogicBlock* block = m_board.GetBlock(pos);
    if (block == nullptr || block->special != TSpecialBlock::Syrup) return;
    // With hits left the syrup only changes its look. The delayed call keeps a bare pointer, which
    // stays valid because pieces go back to a pool and are not destroyed.
    if (block->specialHitCount > 0) {
        if (m_board.IsGameType())
            m_host.AddDelayFunc(dely, [block] { block->RefreshBlockSprite(); });
        else
            block->RefreshBlockSprite();
        return;
    }
    // The last hit lets the piece be eaten like others and releases what the syrup held in its
    // area.
    block->IndirectionEat = false;
    m_board.GenAreaElements(pos);
}

void PieceObstacles::HitRandomItemBox(Position pos) {
    const LogicBlock* block = m_board.GetBlock(pos);
    if (block != nullptr && block->special == TSpecialBlock::RandomItemBox)
        m_board.m_genItems[pos.ToInt()] = static_cast<PurchasedItem>(m_level.RandItemID);
}

void PieceObstacles::HitVirus(Position pos) {
    LogicBlock& block = *m_board.GetBlock(pos);
    // A saved kind of Virus means that there is no other piece to bring back, so this one turns
    // plain and keeps its colour. Otherwise kind, colour and remaining hits come back together.
    if (block.saveSpecial == TSpecialBlock::Virus) {
        block.special = TSpecialBlock::Normal;
    } else {
        block.special = block.saveSpecial;
        block.m_color = block.saveColor;
        block.specialHitCount = block.saveSpecialHitCount;
    }
    // The piece survives the hit: it leaves the eating state and can fall and match again.
    block.SetCurState(BlockState::Normal);
    block.IndirectionEat = false;
    block.hitBy = HitType::None;
    m_board.Wake();
    block.RefreshBlockSprite();
    m_board.SetIdleStateEatPos(pos);
    // A board without a picture reports the collected virus and is done.
    if (!m_board.IsGameType()) return m_host.TriggerCollect(TBlockColor::Virus, "", pos);

    m_view.ShowBlockSprite(static_cast<GameBlock&>(block), false);
    m_view.PlayAnimation({.name = "VirusL1Eat",
                          .target = BoardAnimation::Target::Cell,
                          .cell = pos,
                          .picture = "Virus",
                          .sound = "EatHex"});
    m_view.PlayAnimation({.name = "VirusGo", .cell = pos, .delay = 0.2f});
    m_host.AddProgress(CapsConfig::EatWenXiang, pos);
}

void PieceObstacles::HitFissionVirus(Position pos) {
    LogicBlock* block = m_board.GetBlock(pos);
    if (block == nullptr) return;
    block->hitBy = HitType::None;
    m_board.Wake();
    m_view.PlayAnimation({.name = "VirusL2Dizzy", .cell = pos});
    block->SetCurState(BlockState::Normal);
    block->RefreshBlockSprite();
    // The virus stays on the board. Its fission is only requested here, and the hit count starts
    // again from zero.
    m_board.m_needVirusFission = true;
    block->hittingCount = 0;
}

void PieceObstacles::HitRandomBox(Position pos) {
    if (m_host.IsStageFinish()) return;
    LogicBlock& block = *m_board.GetBlock(pos);
    block.hitBy = HitType::None;
    // The same piece is used again for what comes out of the box. Reset makes it fresh, so it has
    // to be set on its cell anew before GenRandomBox fills it.
    block.Reset();
    m_board.SetBlock(pos, &block);
    GenRandomBox(block, pos);
    m_board.Wake();
    m_view.AddGridParticleEffect(CapsConfig::AddSpecialEffect, GameUitil::GetEatAudioStr(block.special), pos);
    if (m_board.GetBlock(pos) != &block) return;  // it became an obstacle of the cell
    block.StopAnim();
    block.RefreshBlockSprite();
}

void PieceObstacles::HitWenXiang(Position pos) {
    LogicBlock* block = m_board.GetBlock(pos);
    // A cover keeps the hit from the piece, so IndirectionEat stays as it was.
    if (block == nullptr || m_board.IsCovered(pos)) return;
    if (m_board.IsGameType()) m_host.AddProgress(CapsConfig::EatWenXiang, pos);
    block->IndirectionEat = false;
}

// A bee leaves honey in its cell.
void PieceObstacles::HitBee(int x, int y) {
    LogicBlock* block = m_board.m_blocks[x][y];
    if (block == nullptr) return;
    if (m_board.IsGameType()) m_host.AddProgress(CapsConfig::EatWenXiang, {x, y});
    // Where the cell has jelly of either kind already, the bee adds none and is not counted down.
    // Otherwise the flag goes in first, because the recount and the refresh work from the grid.
    if (!m_level.CheckFlag(x, y, GridFlag::Jelly | GridFlag::JellyDouble)) {
        m_level.AddFlag(x, y, GridFlag::Jelly);
        m_level.RefreshJellyCount();
        m_board.RefreshGridData(x, y);
        m_view.ProcessGridSprites(x, y, true);
        m_board.CountDown(TBlockColor::Bee);
    }
    block->IndirectionEat = false;
}

// A flame is never eaten by hits: each lets it rise one cell more when the board is at rest.
void PieceObstacles::HitFlame(Position pos) {
    LogicBlock* block = m_board.GetBlock(pos);
    // A flame that burns at its torch is on its way out.
    if (block == nullptr || block->IsEating()) return;
    // A flame that falls is held where it lands.
    if (!block->IsDroping()) block->SetCurState(BlockState::Locked);
    if (m_board.IsCovered(pos)) return;
    // Hits add up until the board rests, so two hits raise it two cells. On a torch the count is 1
    // however many hits come.
    block->flameRiseCount = m_level.CheckFlag(pos.x, pos.y, GridFlag::Torch) ? 1 : block->flameRiseCount + 1;
}

// Without a configuration, the outcomes 0 to 9 are equally likely. A configuration is a flat list
// of pairs, outcome number and then weight. For 4, 10, 7, 30 the total is 40; a draw of 25 leaves
// 15 after the first pair and -15 after the second, so the outcome is 7.
int PieceObstacles::DrawBoxOutcome() {
    const auto& config = m_level.RandBoxConfig;
    if (!config) return m_board.m_gameSeed.Next() % 10;

    const size_t pairs = config->size() / 2;
    int total = 0;
    for (size_t i = 0; i < std::min<size_t>(10, pairs); ++i) total += (*config)[2 * i + 1];
    int number = m_board.m_gameSeed.Next(0, total);
    for (size_t i = 0; i < pairs; ++i) {
        number -= (*config)[2 * i + 1];
        if (number <= 0) return (*config)[2 * i];
    }
    return 0;
}

void PieceObstacles::GenRandomBox(LogicBlock& block, Position p) {
    const int drawn = DrawBoxOutcome();
    const Outcome& outcome = Outcomes[drawn < 0 || drawn >= OutcomeCount ? PlainOutcome : drawn];
    if (outcome.stone != GridFlag::None) {
        // The picture must be covered while the piece is still in the cell, for the next step
        // hands it back to the pool. HitRandomBox notices the change by finding another piece, or
        // none, there.
        if (m_board.IsGameType()) m_view.CoverPiece(*m_board.GetGameBlock(p));
        m_board.MakeBlockFree(p);
        m_level.AddFlag(p.x, p.y, outcome.stone);
        m_view.ProcessGridSprites(p.x, p.y, true);
        return m_board.RefreshGridData(p.x, p.y);
    }

    block.special = outcome.special;
    // An even draw keeps EatLineDir0 and an odd one turns it. Only this outcome draws for a
    // direction, so moving or adding draws changes what a given seed produces.
    if (outcome.special == TSpecialBlock::EatLineDir0 && m_board.m_gameSeed.Next() % 2 != 0)
        block.special = TSpecialBlock::EatLineDir1;
    if (outcome.newColor) block.m_color = m_board.GetRandomColor();
    if (outcome.special == TSpecialBlock::TimeBomb) {
        const int countDown = m_host.LoadedLevel()->TimeBombCountDown;
        // A level that sets no countdown gets 10 here.
        block.TimeBombCountDown = countDown == 0 ? 10 : countDown;
    }
    if (outcome.caged) {
        // The lock on the piece and the cage on the cell go together.
        block.SetCurState(BlockState::Locked);
        m_level.AddFlag(p.x, p.y, GridFlag::Cage);
        m_view.ProcessGridSprites(p.x, p.y, true);
    }
    // This waits until kind, direction, colour and countdown are settled.
    if (block.special != TSpecialBlock::Normal) m_board.CountAndArm(block);
    block.RefreshBlockSprite();
    block.m_eatStartTime = 0;
    m_board.SetIdleStateEatPos(p);
}
