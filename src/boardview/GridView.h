// What the cells of the running level show: floor, jelly, obstacles, doors, flowers, bottles, ropes, exits, big grids,
// and the border around them. Pieces and effects are drawn elsewhere.
//
// The layers of cells and the border are in GridView.cpp, what stands on cells in GridObjects.cpp.
#pragma once

#include <array>
#include <span>
#include <string>
#include <vector>

#include "board/BoardGeometry.h"
#include "board/GameBlock.h"
#include "boardview/BoardStage.h"
#include "engine/scene/Sprite.h"

class GameArea;
class StageData;

// What was made for one cell. Each object is made once, when it is first needed.
struct GridSprites {
    static constexpr int MostPetals = 6;

    engine::Ref<engine::Sprite> layer0;  // floor
    engine::Ref<engine::Sprite> layer1;  // jelly, syrup, honey, fish birth
    engine::Ref<engine::Sprite> layer2;  // stones, chocolate, cages, boxes
    engine::Ref<engine::Sprite> layer4;  // shines under the last cells that a target wants
    engine::Ref<engine::Sprite> lid;     // a piece of floor between jelly and what it hides
    engine::Object layerDoor;
    engine::Object bigGrid;  // at its origin only
    engine::Object specialExit;
    engine::Object flowerBg;
    std::array<engine::Ref<engine::Sprite>, MostPetals> flowerImgs;
    std::array<TBlockColor, MostPetals> petals{};  // those shown
    engine::Object bottle;
    engine::Ref<engine::Sprite> bottleImg;
    std::array<engine::Object, 4> ropes;  // by TDirection
    engine::Object hiddenBlock;           // at its origin only
    bool isFlasing = false;               // a flash was asked for and has not begun
    bool isRaised = false;
};

class GridView {
public:
    explicit GridView(BoardStage& stage) : m_stage(stage) {}

    // Every cell of the level, its exits and its border.
    void DrawGridImg();
    // Brings the cell's layers up to date. `show` decides on its jelly only.
    void ProcessGridSprites(int x, int y, bool show);
    // What keeps the cell's piece from being moved, or stands in its place: a closed door, a cage, a cake; or nothing.
    engine::Object WhatHolds(Position cell);
    // Light under a cell that the player must still find.
    void Shine(Position cell, float alpha);
    // Answers the colour of the petal that has fallen since the last time, if any.
    TBlockColor RefreshFlowers(int x, int y);
    void FillBottle(Position cell, int filled);
    void DrawRope(Position cell, TDirection side);
    // The picture under the jelly, which covers so many cells from its origin.
    engine::Object DrawHiddenBlock(Position origin, Position size);
    void RefreshBigGrids();
    void ShowBigGridLife(Position origin, int life);
    // The mark that stood for the hit after so many others goes.
    void TakeBigGridLife(Position origin, int life);
    void RemoveBigGrid(Position origin);
    void LightTorch(Position cell);
    // The doors have come in: until then they show only their frames.
    void ShowDoors() { DoorInitFinish = true; }
    // As a level begins, a door stands the other way round, and then turns to how it is.
    void ShowDoorReversed(Position cell);
    void TurnDoor(Position cell);
    // So much farther in front lies what is raised above a mask.
    static constexpr int HighLightLift = 124;
    // Raises a cell, the obstacles on it, and what else belongs to it, or puts them back.
    void SetHighLight(bool on, Position cell, std::vector<engine::Object> others);
    // The same for the exits of fruit.
    void HighLightBaskets(bool on);
    // The cell's pictures that are seen, by their names.
    std::string PicturesOf(Position cell);
    void Clear();

    GridSprites& At(Position cell) { return m_cells[cell.x][cell.y]; }

private:
    static GameArea& Board();
    static const StageData& Level();
    static bool IsFilled(Position cell);
    engine::Ref<engine::Sprite> Layer(engine::Ref<engine::Sprite>& layer, Position cell, int depth);
    engine::Object Make(const char* element, Position cell) const;
    static void DestroyIf(engine::Object& object);
    void DrawFloor(Position cell);
    static std::string_view FloorPicture(Position cell);
    void DrawLid(Position cell);
    void DrawJelly(Position cell, bool show);
    PieceName PictureOfObstacle(Position cell);
    void DrawObstacle(Position cell);
    void DrawDoor(Position cell);
    static void SpreadPetals(const GridSprites& parts, int count);
    void DrawBottle(Position cell);
    void ProcessAngles4Dir();
    void ProcessSpecialExitSprites();
    static void Raise(std::span<const engine::Ref<engine::Sprite>> sprites, bool on);

    BoardStage& m_stage;
    std::array<std::array<GridSprites, BoardRows>, BoardColumns> m_cells;
    std::vector<engine::Object> m_gridAngles;
    bool m_areBasketsRaised = false;
    bool DoorInitFinish = false;
};
