// The window that plays a tutorial: somebody says a sentence, what it is about is raised out of the dark, and the
// player taps to go on, makes the swap that the hand shows, or taps on the button that it points at.
//
// In a level, LevelTutorial asks it for a step after every move. On the map it speaks when something opens for the
// first time; then it may wait until the window that it talks about is there.
#pragma once

#include <map>

#include "engine/scene/Label.h"
#include "tutorial/FtuePointer.h"
#include "tutorial/FtueScript.h"
#include "tutorial/FtueTarget.h"
#include "ui/PressReceiver.h"
#include "ui/UIEffectPlayer.h"
#include "ui/UIWindow.h"

namespace engine {
class BoxCollider;
}

class UIFTUE : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnHideEffectPlayOver() override;
    using UIWindow::OnHideEffectPlayOver;
    void OnUpdate() override;
    void OnDestory() override;

    // Reads a tutorial in the place of the present one. False where there is none.
    bool LoadFtueDataFile(const std::string& name);
    // The same for one of the map. False also where the button isn't there with which it begins: the player may have
    // taken the day's present already.
    bool LoadOnMap(const std::string& name);
    // The loaded tutorial is over, whatever it was doing.
    void ForgetFtue();
    void ResetFTUEStep() { m_script.Restart(); }
    // Says what belongs to the step. False where nothing is said now.
    bool ShowFTUE(int step);
    // From its beginning, and without a button to skip it.
    void ShowOnMap();
    // The player has done what the step wanted.
    void EndFTUEStep();
    // The end of the tutorial; the boosters that were chosen for the level come now.
    void FinishFtue();
    bool HasFtue() const { return m_script.HasFtue(); }
    bool HasStepAfter(int step) const { return m_script.HasStepAfter(step); }
    // The tutorial is on the screen, or the level goes on with it after the running move. Menu and back key do nothing
    // then.
    bool HoldsScreen() const;

    // The shown swap; either direction of it counts.
    bool CheckMoveFrom(Position cell) const;
    bool CheckMoveTo(Position cell) const;
    // Puts everything back into the dark.
    void HideHighLight();

private:
    bool ShowEntry();
    void ShowText(const FTUEData& entry);
    void ShowPicture(const FTUEData& entry) const;
    void PlaceDialog(int dialogPos) const;
    void OnShowTextFinished();
    void PointAtObject(const FTUEData& entry);
    void RaiseObject(const FTUEData& entry);
    engine::Object FindObject(const FTUEData& entry) const;
    void SetPrompt(const char* key) const;
    void HighLight(const FTUEData& entry, bool on) const;
    void DimLevel(bool dimmed);
    void TakeDarkFromMask(bool isShown) const;

    void OnTouchBegin();
    void Next();
    void OnWindowShowed(const std::string& key);
    bool IsInLevel() const;

    FtueScript m_script;
    FtuePointer m_pointer;
    FtueTarget m_target;
    bool m_bLock = false;  // taps don't go on
    bool m_isOnMap = false;
    bool m_isHighLighted = false;  // the entry's cells are raised
    double m_lastCheckTime = 0;    // of the window that is waited for

    engine::Ref<engine::Label> m_dialogLabel, m_clickLabel;
    engine::Ref<engine::Typewriter> m_typewriter;
    engine::Ref<engine::Sprite> m_headSprite;
    engine::Ref<engine::BoxCollider> m_dialogCollider;
    engine::Ref<UIEffectPlayer> m_dialogEffect;
    engine::Object m_dialogBoard, m_background, m_skipBtn, m_targetPanel;
    std::map<std::string, int> m_dimmedDepths;  // of the level's windows, by their keys
};
