/*
 * Gives the item to the alert window first, then passes that window to the map's reminders in the
 * offer slot.
 */
#include "notices/VornicNotification.h"

#include "map/MapWindows.h"
#include "notices/UINoticeAlert.h"
#include "ui/MapVisit.h"
#include "ui/UIWindowManager.h"

void VornicNotification::DoPopNotification(const NotificationItem& item) {
    UINoticeAlert* const window = UIWindowManager::Singleton->GetUIWindow<UINoticeAlert>();
    window->SetPushItem(item);
    MapVisit::Remind(window, MapWindows::OfferSlot);
}
