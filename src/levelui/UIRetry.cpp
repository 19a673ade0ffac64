#include "levelui/UIRetry.h"

#include "anim/AgileManager.h"
#include "anim/EffectManager.h"
#include "anim/ParticleEffect.h"
#include "anim/Shakers.h"
#include "board/GameBlock.h"
#include "board/GameUitil.h"
#include "core/GameAudio.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/ScreenFlow.h"
#include "core/StatisticsData.h"
#include "core/Timer.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Tween.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/StageData.h"
#include "play/GameLogic.h"
#include "profile/LocalUser.h"
#include "rewards/UIGiftGuide.h"
#include "ui/HudManager.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWindowManager.h"

namespace {

// How each star lands: when, and how the board takes it.
struct Landing {
    double time;
    float shake, seconds, frequency;
};
constexpr Landing Landings[] = {{0.8, 0.3f, 0.15f, 25}, {1.1, 0.4f, 0.2f, 25}, {1.7, 0.6f, 0.35f, 35}};

// Where the missed targets stand, by their number.
constexpr std::array<float, 4> PlacesOf[] = {{0}, {-60, 60}, {-100, 0, 100}, {-126, -40, 40, 126}};

std::string Name(int place, const char* before) {
    return before + std::to_string(place + 1);
}

int OwnedBoosters() {
    int count = 0;
    if (GameUserItemManager* items = GameUserItemManager::Instance)
        for (const PurchasedItem item : {PurchasedItem::ItemPreGame_AddBomb, PurchasedItem::ItemPreGame_AddEatColor,
                                         PurchasedItem::ItemPreGame_PlusStep})
            count += items->GetItemCount(item);
    return count;
}

// What would have helped most, as the key of a text.
const char* HintOf(const GameLogic& logic) {
    constexpr int LastFirstStage = 6, LastIceStage = 40, FailuresForBoosters = 3;
    const StageData& level = *GlobalVars::CurStageData;
    const int stage = GlobalVars::CurStageNum;
    const StatisticsData* statistics = PlayerFacts::Current().Statistics();
    const TGameFailReason reason = logic.GetFailReason();
    if (logic.GetFreeItemCount > 0) return "GameEndInfoItemBox";
    const bool hasJelly = level.JellyCount > 0 && level.MinBeeCount == 0;
    if (stage > LastFirstStage && stage <= LastIceStage && hasJelly) return "GameEndInfoIceCorner";
    if (stage <= LastFirstStage) return "GameEndInfoBasic";
    if (OwnedBoosters() > 0 && statistics != nullptr && statistics->Stage.FaileCount >= FailuresForBoosters)
        return "GameEndInfoTryPreItem";
    if (reason == TGameFailReason::TimeBombIsBombed || reason == TGameFailReason::StepLimitAndTimeBombIsBombed)
        return "GameEndInfoTimeBomb";
    return "GameEndInfoDefault";
}

// The first story comes before the first walk.
void HoldFirstWalk() {
    LocalUser& user = LocalUser::Current;
    if (user.StageAvailableCount == 2 && GlobalVars::NeedPlayArearTip == 1) user.NeedMoveHeadToNextStage.Assume(0);
}

}  // namespace

void UIRetry::SetResult(const LevelResult& result, bool bShowReduceHeart) {
    m_result = result;
    m_score = GameLogic::Singleton->GetProgress();
    m_bShowReduceHeart = bShowReduceHeart && !result.IsWon;
}

void UIRetry::OnCreate() {
    UIWindow::OnCreate();
    m_scoreDrawer = GetChildComponent<NumberDrawer>("CurrentScoreValue");
    for (int i = 0; i < 4; ++i) m_collectTargets[i].slot = mUIObject.Find(Name(i, "CollectItem"));
    AddButtonClick("RetryBtn", [this] { OnRetryClicked(); });
    AddButtonClick("RetryBtn1", [this] { OnRetryClicked(); });
    AddButtonClick("NextLevelBtn", [this] { OnNextLevelClicked(); });
    AddButtonClick("CloseBtn", [this] {
        HoldFirstWalk();
        Close();
    });
}

