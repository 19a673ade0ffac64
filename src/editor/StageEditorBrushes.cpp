// The brushes of the editor's window, made from lists of colours, kinds and flags.
#include "board/BoardGeometry.h"
#include "board/GameUitil.h"
#include "boardview/BoardOverlays.h"
#include "editor/ChosenBrush.h"
#include "editor/EditorHint.h"
#include "editor/EditorParts.h"
#include "editor/LevelEditor.h"
#include "editor/UIStageEditor.h"
#include "leveldata/CapsConfig.h"

namespace {

enum class Board { Births, Obstacles, Layers };

// What a cell has once at most.
enum class Choice { Free, Piece, Obstacle, Jelly };

struct FlagBox {
    GridFlag flag;
    Board board;
    Choice choice;
    const char* picture;
    const char* name;
};

// What only levels of the old form have is left out, and what the brushes for portals set.
constexpr FlagBox FlagBoxes[] = {
    {GridFlag::GenerateCap, Board::Births, Choice::Piece, "Grid0", "piece"},
    {GridFlag::NotGenerateCap, Board::Births, Choice::Piece, "Grid1", "filled"},
    {GridFlag::FruitExit, Board::Births, Choice::Free, "Item8", "exit"},
    {GridFlag::Torch, Board::Births, Choice::Free, "Stoneman", "torch"},
    {GridFlag::Stone, Board::Obstacles, Choice::Obstacle, "Stone", "stone"},
    {GridFlag::Stone2, Board::Obstacles, Choice::Obstacle, "Stone2", "stone of 2 layers"},
    {GridFlag::Stone3, Board::Obstacles, Choice::Obstacle, "Stone3", "stone of 3 layers"},
    {GridFlag::Stone4, Board::Obstacles, Choice::Obstacle, "Stone4", "stone of 4 layers"},
    {GridFlag::Stone5, Board::Obstacles, Choice::Obstacle, "Stone5", "stone of 5 layers"},
    {GridFlag::Stone6, Board::Obstacles, Choice::Obstacle, "Stone6", "stone of 6 layers"},
    {GridFlag::Chocolate, Board::Obstacles, Choice::Obstacle, "SelfGrowBlock", "chocolate"},
    {GridFlag::ChocolateMachine, Board::Obstacles, Choice::Obstacle, "CreamMaker-5", "chocolate machine"},
    {GridFlag::Flower, Board::Obstacles, Choice::Obstacle, "FlowerPot", "flower"},
    {GridFlag::JetBottle, Board::Obstacles, Choice::Obstacle, "Bottle6_0", "bottle"},
    {GridFlag::BigBlock, Board::Obstacles, Choice::Obstacle, "", "cake"},
    {GridFlag::Cage, Board::Obstacles, Choice::Obstacle, "Cage1", "cage"},
    {GridFlag::TreasureBox, Board::Obstacles, Choice::Obstacle, "Box1", "chest"},
    {GridFlag::RoundDoor, Board::Obstacles, Choice::Obstacle, "DoorClose", "door"},
    {GridFlag::CollectBox, Board::Obstacles, Choice::Obstacle, "CollectBox1", "crate"},
    {GridFlag::Jelly, Board::Layers, Choice::Jelly, "Jelly", "jelly"},
    {GridFlag::JellyDouble, Board::Layers, Choice::Jelly, "JellyDouble", "double jelly"},
    {GridFlag::FishBirth, Board::Layers, Choice::Free, "FishBirth", "nest"},
};

static_assert((AnyObstacle & ~FlagsOf(FlagBoxes)) == GridFlag::None, "an obstacle has no brush");

struct SpecialBox {
    const char* box;
    const char* picture;
    const char* name;
};
constexpr SpecialBox SpecialBoxes[] = {{"ScrollPaper", "ScrollPaper", "scroll"},
                                       {"GridFlagGrass", "", "grass"},
                                       {"Explosive", "Newbomb_01", "explosive"},
                                       {"PaintBucket", "PaintBucket_00", "bucket"}};

const char* GridOf(Board board) {
    return board == Board::Births ? "FlagBoxes" : board == Board::Obstacles ? "PowerdownBoxes" : "GridLayerBoxes";
}

std::string BoxOf(GridFlag flag) {
    return "GridFlag" + std::to_string(std::countr_zero(static_cast<uint64_t>(flag)) + 1);
}
std::string BirthOf(int kind) {
    return "Birth" + std::to_string(kind);
}

constexpr int BigGrids = 3;
std::string BigGridOf(int id) {
    return "BigGrid" + std::to_string(id);
}

constexpr int KindCount = ToNumber(TSpecialBlock::Max);

std::string PictureOf(TSpecialBlock kind) {
    switch (kind) {
        case TSpecialBlock::Normal:
            return "Item1";
        case TSpecialBlock::InBoxCollect:
            return "CollectBoxTarget";
        case TSpecialBlock::InBoxEmpty:
            return "";
        default:
            return std::string(GameUitil::GetSpecialImgStr(kind));
    }
}

constexpr int64_t Plain = static_cast<int64_t>(GridFlag::GenerateCap);

}  // namespace

