// The brushes of the editor's window, made from lists of colours, kinds and flags.
#include "board/BoardGeometry.h"
#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "editor/ChosenBrush.h"
#include "editor/EditorHint.h"
#include "editor/EditorParts.h"
#include "editor/LevelEditor.h"
#include "editor/UIStageEditor.h"
#include "leveldata/CapsConfig.h"

namespace {

enum class Board { Births, Obstacles, Layers };

struct FlagBox {
    int number;  // of the flag's bit, from 1
    Board board;
    const char* picture;
    const char* caption;
    bool keepsPiece = false;  // an obstacle around a piece
};

constexpr int PlainFlag = 1, FilledFlag = 5, CageFlag = 7, BigBlockFlag = 13, DoorFlag = 33;
constexpr int FlagCount = 35;

// What only levels of the old form have is left out, and what the brushes for portals set.
constexpr FlagBox FlagBoxes[] = {
    {PlainFlag, Board::Births, "Grid0", "piece"},
    {FilledFlag, Board::Births, "Grid1", "filled"},
    {9, Board::Births, "Item8", "exit"},
    {34, Board::Births, "Stoneman", "torch"},
    {6, Board::Obstacles, "Stone", ""},
    {14, Board::Obstacles, "Stone2", ""},
    {16, Board::Obstacles, "Stone3", ""},
    {17, Board::Obstacles, "Stone4", ""},
    {18, Board::Obstacles, "Stone5", ""},
    {19, Board::Obstacles, "Stone6", ""},
    {8, Board::Obstacles, "SelfGrowBlock", ""},
    {20, Board::Obstacles, "CreamMaker-5", ""},
    {25, Board::Obstacles, "FlowerPot", ""},
    {29, Board::Obstacles, "Bottle6_0", ""},
    {BigBlockFlag, Board::Obstacles, "", "big"},
    {CageFlag, Board::Obstacles, "Cage1", "", true},
    {31, Board::Obstacles, "Box1", "", true},
    {DoorFlag, Board::Obstacles, "DoorClose", "", true},
    {35, Board::Obstacles, "CollectBox1", "", true},
    {2, Board::Layers, "Jelly", ""},
    {3, Board::Layers, "JellyDouble", ""},
    {32, Board::Layers, "FishBirth", ""},
};

const char* GridOf(Board board) {
    return board == Board::Births ? "FlagBoxes" : board == Board::Obstacles ? "PowerdownBoxes" : "GridLayerBoxes";
}

std::string BoxOf(int flag) {
    return "GridFlag" + std::to_string(flag);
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
        });
    };
    const auto paint = [](TBlockColor color) {
        GlobalVars::EditState = TEditState::ChangeColor;
        ChosenBrush::EditingColor = color;
        ShowEditorHint("EditorPaint");
    };
    for (int color = 1; color <= BoardGeometry::TotalColorCount; ++color)
        add(colors, "ChangeColor" + std::to_string(color), "Item" + std::to_string(color), "", [=, this] {
            ClearFlag(true, true);
            PaintFlags(Plain);
            paint(static_cast<TBlockColor>(color));
        });
    add(colors, "ChangeToNut1", "Item8", "", [paint] { paint(TBlockColor::Nut1); });
    add(colors, "ChangeToNut2", "Item9", "", [paint] { paint(TBlockColor::Nut2); });
    const auto cell = [this](int64_t flags, const char* hint) {
        ClearFlag(true, true);
        PaintFlags(flags);
        GlobalVars::EditState = TEditState::EditStageGrid;
        ShowEditorHint(hint);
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
            GlobalVars::EditState = TEditState::ChangeSpecial;
            ChosenBrush::EditingSpecial = special;
            ShowEditorHint("EditorKind");
        });
    }
}

void UIStageEditor::PaintFlags(int64_t flags) {
    ChosenBrush::EditingGrid = flags;
    RefreshStageGridFlagCheckBoxes(flags);
    ChosenBrush::EditingGrid = flags;
}

void UIStageEditor::ForgetBirths() const {
    ChosenBrush::EditExtendSpecialBirth.clear();
    for (int kind = 0; kind < KindCount; ++kind) SwitchQuietly(BirthOf(kind), false);
}

