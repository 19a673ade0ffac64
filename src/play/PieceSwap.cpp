#include "play/PieceSwap.h"

#include "board/MatchSearch.h"
#include "engine/scene/Curve.h"
#include "leveldata/CapsConfig.h"
#include "play/LevelClock.h"

namespace {

// How the pieces show while they pass each other.
constexpr int MovingDepth = 4;
constexpr int PassingDepth = 5;
constexpr int CarriedDepth = 500;
constexpr float PassingScale = 0.6f;

// How far each of two pieces is from the cell where it lies by then, in cells, by the part of the time. They go a
// little too far and settle. A swap that will be refused stops short, and the pieces come back with a shake.
float AwayOnSwap(float time) {
    static const engine::Curve Way{{0, 1, 0, 0}, {0.75f, -4.0f / BoardGeometry::BLOCKWIDTH, 0, 0}, {1, 0, 0, 0}};
    return Way.At(time);
}
float AwayOnRefusedSwap(float time) {
    static const engine::Curve Way{{0, 1, 0, 0}, {0.8f, 0.6f, 0, 0}, {1, 0.62f, 0, 0}};
    return Way.At(time);
}
float AwayOnWayBack(float time) {
    static const engine::Curve Way{
        {0, 0.38f, 0, 0}, {0.4f, -0.14f, 0, 0}, {0.6f, 0.09f, 0, 0}, {0.8f, -0.05f, 0, 0}, {1, 0, 0, 0}};
    return Way.At(time);
}

}  // namespace

void PieceSwap::SetOff(Position p1, Position p2, float duration) {
    m_selectedPos = {p1, p2};
    m_exchangeMoveTime = duration;
    timerMoveBlock = m_clock.Now();
}

void PieceSwap::MoveSelected(Position p1, Position p2) {
    m_changeBack = m_isCarried = false;
    m_isSwapInVain = !m_board.Search->IsMove(p1, p2);
    SetOff(p1, p2, CapsConfig::Instance->MoveTime);
    m_board.ExchangeBlock(p1, p2);
    EmitBeeParticles();
}

void PieceSwap::ChangeBackSelected(Position p0, Position p1) {
    m_changeBack = true;
    SetOff(p0, p1, CapsConfig::Instance->MoveTime);
    ProcessMoveBlock(m_exchangeMoveTime);
}

float PieceSwap::CarryBlocks(Position first, Position second) {
    m_changeBack = m_isCarried = true;
    for (const Position cell : {first, second}) m_board.GetBlock(cell)->SetDepth(CarriedDepth);
    const float distance = std::sqrt(static_cast<float>(Position::GetSqrtDistance(first, second)));
    SetOff(first, second, distance * CapsConfig::Instance->ExchangeItemMoveTimePerBlock);
    m_board.ExchangeBlock(first, second);
    return m_exchangeMoveTime;
}

void PieceSwap::EmitBeeParticles() const {
    for (const Position cell : m_selectedPos) {
        LogicBlock* block = m_board.GetBlock(cell);
        if (block != nullptr && block->special == TSpecialBlock::Bee) block->EmitAttachedParticle();
    }
}

PieceSwap::Arrival PieceSwap::ProcessMoveBlock() {
    if (!IsSwapMoving() || m_clock.Now() - *timerMoveBlock <= m_exchangeMoveTime) return Arrival::None;
    timerMoveBlock.reset();
    bool bothStand = true;
    for (const Position cell : m_selectedPos) {
        LogicBlock* block = m_board.GetBlock(cell);
        bothStand &= block != nullptr;
        if (block == nullptr) continue;
        block->x_move = block->y_move = 0;
        block->SetTransScale(1, 1, 1);
        block->SetDepth(LogicBlock::RestingDepth);
    }
    if (!bothStand) return Arrival::None;
    if (!m_changeBack) return Arrival::Swapped;
    EmitBeeParticles();
    return Arrival::AtRest;
}

void PieceSwap::PlaceSwap() {
    if (!IsSwapMoving()) return;
    const double elapsed = m_clock.PictureTime() - *timerMoveBlock;
    ProcessMoveBlock(std::max(m_exchangeMoveTime - static_cast<float>(elapsed), 0.0f));
}

// Draws both pieces on their way; `remaining` seconds are left. The one in front grows while they pass.
void PieceSwap::ProcessMoveBlock(float remaining) {
    const auto [from, to] = m_selectedPos;
    LogicBlock* moved = m_board.GetBlock(from);
    LogicBlock* passing = m_board.GetBlock(to);
    if (moved == nullptr || passing == nullptr) return;

    const float time = 1 - remaining / m_exchangeMoveTime;
    const float away = m_isCarried      ? 1 - time
                       : m_changeBack   ? AwayOnWayBack(time)
                       : m_isSwapInVain ? AwayOnRefusedSwap(time)
                                        : AwayOnSwap(time);
    moved->x_move = static_cast<int>((to.x - from.x) * away * BLOCKWIDTH);
    moved->y_move = static_cast<int>((to.y - from.y) * away * BLOCKHEIGHT);
    passing->x_move = -moved->x_move;
    passing->y_move = -moved->y_move;
    // The same piece stays in front on the way back.
    if (m_changeBack && !m_isCarried) std::swap(moved, passing);
    if (!m_isCarried) {
        moved->SetDepth(MovingDepth);
        passing->SetDepth(PassingDepth);
    }
    const float change = PassingScale * std::clamp(std::min(away, 1 - away), 0.0f, 0.5f);
    moved->SetTransScale(1 - change, 1 - change, 1);
    passing->SetTransScale(1 + change, 1 + change, 1);
}
