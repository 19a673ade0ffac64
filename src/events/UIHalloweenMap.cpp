/*
 * Shows the Halloween festival as two pages of five levels with a present each. RefreshView draws
 * the state, holding the mark back on a level just won; PlayNews then plays one of these: a
 * present to open, the second page's present coming in, the mark's hop, or a plain offer of the
 * next level. A present that was taken leads on through ChangeMap, which can return to Continue
 * and so to both of them. FestivalManager's isLevelUp links the two steps: RefreshView reads it,
 * and PlayNews clears it.
 */
#include "events/UIHalloweenMap.h"

#include "anim/AgileManager.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "events/FestivalManager.h"
#include "events/UIHalloweenPush.h"
#include "events/UIHalloweenReward.h"
#include "map/MapUI.h"
#include "ui/PartName.h"
#include "ui/UIEffectPlayer.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr double PauseOnMap = 0.5;
constexpr int PageCount = 2, LevelsOnPage = 5;

}  // namespace

HalloweenActivity& UIHalloweenMap::Halloween() {
    return *FestivalManager::Instance->halloweenActivity;
}

// The present on the page that shows.
engine::Object UIHalloweenMap::Gift() const {
    return mUIObject.Find(PartName("Reward", Halloween().GetCurrentMap()));
}

void UIHalloweenMap::OnCreate() {
    UIFestivalMap::OnCreate();
    for (int i = 0; i < PageCount; ++i) AddButtonClick(PartName("Reward", i), [this] { OnClickReward(); });
    mUIObject.Find("House").SetActive(false);
}

void UIHalloweenMap::RefreshView() {
    HalloweenActivity& festival = Halloween();
    if (festival.FinishedStageId() >= festival.LevelCount() && !festival.IsSendRewards()) festival.AllLevelFinished();
    const int next = festival.FinishedStageId();
    festival.currentStageId = next + 1;
    ShowPage(festival.GetCurrentMap());
    // After a win the mark stays on the level just finished until PlayNews moves it. With three
    // levels finished, next is 3 and ShowLevels gets 2, the index of the third level, while
    // currentStageId is already 4.
    const bool hasToMove = FestivalManager::Instance->isLevelUp && !festival.IsSendRewards() && next > 0;
    ShowLevels(hasToMove ? next - 1 : next);
    GetChildComponent<engine::Label>("LabelEnergy")->SetText(festival.GetActivityEnergy());
}

void UIHalloweenMap::ShowPage(int page) {
    using engine::Localization::Get;
    const auto& rewards = Halloween().rewards;
    for (int i = 0; i < PageCount; ++i) {
        const bool isShown = i == page;
        mUIObject.Find(PartName("Map", i)).SetActive(isShown);
        const bool hasGift = i < static_cast<int>(rewards.size()) && !rewards[static_cast<size_t>(i)].HadReward;
        mUIObject.Find(PartName("Reward", i)).SetActive(isShown && hasGift);
        GetChildComponent<engine::Button>(PartName("Reward", i))->SetTakesTaps(true);
    }
    // Holds on the second page when the first present is taken and the flight hasn't been played
    // yet. The loop above may just have switched the present on, so it is hidden again until it
    // has flown in.
    m_isGiftComing = page == 1 && !m_hasGiftMoved && rewards.size() > 1 && rewards[0].HadReward;
    if (m_isGiftComing) Gift().SetActive(false);
    GetChildComponent<engine::Label>("LabelTitle")
        ->SetText(Get(page == 0 ? "Halloween_Map_Title1" : "Halloween_Map_Title"));
    GetChildComponent<engine::Label>("LabelRule")
        ->SetText(Get(page == 0 ? "Halloween_Map_Des1" : "Halloween_Map_Des2"));
}

// Takes an index from 0. With 2, the buttons 0 and 1 get the look of finished levels, 2 is marked
// and alone takes taps, and the rest get Button_3.
void UIHalloweenMap::ShowLevels(int current) const {
    for (int i = 0; i < LevelCount; ++i) {
        m_levels[i].button->SetSprites(i == current ? "Button_1" : i < current ? "Button_2" : "Button_3");
        m_levels[i].button->SetTakesTaps(i == current);
    }
    const engine::Object place = mUIObject.Find("HandPlace");
    // With all levels finished current may equal LevelCount, so the range is checked before
    // m_levels is read. A level on a hidden page gets no hand either.
    const bool isSeen = current < LevelCount && m_levels[current].button->Owner().IsActiveInHierarchy();
    place.SetActive(isSeen);
    if (isSeen) place.SetPosition(m_levels[current].button->Owner().Position());
}

void UIHalloweenMap::PlayNews() {
    if (!m_wasHouseShown) ShowHouse();
    const HalloweenActivity& festival = Halloween();
    // Cleared even when a present goes first, so that a later Continue doesn't play the same win
    // again.
    const bool isLevelUp = std::exchange(FestivalManager::Instance->isLevelUp, false);
    const int finished = festival.FinishedStageId();
    if (festival.IsSendRewards()) return ShowRewardEffect();
    if (m_isGiftComing) return RewardMoveToMap2();
    // No hop at the end of a page: after 3 finished levels 3 % 5 is 3 and the mark moves on, after
    // 5 it is 0. The same test keeps finishId - 1 from falling below 0.
    if (isLevelUp && finished % LevelsOnPage != 0) return NewLevelEffect(finished);
    ShowLevels(finished);
    OfferLevelSoon();
}

