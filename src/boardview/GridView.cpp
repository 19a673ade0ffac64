#include "boardview/GridView.h"

#include "anim/AgileManager.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "engine/scene/Clip.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Tween.h"
#include "play/GameLogic.h"

namespace {

// Depths of a cell's parts; the piece lies between them.
constexpr int FloorDepth = 0;
constexpr int TipDepth = 1;
constexpr int JellyDepth = 2;
constexpr int ObstacleDepth = 4;

constexpr float CellSize = BoardStage::CellSize;
constexpr float BeltJellySize = 60;

bool Contains(const StageData& level, TBlockColor target) {
    const auto& colors = level.CollectColors;
    return std::find(colors.begin(), colors.end(), target) != colors.end();
}

bool HasFlame(const StageData& level) {
    return std::ranges::any_of(level.SpecialBlock,
                               [](const auto& preset) { return preset.second == TSpecialBlock::Flame; });
}

void DestroyIf(engine::Object& object) {
    if (object) object.Destroy();
    object = {};
}

template <typename Widget>
void DestroyIf(engine::Ref<Widget>& widget) {
    if (widget) widget->Owner().Destroy();
    widget = {};
}

}  // namespace

GameArea& GridView::Board() {
    return GameLogic::Singleton->m_blockArea;
}

const StageData& GridView::Level() {
    return *Board().PlayingStageData;
}

bool GridView::IsFilled(Position cell) {
    return BoardGeometry::IsUsed(cell) && Level().GridData[cell.x][cell.y] != 0;
}

void GridView::DrawGridImg() {
    if (Level().IsNutStage() || HasFlame(Level())) ProcessSpecialExitSprites();
    for (const Position cell : BoardGeometry::UsedCells())
        if (IsFilled(cell)) ProcessGridSprites(cell.x, cell.y, true);
    ProcessAngles4Dir();
    m_stage.PrepareBackground();
    RefreshBigGrids();
}

engine::Ref<engine::Sprite> GridView::Layer(engine::Ref<engine::Sprite>& layer, Position cell, int depth) {
    if (!layer) {
        layer = BoardStage::CopyTo(m_stage.GridInstance, cell).Get<engine::Sprite>();
        layer->SetDepth(depth);
    }
    return layer;
}

engine::Object GridView::Make(const char* element, Position cell) const {
    const engine::Object made = engine::Templates::Instantiate(element, m_stage.GridPanel);
    if (!made) throw engine::Error(std::string("no template of ") + element);
    made.SetLocalPosition(BoardStage::PlaceOf(cell));
    return made;
}

void GridView::ProcessGridSprites(int x, int y, bool show) {
    const Position cell(x, y);
    if (!IsFilled(cell)) return;
    DrawFloor(cell);
    DrawJelly(cell, show);
    DrawObstacle(cell);
    if (Level().CheckFlag(x, y, GridFlag::RoundDoor)) DrawDoor(cell);
}

void GridView::DrawFloor(Position cell) {
    engine::Ref<engine::Sprite>& floor = At(cell).layer0;
    if (floor) return;
    floor = m_stage.Floor.Clone(m_stage.GameZonePanel).Get<engine::Sprite>();
    floor->Owner().SetLocalPosition(BoardStage::PlaceOf(cell));
    floor->Owner().SetActive(true);
    floor->SetDepth(FloorDepth);
    floor->SetSprite((cell.x + cell.y) % 2 == 0 ? "Grid0" : "Grid1");
}