void UIRetry::OnShow() {
    UIWindow::OnShow();
    ShowLook();
    mUIObject.Find("WinBoard").SetActive(m_result.IsWon);
    mUIObject.Find("FailedBoard").SetActive(!m_result.IsWon);
    if (GlobalVars::CurAppFlow() == TAppFlow::GameMode_Normal &&
        LocalUser::Current.StageFTUEFinished < GlobalVars::CurStageNum)
        LocalUser::Current.StageFTUEFinished = GlobalVars::CurStageNum;
    if (m_result.IsWon)
        ShowWin();
    else
        ShowLoss();
    SetUpBottomUI();
}

void UIRetry::SetUpBottomUI() {
    const bool isStage = GlobalVars::CurAppFlow() == TAppFlow::GameMode_Normal && GlobalVars::CurStageNum > 0;
    m_popBottom =
        isStage && UIGiftGuide::IsRunning() ? UIWindowManager::Singleton->GetUIWindow<UIGiftGuide>() : nullptr;
    if (m_popBottom != nullptr) m_popBottom->ShowWindow();
}

bool UIRetry::IsHeldBack() const {
    return m_popBottom != nullptr && m_popBottom->Visible() && UIGiftGuide::NeedGetReward();
}

void UIRetry::OnHide() {
    UIWindow::OnHide();
    if (m_popBottom != nullptr) m_popBottom->HideWindow(true);
    HudManager::Current().m_bShowFakeHeart = false;
}

void UIRetry::ShowLook() {
    const bool isHard = CapsConfig::GetHardStage(GlobalVars::CurStageNum) != nullptr;
    GetChildComponent<engine::Sprite>("TitleBoard")->SetSprite(isHard ? "title-difficult" : "BoardTitleLevel");
    const char* text = m_result.IsWon ? "UILevel" : "UILevelFailed";
    GetChildComponent<engine::Label>("Title")->SetText(
        engine::Localization::Format(engine::Localization::Get(text), {std::to_string(GlobalVars::CurStageNum)}));
}

void UIRetry::ShowWin() {
    const LocalUser& user = LocalUser::Current;
    const int stage = GlobalVars::CurStageNum;
    const int best = stage > 0 ? user.StageScores[static_cast<size_t>(stage - 1)] : 0;
    m_scoreDrawer->SetNumberRapid(m_score);
    GetChildComponent<engine::Label>("MaxScoreValue")
        ->SetText(engine::Localization::Format(engine::Localization::Get("BestScore"),
                                               {std::to_string(std::max(best, m_score))}));
    // The first twelve stages in few moves: the player is a quick one.
    constexpr int LastFirstStage = 12, FewMoves = 12;
    if (stage == LastFirstStage && user.StageAvailableCount == LastFirstStage &&
        user.TotalStep / static_cast<double>(LastFirstStage) < FewMoves)
        LocalUser::Current.ChangeHardScore(HardScores::FastPassLevel);
    ShowStarEffect();
}

void UIRetry::ShowStarEffect() {
    mUIObject.Find("StarFlash").SetActive(false);
    for (int i = 0; i < 3; ++i) {
        mUIObject.Find(Name(i, "Horn")).SetActive(true);
        // Its effect switches the object on when its turn comes, so the picture says whether it was won.
        GetChildComponent<engine::Sprite>(Name(i, "Star"))->SetEnabled(i < m_result.Stars);
        // Whoever leaves early hears nothing of it any more.
        if (i < m_result.Stars)
            Timer::AddDelayFunc(Landings[i].time, Tied([this, i] {
                                    if (Visible() && WindowState() != UIWindowStateEnum::PlayingHideEffect) LandStar(i);
                                }));
    }
}

void UIRetry::LandStar(int star) {
    const Landing& landing = Landings[star];
    const engine::Object place = mUIObject.Find(Name(star, "Star"));
    GetChildComponent<UIShaker>("BackBoard")->AddAShake(landing.shake, landing.seconds, landing.frequency);
    GameAudio::PlaySound(Name(star, "GetBigStar"));
    if (EffectManager::Instance != nullptr)
        EffectManager::Instance->GetEffect<ParticleEffect>("StarTarget")->SetTarget(place, true).Play();
    if (star == 2) mUIObject.Find("StarFlash").SetActive(true);
}