void UIHalloweenMap::ShowHouse() {
    Timer::AddDelayFunc(PauseOnMap, WhileShown([this] {
                            // Set only now: if the map is left during the pause, the next visit
                            // tries again.
                            m_wasHouseShown = true;
                            const engine::Object house = mUIObject.Find("House");
                            house.SetActive(true);
                            house.Get<ShowSimpleUIEffect>()->ShowEffect();
                        }));
}

void UIHalloweenMap::OfferLevelSoon() {
    Timer::AddDelayFunc(PauseOnMap, WhileShown([this] {
                            if (Halloween().GetActivityEnergy() > 0) OfferLevel();
                        }));
}

// The player's mark hops on to the next level.
void UIHalloweenMap::NewLevelEffect(int finishId) {
    // finishId counts levels, the array starts at 0: after level 3 the mark flies from m_levels[2]
    // to m_levels[3].
    const engine::Object from = m_levels[finishId - 1].button->Owner(), to = m_levels[finishId].button->Owner();
    m_levels[finishId - 1].button->SetSprites("Button_2");
    AgileManager::Mode1("HalloweenButtonFly")
        ->Image(AgileAtlas::UIActivity, "Button_1")
        .FromTo(from.Position(), to.Position())
        .Dely(0.2f)
        .OnAllComplete(WhileShown([this, finishId] {
            ShowLevels(finishId);
            if (Halloween().GetActivityEnergy() > 0) OfferLevel();
        }))
        .Play();
}

// The present comes forward to be opened.
void UIHalloweenMap::ShowRewardEffect() {
    // A tap during the pause would open the reward window by way of OnClickReward, before the
    // present has come forward.
    Gift().Get<engine::Button>()->SetTakesTaps(false);
    Timer::AddDelayFunc(PauseOnMap, WhileShown([this] {
                            const engine::Object gift = Gift();
                            gift.SetActive(false);
                            AgileManager::Mode1("HalloweenRewardMove")
                                ->Image(AgileAtlas::UIActivity, gift.Get<engine::Sprite>()->SpriteName())
                                .FromTo(gift.Position(), mUIObject.Find("RewardTo").Position())
                                .OnAllComplete(WhileShown(
                                    [] { UIWindowManager::Singleton->GetUIWindow<UIHalloweenReward>()->PopUp(false); }))
                                .Play();
                        }));
}

// Once, the second page's present is brought in.
void UIHalloweenMap::RewardMoveToMap2() {
    // Set before the flight: if the map is left meanwhile, the next ShowPage finds it true and
    // doesn't hold the present back again.
    m_hasGiftMoved = true;
    Timer::AddDelayFunc(PauseOnMap, WhileShown([this] {
                            const engine::Object gift = Gift();
                            AgileManager::Mode1("HalloweenRewardMove2")
                                ->Image(AgileAtlas::UIActivity, gift.Get<engine::Sprite>()->SpriteName())
                                .FromTo(mUIObject.Find("RewardFrom").Position(), gift.Position())
                                .OnAllComplete(WhileShown([this] {
                                    m_isGiftComing = false;
                                    Gift().SetActive(true);
                                    if (Halloween().GetActivityEnergy() > 0) OfferLevel();
                                }))
                                .Play();
                        }));
}

// Three ways on: with all presents taken UIHalloweenPush opens, without a change of page Continue
// runs at once, and with one it runs from within the flash. Continue also frees the close button
// that LockForReward held.
void UIHalloweenMap::ChangeMap() {
    if (Halloween().IsGetAllReward()) return UIWindowManager::Singleton->GetUIWindow<UIHalloweenPush>()->PopUp(false);
    if (!Halloween().NeedSwitchMap()) return Continue();
    MapUI::Flash(WhileShown([this] { Continue(); }));
}

void UIHalloweenMap::OnClickReward() {
    // ShowRewardEffect opens the same window without setting this.
    FestivalManager::Instance->isSeeReward = true;
    UIWindowManager::Singleton->GetUIWindow<UIHalloweenReward>()->PopUp(false);
}

void UIHalloweenMap::ShowEnergyTime() {
    FestivalEnergy& energy = Halloween().energy;
    // The count is compared around RefreshEnergy to notice energy that has come back by time. A
    // rise from 2 to 3 closes the buying panel and, unless a present is waiting, redraws the map.
    const int before = energy.EnergyCount();
    energy.RefreshEnergy();
    if (energy.EnergyCount() > before) OnEnergyReturned();
    const auto label = GetChildComponent<engine::Label>("LabelEnergyTime");
    if (energy.IsFull())
        label->SetText(engine::Localization::Get("FestivalEnergyMax"));
    else
        label->SetText(StringHelper::GetTimeCountDownString(energy.GetEnergyCountDown()));
}
