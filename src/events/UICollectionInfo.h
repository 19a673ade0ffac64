// How far the weekend's collection has come, and what its next tier pays. A tier that was reached leads on to its
// reward by itself.
#pragma once

#include "engine/scene/ProgressBar.h"
#include "ui/UIWindow.h"

class UICollectionInfo : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnRecordChanged() override { OnShow(); }
    bool HasEnded() override;
    // The reward that is due comes first.
    bool OnBackKey() override;

private:
    // What counts.
    void ShowColors() const;
    void MoveBar();
    void PlayGiftEffect();

    engine::Ref<engine::ProgressBar> sliderCollect;
};
