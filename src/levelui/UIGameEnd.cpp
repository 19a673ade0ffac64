#include "levelui/UIGameEnd.h"

#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "core/StoreFront.h"
#include "economy/GameUserItemManager.h"
#include "economy/PaymentManager.h"
#include "engine/scene/Localization.h"
#include "levelui/LostLevel.h"
#include "levelui/UIGameEndConfirm.h"
#include "play/GameLogic.h"
#include "profile/LocalUser.h"
#include "rewards/DailyTasksManager.h"
#include "ui/HudManager.h"
#include "ui/UIWindowManager.h"

namespace {

bool IsBombed(TGameFailReason reason) {
    return reason == TGameFailReason::TimeBombIsBombed || reason == TGameFailReason::StepLimitAndTimeBombIsBombed;
}

int Owned(PurchasedItem item) {
    return GameUserItemManager::Instance == nullptr ? 0 : GameUserItemManager::Instance->GetItemCount(item);
}

// The first target that is still open, and how much it lacks; a count of 0 where none, or more than one, is open.
std::pair<TBlockColor, int> OnlyOpenTarget() {
    std::pair<TBlockColor, int> open{TBlockColor::None, 0};
    const StageData& level = *GlobalVars::CurStageData;
    for (int i = 0; i < 4; ++i) {
        const int missing = level.CollectCount[i] - GameLogic::Singleton->PlayingStageData.CollectCount[i];
        if (level.CollectCount[i] == 0 || missing <= 0) continue;
        if (open.second > 0) return {};
        open = {level.CollectColors[i], missing};
    }
    return open;
}

}  // namespace

void UIGameEnd::OnCreate() {
    UIWindow::OnCreate();
    m_itemimg = GetChildComponent<engine::Sprite>("Item");
    AddButtonClick("PlayOnWithPayBtn", [this] { OnPlayWithGold(); });
    AddButtonClick("PlayOnWithItem", [this] { OnPlayWithGold(); });
    AddButtonClick("GiveUpBtn", [this] {
        GameAudio::PlaySound("Button");
        OnGameEndLogic();
    });
}

void UIGameEnd::OnShow() {
    UIWindow::OnShow();
    if (GameLogic::Singleton == nullptr)
        return ShowOffer("UINoMoreMoves", "ItemAfterGame_PlusStep", PurchasedItem::None);
    switch (GameLogic::Singleton->GetFailReason()) {
        case TGameFailReason::TimeBombIsBombed:
            return ShowOffer("UIBombisBomb", "5MoreMoveBomb", PurchasedItem::ItemAfterGame_PlusBombTime);
        case TGameFailReason::StepLimitAndTimeBombIsBombed:
            return ShowOffer("UIBombisBomb", "5MoreMoveBomb", PurchasedItem::ItemAfterGame_PlusBombTimeAndStep);
        default:
            return ShowOffer("UINoMoreMoves", "ItemAfterGame_PlusStep", PurchasedItem::ItemAfterGame_PlusStep);
    }
}

void UIGameEnd::ShowOffer(const char* text, const char* picture, PurchasedItem item) {
    m_needToBuyItem = item;
    m_itemimg->SetSprite(picture);
    m_itemimg->Owner().SetActive(true);
    GetChildComponent<engine::Label>("AlertInfo")->SetText(engine::Localization::Get(text));
    const int owned = Owned(item);
    mUIObject.Find("PlayOnWithItem").SetActive(owned > 0);
    mUIObject.Find("PlayOnWithPayBtn").SetActive(owned == 0);
    const auto count = GetChildComponent<engine::Label>("ItemNum");
    count->SetText(owned);
    count->Owner().SetActive(owned > 0);
}

