// Pays for the place that the player had in his last challenge, and shows the room as it was.
#pragma once

#include <optional>

#include "engine/scene/Button.h"
#include "map/MapRoles.h"
#include "modes/ChallengeRanks.h"
#include "ui/UIWindow.h"

class UIChallengeReward : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnUpdate() override;
    // The reward still flies.
    bool OnBackKey() override { return !m_cancelBtn->Owner().IsActive(); }
    // The reward has been taken meanwhile, here or on another device.
    bool IsOver() override;

    // What a place pays, on a window with the template Parts/PlaceReward.
    static void ShowReward(const UIWindow& window, const ChallengeOffer::Reward& reward);

private:
    void ForgetDay();
    void LoadRanks();
    void OnLoadRankFinished();
    void TellOfNetwork();
    void Claim();
    void OnGetRewardSuccess(const ChallengeOffer::Reward& reward);

    std::optional<ChallengeRanks> m_ranks;
    engine::Ref<engine::Button> m_confirmBtn, m_cancelBtn;
    bool m_mustLoad = false, m_isClaimed = false;
};
