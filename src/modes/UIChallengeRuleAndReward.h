// How the challenge goes, and what each place of the player's room pays.
#pragma once

#include <array>

#include "ui/UIWindow.h"

class UIChallengeRuleAndReward : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;

    void ShowReward();
    void ShowRule();

private:
    void ShowPage(bool isReward);

    std::array<engine::Object, 11> m_list;  // by band
    bool m_bShowRewards = true;
};
