#include "notices/NoticesRoom.h"

#include "map/MapOffers.h"
#include "map/MapRoles.h"
#include "notices/GDPRManager.h"
#include "notices/InstallTracker.h"
#include "notices/NotificationManager.h"
#include "notices/UIComment.h"
#include "notices/UIContactUs.h"
#include "notices/UINewVersion.h"
#include "notices/UINoticeAlert.h"
#include "notices/UIPrivacyPolicy.h"
#include "notices/UIReport.h"
#include "notices/UIServerNotice.h"
#include "ui/MapPopManager.h"
#include "ui/MapVisit.h"
#include "ui/UIWindowManager.h"

namespace {

class NoticesRoom : public Room, public NoticeOffer {
public:
    NoticesRoom() {
        Take();
        UIWindowManager::AddClass<UIComment>();
        UIWindowManager::AddClass<UIContactUs>();
        UIWindowManager::AddClass<UINewVersion>();
        UIWindowManager::AddClass<UINoticeAlert>();
        UIWindowManager::AddClass<UIPrivacyPolicy>();
        UIWindowManager::AddClass<UIReport>();
        UIWindowManager::AddClass<UIServerNotice>();
        MapVisit::Asks.Add(Tied([] {
            const NotificationManager* const messages = NotificationManager::Instance;
            if (messages != nullptr && messages->IsPresentDue()) MapOffers::PopNoticaions();
        }));
        // A tutorial on the map only puts off the question for the ads.
        MapPopManager::Dropped.Add(Tied([](UIWindow* window) {
            if (window->TemplateName() == "UIPrivacyPolicy" && !window->IsOver())
                MapPopManager::WhenMapIsQuiet(MapOffers::PopGdprWindow);
        }));
        InstallTracker::Init();
        GDPRManager::CheckUserIsEuropn();
    }

    int UnreadCount() const override { return UIServerNotice::UnreadCount(); }
    void PopNotification() override {
        if (NotificationManager::Instance != nullptr) NotificationManager::Instance->PopNotification();
    }
};

}  // namespace

std::unique_ptr<Room> StartNotices() {
    return std::make_unique<NoticesRoom>();
}
