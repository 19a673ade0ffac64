// Touches on the board, and the swap of two neighbours that comes of them. A swap starts by a drag towards a neighbour,
// or by a tap on a piece and another on a neighbour. The pieces change places in the grid at once and slide there; then
// the board decides whether the swap stands.
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "engine/scene/Curve.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

constexpr float DragLength = 0.4f * BoardGeometry::BLOCKWIDTH;  // that makes a swap
constexpr int TapSlack = 99;                                    // squared distance that a tap may wander
constexpr float TapFlashInterval = 0.08f;

constexpr int ForgivenClicks = 2;
constexpr int ForgivenMoves = 1;

// How the pieces show while they pass each other.
constexpr int RestingDepth = 3;
constexpr int MovingDepth = 4;
constexpr int PassingDepth = 5;
constexpr int CarriedDepth = 500;
constexpr float PassingScale = 0.6f;
// Of a piece that runs into a rope, in pixels a second.
constexpr float PushOnRope = 150;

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

TDirection DirectionOf(int dx, int dy) {
    if (std::abs(dx) > std::abs(dy)) return dx > 0 ? TDirection::EDir_Right : TDirection::EDir_Left;
    return dy > 0 ? TDirection::EDir_Down : TDirection::EDir_Up;
}

}  // namespace

// Touches are measured in the design's pixels, from the top left, with the same scale both ways.
Position GameLogic::ToReference(int x, int y) const {
    return {m_screenHeight * x / m_screenPixelHeight, m_screenHeight * (m_screenPixelHeight - y) / m_screenPixelHeight};
}

Position GameLogic::GetBlockByTouch(int x, int y) const {
    const Position point = ToReference(x, y);
    if (point.x < gameAreaX || point.y < gameAreaY || point.x > gameAreaX + BLOCKWIDTH * BlockCountX ||
        point.y > gameAreaY + BLOCKHEIGHT * BlockCountY)
        return Position::UnAvailablePos;
    const int column = static_cast<int>((point.x - gameAreaX) / BLOCKWIDTH);
    const int row = static_cast<int>((point.y - gameAreaY) / BLOCKHEIGHT);
    if (row >= BlockCountY) return Position::UnAvailablePos;

    Position nearest = Position::UnAvailablePos;
    float best = 999999;
    for (const Position cell : CellRange({column - 1, row - 1}, {column + 1, row + 1})) {
        if (!cell.IsOnBoard()) continue;
        const float dx = GetXPos(cell) - point.x;
        const float dy = GetYPos(cell) - point.y;
        if (dx * dx + dy * dy < best) {
            best = dx * dx + dy * dy;
            nearest = cell;
        }
    }
    return nearest;
}

bool GameLogic::IsMoveAble() const {
    return TakesTouches() && !IsSwapMoving();
}

bool GameLogic::TakesTouches() const {
    if (CapsConfig::Instance->GameSpeed == 0 || m_windows->IsBlurred()) return false;
    if (m_gameFlow != TGameFlow::EGameState_Playing && m_gameFlow != TGameFlow::EGameState_FTUE) return false;
    if (m_blockArea.m_needProcessDropDownEnd || Now() < m_blockArea.flamesRiseUntil) return false;
    if (CheckLimit() || Now() < m_boardSeenTime || Items.IsSweeping()) return false;
    return GameEnviroment::Instance().EnableMoveWhenDroping || IsBoardStill();
}

// While pieces fall, those above the lowest moving one of their column can't be swapped.
bool GameLogic::IsSwapLocked(Position a, Position b) const {
    return GameEnviroment::Instance().EnableMoveWhenDroping && (m_swapLock[a.x] >= a.y || m_swapLock[b.x] >= b.y);
}

void GameLogic::CountWrongClick() {
    if (++RuntimeStatistics().wrongClickCount > ForgivenClicks) m_player->ChangeHardScore(HardScores::WrongClick);
}

void GameLogic::CountWrongMove() {
    if (++RuntimeStatistics().wrongMoveCount > ForgivenMoves) m_player->ChangeHardScore(HardScores::WrongMove);
    ++RuntimeStatistics().wrongMoveTotalCount;
}

