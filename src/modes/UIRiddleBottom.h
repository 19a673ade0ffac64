// The strip below a riddle: all that its boxes give, in their order. What was taken has a mark, what lies in the
// opening box another one, and the rest is a secret.
#pragma once

#include <vector>

#include "leveldata/GameRewards.h"
#include "ui/UIWindow.h"

class UIRiddleBottom : public UIWindow {
public:
    // The picture of a reward, of the single ones.
    static std::string PictureOf(const GameRewards::RewardValue& reward);

    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Bottom; }
    void OnCreate() override;
    void OnShow() override;

    void Refresh();
    void ShowDark(bool isDark) const { m_dark.SetActive(isDark); }
    // The places of what is still a secret, in their order.
    const std::vector<engine::Object>& FreeSlots() const { return listToFly; }

private:
    std::vector<engine::Object> m_items;
    std::vector<engine::Object> listToFly;
    engine::Object m_dark;
};
