/*
 * Builds the controls of the level editor's window, hands the work to the LevelEditor singleton
 * and then shows the level anew. The parts are made once, in OnCreate. OnShow gives the
 * LevelEditor this window as its brush settings, which are read from the boxes and inputs at the
 * moment they are asked for. While m_isAtWork holds, OnUpdate draws the hidden blocks and watches
 * whether the editor is still open. Tools run under a guard that turns a failure into a notice.
 */
#include "editor/UIStageEditor.h"

#include "boardview/BoardOverlays.h"
#include "core/EnumHelper.h"
#include "core/TextValues.h"
#include "core/TypeExtend.h"
#include "editor/ChosenBrush.h"
#include "editor/EditorHint.h"
#include "editor/EditorParts.h"
#include "editor/LevelEditor.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/PopupList.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"
#include "play/MoveHints.h"
#include "ui/UIDrawer.h"
#include "ui/UIWindowManager.h"

bool UIStageEditor::HasPlace() {
    constexpr int Narrowest = 1800;  // the board with a side as wide to the left and to the right
    return engine::Screen::Width() >= Narrowest;
}

// The LevelEditor must be open before the window shows: OnShow asks IsEditing, and without it the
// window stays idle, with m_isAtWork false. A second call while it is open does nothing.
void UIStageEditor::Open() {
    if (LevelEditor::Instance->IsOpen()) return;
    LevelEditor::Instance->Open();
    UIWindowManager::Singleton->GetUIWindow<UIStageEditor>()->ShowWindow();
}

void UIStageEditor::OnCreate() {
    UIWindow::OnCreate();
    m_mark = engine::Templates::Instantiate("Parts/EditorMark", mUIObject);
    m_mark.SetActive(false);
    MakeLinks();
    MakeBrushes();
    MakeSpecialBlocks();
    MakeFlags();
    MakeBirths();
    MakeHiddenBlockBoard();
    MakeTools();
    MakeTabs();
    MakeSwitches();
    m_form = std::make_unique<LevelForm>(*this);
    // These two passes reach only the toggles and grids that exist by now, so the steps that make
    // parts have to come before them.
    for (const engine::Ref<engine::Toggle>& box : mUIObject.GetAll<engine::Toggle>()) box->CanBeNone = true;
    for (const engine::Ref<engine::Grid>& grid : mUIObject.GetAll<engine::Grid>()) grid->Reposition();
}

void UIStageEditor::OnShow() {
    UIWindow::OnShow();
    m_isAtWork = LevelEditor::Instance != nullptr && LevelEditor::Instance->IsEditing();
    if (!m_isAtWork) return;
    LevelEditor::Instance->SetSettings(this);
    // The three values are static and outlast the window, so the boxes are set to them at each
    // showing; MakeSwitches has the boxes write to the same ones.
    SwitchQuietly("InfoFlag", BoardOverlays::ShowFlagInfo);
    SwitchQuietly("InfoXY", BoardOverlays::ShowXYInfo);
    SwitchQuietly("DroppingToggle", LevelEditor::EditStopDroping);
    ChoosePlainCells();
    OpenBaseBoard();
    ShowLevel();
}

// The editor goes with its level.
void UIStageEditor::OnUpdate() {
    UIWindow::OnUpdate();
    if (!m_isAtWork) return;
    if (LevelEditor::Instance != nullptr && LevelEditor::Instance->IsOpen()) {
        m_form->ShowFixedColors();
        return DrawHiddenBlocks();
    }
    // Cleared before hiding, so that this way out is taken once. Unlike OnCloseClicked, it doesn't
    // bring the game's UI back.
    m_isAtWork = false;
    HideWindow(true);
}

// Where each may lie, and its size in the corner from which that counts.
void UIStageEditor::DrawHiddenBlocks() {
    constexpr int InRange = 18, InSize = 42;
    if (UIDrawer::Singleton == nullptr) return;
    if (m_pieceTemplate < 0)
        m_pieceTemplate = UIDrawer::Singleton->AddPrefab(engine::Templates::Get("StartObjects/OverlaySprite"));
    const auto draw = [this](const HiddenBlock& block) {
        for (int x = 0; x < block.range.x; ++x)
            for (int y = 0; y < block.range.y; ++y) {
                const Position cell(block.point.x + x, block.point.y + y);
                // With a range of 3 by 2 and a size of 2 by 1, six cells are marked: the first two
                // of the row y = 0 at 42, the other four at 18.
                const int size = x < block.size.x && y < block.size.y ? InSize : InRange;
                // Cell and size make the name, so two blocks over one cell give the same name only
                // if they mark it at the same size.
                UIDrawer::Singleton->DrawSprite("Hidden" + std::to_string(cell.ToInt()) + "_" + std::to_string(size),
                                                static_cast<int>(BoardGeometry::GetXPos(cell)),
                                                static_cast<int>(BoardGeometry::GetYPos(cell)), "Rabbit",
                                                m_pieceTemplate, size, size, {});
            }
    };
    const LevelEditor& editor = *LevelEditor::Instance;
    if (editor.Drawn().HiddenBlocks)
        for (const HiddenBlock& block : editor.Drawn().HiddenBlocks->hiddenBlocks) draw(block);
    if (editor.EditedHiddenBlock()) draw(*editor.EditedHiddenBlock());
}

