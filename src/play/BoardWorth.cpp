/*
 * Turns a simulated board into one number, so that the boards different moves lead to can be
 * compared. The rating starts from the progress towards the targets that are still open, loses
 * something for the layers left on the used cells, and gains or loses by the piece on each of
 * them. Progress is what the live level already had plus what the simulation collected since the
 * copy, so both boards have to belong to the same level and the same moment.
 */
#include "play/BoardWorth.h"

#include "board/AIBlockArea.h"
#include "play/GameLogic.h"

namespace {

constexpr double TargetWorth = 1000;  // a target that is met; a part of it counts in proportion
constexpr double LayerWorth = 10;     // a layer that no longer lies in the way
// Divided by the square of the bomb's countdown: 2000 off at one, 500 at two, 80 at five.
constexpr double LastMoveOfBomb = 2000;

constexpr int NoWayOut = 12;  // steps of a nut or a flame that never arrives

double WorthOf(TSpecialBlock kind) {
    switch (kind) {
        case TSpecialBlock::EatLineDir0:
        case TSpecialBlock::EatLineDir1:
            return 40;
        case TSpecialBlock::FlyBomb:
            return 50;
        case TSpecialBlock::Bomb:
            return 60;
        case TSpecialBlock::XBomb:
            return 80;
        case TSpecialBlock::Rainbow:
            return 120;
        default:
            return 0;
    }
}

int CountPieces(const GameArea& board, TSpecialBlock kind) {
    int count = 0;
    for (const Position cell : BoardGeometry::UsedCells())
        count += board.GetBlock(cell) != nullptr && board.GetBlock(cell)->special == kind;
    return count;
}

// Since the copy. Chocolate, honey and what comes out of boxes are counted on the level's own board only.
int Collected(const GameArea& before, AIBlockArea& board, int slot) {
    const StageData& old = *before.PlayingStageData;
    StageData& level = *board.PlayingStageData;
    const int collected = board.AICollected()[slot];
    switch (level.CollectColors[slot]) {
        case TBlockColor::SelfGrowBlock:
            // What grew during the simulation can leave more than there was before; the floor of
            // zero keeps that from eating into what was collected.
            return collected + std::max(old.SelfGrowBlockCount - level.SelfGrowBlockCount, 0);
        case TBlockColor::Bee:
        case TBlockColor::Syrup:
            return collected + std::max(old.JellyCount - level.JellyCount, 0);
        case TBlockColor::InBoxCollect:
            return collected + CountPieces(before, TSpecialBlock::InBoxCollect) -
                   CountPieces(board, TSpecialBlock::InBoxCollect);
        default:
            return collected;
    }
}

double RateTargets(const GameLogic& level, AIBlockArea& board) {
    double worth = 0;
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        const int asked = level.LoadedLevel()->CollectCount[slot];
        const int had = level.PlayingStageData.CollectCount[slot];
        // A slot that asks for nothing is passed over here too, which keeps the division below
        // from having a zero under it.
        if (had >= asked) continue;
        // With 20 asked, 10 had and 5 collected in the simulation, the slot gives 750. The cap
        // keeps a surplus in one slot from making up for a lack in another.
        worth += TargetWorth * std::min(had + Collected(level.m_blockArea, board, slot), asked) / asked;
    }
    return worth;
}

int CountLayers(const GameArea& board, Position cell) {
    const StageData& level = *board.PlayingStageData;
    const GridData& grid = board.Grid(cell);
    int count = grid.hp;
    count += level.LayersAt(cell.x, cell.y, AnyJelly | AnyStone | GridFlag::Cage | GridFlag::Chocolate);
    count += level.LayersAt(cell.x, cell.y, GridFlag::Chocolate);  // it grows back
    if (level.CheckFlag(cell.x, cell.y, GridFlag::CollectBox)) count += level.CollectBoxes.GetOr(cell.ToInt(), 0);
    for (const TBlockColor petal : grid.flowerColor) count += petal != TBlockColor::None;
    if (level.specialBlockData != nullptr)
        for (const auto& block : level.specialBlockData->specialBlocks[cell.x][cell.y]) count += block->hp;
    return count;
}

