#include "rewards/UIPiggyEffect.h"

#include "anim/AgileManager.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "engine/scene/Localization.h"

namespace {

constexpr const char* Star = "slot-star-star-big";

std::string OneOfFive(const char* name) {
    return name + std::to_string(GlobalVars::Seed.Next(1, 6));
}

}  // namespace

void UIPiggyEffect::SetWin(PiggyManager::Win win, const LevelHead& head, engine::Call over) {
    m_isNewBank = false;
    m_win = std::move(win);
    m_head = &head;
    m_over = std::move(over);
}
void UIPiggyEffect::SetNewBank(engine::Call over) {
    m_isNewBank = true;
    m_over = std::move(over);
}

void UIPiggyEffect::OnCreate() {
    UIWindow::OnCreate();
    m_coinTo = mUIObject.Find("CoinTo");
    m_currCoin = GetChildComponent<NumberDrawer>("CurrCoin");
    m_addCoin = GetChildComponent<engine::Label>("AddCoin");
    m_pig = GetChildComponent<engine::TweenScale>("Pig");
    tweenPig = GetChildComponent<engine::TweenPosition>("AddCoinBoard");
    AddButtonClick("GetNewBtn", [this] { LeadOn(); });
    AddButtonClick("Mask", [this] { Hurry(); });
}

void UIPiggyEffect::OnShow() {
    UIWindow::OnShow();
    if (ComesBack()) return;
    m_addCoin->Owner().SetActive(false);
    ShowBoard(m_isNewBank);
    if (m_isNewBank) {
        const int bank = static_cast<int>(PiggyManager::Instance->CurrType.Get()) - static_cast<int>(PiggyType::Free);
        GetChildComponent<engine::Label>("GetNewLable")
            ->SetText(engine::Localization::Get("Piggy_Tip_GetNew" + std::to_string(bank)));
        return;
    }
    m_currCoin->SetNumberRapid(m_win.coinsBefore);
    PlayStarsEffect();
}

void UIPiggyEffect::ShowBoard(bool isNewBank) {
    mUIObject.Find("GetNewBoard").SetActive(isNewBank);
    tweenPig->Owner().SetActive(!isNewBank);
    mUIObject.Find("Mask").SetActive(!isNewBank);
}

void UIPiggyEffect::PlayStarsEffect() {
    constexpr float Outside = 600;
    m_isHurried = false;
    m_inAir = 0;
    MoveBank(-Outside, 0);
    After(1, &UIPiggyEffect::FlyStars);
    if (m_win.wasFull)
        After(3, &UIPiggyEffect::PlayLabelEffect);
    else
        After(4, &UIPiggyEffect::ShowCoins);
    After(5, &UIPiggyEffect::OnEffectEnd);
}

void UIPiggyEffect::MoveBank(float from, float to) {
    tweenPig->From = {from, 0, 0};
    tweenPig->To = {to, 0, 0};
    tweenPig->Restart();
}

void UIPiggyEffect::FlyStars() {
    if (m_isHurried) return;
    constexpr float Interval = 0.4f;
    const auto marks = m_head->GetStarsPosition();
    for (int star = 0; star < m_win.stars; ++star) {
        FlyIn(Star, star, marks.at(star), Interval * static_cast<float>(star), Tied([this, star] { LandStar(star); }));
    }
    FlyItems();
}

void UIPiggyEffect::LandStar(int star) {
    m_pig->Restart();
    if (star >= m_win.starsTaken) return CoinFullEffect();
    m_addCoin->SetText("+" + std::to_string(PiggyManager::Instance->GetStarsToCoin(star + 1)));
    PlayLabelEffect();
}

// Whatever was added to the bank's rewards.
void UIPiggyEffect::FlyItems() {
    constexpr float Interval = 0.2f;
    for (const auto& [item, count] : m_win.items)
        for (int i = 0; i < count; ++i)
            FlyIn(NameOf(item), i, mUIObject.Find(OneOfFive("ItemFrom")).Position(), Interval * static_cast<float>(i),
                  Tied([this] { m_pig->Restart(); }));
}

void UIPiggyEffect::FlyIn(std::string_view picture, int number, const engine::Vector3& from, float delay,
                          engine::Call landed) {
    ++m_inAir;
    AgileManager::Mode1("MoveToPiggy")
        ->Object()
        .Camera(AgileManager::UIType::Game)
        .Merge("ItemToPiggy", AgileAtlas::UISingle, picture)
        .FromTo(from, m_coinTo.Position())
        .Dely(delay)
        .Sound("ScoreGetStar" + std::to_string(number))
        .OnAllComplete(Tied([this, landed = std::move(landed)] {
            landed();
            --m_inAir;
            if (m_isHurried) LeaveAfterLast();
        }))
        .Play();
}

void UIPiggyEffect::CoinFullEffect() {
    AgileManager::Mode1("PiggyCoinFull")
        ->Image(AgileAtlas::UISingle, Star)
        .Camera(AgileManager::UIType::Game)
        .FromTo(m_coinTo.Position(), mUIObject.Find(OneOfFive("FullTo")).Position())
        .Play();
}

void UIPiggyEffect::PlayLabelEffect() {
    constexpr double Stay = 0.8;
    if (m_win.wasFull) m_addCoin->SetText(engine::Localization::Get("Piggy_CoinFull"));
    m_addCoin->Owner().SetActive(true);
    const auto swell = m_addCoin->Owner().Get<engine::TweenScale>();
    swell->PlayForward();
    Timer::AddDelayFunc(Stay, Tied([swell] { swell->PlayReverse(); }));
}

void UIPiggyEffect::ShowCoins() {
    m_currCoin->SetNumber(m_win.coins, 0.1f);
}

void UIPiggyEffect::After(double seconds, void (UIPiggyEffect::*action)()) {
    Timer::AddDelayFunc(seconds, Tied([this, action] {
                            if (m_over) (this->*action)();
                        }));
}

void UIPiggyEffect::Hurry() {
    constexpr double Look = 0.6;
    if (std::exchange(m_isHurried, true)) return;
    ShowCoins();
    After(Look, &UIPiggyEffect::LeaveAfterLast);
}

void UIPiggyEffect::LeaveAfterLast() {
    if (m_over && m_inAir == 0) OnEffectEnd();
}

void UIPiggyEffect::OnEffectEnd() {
    constexpr float Outside = 600;
    MoveBank(0, Outside);
    LeadOn();
}

void UIPiggyEffect::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    LeadOn();
}

void UIPiggyEffect::LeadOn() {
    std::exchange(m_over, {})();
}
