// What a piece leaves behind in the cells around it when it goes: jelly at once, all else when the board has settled.
// Syrup plans it, the end of a drop has it carried out, and the level shows it.
#pragma once

#include "board/BoardWorker.h"

enum class GridFlag : int64_t;
struct DelyGen;

class AreaElements : private BoardWorker {
public:
    explicit AreaElements(GameArea& board) : BoardWorker(board) {}

    // Plans what the piece on the cell leaves around it.
    void GenAreaElements(Position pos);
    // Whether anything waits for the board to settle.
    bool IsGenerationDue() const;
    // Carries that out; answers how long it can be watched.
    float GenAreaBlockWhenDropEnd();
    // Tells the screen of what was carried out. What came after the drop is shown when nothing moves.
    void ShowGenerated(bool nothingMoving);

private:
    void CreateLine(bool isColumn, Position center, int posStart, int posEnd, int data);
    void CreateCircle(Position posStart, int circleNum, int data);
    void CreateReachElements(int data, int& dealIndex, Position cell, Position centerPos, float animSpace);
    bool AddJelly(Position cell, GridFlag jelly);
    bool CanGenerateAt(const DelyGen& generation) const;
};
