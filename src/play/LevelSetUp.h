// Makes the opening board of a level: the board's own copy of it, the pieces, then the obstacles. It lives only while
// it does that.
#pragma once

#include "board/GameArea.h"

class LevelView;

class LevelSetUp : private BoardGeometry {
public:
    LevelSetUp(StageData& loaded, GameArea& board, LevelView& view);

    // A seed below 0 takes the level's own; 0 makes a new board each time.
    void MakeBoard(int seed);

private:
    void CopyLevel();
    void SeedBoard(int seed);
    void FillBoard();
    int ChooseFirstColumn();
    void FillDesignedColors();
    void FillRandomly(int firstColumn);
    bool TryFill(int firstColumn);
    void PlaceDrawnPieces();
    bool HasMatch() const;
    void PlacePresetSpecials();
    void ChooseNut(LogicBlock& block, int given);
    void PlaceInitialDrops();
    void MakeSpecial(Position cell, TSpecialBlock kind, int timeBombMoves);

    StageData& m_loaded;
    GameArea& m_board;
    LevelView& m_view;
    StageData& m_playing;
};
