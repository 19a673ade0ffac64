// Shows the presents for players who come back in a window of the map.
#pragma once

#include "notices/NotificationManager.h"

class VornicNotification : public NotificationManager {
protected:
    void DoPopNotification(const NotificationItem& item) override;
};
