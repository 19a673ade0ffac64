/*
 * Plays a level with random gestures, one for each call of Act. The choices come from one seeded
 * generator, and the touches go out through the function given at the start. Two things last from
 * one call to the next: a slow drag whose finger is still down, and a booster in
 * GlobalVars::UsingItem that waits for its cell.
 */
#include "play/HastyPlayer.h"

#include "board/MatchSearch.h"
#include "core/GlobalVars.h"
#include "obstacles/BoardShuffle.h"
#include "play/EndBonus.h"

HastyPlayer::HastyPlayer(GameLogic& level, int seed, Touch touch)
    : m_level(level), m_touch(std::move(touch)), m_random(static_cast<uint32_t>(seed)) {}

void HastyPlayer::Act() {
    // Ends the slow drag before anything else, as its finger must be lifted before another goes
    // down.
    if (m_slowDrag) {
        m_touch(Finger::Moves, *m_slowDrag);
        m_touch(Finger::Up, *m_slowDrag);
        m_slowDrag.reset();
        return;
    }
    if (GlobalVars::UsingItem != PurchasedItem::None) return Tap(DrawCell());
    // Twelve draws in sixteen end in a drag.
    switch (Draw(16)) {
        case 0:
            return AimItem();
        case 1:
            return m_level.Bonus->QuickEnd();
        case 2:
            return Tap(DrawCell());
        case 3: {
            const BoardMove move = ChooseMove();
            Tap(move.from);
            return Tap(move.to);
        }
        default:
            return Drag(ChooseMove());
    }
}

BoardMove HastyPlayer::ChooseMove() {
    std::array<BoardMove, 2 * BoardCellCount> moves;
    const int count = m_level.m_bAvailable ? m_level.m_blockArea.Search->FindMoves(moves) : 0;
    // Without a possible move the second draw is skipped, so the board also shapes the sequence
    // that follows.
    if (count > 0 && Draw(4) > 0) return moves[static_cast<size_t>(Draw(count))];
    const Position from = DrawCell();
    const Position to = BoardGeometry::GoTo(from, StraightDirections[static_cast<size_t>(Draw(4))]);
    // A step off the edge, as to the left from column 0, becomes a drag that stays on its cell.
    return {from, to.IsOnBoard() ? to : from};
}

void HastyPlayer::Drag(const BoardMove& move) {
    m_touch(Finger::Down, move.from);
    // One drag in four keeps the finger down until the next Act.
    if (Draw(4) == 0) {
        m_slowDrag = move.to;
        return;
    }
    m_touch(Finger::Moves, move.to);
    m_touch(Finger::Up, move.to);
}

void HastyPlayer::Tap(Position cell) const {
    m_touch(Finger::Down, cell);
    m_touch(Finger::Up, cell);
}

// As the booster bar does it.
void HastyPlayer::AimItem() {
    constexpr std::array Items{PurchasedItem::ItemInGame_Hammer, PurchasedItem::ItemInGame_Resort,
                               PurchasedItem::ItemInGame_Rainbow, PurchasedItem::ItemInGame_Exchange};
    const PurchasedItem item = Items[static_cast<size_t>(Draw(Items.size()))];
    if (m_level.GetGameFlow() != TGameFlow::EGameState_Playing || !m_level.IsMoveAble()) return;
    // A shuffle needs no cell and starts at once; the other items wait for the tap of the next
    // Act.
    if (item == PurchasedItem::ItemInGame_Resort) return m_level.Shuffle->PlayAutoResortEffect();
    GlobalVars::UsingItem = item;
}
