#include "events/UIChristmasMap.h"

#include <algorithm>

#include "anim/AgileManager.h"
#include "cloud/SocialHeadTexture.h"
#include "core/CountDownManager.h"
#include "core/GameAudio.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "engine/scene/Localization.h"
#include "engine/scene/ProgressBar.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "events/EventRewards.h"
#include "events/FestivalManager.h"
#include "events/UIChristmasPush.h"
#include "events/UIChristmasReward.h"
#include "ui/PartName.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr const char *Key_Ads_Interval = "ChristmasAdsCountDown", *GiftBoard = "RewardBoard";
constexpr auto AdsClock = CountDownManager::CountDownType::Local;
constexpr int GiftCount = 3;
constexpr double RewardDelay = 0.5;

}  // namespace

ChristmasActivity& UIChristmasMap::Christmas() {
    return *FestivalManager::Instance->christmasActivity;
}

void UIChristmasMap::OnCreate() {
    UIFestivalMap::OnCreate();
    AddButtonClick("ButtonHelp", [] { UIWindowManager::Singleton->GetUIWindow<UIChristmasPush>()->PopUp(false); });
    AddButtonClick("ButtonStars", [this] { OnClickReward(-1); });
    AddButtonClick("ButtonCloseGift", [this] { CloseBoard(GiftBoard); });
    for (int i = 0; i < GiftCount; ++i) AddButtonClick(PartName("Reward", i), [this, i] { OnClickReward(i); });
}

void UIChristmasMap::RefreshView() {
    ChristmasActivity& festival = Christmas();
    festival.RefillLives();
    for (int i = 0; i < GiftCount; ++i) ShowGift(i);
    ShowLevels();
    ShowLives();
    GetChildComponent<SocialHeadTexture>("SocialHead")->TryDisplayHead("");
    if (m_headLevel < 0) m_headLevel = HeadGoal() - (FestivalManager::Instance->isLevelUp ? 1 : 0);
    mUIObject.Find("UserHead").SetLocalPosition(PlaceOf(m_headLevel));
    mUIObject.Find("StarsBox").SetActive(!festival.IsOpenAllBox());
    ShowStars(festival.GetStarsCount() - festival.newStarsCount);
}

void UIChristmasMap::ShowGift(int index) const {
    const engine::Object gift = mUIObject.Find(PartName("Reward", index));
    const auto& rewards = Christmas().rewards;
    const bool isThere = index < static_cast<int>(rewards.size());
    const bool isFull = isThere && !rewards[static_cast<size_t>(index)].HadReward;
    gift.SetActive(isThere);
    gift.Get<engine::Button>()->SetSprites(isFull ? "christmas_giftbox" : "christmas_giftbox_empty");
    gift.Get<engine::Button>()->SetTakesTaps(isFull);
    gift.Get<engine::TweenScale>()->SetEnabled(isFull);
    gift.Get<engine::TweenRotation>()->SetEnabled(isFull);
}

// With all presents taken, each level can be played again for its stars.
void UIChristmasMap::ShowLevels() const {
    ChristmasActivity& festival = Christmas();
    const bool isFree = festival.IsGetAllReward();
    const int next = festival.FinishedStageId();
    festival.currentStageId = isFree ? 1 : next + 1;
    for (int i = 0; i < std::min(LevelCount, festival.LevelCount()); ++i) {
        const bool isOpen = isFree || i <= next;
        m_levels[i].button->SetSprites(isOpen ? "ChristmasMapPointStar" + std::to_string(festival.GetStageStars(i))
                                              : "ChristmasMapPoint_NotOpen");
        m_levels[i].button->SetTakesTaps(isFree || i == next);
    }
}

void UIChristmasMap::ShowLives() {
    const int lives = Christmas().GetActivityEnergy();
    if (lives < std::exchange(m_shownLives, lives)) m_hasLostLife = true;
    GetChildComponent<engine::Label>("LabelEnergy")->SetText(lives);
    for (const char* name : {"ButtonAddEnergy", "LabelEnergyTime"}) mUIObject.Find(name).SetActive(lives < 1);
    for (int i = 0; i < ChristmasActivity::MaxEnergyCount; ++i)
        GetChildComponent<engine::Sprite>(PartName("SpriteEnergy", i))
            ->SetSprite(i < lives ? "christmas_candy_small" : "christmas_candy_small_gray");
}

void UIChristmasMap::ShowStars(int count) const {
    const FestivalReward* box = Christmas().GetCurrentBox();
    if (box == nullptr) return;
    GetChildComponent<engine::Label>("LabelStars")
        ->SetText(std::to_string(count) + "/" + std::to_string(box->rewardLevel));
    GetChildComponent<engine::ProgressBar>("SliderStars")
        ->SetValue(static_cast<float>(count) / static_cast<float>(box->rewardLevel));
}

int UIChristmasMap::HeadGoal() {
    return std::min(Christmas().FinishedStageId(), LevelCount - 1);
}

engine::Vector3 UIChristmasMap::PlaceOf(int level) const {
    return m_levels[std::max(level, 0)].button->Owner().LocalPosition();
}

// The head walks on; then the stars fly, and then a present opens.
void UIChristmasMap::PlayNews() {
    constexpr double Pause = 0.3;
    FestivalManager::Instance->isLevelUp = false;
    if (std::exchange(m_hasLostLife, false))
        AgileManager::Mode2("HeartShake", mUIObject.Find(PartName("SpriteEnergy", m_shownLives)))->Play();
    if (m_headLevel != HeadGoal()) return WalkHead();
    Timer::AddDelayFunc(Pause, WhileShown([this] { PlayStarsEffect(); }));
}