void UIStageEditor::ChoosePlainCells() {
    ClearFlag(true, true);
    PaintFlags(Plain);
    OpenGenPointBoard();
}

void UIStageEditor::MarkBrush(engine::Object brush) {
    m_mark.SetParent(brush);
    m_mark.SetLocalPosition({});
    m_mark.SetActive(true);
}

void UIStageEditor::MakeBrushes() {
    const engine::Object colors = mUIObject.Find("Colors"), kinds = mUIObject.Find("Kinds");
    const auto add = [this](engine::Object grid, const std::string& name, const std::string& picture,
                            const std::string& caption, std::function<void()> choose) {
        const engine::Object brush = EditorParts::AddPicture(grid, "EditorBrush", name, picture, caption);
        AddButtonClick(name, [this, brush, choose = std::move(choose)] {
            choose();
            MarkBrush(brush);
            // The boxes count for the brush that sets them.
            if (ChosenBrush::EditState != TEditState::EditStageGrid) BoardOverlays::EditGridModeStr.clear();
        });
    };
    const auto paint = [](TBlockColor color) {
        ChosenBrush::EditState = TEditState::ChangeColor;
        ChosenBrush::EditingColor = color;
        EditorHint::ForBrush("EditorPaint");
    };
    for (int color = 1; color <= BoardGeometry::TotalColorCount; ++color)
        add(colors, "ChangeColor" + std::to_string(color), "Item" + std::to_string(color), "", [=, this] {
            ClearFlag(true, true);
            PaintFlags(Plain);
            paint(static_cast<TBlockColor>(color));
        });
    for (const auto& [name, picture, nut] :
         {std::tuple("ChangeToNut1", "Item8", TBlockColor::Nut1), {"ChangeToNut2", "Item9", TBlockColor::Nut2}})
        add(colors, name, picture, "", [=, this] {
            LeaveLinks();
            paint(nut);
        });
    const auto cell = [this](int64_t flags, const char* hint) {
        ClearFlag(true, true);
        PaintFlags(flags);
        ChosenBrush::EditState = TEditState::EditStageGrid;
        EditorHint::ForBrush(hint);
    };
    add(colors, "GridNoneBtn", "", "hole", [cell] { cell(0, "EditorHole"); });
    add(colors, "GridNormalBtn", "Grid0", "cell", [cell] { cell(Plain, "EditorPlain"); });

    for (int kind = 0; kind < KindCount; ++kind) {
        const auto special = static_cast<TSpecialBlock>(kind);
        const std::string picture = PictureOf(special);
        add(kinds, "ChangeSpecial" + std::to_string(kind), picture, picture.empty() ? "empty" : "", [=, this] {
            ForgetBirths();
            ClearFlag(true, true);
            PaintFlags(Plain);
            ChosenBrush::EditState = TEditState::ChangeSpecial;
            ChosenBrush::EditingSpecial = special;
            EditorHint::ForBrush("EditorKind");
        });
    }
}

