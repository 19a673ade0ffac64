// Lines of one colour, the special that each shape makes, and the search for swaps.
#include "board/ColorCells.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "leveldata/CapsConfig.h"

using enum TDirection;

bool GameArea::IsMatchCell(Position p, TBlockColor color) const {
    return GetBlockColor(p) == color && !IsCovered(p);
}

// The shape is judged as seen from `position`: the same pieces can give another result from another cell.
bool GameArea::CheckEatLine(Position position, MatchCells& cells, MatchResult& result) const {
    result = MatchResult();
    cells[0] = position;
    const TBlockColor color = GetBlockColor(position);
    if (color < TBlockColor::Purple || color > TBlockColor::NotInUse) return false;

    // Most pieces have no neighbour of their colour.
    const auto isNear = [&](TDirection dir) { return GetBlockColor(GoTo(position, dir)) == color; };
    if (std::ranges::none_of(StraightDirections, isNear) || IsCovered(position)) return false;

    const Runs runs = FindRuns(position, color, cells, result);
    const auto makes = [&result](TSpecialBlock special, int scoreKItem) {
        result.genSpecial = special;
        result.scoreKItem = scoreKItem;
    };
    if (result.maxCountInSameDir < 2) return false;
    if (result.maxCountInSameDir >= 5)
        makes(TSpecialBlock::Rainbow, 3);
    else if (runs.passThrough && result.sameColorCount >= 5)
        makes(TSpecialBlock::XBomb, 2);
    else if (result.sameColorCount == 5)
        makes(TSpecialBlock::Bomb, 2);
    else if (result.maxCountInSameDir == 4)
        makes(runs.longestIsVertical ? TSpecialBlock::EatLineDir1 : TSpecialBlock::EatLineDir0, 1);
    else if (m_host.OpenPlaneBomb && FindSquare(position, color, runs.longestIsVertical, cells, result))
        makes(TSpecialBlock::FlyBomb, result.scoreKItem);
    else if (result.maxCountInSameDir != 3)
        return false;

    if (result.genSpecial != TSpecialBlock::Normal) PlaceSpecial(cells, result);
    return true;
}

// The cells of the colour that follow one another from the position on, itself left out.
int GameArea::CountRun(Position position, TDirection dir, TBlockColor color) const {
    int count = 0;
    while (IsMatchCell(GoTo(position, dir, count + 1), color)) ++count;
    return count;
}

bool GameArea::CheckSwappedLine(Position piece, Position neighbour, MatchCells& cells, MatchResult& result) {
    // Nobody else looks meanwhile, so the pieces needn't be told.
    const auto swap = [&] { std::swap(m_blocks[piece.x][piece.y], m_blocks[neighbour.x][neighbour.y]); };
    swap();
    const bool found = CheckEatLine(neighbour, cells, result);
    swap();
    return found;
}

// Measures the runs of the colour up and down and to both sides. Those of three and more join the match.
GameArea::Runs GameArea::FindRuns(Position position, TBlockColor color, MatchCells& cells, MatchResult& result) const {
    Runs runs;
    for (const TDirection forward : {EDir_Up, EDir_Right}) {
        const TDirection back = GetOtherDirection(forward);
        const int ahead = CountRun(position, forward, color), behind = CountRun(position, back, color);
        runs.passThrough |= ahead > 0 && behind > 0;

        const int length = ahead + behind + 1;
        if (length > result.maxCountInSameDir) {
            result.maxCountInSameDir = length;
            runs.longestIsVertical = forward == EDir_Up;
        }
        if (length < 3) continue;
        for (int step = 1; step <= ahead; ++step) cells[result.sameColorCount++] = GoTo(position, forward, step);
        for (int step = 1; step <= behind; ++step) cells[result.sameColorCount++] = GoTo(position, back, step);
    }
    return runs;
}

