// Everything around a running level besides its head: target banner, booster bar, the short notices and the button that
// skips the end bonus.
#pragma once

#include "levelui/UIGameBottom.h"
#include "levelui/UIStageTarget.h"
#include "play/LevelWindows.h"

class WindowsInLevel : public LevelWindows {
public:
    WindowsInLevel();

    void ShowUI() override;
    void HideUI() override;
    void ShowTargetBanner(TargetMode mode) override;
    void HideTargetBanner() override { m_banner.HideWindow(true); }
    void ShowTutorialMask(bool visible) override;
    void ShowHurryUp(float seconds) override { Notice(m_hurryTimeUI, seconds); }
    void ShowBlooming(float seconds) override;
    void ShowEndBonus(float bannerSeconds) override;
    void ShowStageEndStory(int stage, const LevelCall& whenOver) override;
    void ResetItemBar() override { Bar.Reset(); }
    bool IsBlurred() const override;
    void SelectTarget(Position cell) override { Bar.SelectTarget(cell); }
    void OnExchangeChoiceLost() override { Bar.ShowInstruction(); }
    void AddGetItemParticle(PurchasedItem item, const engine::Vector3& from) override {
        Bar.AddGetItemParticle(item, from);
    }
    engine::Vector3 OfferPlace() const override;
    // The praise and the warning, at once: another window comes.
    void HideNotices() const;

    UIGameBottom& Bar;

private:
    // There is room for one: the others leave at once.
    void Notice(UIWindow& window, float seconds) const;
    // Between the head and the board, where it hides no piece.
    static void LiftAboveBoard(UIWindow& window);

    UIStageTarget& m_banner;
    UIWindow &m_bloomingTimeUI, &m_showTimeUI, &m_hurryTimeUI, &m_quickEndUI;
    int m_praise = 0;  // the word that was said last
};
