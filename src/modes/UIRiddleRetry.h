// All riddles in a list, with their stars and what is up with each.
#pragma once

#include <vector>

#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "ui/UIWindow.h"

class UIRiddleRetry : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;
    void OnRecordChanged() override { Refresh(); }

private:
    struct Row {
        engine::Object object;
        engine::Ref<engine::Button> play;  // a tutorial may have lifted it out of the row
        int riddle = 0;
    };

    void Refresh();
    // The first riddle whose box waits for the player, else the first that isn't over.
    int PlaceToShow() const;
    void RefreshRow(const Row& item);
    void FillFace(engine::Object face, int riddle);
    void OnPlayClick(int riddle);

    struct RefreshTime {
        engine::Ref<engine::Label> time;
        int level = 0;
    };

    std::vector<Row> m_items;
    std::vector<RefreshTime> m_refreshTime;
    engine::Object m_riddles;  // a face for each state
};