// Jelly looks like what the level collects with it.
void GridView::DrawJelly(Position cell, bool show) {
    const StageData& level = Level();
    GridSprites& parts = At(cell);
    const bool syrup = Contains(level, TBlockColor::Syrup);
    std::string_view picture, tip;
    if (level.CheckFlag(cell.x, cell.y, GridFlag::Jelly)) {
        const bool honey = level.MinBeeCount >= 1 || (!syrup && Contains(level, TBlockColor::Bee));
        picture = honey ? "Honey" : syrup ? "Syrup1" : "Jelly";
        tip = "JellySpark";
    } else if (level.CheckFlag(cell.x, cell.y, GridFlag::JellyDouble)) {
        picture = syrup ? "Syrup2" : "JellyDouble";
        tip = "JellyDoubleSpark";
    } else if (level.CheckFlag(cell.x, cell.y, GridFlag::FishBirth)) {
        picture = tip = "FishBirth";
    } else {
        if (parts.layer1) parts.layer1->Owner().SetActive(false);
        if (parts.layer4) parts.layer4->Owner().SetActive(false);
        return;
    }
    const engine::Ref<engine::Sprite> jelly = Layer(parts.layer1, cell, JellyDepth);
    jelly->SetSprite(picture);
    const float size = level.TransporterToMap.Contains(cell.ToInt()) ? BeltJellySize : CellSize;
    jelly->SetSize({size, size});
    jelly->SetDepth(JellyDepth);
    jelly->Owner().SetActive(show);
    if (!parts.layer4) Layer(parts.layer4, cell, TipDepth)->Owner().SetActive(false);
    parts.layer4->SetSprite(tip);
}

// The picture over the piece; none where the cell has no such obstacle.
PieceName GridView::PictureOfObstacle(Position cell) {
    struct Picture {
        GridFlag flag;
        std::string_view name;
    };
    static constexpr Picture Pictures[] = {
        {GridFlag::Stone, "Stone"},
        {GridFlag::Stone2, "Stone2"},
        {GridFlag::Stone3, "Stone3"},
        {GridFlag::Stone4, "Stone4"},
        {GridFlag::Stone5, "Stone5"},
        {GridFlag::Stone6, "Stone6"},
        {GridFlag::Chocolate, "SelfGrowBlock"},
        {GridFlag::ChocolateMachine, "CreamMaker-5"},
        {GridFlag::Flower, {}},
    };
    const auto has = [cell](GridFlag flag) { return Level().CheckFlag(cell.x, cell.y, flag); };
    for (const Picture& picture : Pictures)
        if (has(picture.flag)) return picture.name;

    if (has(GridFlag::Cage)) {
        const LogicBlock* block = Board().GetBlock(cell);
        // An empty cage stays as it was.
        if (block == nullptr) return At(cell).layer2 ? PieceName(At(cell).layer2->SpriteName()) : PieceName();
        PieceName name(block->special == TSpecialBlock::TimeBomb ? "TimebombCage" : "Cage");
        return name += ToNumber(block->m_color);
    }
    if (has(GridFlag::TreasureBox)) {
        PieceName name("Box");
        return name += Board().Grid(cell).hp;
    }
    if (has(GridFlag::CollectBox)) {
        PieceName name("CollectBox");
        const int* layers = Level().CollectBoxes.TryGet(cell.ToInt());
        return name += layers != nullptr ? *layers : 1;
    }
    return {};
}

void GridView::DrawObstacle(Position cell) {
    if (Level().CheckFlag(cell.x, cell.y, GridFlag::Flower)) RefreshFlowers(cell.x, cell.y);
    if (Level().CheckFlag(cell.x, cell.y, GridFlag::JetBottle)) DrawBottle(cell);
    engine::Ref<engine::Sprite>& layer = At(cell).layer2;
    const PieceName name = PictureOfObstacle(cell);
    if (name.Empty()) {
        if (layer) layer->Owner().SetActive(false);
        return;
    }
    const engine::Ref<engine::Sprite> obstacle = Layer(layer, cell, ObstacleDepth);
    obstacle->SetSprite(name);
    obstacle->SetDepth(ObstacleDepth);
    obstacle->Owner().SetActive(true);
}

void GridView::DrawDoor(Position cell) {
    engine::Object& door = At(cell).layerDoor;
    if (!door) door = Make("GameElements/RoundDoor", cell);
    if (!GameLogic::DoorInitFinish) return;
    GridData& grid = Board().Grid(cell);
    if (std::exchange(grid.doorChange, false))
        TurnDoor(cell);
    else if (!door.Get<engine::ClipPlayer>("Door")->IsPlaying())
        door.Get<engine::Sprite>("Door")->SetSprite(grid.doorOpen ? "DoorOpen" : "DoorClose");
    // It says so when it is about to change.
    door.Find("CloseTip").SetActive(grid.doorOpen && grid.doorRound + 1 >= grid.doorOpenRound);
    door.Find("OpenTip").SetActive(!grid.doorOpen && grid.doorRound + 1 >= grid.doorCloseRound);
}

