#include "board/FallMotion.h"

#include "board/GameArea.h"
#include "leveldata/CapsConfig.h"

namespace {

// Seconds in which a piece falls so many cells.
float FallTime(float cells) {
    const float speed = CapsConfig::Instance->DropSpeed;
    const float acceleration = CapsConfig::Instance->DropAcc;
    return 2 * cells / (speed + std::sqrt(speed * speed + 4 * acceleration * cells));
}

// The time at which the piece arrives, or a little before. It has arrived when it is less than a board unit away.
double ForecastLanding(const LogicBlock& block) {
    constexpr float Near = 1.01f / BoardGeometry::BLOCKHEIGHT;
    const bool slides = block.droppingFrom.x != block.x;
    const float way = std::max(static_cast<float>(slides ? 1 : block.y - block.droppingFrom.y) - Near, 0.0f);
    return block.DropingStartTime + (slides ? way / CapsConfig::Instance->SlideSpeed : FallTime(way)) - ForecastMargin;
}

}  // namespace

float FallMotion::BirthInterval() {
    constexpr float Room = 0.8505f;  // cells
    return FallTime(Room);
}

void FallMotion::ProcessDropDownMove() {
    if (m_board.m_dropingCount < 1 || m_board.CurTime < m_board.m_nextLandingTime) return;
    double next = Never;
    for (const Position cell : m_board.Falling()) {
        LogicBlock& block = *m_board.GetBlock(cell);
        if (block.EarliestLanding == 0) block.EarliestLanding = ForecastLanding(block);
        if (m_board.CurTime < block.EarliestLanding || !ProcessBlockOffsetMove(block, m_board.CurTime)) {
            next = std::min(next, block.EarliestLanding);
            continue;
        }
        block.SetCurState(BlockState::MovingEnd);
        m_board.Wake();
    }
    m_board.m_nextLandingTime = next;
}

void FallMotion::PlaceFallingPieces(double time) {
    if (m_board.m_dropingCount < 1) return;
    for (const Position cell : m_board.Falling()) ProcessBlockOffsetMove(*m_board.GetBlock(cell), time);
}

// Draws the piece so far from its cell as it is then. True when it has arrived.
bool FallMotion::ProcessBlockOffsetMove(LogicBlock& block, double now) {
    const Position from = block.droppingFrom;
    const double time = now - block.DropingStartTime;
    if (time < 0) return false;

    const CapsConfig& config = *CapsConfig::Instance;
    if (from.x != block.x) {
        const double slid = time * config.SlideSpeed;
        block.x_move = static_cast<int>((slid * BLOCKWIDTH - BLOCKWIDTH) * (block.x - from.x));
        block.y_move = static_cast<int>(slid * BLOCKHEIGHT - BLOCKHEIGHT);
    } else {
        const double fallen = time * config.DropSpeed + time * time * config.DropAcc;
        block.y_move = static_cast<int>(fallen * BLOCKHEIGHT - BLOCKHEIGHT * (block.y - from.y));
    }
    if (block.y_move < 0) return false;
    block.x_move = block.y_move = 0;
    return true;
}