void UIStageEditor::MakeFlags() {
    for (const FlagBox& box : FlagBoxes) {
        EditorParts::AddPicture(mUIObject.Find(GridOf(box.board)), "EditorBox", BoxOf(box.number), box.picture,
                                box.caption);
        OnSwitch(BoxOf(box.number), [this, number = box.number](bool) { OnFlagChanged(number); });
    }
    const engine::Object obstacles = mUIObject.Find("PowerdownBoxes");
    for (int id = 0; id < BigGrids; ++id) {
        EditorParts::AddPicture(obstacles, "EditorBox", BigGridOf(id), BigGridOf(id));
        OnSwitch(BigGridOf(id), [this, id](bool on) {
            ChooseBigGrid(on ? id : -1);
            // The flag goes with it.
            SwitchQuietly(BoxOf(BigBlockFlag), on);
            OnFlagChanged(BigBlockFlag);
        });
    }

    const engine::Object births = mUIObject.Find("FlagBoxes");
    EditorParts::AddPicture(births, "EditorBox", "CancelGen", "", "no birth");
    OnSwitch("CancelGen", [this](bool on) {
        if (!on) return;
        ClearFlag(true, true);
        // The boxes' own handlers wait while this one runs.
        PaintFlags(static_cast<int64_t>(GridFlag::NotGenerateCap));
        GlobalVars::EditState = TEditState::EditStageGrid;
        ChosenBrush::IsEditingBirth = true;
        ChosenBrush::EditExtendSpecialBirth.clear();
    });
    EditorParts::AddPicture(births, "EditorBrush", "ClearFlagBtn", "", "clear");
    AddButtonClick("ClearFlagBtn", [this] { ChoosePlainCells(); });
    for (int kind = 0; kind < KindCount; ++kind) {
        const auto special = static_cast<TSpecialBlock>(kind);
        EditorParts::AddPicture(births, "EditorBox", BirthOf(kind), PictureOf(special), kind == 0 ? "birth" : "");
        OnSwitch(BirthOf(kind), [this, special](bool on) {
            LeaveLinks();
            // Nothing comes out of a hole.
            if (ChosenBrush::EditingGrid == 0) PaintFlags(Plain);
            GlobalVars::EditState = TEditState::EditStageGrid;
            ChosenBrush::IsEditingBirth = true;
            std::erase(ChosenBrush::EditExtendSpecialBirth, special);
            if (on) ChosenBrush::EditExtendSpecialBirth.push_back(special);
            ShowEditorHint("EditorBirth");
        });
    }
    const engine::Object fields = mUIObject.Find("PowerdownFields");
    EditorParts::AddField(fields, "TreasureBoxCount", "Keys of a chest", "5");
    EditorParts::AddField(fields, "CollectBoxHp", "Hits of a crate", "5");
    EditorParts::AddField(fields, "OpenRound", "Door: turns open", "1");
    EditorParts::AddField(fields, "CloseRound", "Door: turns shut", "1");
    EditorParts::AddField(fields, "CurrentRound", "Door: turns gone", "0");
    EditorParts::AddPicture(obstacles, "EditorBox", "DoorState", "DoorOpen", "");
    SwitchQuietly("DoorState", true);
    EditorParts::AddPicture(obstacles, "EditorBox", "CollectBoxEmpty", "", "empty crate");
    EditorParts::AddPicture(obstacles, "EditorBox", "CollectBoxAsTarget", "CollectBoxTarget", "");
}

// None for -1.
void UIStageEditor::ChooseBigGrid(int chosen) const {
    for (int id = 0; id < BigGrids; ++id) SwitchQuietly(BigGridOf(id), id == chosen);
    const std::optional<BigGridData> grid = chosen < 0 ? std::nullopt : CapsConfig::GetBigGridData(chosen);
    ChosenBrush::EditingBigGrid = grid ? std::make_shared<BigGridData>(*grid) : nullptr;
}

// What a box brings with it: whether a piece stands on the cell.
void UIStageEditor::OnFlagChanged(int number) {
    LeaveLinks();
    const auto found = std::ranges::find(FlagBoxes, number, &FlagBox::number);
    if (number == PlainFlag) {
        for (const FlagBox& box : FlagBoxes)
            if (box.board == Board::Obstacles && box.number != CageFlag && box.number != DoorFlag)
                SwitchQuietly(BoxOf(box.number), false);
    } else if (found->board == Board::Obstacles) {
        SwitchQuietly(BoxOf(PlainFlag), found->keepsPiece);
        SwitchQuietly(BoxOf(FilledFlag), !found->keepsPiece);
        const bool lacksGrid = number == BigBlockFlag && IsOn(BoxOf(number).c_str()) && !ChosenBrush::EditingBigGrid;
        if (lacksGrid) ChooseBigGrid(0);
    } else if (number != FilledFlag && IsOn(BoxOf(number).c_str()) && !IsOn(BoxOf(FilledFlag).c_str())) {
        // Else the cell would begin empty.
        SwitchQuietly(BoxOf(PlainFlag), true);
    }
    ChosenBrush::IsEditingBirth = false;
    GlobalVars::EditState = TEditState::EditStageGrid;
    ChosenBrush::EditingGrid = GetGridFlagsFromCheckBoxes();
    m_mark.SetActive(false);
}

