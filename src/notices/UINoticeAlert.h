// Greets a player who comes back, with a present that fits how he left.
#pragma once

#include "notices/NotificationManager.h"
#include "ui/UIWindow.h"

class UINoticeAlert : public UIWindow {
public:
    void SetPushItem(const NotificationManager::NotificationItem& item) { m_item = item; }

    void OnCreate() override;
    void OnShow() override;
    bool IsOver() override;

private:
    void Claim();

    NotificationManager::NotificationItem m_item;
};
