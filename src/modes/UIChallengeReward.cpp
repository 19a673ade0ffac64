/*
 * Shows what a finished challenge day has earned and pays it out. Opening sends a kept result and
 * drops the old ranking; showing marks a loading as due, and OnUpdate starts it through LoadRanks
 * once no result is being committed. OnLoadRankFinished then fills in the numbers and frees the
 * confirm button, whose claim ends in OnGetRewardSuccess. Many answers come late, so the callbacks
 * check whether the window is still visible before they touch it.
 */
#include "modes/UIChallengeReward.h"

#include <algorithm>

#include "core/BackEnd.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "core/TypeExtend.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "modes/ChallengeManager.h"
#include "play/ChallengeRun.h"
#include "social/ChallengeResults.h"
#include "social/ChallengeRewards.h"
#include "social/Player.h"
#include "social/RankManager.h"
#include "ui/HudManager.h"
#include "ui/NumberDrawer.h"
#include "ui/UIMessageBox.h"
#include "ui/WindowHelper.h"

namespace {

using engine::Localization::Get;

// "74.9 %"
std::string Percent(double share) {
    // The longest share, "100.0 %", takes eight characters with its end.
    char text[16];
    std::snprintf(text, sizeof text, "%.1f %%", 100 * share);
    return text;
}

}  // namespace

void UIChallengeReward::OnCreate() {
    UIWindow::OnCreate();
    m_ranks.emplace(*this);
    m_confirmBtn = AddButtonClick("ConfirmBtn", [this] { Claim(); });
    m_cancelBtn = AddButtonClick("CancelBtn", [this] { Close(); });
}

void UIChallengeReward::ShowReward(const UIWindow& window, const ChallengeOffer::Reward& reward) {
    const auto show = [&window](const char* name, int number) {
        window.mUIObject.Get<NumberDrawer>(name)->SetNumberRapid(number);
    };
    show("RankGold", reward.Gold);
    show("RankReputation", reward.Reputation);
    // Reputation is paid a second time as pet points, so both show the same number.
    show("RankPetPoint", reward.Reputation);
}

bool UIChallengeReward::IsOver() {
    return !ChallengeManager::Instance->CanGetChallengeReward();
}

void UIChallengeReward::OnOpen() {
    UIWindow::OnOpen();
    m_isClaimed = false;
    ChallengeResults::Instance->SendKeptResult();
    ChallengeRun::Current().m_rankList.clear();
    // Below 1 means no rank; the old one must not stand beside a ranking that is yet to come.
    ChallengeRun::Current().MyRank = -1;
    RankManager::Instance->ClearCache();
}

// What it pays is known with the ranking, so the button waits for that.
void UIChallengeReward::OnShow() {
    UIWindow::OnShow();
    // A successful claim hides this button, and the window may be shown again afterwards.
    m_cancelBtn->Owner().SetActive(true);
    const auto day = ChallengeResults::ReadDay(Player() == nullptr ? "" : Player()->ChallengeDay.Get());
    GetChildComponent<engine::Label>("TimeTxt")->SetText(day ? Get("UIChallengeDay", {day->Format("yyyy.MM.dd")}) : "");
    // If the window is shown again with its ranking there, or after the claim, nothing is emptied
    // or loaded anew.
    if (RankManager::Instance->IsCachedDataAvailable() || m_isClaimed) return;
    m_confirmBtn->SetEnabled(false);
    GetChildComponent<engine::Label>("WorldProgress")->SetText("");
    GetChildComponent<engine::Label>("PlayerCount")->SetText("");
    ShowReward(*this, {});
    m_ranks->DisplayList();
    // Without a record there is nothing to reset, so the loading goes ahead.
    if (!day && Player() != nullptr) return ForgetDay();
    WindowHelper::LoadingData(*this, true, WhileOpen([this] { TellOfNetwork(); }));
    m_mustLoad = true;
}

// A day that nobody can read has no ranking, and so no reward.
void UIChallengeReward::ForgetDay() {
    constexpr double Look = 2;
    WindowHelper::LoadingData(*this, false);
    CloudGameUser& record = *Player();
    // The record is set back to a day without a result, dated today by the server's clock, and
    // uploaded so that the unreadable day is replaced there too.
    record.ChallengeRank = record.ChallengeScore = 0;
    record.ChallengeLevel = -1;
    record.ChallengeDay = TypeExtend::ToChallengeDay(GlobalVars::ServerTime());
    BackEnd::Current().UploadUserData();
    Timer::AddDelayFunc(Look, WhileOpen([this] { Close(); }));
}

