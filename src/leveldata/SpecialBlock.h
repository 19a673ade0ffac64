// A level object that stands on cells beside the ordinary pieces and answers rules about the cells it covers: a scroll
// paper, grass, an explosive or a paint bucket. Here are its stored data and its fixed answers; what it does when it is
// hit and how it looks is added by the derived classes, which the factory knows by name.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/PuzzleEnums.h"
#include "leveldata/Position.h"

class LevelBoard;

enum class SpecialType : int { ScrollPaper, Grassland, Explosive, PaintBucket };

enum class SpecialHitMode : int {
    None,        // never hit
    ByPosition,  // hit when a cell it covers is hit
    ByColor,     // told of every piece eaten anywhere on the board
};

class SpecialBlock {
public:
    explicit SpecialBlock(SpecialType type) : m_type(type) {}
    virtual ~SpecialBlock() = default;

    Position position;                      // its origin; the block is listed at this cell only
    int hp = 0;                             // of a scroll paper and an explosive
    TBlockColor color = TBlockColor::None;  // of an explosive and a paint bucket
    std::vector<Position> points;           // the cells a scroll paper covers, from the origin down
    LevelBoard* levelBoard = nullptr;       // that plays its level; its list sets it

    SpecialType GetSpecialType() const { return m_type; }
    SpecialHitMode GetHitMode() const;
    // Whether the exchange item may pick the cell's piece.
    bool CanMove() const;
    // Whether a piece may fall into or through the cell.
    bool CanDrop() const;
    // Whether the cell's piece takes part in the shuffle.
    bool CanResort() const;
    bool CanHammerEat() const;
    // Whether the block limits the hits it takes until the next ResetHitFlag.
    bool OnlyHitOnce() const;
    // False means that the block shields the cell's piece, jelly and obstacles.
    bool CanHitOtherBlock() const;
    // True when a redraw of all blocks passes this one by.
    bool OnlyRefreshBySelf() const;
    bool InBlockRange(Position cell) const;

    // Takes a hit; true when it was absorbed.
    virtual bool HitBlock(Position hitPosition, TBlockColor hitColor) { return false; }
    // Makes the picture and what the block does to the board when it appears.
    virtual void CreateBlock() {}
    // Removes the picture.
    virtual void DestroyBlock() {}
    virtual void RefreshView() {}
    virtual void ResetHitFlag() {}
    // Called once when the block was added to a running level.
    virtual void OnAdded() {}
    // A new block of the same kind with the same stored data.
    virtual std::unique_ptr<SpecialBlock> CopyData() const;

    // Fills the covered cells of a scroll paper from its origin and hit points, down to the given row, and cuts the hit
    // points to them.
    void CoverDownTo(int lastRow);

private:
    SpecialType m_type;
};

// Makes special blocks by the class name that level files carry. Only the four kinds are ever made; until a room above
// has given its class for a kind, a block without behaviour stands in.
namespace SpecialBlockFactory {

using Maker = std::function<std::unique_ptr<SpecialBlock>()>;

void Register(SpecialType type, Maker maker);
std::unique_ptr<SpecialBlock> Create(SpecialType type);
// None for any other name.
std::unique_ptr<SpecialBlock> Create(std::string_view className);
std::string_view ClassName(SpecialType type);

}  // namespace SpecialBlockFactory