void UIStageEditor::OnCloseClicked() {
    LevelEditor::Instance->Close();
    HideWindow(true);
    GameLogic::Singleton->ShowUI();
}

int UIStageEditor::NumberIn(const char* input) const {
    return TypeExtend::ToInt(mUIObject.Get<engine::TextInput>(input)->Text());
}

// The list's values must be spelled like the names of TBlockColor; one that isn't throws, rather
// than painting with some other colour.
TBlockColor UIStageEditor::GetExplosiveColor() const {
    const std::string& name = mUIObject.Get<engine::PopupList>("ExplosiveColor")->Value();
    const std::optional<TBlockColor> color = EnumHelper::GetEnum<TBlockColor>(name);
    if (!color) throw engine::Error("no colour is called " + name);
    return *color;
}

void UIStageEditor::SwitchQuietly(const std::string& box, bool on) const {
    Box(box)->SetQuietly(on);
}

void UIStageEditor::OnSwitch(const std::string& box, std::function<void(bool)> action) {
    Box(box)->SetChange(std::move(action));
}

void UIStageEditor::OpenTab(std::string_view board) const {
    for (const std::string_view tab : {"Tab1Board", "Tab2Board"}) mUIObject.Find(tab).SetActive(tab == board);
}

// Shows one board and hides the others; a name that isn't in the list hides all three. It also
// sets the brush back to cells, whatever was being edited.
void UIStageEditor::OpenBrushBoard(std::string_view board) const {
    for (const std::string_view other : {"FlagBoard", "PowerdownBoard", "GridLayerBoard"})
        mUIObject.Find(other).SetActive(other == board);
    ChosenBrush::EditState = TEditState::EditStageGrid;
}

// While a rope is edited, the board stays as it is. A click on EditFlag gets past this, because
// MakeTabs turns EditRope into None first.
void UIStageEditor::OpenGenPointBoard() {
    if (ChosenBrush::EditState != TEditState::EditRope) OpenBrushBoard("FlagBoard");
}

// Another level is drawn, or an older state of it.
void UIStageEditor::ShowLevel() const {
    m_form->TakeLinks();
    m_form->RefreshControlls();
}

void UIStageEditor::AddTool(const char* grid, const char* name, const char* caption, std::function<void()> action) {
    EditorParts::Add(mUIObject.Find(grid), "EditorButton", name, caption);
    // A wrong input is told, too.
    AddButtonClick(name, [action = std::move(action)] {
        if (!engine::Guard("tool of the editor", action)) EditorHint::Notice("EditorWrongInput");
    });
}

// The wrappers return closures that live on in the buttons, so they copy what they are given.
// Those of change end in a refreshed form; those of clear go back to plain cells first and also
// take the links anew, through ShowLevel.
void UIStageEditor::MakeTools() {
    struct Tool {
        const char* name;
        const char* caption;
        std::function<void()> action;
    };
    // Tools that change the whole board end with a form that shows it.
    const auto change = [this](auto action) {
        return [this, action] {
            action();
            m_form->RefreshControlls();
        };
    };
    const auto clear = [this](void (LevelEditor::*action)()) {
        return [this, action] {
            ChoosePlainCells();
            (LevelEditor::Instance->*action)();
            ShowLevel();
        };
    };
    const auto reload = [this](const char* variant) { return [this, variant] { Reload(variant); }; };
    const Tool tools[] = {
        {"RestartBtn", "File again", reload("")},
        {"ReSeedBtn", "New seed", change([] {
             constexpr int Seeds = 1000;
             // The time in thousandths of a second, cut to its last three digits: after 12.25
             // seconds, 12250 % 1000 gives 250. Seeds run from 0 to 999.
             LevelEditor::Instance->DealAnew(static_cast<int>(engine::Time::SinceStart() * Seeds) % Seeds);
         })},
        {"ResortBtn", "Shuffle", [] { LevelEditor::Instance->Shuffle(); }},
        {"HelpBtn", "Show a move",
         [] {
             GameLogic& logic = *GameLogic::Singleton;
             logic.ClearHelpPoint();
             if (logic.Hints->Help())
                 logic.Hints->ShowHelpAnim();
             else
                 EditorHint::Notice("EditorNoMove");
         }},
        {"GridClearBtn", "Clear cells", clear(&LevelEditor::ClearGrid)},
        {"ClearAllPortalBtn", "Clear links", clear(&LevelEditor::ClearLinks)},
        {"NormalStageBtn", "Plain level",
         [this] {
             OpenBaseBoard();
             Reload("");
         }},
        {"TestABtn", "Variant A", reload("A")},
        {"TestBBtn", "Variant B", reload("B")},
        {"TestCBtn", "Variant C", reload("C")},
        {"EasyStageBtn", "Easy one", reload("E")},
        {"HardStageBtn", "Hard one", reload("H")},
        {"CreateAreaBtn", "New board", change([this] {
             const std::vector<int> size =
                 ReadInts(mUIObject.Get<engine::TextInput>("AreaTxt")->Text(), ",", Pieces::All);
             // For 8 alone this throws before CreateArea and before the form is refreshed; the
             // guard in AddTool then leads to the notice.
             if (size.size() != 2) throw engine::Error("expected the last column and row, such as 8,8");
             LevelEditor::Instance->CreateArea(size[0], size[1]);
         })},
    };
    for (const Tool& tool : tools) AddTool("Tools", tool.name, tool.caption, tool.action);
    EditorParts::AddField(mUIObject.Find("Tools"), "AreaTxt", "", "8,8");
    AddTool("Files", "LoadAutoSaveBtn", "Undo", [this] {
        LevelEditor::Instance->CtrlZ();
        ShowLevel();
    });
    AddTool("Files", "RevertBtn", "Revert", [this] { OnLoadClicked(); });
    AddTool("Files", "SaveBtn", "Save", [this] { OnSaveClicked(); });
}

