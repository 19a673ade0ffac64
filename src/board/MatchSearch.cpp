/*
 * Looks for matches through a cell, and for the swaps that would make one, without lasting changes
 * to the board. CheckEatLine measures the runs through the cell, picks a special from their
 * lengths and crossing, tries a square when no larger shape fits, and last finds the piece that
 * the special replaces. A swap is judged by exchanging two entries of m_blocks, running the same
 * search and exchanging them back; FindMoves puts cheaper tests before that trial. The helpers
 * share `cells` and `result`, where sameColorCount is both the count and the next free index.
 */
#include "board/MatchSearch.h"

#include "board/ColorCells.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"

using enum TDirection;

// The shape is judged as seen from `position`: the same pieces can give another result from another cell.
bool MatchSearch::CheckEatLine(Position position, MatchCells& cells, MatchResult& result) const {
    result = MatchResult();
    cells[0] = position;
    const TBlockColor color = m_board.GetBlockColor(position);
    if (color < TBlockColor::Purple || color > TBlockColor::NotInUse) return false;

    // Most pieces have no neighbour of their colour.
    const auto isNear = [&](TDirection dir) { return m_board.GetBlockColor(GoTo(position, dir)) == color; };
    if (std::ranges::none_of(StraightDirections, isNear) || m_board.IsCovered(position)) return false;

    const Runs runs = FindRuns(position, color, cells, result);
    const auto makes = [&result](TSpecialBlock special, int scoreKItem) {
        result.genSpecial = special;
        result.scoreKItem = scoreKItem;
    };
    // The test above compares colours alone, while the runs stop at covered cells. So a cell whose
    // only like neighbours are covered gets here with a longest run of 1.
    if (result.maxCountInSameDir < 2) return false;
    // The order decides which special wins, from the longest run down. With two pieces above the
    // cell and one on each side, the count is 1 + 2 + 2 = 5 and a run passes through, which makes
    // an XBomb. With two above and two to the right the count is 5 as well, but the cell is a
    // corner, which makes a Bomb.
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

    // When no piece can be replaced, this takes the special back, but the match still stands.
    if (result.genSpecial != TSpecialBlock::Normal) PlaceSpecial(cells, result);
    return true;
}

// Both positions must be on the board, since they index m_blocks directly. The search starts from
// `neighbour` because the moved piece stands there during the trial. The pieces' own x and y keep
// naming their old cells meanwhile.
bool MatchSearch::CheckSwappedLine(Position piece, Position neighbour, MatchCells& cells, MatchResult& result) const {
    // Nobody else looks meanwhile, so the pieces needn't be told.
    const auto swap = [&] {
        std::swap(m_board.m_blocks[piece.x][piece.y], m_board.m_blocks[neighbour.x][neighbour.y]);
    };
    swap();
    const bool found = CheckEatLine(neighbour, cells, result);
    swap();
    return found;
}

bool MatchSearch::IsHaveLine(Position p) const {
    const TBlockColor color = m_board.GetBlockColor(p);
    // Without this, empty cells side by side would count as a run.
    if (color == TBlockColor::None) return false;
    for (const TDirection forward : {TDirection::EDir_Up, TDirection::EDir_Right}) {
        // One count serves both ways along the axis, so a like piece on each side of the cell
        // already makes 3. Unlike CheckEatLine, this doesn't ask whether cells are covered.
        int count = 1;
        for (const TDirection dir : {forward, GetOtherDirection(forward)})
            for (Position cell = GoTo(p, dir); m_board.GetBlockColor(cell) == color; cell = GoTo(cell, dir))
                if (++count == 3) return true;
    }
    return false;
}

int MatchSearch::FindMoves(std::span<BoardMove> moves) const {
    size_t count = 0;
    const SwapMatches swaps(m_board);
    // Special pairs are settled first, as they need no line. For the rest, MayMatch rules out
    // swaps before MakesLine does its trial exchanges. Both pieces are dereferenced, so the cells
    // must have passed IsOpen.
    const auto isMove = [&](Position cell, Position neighbour, TDirection dir) {
        return IsSpecialPair(m_board.GetBlock(cell)->special, m_board.GetBlock(neighbour)->special) ||
               ((swaps.MayMatch(cell, dir) || swaps.MayMatch(neighbour, GetOtherDirection(dir))) &&
                MakesLine(cell, neighbour));
    };
    for (const Position cell : UsedCells()) {
        if (!IsOpen(cell)) continue;
        // Looking only right and down meets each pair of neighbours once.
        for (const TDirection dir : {EDir_Right, EDir_Down}) {
            const Position neighbour = GoTo(cell, dir);
            if (!neighbour.IsOnBoard() || !IsOpen(neighbour) || m_board.HasRopes(cell.x, cell.y, dir)) continue;
            if (!isMove(cell, neighbour, dir)) continue;
            // The count goes on when the span is full, so an empty span can be passed just to
            // count the moves.
            if (count < moves.size()) moves[count] = {cell, neighbour};
            ++count;
        }
    }
    return static_cast<int>(count);
}

