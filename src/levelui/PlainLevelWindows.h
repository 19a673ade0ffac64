// Everything around a running level besides its head: background, target banner, booster bar, the short notices and the
// button that skips the end bonus.
#pragma once

#include "levelui/PlainItemBar.h"
#include "levelui/UIStageTarget.h"
#include "play/LevelWindows.h"

class PlainLevelWindows : public LevelWindows {
public:
    PlainLevelWindows();
    ~PlainLevelWindows() override;

    void ShowUI() override;
    void HideUI() override;
    void ShowTargetBanner(TargetMode mode) override { Banner.Show(mode); }
    void HideTargetBanner() override { Banner.Hide(); }
    void ShowHurryUp(float seconds) override { Notice(m_hurryUp, seconds); }
    void ShowBlooming(float seconds) override { Notice(m_blooming, seconds); }
    void ShowEndBonus(float bannerSeconds) override;
    void ResetItemBar() override { Bar.Reset(); }
    bool IsBlurred() const override;
    void SelectTarget(Position cell) override { Bar.SelectTarget(cell); }

    PlainItemBar Bar;
    UIStageTarget Banner;

private:
    // The one of the mode that is played.
    engine::Object Background() const;
    static engine::Object Make(const char* name, const char* anchor);
    static void Notice(engine::Object window, float seconds);

    engine::Object m_background, m_hurryUp, m_blooming, m_showTime, m_quickEnd;
};