void UIRetry::ShowLoss() {
    GlobalVars::TotalFailedCount += 1;
    const GameLogic* logic = GameLogic::Singleton;
    HudManager::Current().m_bShowFakeHeart = m_bShowReduceHeart;
    mUIObject.Find("HeartFull").SetActive(m_bShowReduceHeart);
    mUIObject.Find("HeartBroken").SetActive(!m_bShowReduceHeart);
    GetChildComponent<engine::Label>("EndInfomation")
        ->SetText(engine::Localization::Get(logic == nullptr ? "GameEndInfoDefault" : HintOf(*logic)));
    ShowMissedTargets();
}

// They can't be seen yet: each pops up once the board is there.
void UIRetry::ShowMissedTargets() {
    const StageData& level = *GlobalVars::CurStageData;
    collectcount = 0;
    for (Target& target : m_collectTargets) target.slot.SetActive(false);
    for (int i = 0; i < 4; ++i) {
        const int wanted = level.CollectCount[i];
        if (wanted == 0) continue;
        Target& target = m_collectTargets[collectcount++];
        const int collected = std::min(wanted, GameLogic::Singleton->PlayingStageData.CollectCount[i]);
        target.isMissed = collected < wanted;
        target.slot.Get<engine::Sprite>("CollectIcon")
            ->SetSprite(GameUitil::CollectColorToIcon(level.CollectColors[i], false));
        target.slot.Get<engine::Label>("CollectDrawer")
            ->SetText(std::to_string(collected) + "/" + std::to_string(wanted));
        target.slot.Find("CollectDrawer").SetActive(target.isMissed);
        target.slot.Find("Complete").SetActive(!target.isMissed);
    }
    for (int i = 0; i < collectcount; ++i)
        m_collectTargets[i].slot.SetLocalPosition({PlacesOf[collectcount - 1][i], 0});
}

void UIRetry::OnShowEffectPlayOver(const std::string& effectName) {
    UIWindow::OnShowEffectPlayOver(effectName);
    if (effectName != "BackBoard" || m_result.IsWon) return;
    if (std::exchange(m_bShowReduceHeart, false)) BreakHeart();
    for (int i = 0; i < collectcount; ++i) {
        const Target& target = m_collectTargets[i];
        AgileManager::Mode2("UICollectTarget", target.slot)
            ->OnAllComplete([label = target.isMissed ? target.slot.Find("CollectDrawer") : engine::Object()] {
                if (label) AgileManager::Mode2("UICollectTargetFaile", label)->Play();
            })
            .Play();
    }
}

// The heart breaks; then the display counts it off.
void UIRetry::BreakHeart() {
    constexpr double CountedOff = 0.7;
    mUIObject.Find("HeartFull").SetActive(false);
    AgileManager::Mode2("HeartShake", mUIObject.Find("HeartBroken"))->Play();
    Timer::AddDelayFunc(CountedOff, [] { HudManager::Current().m_bShowFakeHeart = false; });
}

void UIRetry::ClearLevel() {
    if (GameLogic::Singleton != nullptr && GameLogic::Singleton->m_bAvailable) GameLogic::Singleton->ClearGame();
}

void UIRetry::OnRetryClicked() {
    if (IsHeldBack()) return;
    HeartManager::RefreshHeart();
    if (!HeartManager::CanUseHeart() && !HeartManager::IsFreeHeart())
        if (UIWindow* hearts = UIWindowManager::Singleton->OpenByName("UINoMoreHearts")) return hearts->PopUp(true);
    ClearLevel();
    GameState::Instance->PopUpStageInfo();
}

void UIRetry::OnNextLevelClicked() {
    if (GlobalVars::CurStageNum >= CapsConfig::TotalStageCount)
        return UIMessageBox::Show(engine::Localization::Get("FinishAllStages"), true);
    if (IsHeldBack()) return;
    // With a new stage open, the head on the map walks there first.
    if (LocalUser::Current.NeedMoveHeadToNextStage == 1) {
        HoldFirstWalk();
        return Close();
    }
    ClearLevel();
    if (GlobalVars::CurStageNum > 0) ++GlobalVars::CurStageNum;
    GameState::Instance->PopUpStageInfo();
}

void UIRetry::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    ClearLevel();
    ScreenFlow::Current().GotoMap();
}
