// What stands on the cells as an object of its own: flowers, bottles, ropes, exits, big grids, and what is hidden.
#include "anim/AgileManager.h"
#include "board/GameArea.h"
#include "boardview/GridView.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Tween.h"

// The order of the tests decides which object is given when a cell has several: a closed door goes
// before a visible layer, then the bottle, the flower pot, and last the big grid that the cell
// belongs to. The result is an empty object where nothing holds the cell.
engine::Object GridView::WhatHolds(Position cell) {
    const GridSprites& parts = At(cell);
    if (parts.layerDoor && Board().IsBehindClosedDoor(cell)) return parts.layerDoor;
    if (parts.layer2 && parts.layer2->Owner().IsActive()) return parts.layer2->Owner();
    if (parts.bottle) return parts.bottle.Child("Body");
    if (parts.flowerBg) return parts.flowerBg;
    // A big grid's object is kept at one cell only, and its other cells point there.
    const Position cake = Board().Grid(cell).bigGridAttachTo;
    return cake.IsOnBoard() ? At(cake).bigGrid : engine::Object();
}

void GridView::DrawBottle(Position cell) {
    GridSprites& parts = At(cell);
    if (!parts.bottle) {
        parts.bottle = Make("GameElements/JetBottle", cell);
        parts.bottleImg = parts.bottle.Get<engine::Sprite>("Img");
    }
    // The hits left count down, so a bottle that hasn't been hit shows a filling of 0.
    FillBottle(cell, GridData::EmptyBottleHits - Board().Grid(cell).hp);
}

void GridView::FillBottle(Position cell, int filled) {
    const GridSprites& parts = At(cell);
    if (!parts.bottleImg) return;
    PieceName name("Bottle");
    name += ToNumber(Board().Grid(cell).gridColor);
    name += "_";
    // Colour 2 with one hit filled gives Bottle2_1. The clamp keeps the number within the range
    // from empty to full.
    parts.bottleImg->SetSprite(name += std::clamp(filled, 0, GridData::EmptyBottleHits));
}

// Compares the petals on the board with those drawn last time, and returns the colour of one that
// has fallen since, or None. If several fell between two calls, the last of them is returned.
// Calling it again without a change returns None.
TBlockColor GridView::RefreshFlowers(int x, int y) {
    const Position cell(x, y);
    GridSprites& parts = At(cell);
    const FlowerColors& petals = Board().Grid(cell).flowerColor;
    if (!parts.flowerBg) {
        if (!Level().CheckFlag(x, y, GridFlag::Flower)) return TBlockColor::None;
        parts.flowerBg = Make("GameElements/3Flower", cell);
        for (size_t i = 0; i < parts.flowerImgs.size(); ++i)
            parts.flowerImgs[i] = parts.flowerBg.Get<engine::Sprite>("Flower" + std::to_string(i));
        SpreadPetals(parts, petals.Count());
    }
    TBlockColor fallen = TBlockColor::None;
    const int count = std::min(petals.Count(), GridSprites::MostPetals);
    for (int i = 0; i < count; ++i) {
        const bool blooms = petals[i] != TBlockColor::None;
        // Needs the colour from the last call, so it has to come before the new one is stored.
        if (!blooms && parts.petals[i] != TBlockColor::None) {
            fallen = parts.petals[i];
            AgileManager::Mode2("FlowerInit", parts.flowerImgs[i]->Owner())->Play();
        }
        parts.petals[i] = petals[i];
        PieceName name(blooms ? "Flower" : "FlowerEmpty");
        // Four empty petals get the pictures 1, 2, 2 and 3, and a single one gets 1.
        const int bud = i == 0 ? 1 : i + 1 == count ? 3 : 2;  // the outer ones lean outwards
        parts.flowerImgs[i]->SetSprite(name += blooms ? ToNumber(petals[i]) : bud);
    }
    // Tested after the loop, so that the fall of the last petals is still noticed and returned
    // when the flower's flag is gone already. The stored petals are reset with the pot, or a later
    // flower on this cell would seem to have lost them.
    if (!Level().CheckFlag(x, y, GridFlag::Flower)) {
        DestroyIf(parts.flowerBg);
        parts.petals = {};
    }
    return fallen;
}

// In an arc over the pot, however many there are.
void GridView::SpreadPetals(const GridSprites& parts, int count) {
    constexpr float Top = 20, Bow = 8;
    const bool crowded = count > 3;
    const float half = count < 3 ? 11 : crowded ? 20 : 16, size = crowded ? 28 : 34;
    for (int i = 0; i < GridSprites::MostPetals; ++i) {
        const engine::Ref<engine::Sprite>& petal = parts.flowerImgs[i];
        petal->Owner().SetActive(i < count);
        if (i >= count) continue;
        // Runs from -1 at the left to 1 at the right, and a single petal stands at 0, where the
        // division would fail. Three petals stand at -16, 0 and 16, the outer two at a height of
        // 12 and the middle one at 20.
        const float place = count == 1 ? 0 : 2 * static_cast<float>(i) / static_cast<float>(count - 1) - 1;
        petal->Owner().SetLocalPosition({half * place, Top - Bow * place * place});
        petal->SetSize({size, size});
    }
}