void GridView::ShowDoorReversed(Position cell) {
    At(cell).layerDoor.Get<engine::Sprite>("Door")->SetSprite(Board().Grid(cell).doorOpen ? "DoorClose" : "DoorOpen");
}

void GridView::TurnDoor(Position cell) {
    At(cell).layerDoor.Get<engine::ClipPlayer>("Door")->Play(Board().Grid(cell).doorOpen ? "DoorOpens" : "DoorCloses");
}

void GridView::DrawBottle(Position cell) {
    GridSprites& parts = At(cell);
    if (!parts.bottle) {
        parts.bottle = Make("GameElements/JetBottle", cell);
        parts.bottleImg = parts.bottle.Get<engine::Sprite>("Img");
    }
    FillBottle(cell, 3 - Board().Grid(cell).hp);
}

void GridView::FillBottle(Position cell, int filled) {
    const GridSprites& parts = At(cell);
    if (!parts.bottleImg) return;
    PieceName name("Bottle");
    name += ToNumber(Board().Grid(cell).gridColor);
    name += "_";
    parts.bottleImg->SetSprite(name += std::clamp(filled, 0, 3));
}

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
        if (!blooms && parts.petals[i] != TBlockColor::None) {
            fallen = parts.petals[i];
            AgileManager::Mode2("FlowerInit", parts.flowerImgs[i]->Owner())->Play();
        }
        parts.petals[i] = petals[i];
        PieceName name(blooms ? "Flower" : "FlowerEmpty");
        const int bud = i == 0 ? 1 : i + 1 == count ? 3 : 2;  // the outer ones lean outwards
        parts.flowerImgs[i]->SetSprite(name += blooms ? ToNumber(petals[i]) : bud);
    }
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
    rope.SetLocalPosition(BoardStage::PlaceOf(cell) +
                          (isRight ? engine::Vector3(CellSize / 2, 0) : engine::Vector3(0, -CellSize / 2)));
    rope.SetLocalAngleZ(isRight ? 90 : 0);
}

void GridView::ProcessSpecialExitSprites() {
    for (const Position cell : BoardGeometry::UsedCells()) {
        engine::Object& exit = At(cell).specialExit;
        if (!IsFilled(cell) || exit) continue;
        const bool isTorch = Level().CheckFlag(cell.x, cell.y, GridFlag::Torch);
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
        if (object || data == nullptr) continue;
        object = Make(data->SpriteName.c_str(), origin);
        object.SetLocalPosition(
            BoardStage::PlaceOf(origin) +
            engine::Vector3((data->SpriteSize.x - 1) * CellSize / 2, -(data->SpriteSize.y - 1) * CellSize / 2));
        ShowBigGridLife(origin, Board().Grid(origin).hp);
    }
}

void GridView::TakeBigGridLife(Position origin, int life) {
    const engine::Object object = At(origin).bigGrid;
    const engine::Object mark = object ? object.Child("Life" + std::to_string(life)) : engine::Object();
    if (!mark) return;
    if (const auto burst = mark.GetBelow<engine::ParticleSystem>()) burst->Play();
    for (const engine::Ref<engine::Tween>& tween : mark.GetAll<engine::Tween>()) tween->PlayForward();
}

// It shows a mark for each hit but the last.
void GridView::ShowBigGridLife(Position origin, int life) {
    const engine::Object object = At(origin).bigGrid;
    if (!object) return;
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
    if (!object) object = Make("GameElements/HiddenBlock", origin);
    object.SetLocalPosition(BoardStage::PlaceOf(origin) +
                            engine::Vector3((size.x - 1) * CellSize / 2, -(size.y - 1) * CellSize / 2));
    // The drawing stands; a wide block lies on its side.
    const bool lies = size.x > size.y;
    object.SetLocalAngleZ(lies ? 90 : 0);
    const engine::Vector2 cells{static_cast<float>(lies ? size.y : size.x), static_cast<float>(lies ? size.x : size.y)};
    object.Get<engine::Sprite>()->SetSize(cells * CellSize);
    return object;
}

