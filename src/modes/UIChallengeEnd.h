// The second chance of the new challenge: for a video, once a day, a lost level is played again from its beginning.
#pragma once

#include "ui/UIWindow.h"

class UIChallengeEnd : public UIWindow {
public:
    // There is a video, and none was watched for it today.
    static bool CanOffer();

    void OnCreate() override;
    // The player can't avoid the question.
    bool OnBackKey() override;

    // What happens when he declines.
    void SetCancel(engine::Call action) { onCancel = std::move(action); }
    void OnClickContinue();
    void OnClickCancel();

private:
    engine::Call onCancel;
};