void GridView::DrawRope(Position cell, TDirection side) {
    engine::Object& rope = At(cell).ropes[ToNumber(side)];
    if (rope) return;
    rope = BoardStage::CopyTo(m_stage.Rope, cell);
    const bool isRight = side == TDirection::EDir_Right;
    // Only the right side gets the upright rope on the right edge; any other side is drawn along
    // the lower edge.
    rope.SetLocalPosition(BoardStage::PlaceOf(cell) +
                          (isRight ? engine::Vector3(CellSize / 2, 0) : engine::Vector3(0, -CellSize / 2)));
    rope.SetLocalAngleZ(isRight ? 90 : 0);
}

void GridView::ProcessSpecialExitSprites() {
    for (const Position cell : BoardGeometry::UsedCells()) {
        engine::Object& exit = At(cell).specialExit;
        // An exit that stands already is kept, so this can be called again as more cells are
        // filled.
        if (!IsFilled(cell) || exit) continue;
        const bool isTorch = Level().CheckFlag(cell.x, cell.y, GridFlag::Torch);
        // Where a cell has both flags, the torch is drawn.
        if (isTorch || Level().CheckFlag(cell.x, cell.y, GridFlag::FruitExit))
            exit = Make(isTorch ? "Effects/TorchExit" : "Effects/FruitExit", cell);
    }
}

void GridView::LightTorch(Position cell) {
    const engine::Object torch = At(cell).specialExit;
    if (!torch) return;
    torch.Child("TorchOn").SetActive(true);
    torch.Child("TorchOff").SetActive(false);
}

void GridView::RefreshBigGrids() {
    for (const auto& [key, id] : Level().BigGridsMap) {
        const Position origin = Position::CreatePosition(key);
        const BigGridData* data = Board().Grid(origin).bigGridData;
        engine::Object& object = At(origin).bigGrid;
        // Those already drawn are passed over, and so are those whose cell has no data.
        if (object || data == nullptr) continue;
        object = Make(data->SpriteName.c_str(), origin);
        // The origin is the upper left cell, and the object stands in the middle of all its cells.
        // A size of 3 by 2 moves it one cell to the right and half a cell down.
        object.SetLocalPosition(
            BoardStage::PlaceOf(origin) +
            engine::Vector3((data->SpriteSize.x - 1) * CellSize / 2, -(data->SpriteSize.y - 1) * CellSize / 2));
        ShowBigGridLife(origin, Board().Grid(origin).hp);
    }
}

void GridView::TakeBigGridLife(Position origin, int life) {
    const engine::Object object = At(origin).bigGrid;
    // Where there is no big grid, or it has no mark with this number, nothing is played.
    const engine::Object mark = object ? object.Child("Life" + std::to_string(life)) : engine::Object();
    if (!mark) return;
    if (const auto burst = mark.GetBelow<engine::ParticleSystem>()) burst->Play();
    for (const engine::Ref<engine::Tween>& tween : mark.GetAll<engine::Tween>()) tween->PlayForward();
}

// The big grid shows a mark for each hit but the last.
void GridView::ShowBigGridLife(Position origin, int life) {
    const engine::Object object = At(origin).bigGrid;
    if (!object) return;
    // Marks are numbered from 1 without a gap, since the first one missing ends the loop. With a
    // life of 3, Life1 and Life2 are shown and Life3 is not.
    for (int mark = 1;; ++mark) {
        const engine::Object shown = object.Find("Life" + std::to_string(mark));
        if (!shown) return;
        shown.SetActive(mark < life);
    }
}

void GridView::RemoveBigGrid(Position origin) {
    DestroyIf(At(origin).bigGrid);
}

engine::Object GridView::DrawHiddenBlock(Position origin, Position size) {
    engine::Object& object = At(origin).hiddenBlock;
    // Made once, but placed, turned and sized anew on each call.
    if (!object) object = Make("GameElements/HiddenBlock", origin);
    object.SetLocalPosition(BoardStage::PlaceOf(origin) +
                            engine::Vector3((size.x - 1) * CellSize / 2, -(size.y - 1) * CellSize / 2));
    // The drawing stands; a wide block lies on its side.
    const bool lies = size.x > size.y;
    object.SetLocalAngleZ(lies ? 90 : 0);
    // The size is given as it is before the turn: a block 3 wide and 1 high is drawn 1 wide and 3
    // high, then laid over by 90 degrees.
    const engine::Vector2 cells{static_cast<float>(lies ? size.y : size.x), static_cast<float>(lies ? size.x : size.y)};
    object.Get<engine::Sprite>()->SetSize(cells * CellSize);
    // The range includes its last cell, hence the 1 taken off.
    for (const Position cell : CellRange(origin, {origin.x + size.x - 1, origin.y + size.y - 1}))
        if (Level().CheckFlag(cell.x, cell.y, AnyJelly)) DrawLid(cell);
    return object;
}

// Jelly lets light through, and must not tell what lies under it.
void GridView::DrawLid(Position cell) {
    constexpr int LidDepth = 0;
    // The lid takes the floor picture of its own cell, so it looks like bare floor.
    Layer(At(cell).lid, cell, LidDepth)->SetSprite(FloorPicture(cell));
}
