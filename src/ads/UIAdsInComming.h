// Announces a full-screen ad for a second, and then asks for it.
#pragma once

#include <string>

#include "ui/UIWindow.h"

class UIAdsInComming : public UIWindow {
public:
    // False where there is none; then nothing shows.
    static bool ShowInsert(bool withInterval, const std::string& insertId);

    void OnUpdate() override;

private:
    std::string m_insertId;
    bool m_withInterval = false;
    double m_startTime = 0;  // on the application's clock; 0 while no ad is announced
};