// A 2 x 2 square with `position` in it; the cells that are not in the match yet join it.
bool GameArea::FindSquare(Position position, TBlockColor color, bool runIsVertical, MatchCells& cells,
                          MatchResult& result) const {
    struct Square {
        TDirection diagonal;
        TDirection vertical;
        TDirection horizontal;
    };
    static constexpr Square Squares[] = {{EDir_LeftUp, EDir_Up, EDir_Left},
                                         {EDir_LeftDown, EDir_Down, EDir_Left},
                                         {EDir_UpRight, EDir_Up, EDir_Right},
                                         {EDir_DownRight, EDir_Down, EDir_Right}};
    for (const Square& square : Squares) {
        const Position diagonal = GoTo(position, square.diagonal);
        const Position vertical = GoTo(position, square.vertical);
        const Position horizontal = GoTo(position, square.horizontal);
        if (GetBlockColor(diagonal) != color || GetBlockColor(vertical) != color || GetBlockColor(horizontal) != color)
            continue;
        const bool noRun = result.maxCountInSameDir == 2;
        cells[result.sameColorCount++] = diagonal;
        if (noRun || !runIsVertical) cells[result.sameColorCount++] = vertical;
        if (noRun || runIsVertical) cells[result.sameColorCount++] = horizontal;
        return true;
    }
    return false;
}

// The special takes the place of the first piece that may be replaced, the searched cell's before all others. One that
// is being eaten already can't become it.
void GameArea::PlaceSpecial(const MatchCells& cells, MatchResult& result) const {
    for (int i = 0; i < result.sameColorCount; ++i) {
        const LogicBlock& block = *GetBlock(cells[i]);
        if (block.IsEating()) continue;
        if (block.special == TSpecialBlock::Normal || SepcialDropConfig::Of(block.special).genBombOriginalPlace) {
            result.posToGenSpecial = cells[i];
            return;
        }
    }
    result.genSpecial = TSpecialBlock::Normal;
}

bool GameArea::EatLine(Position position) {
    MatchResult match;
    return EatLine(position, match);
}

// For a search through many cells, in which each match counts once: pieces that are being eaten and specials that were
// just made don't start another.
bool GameArea::EatLineOnce(Position position, PositionList& made) {
    const LogicBlock* block = GetBlock(position);
    MatchResult match;
    if (block == nullptr || block->IsEating() || made.Contains(position) || !EatLine(position, match)) return false;
    if (match.posToGenSpecial.IsAvailable()) made.Add(match.posToGenSpecial);
    return true;
}

bool GameArea::EatLine(Position position, MatchResult& match) {
    MatchCells cells;
    if (!CheckEatLine(position, cells, match)) return false;

    const bool makesSpecial = match.genSpecial != TSpecialBlock::Normal;
    if (makesSpecial)
        MakeMatchSpecial(position, cells, match);
    else if (m_isExchangeMatch && IsGameType())
        m_host.TriggerMatchWithoutBomb();

    for (int i = 0; i < match.sameColorCount; ++i) {
        if (cells[i] == match.posToGenSpecial) continue;
        if (makesSpecial)
            EatBlock(cells[i]);
        else
            EatBlock(cells[i], {.effect = CapsConfig::EatEffect, .audio = "Eat", .anim = CapsConfig::EatAnim});
        Grid(cells[i]).hitBy = HitType::Match;
        if (LogicBlock* block = GetBlock(cells[i])) {
            block->hitBy = HitType::Match;
            block->eatLinePos = position;
            block->m_bEatByGenSpecial = makesSpecial;
        }
    }

    m_isExchangeMatch = false;
    for (const Position cell : UsedCells()) Grid(cell).hasProcessThingsAround = false;
    if (IsGameType()) m_host.AddCombo(match.sameColorCount, position, match.scoreKItem);
    GenerateGrass();
    return true;
}

