// The open stages that still have stars to win, for a player who lacks them at a gate. Play leads to the chosen one.
#pragma once

#include <vector>

#include "engine/scene/Button.h"
#include "ui/UIWindow.h"

class UIGetMoreStar : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { OnShow(); }

private:
    using Entry = engine::Ref<engine::Button>;

    void InitItem(const Entry& button, int index);
    void Select(const Entry& button, int index);
    void Clear();
    void OnPlay();

    std::vector<Entry> m_levels;
    Entry m_levelItem;  // from which the others are made
    Entry m_curSelect;
    int m_curSelectIndex = -1;  // the stage's number less one; -1 for none
};
