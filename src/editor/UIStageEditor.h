// The level editor's window beside the board. To the right it chooses the brush, and what goes with it; to the left are
// the level's settings and tools, below the board what drops. It changes nothing by itself: the LevelEditor does.
#pragma once

#include <memory>

#include "editor/BrushSettings.h"
#include "editor/ChosenBrush.h"
#include "editor/LevelForm.h"
#include "engine/scene/Toggle.h"
#include "ui/UIWindow.h"

class UIStageEditor : public UIWindow, public BrushSettings {
public:
    // Opens the editor on the running level. The screen must be wide enough for it.
    static void Open();
    static bool HasPlace();

    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Center; }
    bool KeepsDepth() const override { return true; }
    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;

    void OnSaveClicked();
    void OnLoadClicked();
    void OnCloseClicked();

    bool IsEditPaper() const override { return IsOn("ScrollPaper"); }
    int GetPaperHp() const override { return NumberIn("ScrollPaperHp"); }
    bool IsEditGrass() const override { return IsOn("GridFlagGrass"); }
    bool IsEditExplosive() const override { return IsOn("Explosive"); }
    int GetExplosiveHp() const override { return NumberIn("ExplosiveHp"); }
    TBlockColor GetExplosiveColor() const override;
    bool IsEditPaintBucket() const override { return IsOn("PaintBucket"); }
    int GetTreasureBoxCount() const override { return NumberIn("TreasureBoxCount"); }
    int GetFishBirthCount() const override { return NumberIn("FishCount"); }
    bool GetDoorState() const override { return IsOn("DoorState"); }
    int GetDoorOpenRound() const override { return NumberIn("OpenRound"); }
    int GetDoorCloseRound() const override { return NumberIn("CloseRound"); }
    int GetDoorCurrentRound() const override { return NumberIn("CurrentRound"); }
    int GetCollectBoxHp() const override { return NumberIn("CollectBoxHp"); }
    bool IsCollectBoxEmpty() const override { return IsOn("CollectBoxEmpty"); }
    bool IsCollectBoxAsTarget() const override { return IsOn("CollectBoxAsTarget"); }

    // Switches the boxes of all brushes off; those that eat and make portals where it says so.
    void ClearFlag(bool clearEat, bool clearPortal);
    void RefreshStageGridFlagCheckBoxes(int64_t mask);
    int64_t GetGridFlagsFromCheckBoxes() const;
    void OpenBaseBoard() { OpenTab("Tab1Board"); }
    void OpenAdvanceBoard() { OpenTab("Tab2Board"); }
    void OpenGenPointBoard();
    void OpenPowerdownBoard() { OpenBrushBoard("PowerdownBoard"); }
    void OpenLayerGridBoard() { OpenBrushBoard("GridLayerBoard"); }

private:
    engine::Ref<engine::Toggle> Box(const std::string& name) const { return mUIObject.Get<engine::Toggle>(name); }
    bool IsOn(const char* box) const { return Box(box)->IsOn(); }
    int NumberIn(const char* input) const;
    void SwitchQuietly(const std::string& box, bool on) const;
    void OnSwitch(const std::string& box, std::function<void(bool)> action);
    void OpenTab(std::string_view board) const;
    void OpenBrushBoard(std::string_view board) const;

    // Brushes: StageEditorBrushes.cpp
    void MakeBrushes();
    void MakeFlags();
    void MakeBirths();
    void MakeLinks();
    void MakeSpecialBlocks();
    void MakeHiddenBlockBoard();
    void ChoosePlainCells();
    void ForgetBirths() const;
    void CloseAsks() const;
    void LeaveLinks();
    void ChooseBigGrid(int chosen) const;
    void PaintFlags(int64_t flags);
    void OnFlagChanged(GridFlag flag);
    void OnPortalBox(const char* box, TEditState brush, int flag, const char* hint);
    void MarkBrush(engine::Object brush);

    void AddTool(const char* grid, const char* name, const char* caption, std::function<void()> action);
    void MakeTools();
    void MakeTabs();
    void MakeSwitches();
    void ShowLevel() const;
    void DrawHiddenBlocks();
    void Reload(const std::string& variant);

    std::unique_ptr<LevelForm> m_form;
    int m_pieceTemplate = -1;  // of the overlay
    bool m_isAtWork = false;   // on a level
    engine::Object m_mark;     // around the brush that was chosen last
};
