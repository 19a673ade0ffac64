// One piece on a board: its colour, its kind, what it is doing, and the marks that eating, hits and falls leave on it.
// It has no picture; the operations that draw do nothing here, and the live board's GameBlock fills them.
// Pieces are never destroyed: each board hands them out of a pool and takes them back.
#pragma once

#include <string_view>

#include "core/PuzzleEnums.h"
#include "leveldata/GridFlag.h"
#include "leveldata/Position.h"

class GameArea;

// What a simulation needs of a piece to go on from there.
struct PieceState {
    HitType hitBy = HitType::None;
    TBlockColor m_color = TBlockColor::None;
    TSpecialBlock special = TSpecialBlock::Normal;
    int x = 0;
    int y = 0;
    int CollectIndex = -1;  // the collect target it counts toward
    int nutIndex = 0;       // 1 or 2 on a nut
    int TimeBombCountDown = 0;

    // Hits. `hittingCount` and `HasBeenHit` count since the board last settled.
    int specialHitCount = 0;  // hits it still takes
    int hittingCount = 0;
    bool HasBeenHit = false;
    bool IndirectionEat = false;  // eating it passes no hit on to the cells around it
    int flameRiseCount = 0;       // cells a flame still has to rise
    int WaitingStep = 0;          // of a super virus that recovers

    // The eat. Times are seconds of the board's clock.
    double m_eatStartTime = 0;
    float EatDuration = 0;
    bool m_bEatByGenSpecial = false;  // eaten by a match that makes a special
    bool IsRealEat = false;           // its own change of the cell was carried out
    bool HasBeenCollected = false;    // it was counted and its effect was played
    Position eatLinePos;              // where the match that ate it was found
    bool IsJetBlock = false;          // coloured by a jet bottle

    // The fall: from where and since when, and how far it is drawn from its cell, in board units.
    Position droppingFrom;
    double DropingStartTime = 0;
    double EarliestLanding = 0;  // it is not there before; 0 while nobody has worked that out
    int x_move = 0;
    int y_move = 0;

    // The piece under a virus.
    TSpecialBlock saveSpecial = TSpecialBlock::Normal;
    TBlockColor saveColor = TBlockColor::None;
    int saveSpecialHitCount = 0;
};

class LogicBlock : public PieceState {
public:
    virtual ~LogicBlock() = default;

    GameArea* m_myArea = nullptr;  // the board it was last placed on

    Position Cell() const { return {x, y}; }
    BlockState CurState() const { return m_curState; }
    void SetCurState(BlockState state);

    bool IsEating() const { return m_curState == BlockState::Eating; }
    bool IsDroping() const { return m_curState == BlockState::Moving || m_curState == BlockState::MovingEnd; }
    // Whether it can start to fall.
    bool IsDropDownAble() const { return m_curState == BlockState::Normal || m_curState == BlockState::MovingEnd; }
    // Whether the player can pick it.
    bool SelectAble() const { return m_curState == BlockState::Normal && !IsVirus(); }
    bool IsVirus() const {
        return special == TSpecialBlock::Virus || special == TSpecialBlock::FissionVirus ||
               special == TSpecialBlock::SuperVirus;
    }

    // Locks the piece when what stands on its cell holds it.
    void InitLockState(GridFlag cellFlags);
    // Takes over all but its board.
    void Copy(const LogicBlock& block);

    // Starts to eat the piece so many seconds from now. A piece that is being eaten only moves to an earlier time.
    virtual void Eat(float delay);
    // Clears the marks that the piece keeps for one cascade.
    void ForgetHits();
    // Back to a fresh plain piece.
    virtual void Reset();
    // Finds the collect target that the piece counts toward, and draws the piece anew.
    virtual void RefreshBlockSprite();

    virtual void EnableAndPlayAnim(std::string_view animName) {}
    virtual void SetEatEffect(std::string_view effectName, std::string_view audioName, std::string_view animName) {}
    static constexpr int RestingDepth = 3;
    virtual void SetDepth(int depth) {}
    virtual void EmitAttachedParticle() {}
    virtual void SetVisible(bool visible) {}
    virtual void SetTransPos(float x, float y, float z) {}
    virtual void SetTransScale(float x, float y, float z) {}
    virtual void SetTransRotations(float x, float y, float z) {}
    virtual void ResetMove() {}
    virtual void StopAnim() {}

private:
    int FindCollectIndex() const;

    BlockState m_curState = BlockState::Normal;
};
