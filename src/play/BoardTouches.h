// Touches on the board, in device pixels from the bottom left, and the swaps that come of them. A swap starts by a drag
// towards a neighbour, or by a tap on a piece and another on a neighbour.
#pragma once

#include "engine/base/Math.h"
#include "play/LevelEditing.h"
#include "play/LevelPart.h"
#include "play/MoveGate.h"
#include "play/Partner.h"

// The cells that they have to do with; none when a level begins.
struct TouchedCells {
    Position m_clickMoveSelectPos = Position::UnAvailablePos;  // of the piece chosen by a tap
    Position m_touchedCell = Position::UnAvailablePos;         // where the finger came down; none after its swap
    Position m_touchMoveSelectPos = Position::UnAvailablePos;  // of the piece that a drag moves
    Position touchBeginPos = Position::UnAvailablePos;         // in board units
    GameBlock* m_held = nullptr;                               // the piece that the finger lies on
    Position m_refusedTarget = Position::UnAvailablePos;       // the last cell that this drag could not swap with
};

class BoardTouches : private LevelPart, private TouchedCells {
public:
    BoardTouches(GameLogic& logic, const Partner<MoveGate>& gate, const Partner<LevelEditing>& editor)
        : LevelPart(logic), m_gate(gate), m_editor(editor) {}
    // The level is left.
    void Forget();
    // Nothing more comes of the finger that is down: it has made its swap, was lifted, or the game sleeps.
    void LetGo();

    void OnTouchBegin(int finger, engine::Vector2 pixel);
    void OnTouchMove(int finger, engine::Vector2 pixel);
    void OnTouchEnd(int finger, engine::Vector2 pixel);
    void OnTap(int finger, engine::Vector2 pixel, bool overUi);

private:
    // The cell under a touch, or the unavailable one.
    static Position GetBlockByTouch(Position point);
    void PickUp(Position cell, Position point);
    void SetClickMoveSelectedPos(Position cell);
    bool IsSwapLocked(Position a, Position b) const;
    bool IsInTutorial() const;
    // A step of a tutorial takes one swap alone.
    bool IsWanted(Position cell) const;
    bool SwapByTap(Position cell);
    void MakeSwap(Position from, Position to);

    const Partner<MoveGate>& m_gate;
    const Partner<LevelEditing>& m_editor;
};