void UIStageEditor::PaintFlags(int64_t flags) {
    ChosenBrush::EditingGrid = flags;
    RefreshStageGridFlagCheckBoxes(flags);
    ChosenBrush::EditingGrid = flags;
}

void UIStageEditor::ForgetBirths() const {
    // Else the next tap would take those that a cell has.
    ChosenBrush::IsEditingBirth = false;
    ChosenBrush::EditExtendSpecialBirth.clear();
    for (int kind = 0; kind < KindCount; ++kind) SwitchQuietly(BirthOf(kind), false);
}

void UIStageEditor::MakeFlags() {
    for (const FlagBox& box : FlagBoxes) {
        EditorParts::AddPicture(mUIObject.Find(GridOf(box.board)), "EditorBox", BoxOf(box.flag), box.picture,
                                box.board == Board::Births ? box.name : "");
        OnSwitch(BoxOf(box.flag), [this, flag = box.flag](bool) { OnFlagChanged(flag); });
    }
    const engine::Object obstacles = mUIObject.Find("PowerdownBoxes");
    // The boxes of the cakes stand for it.
    mUIObject.Find(BoxOf(GridFlag::BigBlock)).SetActive(false);
    for (int id = 0; id < BigGrids; ++id) {
        EditorParts::AddPicture(obstacles, "EditorBox", BigGridOf(id), BigGridOf(id));
        OnSwitch(BigGridOf(id), [this, id](bool on) {
            ChooseBigGrid(on ? id : -1);
            // The flag goes with it.
            SwitchQuietly(BoxOf(GridFlag::BigBlock), on);
            OnFlagChanged(GridFlag::BigBlock);
        });
    }

    const engine::Object fields = mUIObject.Find("PowerdownFields");
    EditorParts::AddField(fields, "TreasureBoxCount", "Keys of a chest", "5");
    EditorParts::AddField(fields, "CollectBoxHp", "Hits of a crate", "5");
    EditorParts::AddField(fields, "OpenRound", "Door: turns open", "1");
    EditorParts::AddField(fields, "CloseRound", "Door: turns shut", "1");
    EditorParts::AddField(fields, "CurrentRound", "Door: turns gone", "0");
    const engine::Object options = mUIObject.Find("PowerdownOptions");
    EditorParts::AddPicture(options, "EditorBox", "DoorState", "", "door open");
    SwitchQuietly("DoorState", true);
    EditorParts::AddPicture(options, "EditorBox", "CollectBoxEmpty", "", "empty crate");
    EditorParts::AddPicture(options, "EditorBox", "CollectBoxAsTarget", "", "chick inside");
}

void UIStageEditor::MakeBirths() {
    const engine::Object births = mUIObject.Find("FlagBoxes");
    EditorParts::AddPicture(births, "EditorBox", "CancelGen", "", "no birth");
    OnSwitch("CancelGen", [this](bool on) {
        if (!on) return;
        ClearFlag(true, true);
        // The boxes' own handlers wait while this one runs.
        PaintFlags(static_cast<int64_t>(GridFlag::NotGenerateCap));
        ChosenBrush::EditState = TEditState::EditStageGrid;
        ChosenBrush::IsEditingBirth = true;
        ChosenBrush::EditExtendSpecialBirth.clear();
        SwitchQuietly("CancelGen", true);
        EditorHint::ForBrush("EditorNoBirth");
    });
    EditorParts::AddPicture(births, "EditorBrush", "ClearFlagBtn", "", "clear");
    AddButtonClick("ClearFlagBtn", [this] { ChoosePlainCells(); });
    for (int kind = 0; kind < KindCount; ++kind) {
        const auto special = static_cast<TSpecialBlock>(kind);
        const std::string picture = PictureOf(special);
        EditorParts::AddPicture(births, "EditorBox", BirthOf(kind), picture,
                                kind == 0         ? "birth"
                                : picture.empty() ? "empty"
                                                  : "");
        OnSwitch(BirthOf(kind), [this, special](bool on) {
            LeaveLinks();
            // Nothing comes out of a hole.
            if (ChosenBrush::EditingGrid == 0) PaintFlags(Plain);
            ChosenBrush::EditState = TEditState::EditStageGrid;
            ChosenBrush::IsEditingBirth = true;
            std::erase(ChosenBrush::EditExtendSpecialBirth, special);
            if (on) ChosenBrush::EditExtendSpecialBirth.push_back(special);
            EditorHint::ForBrush("EditorBirth");
        });
    }
}