// Each empty cell at the board's edge holds the border of its filled neighbours, a piece for each quarter.
void GridView::ProcessAngles4Dir() {
    for (const engine::Object& piece : m_gridAngles) piece.Destroy();
    m_gridAngles.clear();
    struct Quarter {
        int x, y;                                   // towards the corner
        int both, besideOnly, aboveOnly, diagonal;  // the pieces, by the neighbours that are filled
    };
    static constexpr Quarter Quarters[] = {
        {-1, -1, 13, 5, 9, 7}, {-1, 1, 16, 6, 2, 4}, {1, -1, 14, 11, 8, 10}, {1, 1, 15, 12, 3, 1}};

    const CellRange around({BoardGeometry::BlockXStart - 1, BoardGeometry::BlockYStart - 1},
                           {BoardGeometry::BlockXEnd + 1, BoardGeometry::BlockYEnd + 1});
    for (const Position cell : around) {
        if (IsFilled(cell)) continue;
        for (const Quarter& quarter : Quarters) {
            const bool beside = IsFilled({cell.x + quarter.x, cell.y}), above = IsFilled({cell.x, cell.y + quarter.y});
            const bool diagonal = IsFilled({cell.x + quarter.x, cell.y + quarter.y});
            const int piece = beside && above ? quarter.both
                              : beside        ? quarter.besideOnly
                              : above         ? quarter.aboveOnly
                              : diagonal      ? quarter.diagonal
                                              : 0;
            if (piece == 0) continue;
            const engine::Object placed = m_stage.Angles[piece - 1].Clone(m_stage.GameZonePanel);
            placed.SetLocalPosition(BoardStage::PlaceOf(cell));
            m_gridAngles.push_back(placed);
        }
    }
}

void GridView::SetHighLight(bool on, Position cell) {
    GridSprites& parts = At(cell);
    if (!parts.layer0 || std::exchange(parts.isRaised, on) == on) return;
    std::vector<engine::Ref<engine::Sprite>> sprites;
    for (const auto& layer : {parts.layer0, parts.layer1, parts.layer2})
        if (layer) sprites.push_back(layer);
    for (const engine::Object& object : {parts.bigGrid, parts.flowerBg, parts.bottle})
        if (object) object.GetAll(sprites);
    for (const engine::Object& rope : parts.ropes)
        if (rope) rope.GetAll(sprites);
    Raise(sprites, on);
}

void GridView::HighLightBaskets(bool on) {
    if (std::exchange(m_areBasketsRaised, on) == on) return;
    std::vector<engine::Ref<engine::Sprite>> sprites;
    for (const Position cell : BoardGeometry::UsedCells())
        if (IsFilled(cell) && Level().CheckFlag(cell.x, cell.y, GridFlag::FruitExit) && At(cell).specialExit)
            At(cell).specialExit.GetAll(sprites);
    Raise(sprites, on);
}

void GridView::Raise(std::span<const engine::Ref<engine::Sprite>> sprites, bool on) {
    for (const auto& sprite : sprites) sprite->SetDepth(sprite->Depth() + (on ? HighLightLift : -HighLightLift));
}

void GridView::Clear() {
    m_areBasketsRaised = false;
    for (const engine::Object& piece : m_gridAngles) piece.Destroy();
    m_gridAngles.clear();
    for (auto& column : m_cells) {
        for (GridSprites& parts : column) {
            for (auto* layer : {&parts.layer0, &parts.layer1, &parts.layer2, &parts.layer4}) DestroyIf(*layer);
            for (auto* object : {&parts.layerDoor, &parts.bigGrid, &parts.specialExit, &parts.flowerBg, &parts.bottle,
                                 &parts.hiddenBlock})
                DestroyIf(*object);
            for (engine::Object& rope : parts.ropes) DestroyIf(rope);
            parts = {};
        }
    }
}
