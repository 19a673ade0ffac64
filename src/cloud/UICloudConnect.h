// A small sign at the top of the screen that tells how the back end is reached: a log-in runs, is over, or has failed
// and can be tried again; progress is being saved, or could not be. It takes no touch but that of its button, and goes
// by itself.
#pragma once

#include "core/BackEnd.h"
#include "engine/scene/Tween.h"
#include "ui/UIWindow.h"

class UICloudConnect : public UIWindow {
public:
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Top; }
    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;

    // A log-in begins. Like the next one, it shows nothing in a run without a back end.
    void ShowWifiState();
    // Progress is being saved, until one of the two that follow tells how it has gone. Of several parts, one that fails
    // counts for all.
    void ShowSyncData();
    void SyncFailed();
    void SyncEnd();
    // The same, where the sign may not be there.
    static void EndSync(bool isSaved);

    void OnReconnectBtn();

private:
    void ShowAlone(const engine::Ref<engine::TweenPosition>& part);
    void SetSyncPicture(const char* sprite) const;
    bool IsSyncing() const { return Visible() && m_sync->Owner().IsActive(); }
    void OnLoginState(KiiLoginState state);
    void TakeTheOtherPlace(const engine::Ref<engine::TweenPosition>& part) const;
    void KeepClear() const;

    engine::Object m_place;
    engine::Ref<engine::TweenPosition> m_connecting, m_sync, m_connected, m_connectFailedBtn;
    double m_displayTime = 0;  // when the last look came; 0 while more will follow
};