// None for -1.
void UIStageEditor::ChooseBigGrid(int chosen) const {
    for (int id = 0; id < BigGrids; ++id) SwitchQuietly(BigGridOf(id), id == chosen);
    const std::optional<BigGridData> grid = chosen < 0 ? std::nullopt : CapsConfig::GetBigGridData(chosen);
    ChosenBrush::EditingBigGrid = grid ? std::make_shared<BigGridData>(*grid) : nullptr;
}

// What a box brings with it: whether a piece stands on the cell.
void UIStageEditor::OnFlagChanged(GridFlag flag) {
    LeaveLinks();
    const auto found = std::ranges::find(FlagBoxes, flag, &FlagBox::flag);
    const bool isOn = IsOn(BoxOf(flag).c_str());
    for (const FlagBox& box : FlagBoxes)
        if (isOn && box.flag != flag && box.choice == found->choice && box.choice != Choice::Free)
            SwitchQuietly(BoxOf(box.flag), false);
    if (flag == GridFlag::GenerateCap) {
        for (const FlagBox& box : FlagBoxes)
            if (box.board == Board::Obstacles && box.flag != GridFlag::Cage && box.flag != GridFlag::RoundDoor)
                SwitchQuietly(BoxOf(box.flag), false);
    } else if (found->board == Board::Obstacles) {
        const bool hasPiece = ((KeepsPiece | GridFlag::RoundDoor) & flag) != GridFlag::None;
        SwitchQuietly(BoxOf(GridFlag::GenerateCap), hasPiece);
        SwitchQuietly(BoxOf(GridFlag::NotGenerateCap), !hasPiece);
    } else if (flag != GridFlag::NotGenerateCap && isOn && !IsOn(BoxOf(GridFlag::NotGenerateCap).c_str())) {
        // Else the cell would begin empty.
        SwitchQuietly(BoxOf(GridFlag::GenerateCap), true);
    }
    if (!IsOn(BoxOf(GridFlag::BigBlock).c_str()))
        ChooseBigGrid(-1);
    else if (!ChosenBrush::EditingBigGrid)
        ChooseBigGrid(0);
    ChosenBrush::IsEditingBirth = false;
    ChosenBrush::EditState = TEditState::EditStageGrid;
    ChosenBrush::EditingGrid = GetGridFlagsFromCheckBoxes();
    EditorHint::ForBrush("");
}

int64_t UIStageEditor::GetGridFlagsFromCheckBoxes() const {
    int64_t mask = 0;
    std::string names;
    const auto add = [&names](const char* name) { names += (names.empty() ? "" : ", ") + std::string(name); };
    for (const FlagBox& box : FlagBoxes) {
        if (!IsOn(BoxOf(box.flag).c_str())) continue;
        mask |= static_cast<int64_t>(box.flag);
        add(box.name);
    }
    for (const SpecialBox& box : SpecialBoxes)
        if (IsOn(box.box)) add(box.name);
    BoardOverlays::EditGridModeStr = engine::Localization::Get("EditorSets", {names.empty() ? "hole" : names});
    return mask;
}

