/*
 * Shows a window for a second, runs the callback, if one was given, while it still stands there,
 * and hides it afterwards.
 */
#include "ads/UIAdsBreak.h"

#include "core/Timer.h"
#include "ui/UIWindowManager.h"

void UIAdsBreak::ShowAdsBreak(engine::Call callback) {
    constexpr double Pause = 1;
    UIAdsBreak& window = *UIWindowManager::Singleton->GetUIWindow<UIAdsBreak>();
    window.ShowWindow();
    Timer::AddDelayFunc(Pause, window.Tied([&window, callback = std::move(callback)] {
        if (callback) engine::Guard("after a break", callback);
        window.HideWindow(true);
    }));
}
