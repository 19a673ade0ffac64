// The second chance of the new challenge: for a video, once a day, a lost level is played again from its beginning.
#pragma once

#include <optional>

#include "ui/UIWindow.h"
#include "ui/VideoButton.h"

class UIChallengeEnd : public UIWindow {
public:
    void OnCreate() override;
    // The player can't avoid the question.
    bool OnBackKey() override;

    // There is a video, and none was watched for it today.
    bool CanOffer() { return m_video->CanPlay(); }
    // What happens when he declines.
    void SetCancel(engine::Call action) { onCancel = std::move(action); }

private:
    void PlayAgain();
    void OnClickCancel();

    std::optional<VideoButton> m_video;
    engine::Call onCancel;
};