void GameLogic::DropTouchHighLight() {
    if (touchBeginGrid.IsAvailable() && m_gameFlow != TGameFlow::EGameState_FTUE)
        m_view.SetHighLight(false, touchBeginGrid);
    touchBeginGrid.MakeItUnAvailable();
}

void GameLogic::OnTouchBegin(int finger, engine::Vector2 pixel) {
    if (finger != 0) return;
    // A touch that may do nothing must not end as a tap where the last one began.
    touchBeginPos.MakeItUnAvailable();
    if (!m_bAvailable || !TakesTouches() || GlobalVars::UsingItem != PurchasedItem::None) return;
    if (Head().HideTip()) return;
    if (IsStageFinish()) return;
    m_touchMoveSelectPos.MakeItUnAvailable();
    m_refusedTarget.MakeItUnAvailable();
    const int x = static_cast<int>(pixel.x), y = static_cast<int>(pixel.y);
    const Position cell = GetBlockByTouch(x, y);
    if (!cell.IsAvailable()) return;
    // While a swap slides, a drag may begin elsewhere; else it would go on with whatever piece it has come to by then.
    if (IsSwapMoving() && std::ranges::find(m_selectedPos, cell) != m_selectedPos.end()) return;
    const bool tutorial = m_gameFlow == TGameFlow::EGameState_FTUE;
    if (tutorial && !m_gate->CheckMoveFrom(cell) && !m_gate->CheckMoveTo(cell)) return;

    if (!m_blockArea.IsPickable(cell)) {
        m_view.Refuse(cell);
        CountWrongClick();
        return;
    }
    touchBeginPos = ToReference(x, y);
    touchBeginGrid = cell;
    if (!tutorial) m_view.SetHighLight(true, cell);
    m_touchMoveSelectPos = cell;
}

void GameLogic::OnTouchMove(int finger, engine::Vector2 pixel) {
    if (!m_bAvailable || !IsMoveAble() || finger != 0 || GlobalVars::UsingItem != PurchasedItem::None) return;
    const int x = static_cast<int>(pixel.x), y = static_cast<int>(pixel.y);
    const Position cell = GetBlockByTouch(x, y);
    if (!cell.IsAvailable()) {
        m_touchMoveSelectPos.MakeItUnAvailable();
        return;
    }
    if (IsStageFinish()) return;
    const bool tutorial = m_gameFlow == TGameFlow::EGameState_FTUE;
    const Position point = ToReference(x, y);
    // What was picked up may have fallen on or been eaten since.
    if (m_touchMoveSelectPos.IsAvailable() && !m_blockArea.IsPickable(m_touchMoveSelectPos))
        m_touchMoveSelectPos.MakeItUnAvailable();
    if (!m_touchMoveSelectPos.IsAvailable()) {
        if (tutorial || !m_blockArea.IsPickable(cell)) return;
        m_touchMoveSelectPos = cell;
        touchBeginPos = point;
    }

    const int dx = point.x - touchBeginPos.x, dy = point.y - touchBeginPos.y;
    if (std::hypot(dx, dy) < DragLength) return;
    const Position picked = m_touchMoveSelectPos;
    const TDirection direction = DirectionOf(dx, dy);
    const Position target = GoTo(picked, direction);
    if (!target.IsOnBoard()) return;
    if (m_blockArea.HasRopes(picked.x, picked.y, direction)) {
        if (std::exchange(m_refusedTarget, target) == target) return;
        m_blockArea.GetGameBlock(picked)->AddImpact(PushOnRope * static_cast<float>(target.x - picked.x),
                                                    PushOnRope * static_cast<float>(target.y - picked.y), 0);
        m_view.PlaySound("MoveFailed");
        return;
    }
    if (!m_blockArea.IsPickable(target)) {
        // The finger may rest there; that is still one mistake.
        if (std::exchange(m_refusedTarget, target) == target) return;
        m_view.Refuse(target);
        CountWrongClick();
        return;
    }
    if (tutorial) {
        if (!m_gate->CheckMoveTo(target) && !m_gate->CheckMoveFrom(target)) return;
        m_gate->HideHighLight();
    }
    DropTouchHighLight();
    if (IsSwapLocked(target, picked)) return;
    MoveSelected(picked, target);
    m_touchMoveSelectPos.MakeItUnAvailable();
    if (tutorial) m_gate->EndStep();
}