void UIGameEnd::OnPlayWithGold() {
    const GameLogic* logic = GameLogic::Singleton;
    // A second tap finds the level running again.
    if (logic == nullptr || logic->GetFailReason() == TGameFailReason::None) return ClosePopUp();
    GlobalVars::ResourceSource = "GameEnd";
    const bool withItem = Owned(m_needToBuyItem) > 0 && GameUserItemManager::Instance->UseItem(m_needToBuyItem, 1);
    if (!withItem) {
        if (!PaymentManager::GetInstance().ConsumeCoins(Price))
            return StoreFront::Current().PopUp(StoreTab::COIN, true);
        GameAudio::PlaySound("Purchase");
    }
    CountUse(withItem);
    PlayOn();
}

void UIGameEnd::CountUse(bool withItem) const {
    DailyTasksManager::CheckTask(DailyTask::UseInGameItem1Time);
    if (GameEnviroment::Instance().EnableGA && !withItem)
        GA::LogEvent("NormalStage:BuyItem:" + std::string(NameOf(m_needToBuyItem)) + ":" +
                         std::to_string(GlobalVars::CurStageNum),
                     Price);
    StatisticsData* statistics = PlayerFacts::Current().Statistics();
    if (statistics == nullptr) return;
    StatisticsData::StageStatistics& stage = statistics->GetStageStatistics();
    constexpr int Failures = 3;
    if (stage.GetFailCount() == Failures && stage.WinCount == 0)
        ++(withItem ? statistics->UseAddStepItemAfterFail3Times : statistics->UseGoldAfterFail3Times);
    ++statistics->MaxUse5MoreStepInGame;
    ++stage.CostItem;
    if (!withItem) stage.CostCoins += Price;
}

void UIGameEnd::PlayOn() {
    GameLogic& logic = *GameLogic::Singleton;
    ++logic.RuntimeStatistics().addStepCount;
    const bool addsMoves = m_needToBuyItem != PurchasedItem::ItemAfterGame_PlusBombTime;
    if (m_needToBuyItem != PurchasedItem::ItemAfterGame_PlusStep) logic.AddTimeBombCountDownStep(MoreSteps);
    if (addsMoves) {
        logic.AddStep(MoreSteps);
        logic.m_extraStepAdded = MoreSteps;
    }
    logic.SetGameFailReason(TGameFailReason::None);
    logic.ChangeFlow(TGameFlow::EGameState_Playing);
    if (addsMoves) logic.PlayAddStepAnim();
    ClosePopUp();  // this window, or the question after it
    HudManager::Current().JustShowMainMenu();
    logic.ResumeGame(true);

    LocalUser& user = LocalUser::Current;
    const std::pair<int, Stored<int>*> counters[] = {
        {15, &user.IAPTest_UseCoinsIn1_15}, {30, &user.IAPTest_UseCoinsIn16_30}, {40, &user.IAPTest_UseCoinsIn31_40}};
    for (const auto& [below, counter] : counters)
        if (GlobalVars::CurStageNum < below) {
            ++*counter;
            return;
        }
}

// A time bomb goes off before the board leaves. Whoever lacks only a little of one target is asked once more.
void UIGameEnd::OnGameEndLogic() {
    GameLogic* logic = GameLogic::Singleton;
    if (logic == nullptr) return Close();
    if (IsBombed(logic->GetFailReason())) {
        Close();
        return logic->AddDelayFunc(logic->PlayTimeBombBombedAnimation(), [] { LostLevel::Leave(); });
    }
    if (!AskOnceMore()) GiveUp();
}

bool UIGameEnd::AskOnceMore() {
    constexpr int MostMissing = 3;
    const auto [color, missing] = OnlyOpenTarget();
    if (missing == 0 || missing > MostMissing) return false;
    auto* confirm = UIWindowManager::Singleton->GetUIWindow<UIGameEndConfirm>();
    confirm->ShowNormal(color, missing);
    confirm->SetButtonEvent(Tied([this] { GiveUp(); }), Tied([this] { OnPlayWithGold(); }), {});
    confirm->PopUp(false);
    return true;
}

void UIGameEnd::GiveUp() {
    if (IsPopUp()) Close();
    LostLevel::Leave();
}
