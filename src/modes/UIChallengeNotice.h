// Invites the player to the daily challenge: what its levels pay, and what the best three get.
#pragma once

#include "ui/UIWindow.h"

class UIChallengeNotice : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnCloseWindow() override;
    // The player has been there today, or can't go there now.
    bool IsOver() override;

    // It comes in the place of the newest stage's own window: whoever declines comes to that.
    void SetAtNewStage(bool atNewStage) { m_isAtNewStage = atNewStage; }

private:
    void ShowReward() const;
    void Accept();

    bool m_isAtNewStage = false;
};