// Ropes, shields and doors are not looked at here, and both cells must hold a piece.
bool MatchSearch::IsMove(Position cell, Position neighbour) const {
    return IsSpecialPair(m_board.GetBlock(cell)->special, m_board.GetBlock(neighbour)->special) ||
           MakesLine(cell, neighbour);
}

bool MatchSearch::IsSpecialPair(TSpecialBlock s0, TSpecialBlock s1) {
    if (s0 == TSpecialBlock::Normal && s1 == TSpecialBlock::Normal) return false;  // most are
    if (GameUitil::IsBomb(s0) && GameUitil::IsBomb(s1)) return true;
    // A rainbow needs a partner only of a kind with a colour, so the partner need not be a bomb.
    const bool hasRainbow = s0 == TSpecialBlock::Rainbow || s1 == TSpecialBlock::Rainbow;
    return hasRainbow && (SepcialDropConfig::Of(s0).hasColor || SepcialDropConfig::Of(s1).hasColor);
}

bool MatchSearch::IsMatchCell(Position p, TBlockColor color) const {
    return m_board.GetBlockColor(p) == color && !m_board.IsCovered(p);
}

// The cells of the colour that follow one another from the position on, itself left out.
int MatchSearch::CountRun(Position position, TDirection dir, TBlockColor color) const {
    // The look-ahead is one step beyond what is counted. If the first two cells match and the
    // third doesn't, the answer is 2.
    int count = 0;
    while (IsMatchCell(GoTo(position, dir, count + 1), color)) ++count;
    return count;
}

// Measures the runs of the colour up and down and to both sides. Those of three and more join the match.
MatchSearch::Runs MatchSearch::FindRuns(Position position, TBlockColor color, MatchCells& cells,
                                        MatchResult& result) const {
    Runs runs;
    for (const TDirection forward : {EDir_Up, EDir_Right}) {
        const TDirection back = GetOtherDirection(forward);
        const int ahead = CountRun(position, forward, color), behind = CountRun(position, back, color);
        runs.passThrough |= ahead > 0 && behind > 0;

        const int length = ahead + behind + 1;
        // Up and down is measured first and only a longer run replaces it, so the vertical one
        // wins a tie. A run of two raises the maximum without adding cells, and FindSquare relies
        // on that to tell that no run has joined.
        if (length > result.maxCountInSameDir) {
            result.maxCountInSameDir = length;
            runs.longestIsVertical = forward == EDir_Up;
        }
        if (length < 3) continue;
        // The searched cell is cells[0] already, so neither loop adds it and crossing runs don't
        // count it twice.
        for (int step = 1; step <= ahead; ++step) cells[result.sameColorCount++] = GoTo(position, forward, step);
        for (int step = 1; step <= behind; ++step) cells[result.sameColorCount++] = GoTo(position, back, step);
    }
    return runs;
}

// A 2 x 2 square with `position` in it; the cells that are not in the match yet join it.
bool MatchSearch::FindSquare(Position position, TBlockColor color, bool runIsVertical, MatchCells& cells,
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
    // The first square that fits is taken, and the others are not added even if they fit too.
    for (const Square& square : Squares) {
        const Position diagonal = GoTo(position, square.diagonal);
        const Position vertical = GoTo(position, square.vertical);
        const Position horizontal = GoTo(position, square.horizontal);
        if (m_board.GetBlockColor(diagonal) != color || m_board.GetBlockColor(vertical) != color ||
            m_board.GetBlockColor(horizontal) != color)
            continue;
        // CheckEatLine comes here with a longest run of 2 or 3. After 2 only the searched cell is
        // in the match, so all three others join and make 4. After 3 the neighbour along the run
        // is taken as counted, so the diagonal and the neighbour across the run join and make 5.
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
void MatchSearch::PlaceSpecial(const MatchCells& cells, MatchResult& result) const {
    for (int i = 0; i < result.sameColorCount; ++i) {
        const LogicBlock& block = *m_board.GetBlock(cells[i]);
        if (block.IsEating()) continue;
        if (block.special == TSpecialBlock::Normal || SepcialDropConfig::Of(block.special).genBombOriginalPlace) {
            result.posToGenSpecial = cells[i];
            return;
        }
    }
    // `posToGenSpecial` stays UnAvailablePos in this case.
    result.genSpecial = TSpecialBlock::Normal;
}

bool MatchSearch::IsOpen(Position p) const {
    return m_board.IsPickable(p) && !m_board.IsShielded(p) && !m_board.IsBehindClosedDoor(p);
}

bool MatchSearch::MakesLine(Position cell, Position neighbour) const {
    // Exchanging two pieces of one colour changes no line.
    if (m_board.GetBlockColor(cell) == m_board.GetBlockColor(neighbour)) return false;
    MatchCells cells;
    MatchResult match;
    // Each trial asks about one of the two pieces at its new cell; the cells and the result are
    // thrown away.
    return CheckSwappedLine(neighbour, cell, cells, match) || CheckSwappedLine(cell, neighbour, cells, match);
}