void UIStageEditor::MakeTabs() {
    const auto open = [this](auto board) {
        // Leaving a tab ends half-done work with births, links and ropes. That must come before
        // the board opens, as OpenGenPointBoard does nothing while EditRope holds.
        return [this, board] {
            ForgetBirths();
            LeaveLinks();
            if (ChosenBrush::EditState == TEditState::EditRope) ChosenBrush::EditState = TEditState::None;
            (this->*board)();
        };
    };
    AddButtonClick("CloseBtn", [this] { OnCloseClicked(); });
    AddButtonClick("BaseBtn", [this] { OpenBaseBoard(); });
    AddButtonClick("AdvanceBtn", [this] { OpenAdvanceBoard(); });
    AddButtonClick("EditFlag", open(&UIStageEditor::OpenGenPointBoard));
    AddButtonClick("EditPowerdown", open(&UIStageEditor::OpenPowerdownBoard));
    AddButtonClick("EditLayerGrid", open(&UIStageEditor::OpenLayerGridBoard));
}

void UIStageEditor::MakeSwitches() {
    const engine::Object switches = mUIObject.Find("Switches");
    const std::tuple<const char*, const char*, bool*> boxes[] = {
        {"InfoFlag", "nest bombs", &BoardOverlays::ShowFlagInfo},
        {"InfoXY", "x, y", &BoardOverlays::ShowXYInfo},
        {"DroppingToggle", "no falls", &LevelEditor::EditStopDroping}};
    for (const auto& [name, caption, value] : boxes) {
        EditorParts::AddPicture(switches, "EditorBox", name, "", caption);
        // The initialiser copies the pointer out of the structured binding. It points to a static,
        // so it stays valid for as long as the box.
        OnSwitch(name, [value = value](bool on) { *value = on; });
    }
}

void UIStageEditor::Reload(const std::string& variant) {
    EditorHint::EndNotice();
    // Level 12 is looked up as 12 for variant A and as 12B for B; an empty variant isn't checked.
    // A new letter needs an entry in names too, or at() throws when the key is missing.
    const std::string key = std::to_string(LevelKind::Current().Number()) + (variant == "A" ? "" : variant);
    if (!variant.empty() && !CapsConfig::Instance->LevelMap.Contains(key)) {
        const std::map<std::string, const char*> names{
            {"A", "TestA"}, {"B", "TestB"}, {"C", "TestC"}, {"E", "Easy"}, {"H", "Hard"}};
        engine::Log::Error("没有配置" + std::string(names.at(variant)) + "关卡!");
        return EditorHint::Notice("EditorNoVariant");
    }
    LevelEditor::Instance->Reload();
    ShowLevel();
}

void UIStageEditor::OnLoadClicked() {
    EditorHint::EndNotice();
    LevelEditor::Instance->Revert();
    ShowLevel();
}

void UIStageEditor::OnSaveClicked() {
    LevelEditor& editor = *LevelEditor::Instance;
    int number = 0;
    // The level's number is read first, so an error there leaves the level untouched. On failure
    // neither Save nor ShowLevel runs, and the form isn't overwritten.
    const bool isRight = editor.Change([&](StageData& level) {
        number = m_form->LevelNumber();
        m_form->ReadInto(level);
    });
    if (!isRight) return EditorHint::Notice("EditorWrongInput");
    editor.Save(number);
    ShowLevel();
}
