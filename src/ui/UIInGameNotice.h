// The boards of the short notices. InGameNoticeManager decides which one comes, and when; none of them takes a touch.
#pragma once

#include "ui/UIWindow.h"

class UIInGameNotice : public UIWindow {
public:
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Top; }
    void OnCreate() override;

    // Each shows the window with that board alone.
    void PopArchivement(const std::string& text) { PopText("AchivementBoard", text); }
    void PopNotice(const std::string& text) { PopText("NoticeBoard", text); }
    void PopNoticeInMap(const std::string& text) { PopText("NoticeMap", text); }
    void PopCollectBoard();
    bool ShowsCollectBoard() const { return Visible() && mUIObject.Find("CollectBoard").IsActive(); }
    // A board a task. They come in below one another, each sends its energy to the button of the tasks, and leaves. The
    // call comes when all have gone.
    void PopTaskNotice(const std::vector<int>& tasks, const engine::Call& whenOver);
    bool ShowsTasks() const { return Visible() && m_mask.IsActive(); }
    // The player has gone elsewhere: they leave at once. The call comes all the same.
    void DropTasks();

private:
    void PopText(const char* board, const std::string& text);
    // The former board is hidden, so that it doesn't come back with the window.
    void ShowBoard(std::string_view board);
    engine::Object MakeTaskBoard(int task, int number, float y) const;
    void SendEnergy(engine::Object board, const engine::Call& arrived) const;

    engine::Object m_taskBoard;  // the original of all of them
    std::vector<engine::Object> m_taskBoards;
    engine::Object m_mask;        // darkens the map behind them
    engine::Object m_taskButton;  // stands over the map's button, bright
};