// From level to level: one on after a win, and all the way back when the run is lost.
void UIChristmasMap::WalkHead() {
    constexpr float TimeOn = 1, TimeBack = 0.22f;
    const int goal = HeadGoal();
    if (m_headLevel == goal) return PlayStarsEffect();
    const int from = std::exchange(m_headLevel, m_headLevel < goal ? m_headLevel + 1 : m_headLevel - 1);
    GameAudio::PlaySound(from < goal ? "HeadHops" : "Move");
    const auto walk = mUIObject.Get<engine::TweenPosition>("UserHead");
    walk->Set(PlaceOf(from), PlaceOf(m_headLevel), from < goal ? TimeOn : TimeBack);
    walk->SetFinished(WhileShown([this] { WalkHead(); }));
    walk->Restart();
}

void UIChristmasMap::PlayStarsEffect() {
    constexpr float Interval = 0.3f;
    ChristmasActivity& festival = Christmas();
    const int count = std::exchange(festival.newStarsCount, 0);
    if (festival.IsOpenAllBox() || count < 1) return CheckReward();
    const engine::Object from = mUIObject.Find("StarEffect"), meter = mUIObject.Find("ButtonStars");
    from.SetLocalPosition(m_levels[festival.newStarsLevel].button->Owner().LocalPosition());
    for (int i = 0; i < count; ++i)
        AgileManager::Mode1("ChristmasStars")
            ->Image(AgileAtlas::UIActivity, "bell_small")
            .FromTo(from.Find(PartName("SpriteStar", i)).Position(), meter.Position())
            .Dely(static_cast<float>(i) * Interval)
            .Sound(PartName("ScoreGetStar", i))
            .OnAllComplete(WhileShown([this, isLast = i == count - 1] {
                if (!isLast) return;
                ShowStars(Christmas().GetStarsCount());
                CheckReward();
            }))
            .Play();
}

void UIChristmasMap::CheckReward() {
    const ChristmasActivity& festival = Christmas();
    if (const int due = festival.GetRewardIndex(); due >= 0) {
        const engine::Object gift = mUIObject.Find(PartName("Reward", due));
        // A table may have more of them than the map has places for.
        if (!gift) {
            LockForReward();
            return UIWindowManager::Singleton->GetUIWindow<UIChristmasReward>()->ShowReward();
        }
        gift.Get<engine::TweenRotation>()->SetEnabled(false);
        return ShowRewardEffect(gift, [gift] {
            gift.Get<engine::Button>()->SetSprites("christmas_giftbox_empty");
            UIWindowManager::Singleton->GetUIWindow<UIChristmasReward>()->ShowReward();
        });
    }
    if (festival.IsOpenBox())
        return ShowRewardEffect(mUIObject.Find("ButtonStars"),
                                [] { UIWindowManager::Singleton->GetUIWindow<UIChristmasReward>()->ShowBoxReward(); });
    Timer::AddDelayFunc(RewardDelay, WhileShown([this] {
                            if (Christmas().GetActivityEnergy() < 1)
                                ShowBuyEnergy();
                            else if (!Christmas().IsGetAllReward())
                                OfferLevel();
                        }));
}

void UIChristmasMap::ShowRewardEffect(engine::Object gift, std::function<void()> open) {
    LockForReward();
    Timer::AddDelayFunc(RewardDelay, WhileShown([this, gift, open = std::move(open)] {
                            AgileManager::Mode2("ChristmasGift", gift)->OnAllComplete(WhileShown(open)).Play();
                        }));
}

void UIChristmasMap::OnClickReward(int index) {
    const ChristmasActivity& festival = Christmas();
    const FestivalReward* reward = index < 0 ? festival.GetCurrentBox() : &festival.rewards[static_cast<size_t>(index)];
    if (reward == nullptr) return;
    using engine::Localization::Get;
    GetChildComponent<engine::Label>("LabelGiftTitle")
        ->SetText(Get(index < 0 ? "Christmas_Star_Title" : "Christmas_Gift_Title"));
    GetChildComponent<engine::Label>("LabelGiftDes")
        ->SetText(
            Get(index < 0 ? "Christmas_Gift_Des2" : "Christmas_Gift_Des1", {std::to_string(reward->rewardLevel)}));
    EventRewards::Show(mUIObject, reward->rewardItems);
    OpenBoard(GiftBoard);
}

engine::TimeSpan UIChristmasMap::VideoPause() const {
    return CountDownManager::Instance->GetCountDownValue(Key_Ads_Interval, AdsClock);
}

void UIChristmasMap::OnVideoWatched() {
    constexpr int Pause = 7200;
    CountDownManager::Instance->StartCountDown(Key_Ads_Interval, Pause, AdsClock);
}

// A life that comes back opens the way again.
void UIChristmasMap::ShowEnergyTime() {
    ChristmasActivity& festival = Christmas();
    if (festival.GetActivityEnergy() > 0) return;
    festival.energy.RefreshEnergy();
    if (festival.GetActivityEnergy() > 0) return OnEnergyReturned();
    GetChildComponent<engine::Label>("LabelEnergyTime")
        ->SetText(StringHelper::GetTimeCountDownString(festival.energy.GetEnergyCountDown()));
}
