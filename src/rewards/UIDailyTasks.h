// The tasks of the day: a list of them, the energy that they have brought, and three boxes along its way. A box that is
// earned comes to the middle, where the player opens it.
#pragma once

#include <array>
#include <vector>

#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Tween.h"
#include "rewards/DailyTasksManager.h"
#include "ui/UIWindow.h"

class UIDailyTasks : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnRecordChanged() override;
    void OnHide() override;
    void OnUpdate() override;
    // A box that opens is seen to the end.
    bool OnBackKey() override { return m_isOpening; }

private:
    struct Row {
        engine::Object object, done;
        engine::Ref<engine::Button> go;
        engine::Ref<engine::Label> progress;
    };
    struct Box {
        engine::Object button, taken, view;
    };

    void MakeRow(int task, engine::Object object);
    void MakeBox(int box);
    void PlaceBox(int box);
    static void FillView(engine::Object view, const GameRewards& rewards);
    void ShowTasks();
    void SinkFinishedRows();
    void ShowEnergy();
    void ShowBoxes();
    void OpenView(int box);
    void BringBox(int box);
    void OnBoxClicked();
    void GoTo(DailyTask task);

    std::vector<Row> m_rows;      // by task
    std::vector<int> m_sunkRows;  // finished ones, in the order in which they went to the bottom
    std::array<Box, DailyTasksManager::BoxCount> m_boxes;
    engine::Ref<engine::Grid> m_grid;
    engine::Ref<engine::Label> m_timeLabel;
    engine::Ref<engine::TweenBar> m_progressBar;
    engine::Object m_rewardBoard, m_mask;  // what a box comes to, and what darkens the rest
    engine::Ref<engine::Button> m_boxBtn;
    int m_showing = 0;  // calls of an earlier one are over
    int m_shownSecond = -1;
    bool m_isOpening = false;
};