// The piece in the special's cell stays and changes its kind. If it was a special itself, it vanishes without going
// off.
void GameArea::MakeMatchSpecial(Position position, const MatchCells& cells, const MatchResult& match) {
    if (IsGameType()) {
        m_host.OnSpecialMade();
        if (m_isExchangeMatch) m_host.TriggerGetBomb();
        for (int i = 0; i < match.sameColorCount; ++i) m_view.AddGridFlash(cells[i], GetBlock(position)->m_color, 0);
    }

    const Position cell = match.posToGenSpecial;
    LogicBlock& block = *GetBlock(cell);
    if (block.special == TSpecialBlock::ColorBubble) {
        block.SetTransPos(0, 0, 0);
        block.SetTransRotations(0, 0, 0);
    }
    HitJelly(cell);
    EatAround(cell.x, cell.y, {cell.x, cell.y, CurTime, nullptr});

    if (block.CollectIndex >= 0 && GameUitil::GetBlockColor(block.special) != TBlockColor::None)
        m_host.AddCollect(cell, block.CollectIndex, "ColorBubble");

    TurnInto(block, match.genSpecial);
    block.RefreshBlockSprite();
    ProcessSpecialWhenHit(cell);
    if (IsGameType()) m_host.PlayGenSpecialEffect(match.genSpecial, cell, block.m_color);
}

bool GameArea::Match3GameZone() {
    if (!ColorCells(*this).MayHaveMatch()) return false;
    bool eaten = false;
    PositionList made;
    for (const Position cell : UsedCells()) eaten |= EatLineOnce(cell, made);
    return eaten;
}

void GameArea::SetIdleStateEatPos(Position pos) {
    if (!m_idleStateCheckList.Contains(pos)) m_idleStateCheckList.Add(pos);
}

bool GameArea::IdleStateCheckEat() {
    bool eaten = false;
    PositionList made;
    while (!m_idleStateCheckList.Empty()) {
        const Position cell = m_idleStateCheckList.Last();
        eaten |= EatLineOnce(cell, made);
        m_idleStateCheckList.Remove(cell);
    }
    return eaten;
}

int GameArea::FindMoves(std::span<BoardMove> moves) {
    size_t count = 0;
    const SwapMatches swaps(*this);
    const auto isMove = [&](Position cell, Position neighbour, TDirection dir) {
        return IsSpecialPair(GetBlock(cell)->special, GetBlock(neighbour)->special) ||
               ((swaps.MayMatch(cell, dir) || swaps.MayMatch(neighbour, GetOtherDirection(dir))) &&
                MakesLine(cell, neighbour));
    };
    for (const Position cell : UsedCells()) {
        for (const TDirection dir : {EDir_Right, EDir_Down}) {
            const Position neighbour = GoTo(cell, dir);
            if (!CanSwap(cell, neighbour, dir) || !isMove(cell, neighbour, dir)) continue;
            if (count < moves.size()) moves[count] = {cell, neighbour};
            ++count;
        }
    }
    return static_cast<int>(count);
}

bool GameArea::CanSwap(Position cell, Position neighbour, TDirection dir) const {
    const auto isOpen = [this](Position p) { return IsPickable(p) && !IsShielded(p) && !IsBehindClosedDoor(p); };
    return CheckPosAvailable(neighbour) && isOpen(cell) && isOpen(neighbour) && !HasRopes(cell.x, cell.y, dir);
}

// Whether the swap of two neighbours counts: two specials that combine, or a line at either cell.
bool GameArea::IsMove(Position cell, Position neighbour) {
    return IsSpecialPair(GetBlock(cell)->special, GetBlock(neighbour)->special) || MakesLine(cell, neighbour);
}

bool GameArea::MakesLine(Position cell, Position neighbour) {
    if (GetBlockColor(cell) == GetBlockColor(neighbour)) return false;
    MatchCells cells;
    MatchResult match;
    return CheckSwappedLine(neighbour, cell, cells, match) || CheckSwappedLine(cell, neighbour, cells, match);
}
