// What a won level does to the piggy bank: its stars fly from the level's head into the bank, and bounce off a full
// one. Or it brings the next bank, which is announced. Whoever shows the window is called once it is over, however it
// ends.
#pragma once

#include "engine/scene/Label.h"
#include "engine/scene/Tween.h"
#include "play/LevelHead.h"
#include "rewards/PiggyManager.h"
#include "ui/NumberDrawer.h"
#include "ui/UIWindow.h"

class UIPiggyEffect : public UIWindow {
public:
    // What the next showing tells: the stars, which fly from their marks on the level's head, or the new bank.
    void SetWin(PiggyManager::Win win, const LevelHead& head, engine::Call over);
    void SetNewBank(engine::Call over);

    WindowCamera GetDefaultCamera() const override { return WindowCamera::GameCamera; }
    void OnCreate() override;
    void OnShow() override;
    void OnCloseWindow() override;

private:
    void ShowBoard(bool isNewBank);
    void PlayStarsEffect();
    void MoveBank(float from, float to);
    void FlyStars();
    void LandStar(int star);
    void CoinFullEffect();
    void FlyItems();
    void FlyIn(std::string_view picture, int number, const engine::Vector3& from, float delay, engine::Call landed);
    void PlayLabelEffect();
    void ShowCoins();
    // Unless the player has gone on by then.
    void After(double seconds, void (UIPiggyEffect::*action)());
    // Whoever taps sees the new sum, and goes on.
    void Hurry();
    // Nothing that still flies finds the bank gone.
    void LeaveAfterLast();
    void OnEffectEnd();
    void LeadOn();

    PiggyManager::Win m_win;
    const LevelHead* m_head = nullptr;
    bool m_isNewBank = false, m_isHurried = false;
    int m_inAir = 0;  // stars and items on their way
    engine::Call m_over;
    engine::Object m_coinTo;
    engine::Ref<NumberDrawer> m_currCoin;
    engine::Ref<engine::Label> m_addCoin;
    engine::Ref<engine::TweenScale> m_pig;
    engine::Ref<engine::TweenPosition> tweenPig;
};
