// How far the treasure hunt has come: the chest that waits on the road, the key and the time for it, or that it is
// over. Whichever way the window is left, the map then shows what is new there.
#pragma once

#include "ui/UIWindow.h"

class UIChasingInfo : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnRecordChanged() override { RefreshView(); }
    void OnUpdate() override;
    bool IsOver() override;
    bool HasEnded() override;
    void OnCloseWindow() override;

private:
    void RefreshView();
    void ButtonChasing();

    std::string_view m_shownText;
};