// Down the column, through portals, and along the belt where the column ends on one.
int StepsToExit(const StageData& level, Position cell) {
    // The bound also ends the walk where portals or belts lead round in a circle.
    for (int steps = 0; steps < NoWayOut; ++steps) {
        const int key = cell.ToInt();
        if (level.CheckFlag(cell.x, cell.y, GridFlag::FruitExit)) return steps;
        const Position below = BoardGeometry::GoTo(cell, TDirection::EDir_Down);
        // A portal takes precedence over the cell beneath, and a belt is followed only where there
        // is neither.
        if (const auto* portal = level.PortalFromMap.TryGet(key))
            cell = (*portal)->to;
        else if (below.IsOnBoard() && level.GridData[below.x][below.y] != 0)
            cell = below;
        else if (const auto* belt = level.TransporterFromMap.TryGet(key))
            cell = (*belt)->to;
        else
            break;
    }
    return NoWayOut;
}

int StepsToTorch(const StageData& level, const LogicBlock& flame) {
    Position cell = flame.Cell();
    // Starting below zero credits the flame with its flameRiseCount: with a count of 2 and a torch
    // four cells up, 2 steps remain.
    for (int steps = -flame.flameRiseCount; cell.IsOnBoard(); ++steps) {
        if (level.CheckFlag(cell.x, cell.y, GridFlag::Torch)) return std::max(steps, 0);
        // The way leads upwards, so portals are followed from their exit back to their entry.
        const auto* portal = level.PortalToMap.TryGet(cell.ToInt());
        cell = portal != nullptr ? (*portal)->from : BoardGeometry::GoTo(cell, TDirection::EDir_Up);
    }
    return NoWayOut;
}

double RatePiece(const GameLogic& level, const StageData& board, const LogicBlock& block) {
    // A piece that is under way counts for a part of its target.
    const auto rateWay = [&](int steps) {
        if (block.CollectIndex < 0) return 0.0;
        const int asked = level.LoadedLevel()->CollectCount[block.CollectIndex];
        // With 4 asked, a nut 3 steps from its exit gives 250 * 9 / 12, that is 187.5. At 12 steps
        // or more it gives nothing.
        return asked == 0 ? 0 : TargetWorth / asked * (NoWayOut - std::min(steps, NoWayOut)) / NoWayOut;
    };
    switch (block.special) {
        case TSpecialBlock::Nut:
            return rateWay(StepsToExit(board, block.Cell()));
        case TSpecialBlock::Flame:
            return rateWay(StepsToTorch(board, block));
        case TSpecialBlock::TimeBomb:
            // A countdown of zero is rated like one of 1, which avoids dividing by zero.
            return -LastMoveOfBomb / std::max(block.TimeBombCountDown * block.TimeBombCountDown, 1);
        default:
            return WorthOf(block.special);
    }
}

}  // namespace

double BoardWorth::Rate(const GameLogic& level, AIBlockArea& board) {
    double worth = RateTargets(level, board);
    for (const Position cell : BoardGeometry::UsedCells()) {
        // Remaining layers count against the board, so a rating can be negative and says something
        // only beside others of the same level.
        worth -= LayerWorth * CountLayers(board, cell);
        if (const LogicBlock* block = board.GetBlock(cell)) worth += RatePiece(level, *board.PlayingStageData, *block);
    }
    return worth;
}

bool BoardWorth::MeetsTargets(const GameLogic& level, AIBlockArea& board) {
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        const int had = level.PlayingStageData.CollectCount[slot];
        // There is no credit for a part here: one slot that falls short decides it.
        if (had + Collected(level.m_blockArea, board, slot) < level.LoadedLevel()->CollectCount[slot]) return false;
    }
    return true;
}