void GameLogic::OnTouchEnd(int finger, engine::Vector2 pixel) {
    if (!m_bAvailable || EndIntro()) return;
    if (finger != 0 || GlobalVars::UsingItem != PurchasedItem::None) return;
    DropTouchHighLight();
    m_touchMoveSelectPos.MakeItUnAvailable();

    const int x = static_cast<int>(pixel.x), y = static_cast<int>(pixel.y);
    const bool isTap = touchBeginPos.IsAvailable() && !m_editor->HasBrush() &&
                       Position::GetSqrtDistance(touchBeginPos, ToReference(x, y)) <= TapSlack;
    if (isTap) {
        const Position cell = GetBlockByTouch(x, y);
        if (!cell.IsAvailable() || !SwapByTap(cell)) return;
    }
    SetClickMoveSelectedPos(Position::UnAvailablePos);
}

// The first tap chooses a piece, a second one on a neighbour swaps them. False while a choice stands.
bool GameLogic::SwapByTap(Position cell) {
    const Position chosen = m_clickMoveSelectPos;
    if (chosen.IsAvailable() && IsSwapLocked(chosen, cell)) return false;
    if (!chosen.IsAvailable() || Position::GetSqrtDistance(chosen, cell) != 1) {
        SetClickMoveSelectedPos(cell);
        FlashBoard(cell, TapFlashInterval);
        return false;
    }
    const TDirection direction = DirectionOf(cell.x - chosen.x, cell.y - chosen.y);
    if (!IsMoveAble() || !m_blockArea.IsPickable(chosen) || !m_blockArea.IsPickable(cell) ||
        m_blockArea.HasRopes(chosen.x, chosen.y, direction))
        return true;
    const bool tutorial = m_gameFlow == TGameFlow::EGameState_FTUE;
    if (tutorial) m_gate->HideHighLight();
    MoveSelected(chosen, cell);
    if (tutorial) m_gate->EndStep();
    return true;
}

// A tap while a booster is aimed goes to the booster bar, if the booster may be used on the cell.
void GameLogic::OnTap(int finger, engine::Vector2 pixel, bool overUi) {
    if (!m_bAvailable || overUi || finger != 0 || !IsMoveAble() || m_gameFlow == TGameFlow::EGameState_FTUE) return;
    if (Head().HideTip()) return;
    const Position cell = GetBlockByTouch(static_cast<int>(pixel.x), static_cast<int>(pixel.y));
    if (!cell.IsAvailable()) return;
    if (Items.CanAimAt(GlobalVars::UsingItem, cell)) m_windows->SelectTarget(cell);
    if (GlobalVars::UsingItem != PurchasedItem::None) return;
    // The editor may set the board up anew.
    DropTouchHighLight();
    m_editor->OnTap(cell);
}

void GameLogic::SetClickMoveSelectedPos(Position cell) {
    m_clickMoveSelectPos = cell;
    m_view.SelectFrame(cell);
}

void GameLogic::ClearSelected() {
    m_selectedPos.fill(Position::UnAvailablePos);
}

void GameLogic::MoveSelected(Position p1, Position p2) {
    m_editor->OnSwap();
    // What follows depends on the swap alone, not on when the resting board was looked at.
    if (IsBoardStill()) m_nextCheckGameZoneTime = Now();
    m_idleBoardChecked = false;
    m_selectedPos = {p1, p2};
    m_view.PlaySound("Move");
    m_cellsOfMissedHint = static_cast<int>(Hints.HelpCells().size());
    Hints.ClearHelpPoint();
    m_view.PlayExchangeEffect(p1, p2);
    timerMoveBlock = Now();
    m_exchangeMoveTime = CapsConfig::Instance->MoveTime;
    m_isCarried = false;
    m_isSwapInVain = !m_blockArea.IsMove(p1, p2);
    m_blockArea.ExchangeBlock(p1, p2);
    RuntimeStatistics().wrongClickCount = 0;
    EmitBeeParticles(p1, p2);
}

