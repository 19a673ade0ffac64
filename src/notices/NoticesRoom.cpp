#include "notices/NoticesRoom.h"

#include "map/MapRoles.h"
#include "notices/NotificationManager.h"
#include "notices/UINoticeAlert.h"
#include "notices/UIServerNotice.h"
#include "ui/UIWindowManager.h"

namespace {

class NoticesRoom : public Room, public NoticeOffer {
public:
    NoticesRoom() {
        Take();
        UIWindowManager::AddClass<UINoticeAlert>();
        UIWindowManager::AddClass<UIServerNotice>();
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
