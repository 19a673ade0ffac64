// The window of a gate that the player has too few stars for: more stars can be collected, or the gate opens for an
// item, for coins, or for some videos.
#pragma once

#include "engine/scene/Label.h"
#include "ui/VideoButton.h"

struct BlockerData;

class UIBlocker : public UIWindow {
public:
    // What the gate asks for, and how far the player has come.
    void RefreshBlocker();
    // The price is paid.
    void UnlockLevelAndGoToMap();

    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override;

private:
    void OnVideoWatched();
    void OnBuy();

    engine::Ref<engine::Label> m_leftStar, m_starCount, m_watchTip;
    std::optional<VideoButton> m_video;
};

// The gate that AreaGates::CurBlockerIndex names.
const BlockerData& CurrentGate();
// Opens the gate that the player waits at, and closes its window.
void OpenCurrentGate();
