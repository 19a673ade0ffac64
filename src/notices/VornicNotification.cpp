#include "notices/VornicNotification.h"

#include "map/MapWindows.h"
#include "notices/UINoticeAlert.h"
#include "ui/MapPopManager.h"
#include "ui/UIWindowManager.h"

void VornicNotification::DoPopNotification(const NotificationItem& item) {
    UINoticeAlert* const window = UIWindowManager::Singleton->GetUIWindow<UINoticeAlert>();
    window->SetPushItem(item);
    MapPopManager::Remind(window, MapWindows::OfferSlot);
}
