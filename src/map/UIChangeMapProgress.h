// Appears while the player goes on pulling the map at an end of its area. When its bar is full, the road goes on in the
// neighbouring area; letting go before closes it.
#pragma once

#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "ui/UIWindow.h"

class UIChangeMapProgress : public UIWindow {
public:
    // From that area to the next one, or to the one before.
    static void ShowChangeProgress(int area, bool toNextMap);
    static void Hide();

    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;

private:
    engine::Ref<engine::Sprite> m_progress;
    engine::Object body;
    engine::Ref<engine::Label> m_msg;
    int m_gotoMapIndex = 0;
    bool m_changeMap = true;  // the switch has begun
};
