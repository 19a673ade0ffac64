// Invites the player to the daily challenge: what its levels pay, and what the best three get.
#pragma once

#include "ui/UIWindow.h"

class UIChallengeNotice : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    // The player has been there today, or can't go there now.
    bool IsOver() override;

private:
    void ShowReward() const;
    void Accept();
};
