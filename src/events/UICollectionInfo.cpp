/*
 * Shows how far a collection has come, what its next tier pays and the colours that count. OnShow
 * redraws everything from CollectionManager and ends in MoveBar, which slides the bar after a
 * short pause and then calls PlayGiftEffect. If a tier is due, that effect leads to
 * UICollectionReward; as long as it is due, the close and go buttons and the back key are held.
 * OnRecordChanged runs OnShow again, so whatever OnShow does has to bear repeating while the
 * window is open.
 */
#include "events/UICollectionInfo.h"

#include "anim/AgileManager.h"
#include "board/GameBlock.h"
#include "board/GameUitil.h"
#include "core/GameEnviroment.h"
#include "core/Timer.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "events/CollectionManager.h"
#include "events/EventRewards.h"
#include "events/UICollectionReward.h"
#include "map/MapController.h"
#include "profile/LocalUser.h"
#include "ui/CountDownLabel.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr double Pause = 0.5;

}  // namespace

void UICollectionInfo::OnCreate() {
    UIWindow::OnCreate();
    sliderCollect = GetChildComponent<engine::ProgressBar>("SliderCollect");
    sliderCollect->SetValue(0);
    GetChildComponent<CountDownLabel>("LabelCountDown")->Show([] {
        return CollectionManager::Instance->GetActiveCountDown();
    });
    AddButtonClick("ButtonClose", [this] { Close(); });
    AddButtonClick("ButtonGo", [this] {
        Close();
        MapController::OfferNext();
    });
    AddButtonClick("ButtonTest", [this] {
        CollectionManager::Instance->AddForTest();
        OnShow();
    });
    mUIObject.Find("ButtonTest").SetActive(GameEnviroment::Instance().OpenDevModeOnMobile);
}

void UICollectionInfo::OnOpen() {
    UIWindow::OnOpen();
    LocalUser::CheckEveryDayFlag(CollectionManager::DayFlag);
}

void UICollectionInfo::OnShow() {
    UIWindow::OnShow();
    const CollectionManager& collection = *CollectionManager::Instance;
    const bool isDue = collection.CheckRewardState();
    mUIObject.Find("DesNew").SetActive(GameEnviroment::Instance().CurLanguage != Language::Chinese);
    mUIObject.Find("SpriteFinish").SetActive(false);
    EventRewards::Show(mUIObject, collection.GetRewardItems());
    GetChildComponent<engine::Sprite>("SpriteSliderIcon")->SetSprite(collection.GetCollectionIcon());
    ShowColors();
    // Set with both values, so that a later OnShow gives the buttons back once no reward is due.
    for (const char* button : {"ButtonClose", "ButtonGo"})
        GetChildComponent<engine::Button>(button)->SetEnabled(!isDue);
    // A reward may wait longer than its weekend.
    GetChildComponent<CountDownLabel>("LabelCountDown")
        ->Owner()
        .Parent()
        .SetActive(collection.GetActiveCountDown() > engine::TimeSpan());
    GetChildComponent<engine::Label>("LabelCount")
        ->SetText(std::to_string(collection.CollectCount()) + "/" + std::to_string(collection.GetRweardNeedCount()));
    MoveBar();
}

// Colours beyond the two icons aren't shown. With one colour the second icon is switched off and
// colors[1] isn't read. Reposition comes last, so that the grid lays out what is left.
void UICollectionInfo::ShowColors() const {
    const std::vector<TBlockColor>& colors = CollectionManager::Instance->CollectColor();
    constexpr const char* Icons[] = {"SpriteItemIcon", "SpriteItemIcon2"};
    for (size_t i = 0; i < std::size(Icons); ++i) {
        const auto icon = GetChildComponent<engine::Sprite>(Icons[i]);
        icon->Owner().SetActive(i < colors.size());
        if (i < colors.size()) icon->SetSprite(GameUitil::CollectColorToIcon(colors[i], false));
    }
    GetChildComponent<engine::Grid>("Colors")->Reposition();
}

// From the total before the last win to the present one.
void UICollectionInfo::MoveBar() {
    constexpr float MoveTime = 0.8f;
    const CollectionManager& collection = *CollectionManager::Instance;
    // Cut to a full bar: a process of 1.2 becomes 1.
    const float from = std::min(1.0f, collection.GetCollectProcess(true));
    const float to = std::min(1.0f, collection.GetCollectProcess(false));
    // A redraw that finds the bar at its goal neither throws it back nor slides it again. Going
    // from 0.4 to 0.7, the first OnShow moves it; the next one sees 0.7 and goes straight to the
    // gift effect after the pause.
    const bool moves = sliderCollect->Value() != to;
    if (moves) sliderCollect->SetValue(from);
    Timer::AddDelayFunc(Pause, Tied([this, from, to, moves] {
                            if (!Visible()) return;
                            if (!moves) return PlayGiftEffect();
                            const auto tween = sliderCollect->Owner().GetOrAdd<engine::TweenBar>();
                            tween->Set(from, to, MoveTime);
                            tween->SetFinished(Tied([this] { PlayGiftEffect(); }));
                            tween->Restart();
                        }));
}

void UICollectionInfo::PlayGiftEffect() {
    // Asked again here, since the pause and the slide lie between OnShow and this call.
    if (!CollectionManager::Instance->CheckRewardState()) return;
    mUIObject.Find("SpriteFinish").SetActive(true);
    AgileManager::Mode2("CollectGiftBtn", mUIObject.Find("SpriteFinish"))
        ->OnAllComplete(Tied([this] {
            if (!IsPopUp()) return;
            const bool comesBack = CollectionManager::Instance->GoesOn();
            UIWindowManager::Singleton->GetUIWindow<UICollectionReward>()->PopUp(comesBack);
        }))
        .Play();
}

bool UICollectionInfo::HasEnded() {
    // CheckActive comes first, so that IsActive is read after the manager has looked again.
    CollectionManager::Instance->CheckActive();
    return !CollectionManager::Instance->IsActive();
}

bool UICollectionInfo::OnBackKey() {
    return CollectionManager::Instance->CheckRewardState();
}
