/*
 * Keeps a piece's own state and reports changes of it to the board, so m_myArea must be set first.
 * SetCurState makes the report; Copy sets the state without one. Eat starts the eating and moves
 * the board's counters, and FindCollectIndex tells which of the level's targets the piece counts
 * for.
 */
#include "board/LogicBlock.h"

#include "board/GameArea.h"
#include "board/GameUitil.h"

void LogicBlock::SetCurState(BlockState state) {
    if (state == BlockState::MovingEnd) {
        // The piece may have fallen out of a swap.
        SetTransScale(1, 1, 1);
        SetDepth(RestingDepth);
    }
    // Reads the piece's x and y, so they must name a cell of the board by now.
    if (state == BlockState::Moving) m_myArea->m_gridDatas[x][y].noActionStep = 0;
    // Stored before the report, so that the board finds the new state in the piece.
    m_curState = state;
    m_myArea->OnStateChanged(*this);
}

void LogicBlock::InitLockState(GridFlag cellFlags) {
    // Locking a piece that is being eaten would overwrite its Eating state.
    if ((cellFlags & KeepsPiece) != GridFlag::None && !IsEating()) SetCurState(BlockState::Locked);
}

void LogicBlock::Copy(const LogicBlock& block) {
    static_cast<PieceState&>(*this) = block;
    m_curState = block.m_curState;
}

void LogicBlock::Reset() {
    // Comes first, so the board hears of the change while the piece still has its old kind, colour
    // and cell.
    SetCurState(BlockState::Normal);
    specialHitCount = saveSpecialHitCount = WaitingStep = nutIndex = TimeBombCountDown = 0;
    x_move = y_move = x = y = 0;
    hittingCount = flameRiseCount = 0;
    m_bEatByGenSpecial = HasBeenHit = IndirectionEat = IsRealEat = IsJetBlock = false;
    special = saveSpecial = TSpecialBlock::Normal;
    m_color = saveColor = TBlockColor::None;
    m_eatStartTime = 0;
    hitBy = HitType::None;
}

void LogicBlock::ForgetHits() {
    hitBy = HitType::None;
    hittingCount = 0;
    HasBeenHit = IsRealEat = false;
    eatLinePos = Position::UnAvailablePos;
}

void LogicBlock::Eat(float delay) {
    GameArea& area = *m_myArea;
    const double start = area.CurTime + delay;
    // The board keeps the earliest start: at time 10 a delay of 0.5 lowers 12 to 10.5 but leaves
    // 10.2 alone.
    area.m_nextEatTime = std::min(area.m_nextEatTime, start);
    // A further hit can only bring the start forward. The return keeps the piece from being
    // counted twice.
    if (IsEating()) {
        m_eatStartTime = std::min(m_eatStartTime, start);
        return;
    }

    SpecialCounter& counter = area.GetSpecialCounter(special);
    // Must run before the change to Eating, because it asks for the old state. Locked pieces, and
    // kinds whose config sets changeSkin, aren't counted here.
    if (m_curState != BlockState::Locked && !counter.Config().changeSkin) {
        area.CountOff(*this);
        // Normal pieces are counted by colour, specials by kind: a coloured bomb adds nothing to
        // the destroyed pieces of its colour.
        if (special == TSpecialBlock::Normal) {
            GameCounter& pieces = area.GetGameCounter(m_color);
            pieces.SetTotalDestoryCount(pieces.totalDestoryCount() + 1);
        } else {
            counter.SetDestoryCount(counter.destoryCount() + 1);
        }
    }
    if (IsDroping()) --area.m_dropingCount;

    SetCurState(BlockState::Eating);
    ++area.EatingBlockCount;
    m_eatStartTime = start;
    HasBeenCollected = false;
}

void LogicBlock::RefreshBlockSprite() {
    CollectIndex = FindCollectIndex();
}

// Goes through the slots in order, and the first that fits by colour or by kind wins. With
// LineBomb in slot 0 and the piece's colour in slot 1, a line bomb gets 0. Without a level or a
// fitting slot the result is -1.
int LogicBlock::FindCollectIndex() const {
    struct Pair {
        TBlockColor target;
        TSpecialBlock kind;
    };
    static constexpr Pair Pairs[] = {
        {TBlockColor::LineBomb, TSpecialBlock::EatLineDir0},
        {TBlockColor::LineBomb, TSpecialBlock::EatLineDir1},
        {TBlockColor::Bomb, TSpecialBlock::Bomb},
        {TBlockColor::XBomb, TSpecialBlock::XBomb},
        {TBlockColor::ColorBomb, TSpecialBlock::Rainbow},
        {TBlockColor::WenXiang, TSpecialBlock::WenXiang},
        {TBlockColor::PaintBucket, TSpecialBlock::PaintBucket},
        {TBlockColor::Virus, TSpecialBlock::Virus},
        {TBlockColor::FissionVirus, TSpecialBlock::FissionVirus},
        {TBlockColor::SuperVirus, TSpecialBlock::SuperVirus},
        {TBlockColor::TimeBomb, TSpecialBlock::TimeBomb},
        {TBlockColor::ColorBubble, TSpecialBlock::ColorBubble},
        {TBlockColor::FlyBomb, TSpecialBlock::FlyBomb},
        {TBlockColor::Flame, TSpecialBlock::Flame},
    };

    const StageData* level = m_myArea->Host().LoadedLevel();
    if (level == nullptr) return -1;
    int index = -1;
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        if (level->CollectCount[slot] <= 0) continue;
        const TBlockColor target = level->CollectColors[slot];
        // A Rainbow piece never counts by colour, only through its pair with ColorBomb.
        if (m_color == target && special != TSpecialBlock::Rainbow) return slot;
        if (special == TSpecialBlock::Normal) continue;
        for (const Pair& pair : Pairs)
            if (pair.target == target && pair.kind == special) return slot;
        // A nut's target doesn't end the search: a later one that fits the piece better wins.
        if (special == TSpecialBlock::Nut &&
            ((nutIndex == 1 && target == TBlockColor::Nut1) || (nutIndex == 2 && target == TBlockColor::Nut2)))
            index = slot;
    }
    // A nut with its own target in slot 0 and its colour in slot 2 has returned 2 above; without
    // the colour it gets 0 here.
    return index;
}