void UIStageEditor::RefreshStageGridFlagCheckBoxes(int64_t mask) {
    for (const FlagBox& box : FlagBoxes) Box(BoxOf(box.flag))->Set((mask & static_cast<int64_t>(box.flag)) != 0);
}

void UIStageEditor::ClearFlag(bool clearEat, bool clearPortal) {
    BoardOverlays::EditGridModeStr.clear();
    CloseAsks();
    for (const FlagBox& box : FlagBoxes) SwitchQuietly(BoxOf(box.flag), false);
    if (clearPortal)
        for (const char* box : {"EditPortal", "EditPortalInvisible", "EditDelPortal", "EditPortalAuto"})
            SwitchQuietly(box, false);
    if (clearEat) SwitchQuietly("EatBlock", false);
    ForgetBirths();
    SwitchQuietly("CancelGen", false);
    for (const SpecialBox& box : SpecialBoxes) SwitchQuietly(box.box, false);
    ChooseBigGrid(-1);
    m_mark.SetActive(false);
}

// The boxes of the links tell which brush is in hand.
void UIStageEditor::LeaveLinks() {
    CloseAsks();
    for (const char* box :
         {"EatBlock", "EditPortal", "EditPortalInvisible", "EditDelPortal", "EditPortalAuto", "CancelGen"})
        SwitchQuietly(box, false);
    m_mark.SetActive(false);
}

// The boards of ropes and hidden blocks lie over the boxes of the other brushes.
void UIStageEditor::CloseAsks() const {
    for (const char* box : {"GridRope", "GridHiddenBlocks"}) SwitchQuietly(box, false);
    for (const char* board : {"EditDir", "EditHiddenBlock"}) mUIObject.Find(board).SetActive(false);
    LevelEditor::Instance->CancelEditHiddenBlock();
}

void UIStageEditor::OnPortalBox(const char* box, TEditState brush, int flag, const char* hint) {
    OnSwitch(box, [=, this](bool on) {
        ClearFlag(true, false);
        for (const char* other : {"EditPortal", "EditPortalInvisible", "EditDelPortal", "EditPortalAuto"})
            if (std::string_view(other) != box) SwitchQuietly(other, false);
        ChosenBrush::EditState = on ? brush : TEditState::None;
        EditorHint::ForBrush(on ? hint : "");
        if (!on) return;
        ChosenBrush::EditingPortal = std::make_shared<Portal>();
        ChosenBrush::EditingPortal->flag = flag;
    });
}

void UIStageEditor::MakeLinks() {
    const engine::Object links = mUIObject.Find("Links");
    const auto box = [links](const char* name, const char* picture, const char* caption = "") {
        EditorParts::AddPicture(links, "EditorBox", name, picture, caption);
    };
    box("EatBlock", "", "eat");
    box("EditPortal", "PortalIn");
    box("EditPortalInvisible", "", "hidden portal");
    box("EditPortalAuto", "Transportation1_1");
    box("EditDelPortal", "", "delete link");
    box("GridRope", "Rope");
    box("GridHiddenBlocks", "Rabbit");
    OnPortalBox("EditPortal", TEditState::EditPortal, Portal::Visible, "EditorPortalFirst");
    OnPortalBox("EditPortalInvisible", TEditState::EditPortal, Portal::Invisible, "EditorPortalFirst");
    OnPortalBox("EditPortalAuto", TEditState::EditPortalTransporter, Portal::ConveyorBelt, "EditorBeltFirst");
    OnPortalBox("EditDelPortal", TEditState::DelPortal, 0, "EditorDeleteLink");
    OnSwitch("EatBlock", [this](bool on) {
        if (on) ClearFlag(false, true);
        ChosenBrush::EditState = on ? TEditState::Eat : TEditState::None;
        if (on) EditorHint::ForBrush("EditorEat");
    });

    const engine::Object sides = mUIObject.Find("Sides");
    constexpr const char* Arrows[] = {"up", "right", "down", "left"};
    for (const TDirection side : StraightDirections) {
        const std::string name = "Dir" + std::to_string(ToNumber(side));
        EditorParts::AddPicture(sides, "EditorBox", name, "", Arrows[ToNumber(side)]);
        OnSwitch(name, [side](bool on) {
            std::erase(ChosenBrush::EditDir, side);
            if (on) ChosenBrush::EditDir.push_back(side);
        });
    }
    OnSwitch("GridRope", [this](bool on) {
        LeaveLinks();
        if (!on) return;
        SwitchQuietly("GridRope", true);
        mUIObject.Find("EditDir").SetActive(true);
        for (const TDirection side : StraightDirections) SwitchQuietly("Dir" + std::to_string(ToNumber(side)), false);
        ChosenBrush::EditDir.clear();
        ChosenBrush::EditState = TEditState::EditRope;
        EditorHint::ForBrush("EditorRope");
    });
    AddButtonClick("DirCloseBtn", [this] { mUIObject.Find("EditDir").SetActive(false); });
}