float GameLogic::CarryBlocks(Position first, Position second) {
    m_selectedPos = {first, second};
    for (const Position cell : m_selectedPos)
        if (LogicBlock* block = m_blockArea.GetBlock(cell)) block->SetDepth(CarriedDepth);
    timerMoveBlock = Now();
    m_exchangeMoveTime = std::sqrt(static_cast<float>(Position::GetSqrtDistance(first, second))) *
                         CapsConfig::Instance->ExchangeItemMoveTimePerBlock;
    m_isCarried = m_changeBack = true;
    m_blockArea.ExchangeBlock(first, second);
    return m_exchangeMoveTime;
}

void GameLogic::EmitBeeParticles(Position p1, Position p2) {
    for (const Position cell : {p1, p2}) {
        LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block != nullptr && block->special == TSpecialBlock::Bee) block->EmitAttachedParticle();
    }
}

// Ends the swap when its pieces have arrived.
void GameLogic::ProcessMoveBlock() {
    if (!IsSwapMoving() || Now() - *timerMoveBlock <= m_exchangeMoveTime) return;
    const auto [p0, p1] = m_selectedPos;
    timerMoveBlock.reset();
    const bool wasUndone = std::exchange(m_changeBack, false);
    if (!p0.IsOnBoard() || !p1.IsOnBoard()) return;
    bool bothStand = true;
    for (const Position cell : {p0, p1}) {
        LogicBlock* block = m_blockArea.GetBlock(cell);
        bothStand &= block != nullptr;
        if (block == nullptr) continue;
        block->x_move = block->y_move = 0;
        block->SetTransScale(1, 1, 1);
        block->SetDepth(RestingDepth);
    }
    if (!bothStand) {
        ClearSelected();
        return;
    }
    Head().HideAdsBomb();
    if (wasUndone) {
        CountWrongMove();
        EmitBeeParticles(p0, p1);
        ClearSelected();
        return;
    }
    if (m_blockArea.ProcessExchange(p0, p1) && GameEnviroment::Instance().OpenAITest) Checks.AITest();
    m_blockArea.UpdateSwapLock();
}

void GameLogic::PlaceSwap() {
    const double elapsed = PictureTime() - *timerMoveBlock;
    ProcessMoveBlock(m_selectedPos[0], m_selectedPos[1],
                     std::max(m_exchangeMoveTime - static_cast<float>(elapsed), 0.0f));
}

// Draws both pieces on their way; `remaining` seconds are left. The one in front grows while they pass.
void GameLogic::ProcessMoveBlock(Position from, Position to, float remaining) {
    if (!from.IsOnBoard() || !to.IsOnBoard()) return;
    LogicBlock* moved = m_blockArea.GetBlock(from);
    LogicBlock* passing = m_blockArea.GetBlock(to);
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

// The swap makes no match: the board has put the pieces back, and they slide to where they came from.
void GameLogic::ChangeBackSelected(Position p0, Position p1) {
    m_view.PlaySound("MoveFailed");
    timerMoveBlock = Now();
    m_changeBack = true;
    ProcessMoveBlock(p0, p1, CapsConfig::Instance->MoveTime);
}

void GameLogic::OnExchanged() {
    if (m_blockArea.GetSpecialCounter(TSpecialBlock::TimeBomb).currentCount() > 0) TimeBombs.ProcessTimeBombCountDown();
    GameRuntimeStatistics& run = RuntimeStatistics();
    run.thinkTime += Now() - run.dropEndTime;
    run.dropEndTime = Now();
    run.wrongMoveCount = 0;
    if (StatisticsData* statistics = Statistics()) ++statistics->TotalMoveSteps;
    Head().OnChangeStep(PlayingStageData.StepLimit);
    ClearSelected();
}