int64_t UIStageEditor::GetGridFlagsFromCheckBoxes() const {
    int64_t mask = 0;
    std::string names;
    for (const FlagBox& box : FlagBoxes) {
        if (!IsOn(BoxOf(box.number).c_str())) continue;
        mask |= int64_t{1} << (box.number - 1);
        names += (names.empty() ? "" : ", ") + std::string(*box.caption != 0 ? box.caption : box.picture);
    }
    GlobalVars::EditGridModeStr =
        engine::Localization::Format(engine::Localization::Get("EditorSets"), {names.empty() ? "-" : names});
    return mask;
}

void UIStageEditor::RefreshStageGridFlagCheckBoxes(int64_t mask) {
    for (const FlagBox& box : FlagBoxes) Box(BoxOf(box.number))->Set((mask >> (box.number - 1) & 1) != 0);
}

void UIStageEditor::ClearFlag(bool clearEat, bool clearPortal) {
    ChosenBrush::IsEditingBirth = false;
    GlobalVars::EditGridModeStr.clear();
    CloseAsks();
    for (const FlagBox& box : FlagBoxes) SwitchQuietly(BoxOf(box.number), false);
    if (clearPortal)
        for (const char* box : {"EditPortal", "EditPortalInvisible", "EditDelPortal", "EditPortalAuto"})
            SwitchQuietly(box, false);
    if (clearEat) SwitchQuietly("EatBlock", false);
    ForgetBirths();
    for (const char* box : {"CancelGen", "ScrollPaper", "GridFlagGrass", "Explosive", "PaintBucket"})
        SwitchQuietly(box, false);
    ChooseBigGrid(-1);
    m_mark.SetActive(false);
}

// Their boxes tell which brush is in hand.
void UIStageEditor::LeaveLinks() const {
    CloseAsks();
    for (const char* box : {"EatBlock", "EditPortal", "EditPortalInvisible", "EditDelPortal", "EditPortalAuto"})
        SwitchQuietly(box, false);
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
        GlobalVars::EditState = on ? brush : TEditState::None;
        GlobalVars::EditStageModeStr.clear();
        if (!on) return;
        ChosenBrush::EditingPortal = std::make_shared<Portal>();
        ChosenBrush::EditingPortal->flag = flag;
        ShowEditorHint(hint);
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
        GlobalVars::EditState = on ? TEditState::Eat : TEditState::None;
        if (on) ShowEditorHint("EditorEat");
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
        GlobalVars::EditState = TEditState::EditRope;
        ShowEditorHint("EditorRope");
    });
    AddButtonClick("DirCloseBtn", [this] { mUIObject.Find("EditDir").SetActive(false); });
}

void UIStageEditor::MakeSpecialBlocks() {
    const engine::Object layers = mUIObject.Find("GridLayerBoxes"), fields = mUIObject.Find("GridLayerFields");
    constexpr std::pair<const char*, const char*> Boxes[] = {{"ScrollPaper", "ScrollPaper"},
                                                             {"GridFlagGrass", ""},
                                                             {"Explosive", "Newbomb_01"},
                                                             {"PaintBucket", "PaintBucket_00"}};
    for (const auto& [name, picture] : Boxes) {
        EditorParts::AddPicture(layers, "EditorBox", name, picture, *picture == 0 ? "grass" : "");
        OnSwitch(name, [this](bool on) {
            if (!on) return;
            LeaveLinks();
            GlobalVars::EditState = TEditState::EditStageGrid;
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
        GlobalVars::EditState = mode.brush;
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
            ShowEditorHint("EditorHidden");
        } else {
            GlobalVars::EditState = TEditState::None;
            LevelEditor::Instance->CancelEditHiddenBlock();
        }
        mUIObject.Find("EditHiddenBlock").SetActive(on);
    });
    AddButtonClick("EditCreateHiddenBlock", [] { LevelEditor::Instance->CreateEditHiddenBlock(); });
    AddButtonClick("EditCancelHiddenBlock", [] { LevelEditor::Instance->CancelEditHiddenBlock(); });
}
