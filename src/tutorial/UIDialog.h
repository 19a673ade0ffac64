// A story between two levels: two creatures of the valley stand left and right and talk, line by line. A tap goes on,
// and whoever doesn't care skips it.
//
//     UIWindowManager::Singleton->GetUIWindow<UIDialog>()->TriggerDialog(stage, DialogTriggerPos::StageEnd,
//     whatFollows);
#pragma once

#include "engine/scene/Label.h"
#include "tutorial/DialogColors.h"
#include "tutorial/DialogData.h"
#include "tutorial/DialogHead.h"
#include "tutorial/ZintarTypewriterEffect.h"
#include "ui/PressReceiver.h"
#include "ui/UIEffectPlayer.h"
#include "ui/UIWindow.h"

class UIDialog : public UIWindow {
public:
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Bottom; }
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnUpdate() override;
    bool OnBackKey() override;

    // Tells the story of that moment, and runs the action when it is over. Where there is none, the action runs at
    // once, and the answer is false.
    bool TriggerDialog(int stage, DialogTriggerPos position, engine::Call action);

private:
    void OpenDialog(int group);
    void ShowText();
    void ShowText(const DialogData& line);
    void Say(const std::string& content);
    void FinishLine();
    void PlayEffects(const DialogData& line);
    void SortHeads() const;
    void OnTouchBegin();
    void EndDialog();
    void Leave();
    float LinePart() const;

    DialogTables m_tables;
    const DialogTables::Lines* m_lines = nullptr;  // of the story that is told; null when none is
    size_t m_curDialogIndex = 0;
    ActiveHead m_curActiveHead = ActiveHead::None;
    float m_curDialogWaitTime = 0;  // 0 once it is over, too
    float m_lineTime = 0;
    double m_curDialogStartTime = 0;
    bool m_bLock = false;
    bool m_bMusicChanged = false;
    engine::Call m_afterDialogFunc;
    engine::Living m_telling;  // what the present story has put off

    DialogHead m_leftHead, m_rightHead;
    DialogColors m_colors;
    engine::Ref<ZintarTypewriterEffect> m_typewriter;
    engine::Ref<engine::Label> m_text;
    engine::Ref<UIEffectPlayer> m_boardEffect;
    engine::Object m_itemBoard, m_clickLabel, m_skipBtn, m_background;
};