void UIStageEditor::MakeSpecialBlocks() {
    const engine::Object layers = mUIObject.Find("GridLayerBoxes"), fields = mUIObject.Find("GridLayerFields");
    for (const auto& [box, picture, name] : SpecialBoxes) {
        EditorParts::AddPicture(layers, "EditorBox", box, picture, *picture == 0 ? name : "");
        OnSwitch(box, [this](bool on) {
            if (on) {
                LeaveLinks();
                // Nothing lies on a hole.
                if (ChosenBrush::EditingGrid == 0) PaintFlags(Plain);
                ChosenBrush::EditState = TEditState::EditStageGrid;
            }
            GetGridFlagsFromCheckBoxes();
        });
    }
    EditorParts::AddField(fields, "ScrollPaperHp", "Cells of a scroll", "9");
    EditorParts::AddField(fields, "FishCount", "Bombs of a nest", "500");
    EditorParts::AddField(fields, "ExplosiveHp", "Explosive: pieces", "10");
}

void UIStageEditor::MakeHiddenBlockBoard() {
    const engine::Object modes = mUIObject.Find("HiddenModes");
    struct Mode {
        const char* name;
        const char* caption;
        TEditState brush;
    };
    static constexpr Mode Modes[] = {{"EditHiddenRange", "range", TEditState::EditHiddenBlockRange},
                                     {"EditHiddenBlockSize", "size", TEditState::EditHiddenBlockSize},
                                     {"EditDeleteHiddenBlock", "delete", TEditState::DeleteHiddenBlock}};
    const auto choose = [this](const Mode& mode) {
        for (const Mode& other : Modes) SwitchQuietly(other.name, &other == &mode);
        ChosenBrush::EditState = mode.brush;
    };
    for (const Mode& mode : Modes) {
        EditorParts::AddPicture(modes, "EditorBox", mode.name, "", mode.caption);
        OnSwitch(mode.name, [choose, &mode](bool on) {
            if (on) choose(mode);
        });
    }
    OnSwitch("GridHiddenBlocks", [this, choose](bool on) {
        if (on) {
            ClearFlag(true, true);
            SwitchQuietly("GridHiddenBlocks", true);
            choose(Modes[0]);
            EditorHint::ForBrush("EditorHidden");
        } else {
            ChosenBrush::EditState = TEditState::None;
            LevelEditor::Instance->CancelEditHiddenBlock();
        }
        mUIObject.Find("EditHiddenBlock").SetActive(on);
    });
    AddButtonClick("EditCreateHiddenBlock", [] { LevelEditor::Instance->CreateEditHiddenBlock(); });
    AddButtonClick("EditCancelHiddenBlock", [] { LevelEditor::Instance->CancelEditHiddenBlock(); });
}