// A result that is still on its way may count for this day.
void UIChallengeReward::LoadRanks() {
    // Called every frame: it waits while a result is being committed, and m_mustLoad lets just one
    // request through for each showing.
    if (!m_mustLoad || ChallengeResults::Instance->IsCommitingChallengeResult()) return;
    m_mustLoad = false;
    // The claim closes the day for which it counts.
    if (ChallengeResults::Instance->HasKeptResult()) return TellOfNetwork();
    RankManager::Instance->InitChallengeData(Tied([this] { OnLoadRankFinished(); }), Tied([this] { TellOfNetwork(); }));
}

void UIChallengeReward::TellOfNetwork() {
    // More than one callback can end here. The first closes the window, so the player gets the
    // message once.
    if (!Visible()) return;
    WindowHelper::LoadingData(*this, false);
    Close();
    UIMessageBox::Show(Get("ServerTimeOut"), false);
}

void UIChallengeReward::OnLoadRankFinished() {
    if (!Visible() || m_isClaimed) return;
    constexpr double Modesty = 0.001;
    const ChallengeRun& run = ChallengeRun::Current();
    const int players = std::max(run.CurrChallengeUserCount, 1);
    // The share of the room that the player has beaten, less a tenth of a percent. Rank 251 of
    // 1000 gives 1 - 0.251 - 0.001 = 0.748, shown as "74.8 %". A player alone in his room would
    // fall below 0 and gets no text.
    const double behind = std::max(1 - static_cast<double>(run.MyRank) / players - Modesty, 0.0);
    GetChildComponent<engine::Label>("WorldProgress")
        ->SetText(behind > 0 ? Get("UIChallengeWorldProgress", {Percent(behind)}) : "");
    ShowReward(*this,
               ChallengeManager::Instance->GetChallengeReward(run.CurrChallengeUserCount, Player()->ChallengeRank));
    GetChildComponent<engine::Label>("PlayerCount")->SetText(run.CurrChallengeUserCount);
    m_ranks->DisplayList();
    WindowHelper::LoadingData(*this, false);
    m_confirmBtn->SetEnabled(true);
}

void UIChallengeReward::OnUpdate() {
    UIWindow::OnUpdate();
    LoadRanks();
    m_ranks->Update();
}

void UIChallengeReward::Claim() {
    // Stays off from here on, so that a second tap can't send another claim.
    m_confirmBtn->SetEnabled(false);
    ChallengeRewards::Instance->GetChallengeReward(
        Tied([this](const ChallengeOffer::Reward& reward) { OnGetRewardSuccess(reward); }), Tied([this] {
            if (Visible()) Close();
        }));
}

void UIChallengeReward::OnGetRewardSuccess(const ChallengeOffer::Reward& reward) {
    constexpr int LargeRoom = 200, Best = 20, Good = 100;
    constexpr float Farewell = 2;
    m_isClaimed = true;
    const ChallengeRun& run = ChallengeRun::Current();
    // Only a room of more than 200 counts. There, rank 20 still earns the higher score and the pay
    // score, rank 21 to 100 the lower one, and rank 101 nothing. This comes before the check for
    // visibility, so a window that was hidden meanwhile doesn't cost the player his scores.
    if (run.CurrChallengeUserCount > LargeRoom && run.MyRank <= Good) {
        LocalUser& user = LocalUser::Current;
        user.ChangeHardScore(run.MyRank <= Best ? HardScores::Challenge20 : HardScores::Challenge100);
        if (run.MyRank <= Best) user.ChangePayScore(PayScores::Challenger);
    }
    RankManager::Instance->ClearCache();
    if (!Visible()) return;
    m_cancelBtn->Owner().SetActive(false);
    HudManager& hud = HudManager::Current();
    const float coins = hud.PlayFlyEffect(HudFlyEffect::Gold, mUIObject.Find("GoldImg"), reward.Gold);
    const float points = hud.PlayFlyEffect(HudFlyEffect::PetPoint, mUIObject.Find("PetPointImg"), reward.Reputation);
    // Waits for the longest of the three: flights of 1.4 and 2.6 seconds keep the window for 2.6.
    // If it was closed and opened again meanwhile, OnOpen has reset m_isClaimed, and this late
    // call leaves the new showing alone.
    Timer::AddDelayFunc(std::max({Farewell, coins, points}), Tied([this] {
                            if (Visible() && m_isClaimed) Close();
                        }));
}
