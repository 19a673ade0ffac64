/*
 * Shows a queue of story lines one at a time and runs the caller's action at the press after the
 * last one. Both Show methods fill the queue and go through Begin, which puts up the first line;
 * presses and the back key then share OnTouchBegin.
 */
#include "map/UIStory.h"

#include "leveldata/CapsConfig.h"
#include "leveldata/MapAreas.h"
#include "profile/LocalUser.h"

void UIStory::OnCreate() {
    UIWindow::OnCreate();
    if (CapsConfig::Instance) CapsConfig::Instance->LoadAreaTips();
    m_dialogTypeWriter = GetChildComponent<engine::Typewriter>("DialogContent");
    m_dialogLabel = GetChildComponent<engine::Label>("DialogContent");
    m_headSprite = GetChildComponent<engine::Sprite>("DialogImg");
    GetChildComponent<PressReceiver>("Dialog")->OnPressFunc = [this] { OnTouchBegin(); };
}

// What is still to come stays while another window covers this one.
void UIStory::OnOpen() {
    UIWindow::OnOpen();
    m_Tips.clear();
    m_afterDialogFunc = {};
}

bool UIStory::OnBackKey() {
    OnTouchBegin();
    return true;
}

void UIStory::ShowAreaText(engine::Call afterDialog) {
    // The area index counts from 0, but BlockStage in the table from 1: index 2 takes the lines
    // with 3.
    const int area = MapAreas::GetMapAreaIndex(LocalUser::Current.StageAvailableCount) + 1;
    m_Tips.clear();
    for (const StoryData& line : CapsConfig::AreaTips)
        if (line.BlockStage == area) m_Tips.push_back(line);
    Begin(std::move(afterDialog));
}

void UIStory::ShowBlockText(const StoryData& line, engine::Call afterDialog) {
    // Added behind what is still waiting, while ShowAreaText starts with an empty queue.
    m_Tips.push_back(line);
    Begin(std::move(afterDialog));
}

void UIStory::Begin(engine::Call afterDialog) {
    m_afterDialogFunc = std::move(afterDialog);
    if (!m_Tips.empty()) ShowNextLine();
}

void UIStory::OnTouchBegin() {
    // A press during the typing is ignored, so a line cannot be skipped before it is written out.
    if (m_dialogTypeWriter->IsTyping()) return;
    if (m_Tips.empty()) {
        // The action is taken out of the member before it runs, so it runs once, and it may begin
        // a new story whose own action is then kept.
        std::exchange(m_afterDialogFunc, {})();
        return;
    }
    ShowNextLine();
}

void UIStory::ShowNextLine() {
    m_dialogLabel->SetText(m_Tips.front().Content);
    m_headSprite->SetSprite(m_Tips.front().Img);
    m_dialogTypeWriter->Restart();
    // The line on the screen is no longer in the queue, so an empty queue means that the last one
    // is being shown.
    m_Tips.pop_front();
}
