// A pack of coins from the store's table that is cheaper for a time.
#pragma once

#include <optional>

#include "engine/base/DateTime.h"
#include "engine/scene/Label.h"
#include "leveldata/TableRecords.h"
#include "ui/UIWindow.h"

class UIGiftTime : public UIWindow {
public:
    // The pack that is shown.
    static inline std::optional<GiftBag> timeBag;

    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;

private:
    void ShowPack();

    engine::Object m_body;  // one for festivals, one for all other days
    engine::Ref<engine::Label> m_timeCountDown;
    engine::DateTime m_expires;
};
