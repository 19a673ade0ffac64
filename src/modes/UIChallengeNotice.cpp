/*
 * Fills the pop-up that invites to the challenge and leads on from it. The rows of the best three
 * are built once, while the prizes are written anew at each showing, since what a run pays depends
 * on the player's record. Opening and accepting are both logged and reported as starter steps.
 */
#include "modes/UIChallengeNotice.h"

#include "core/BackEnd.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LoginState.h"
#include "core/TypeExtend.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "leveldata/CapsConfig.h"
#include "modes/ChallengeBoxScene.h"
#include "modes/ChallengeManager.h"
#include "profile/LocalUser.h"

void UIChallengeNotice::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("OKBtn", [this] { Accept(); });
    AddButtonClick("CloseBtn", [this] { Close(); });
    const engine::Object first = mUIObject.Find("Rank1");
    // The first row is the pattern for the other two. Their names must keep the form "Rank2", as
    // OnShow finds the rows by them.
    for (const int rank : {2, 3}) {
        const std::string number = std::to_string(rank);
        const engine::Object row = first.CloneInPlace();
        row.SetName("Rank" + number);
        row.SetLocalPosition(mUIObject.Find("RankTag" + number).LocalPosition());
        row.Get<engine::Sprite>("Medal")->SetSprite("no" + number);
    }
}

bool UIChallengeNotice::IsOver() {
    // Any login state but success ends the notice, even a login that is still under way.
    return BackEnd::Current().CurrLoginState() != KiiLoginState::LoginSuccess ||
           ChallengeManager::Instance->HasChallengeToday();
}

void UIChallengeNotice::OnOpen() {
    UIWindow::OnOpen();
    GA::LogEvent("Challenge_Pop");
    GlobalVars::InvokeStarterStep(StarterStep::ShowChallengeNotice);
}

void UIChallengeNotice::OnShow() {
    UIWindow::OnShow();
    // The table counts from 0 and the rows from 1; it must hold at least three entries, or at()
    // throws.
    for (size_t rank = 0; rank < 3; ++rank)
        mUIObject.Find("Rank" + std::to_string(rank + 1))
            .Get<engine::Label>("RankRewardTxt")
            ->SetText("x" + std::to_string(CapsConfig::ChallengeReputation.at(rank)));
    ShowReward();
}

// What all levels of a run pay.
void UIChallengeNotice::ShowReward() const {
    using engine::Localization::Get;
    const bool hasBoxes = ChallengeBoxScene::HasBoxes();
    mUIObject.Find("Box").SetActive(hasBoxes);
    // Both gold pictures go on or off together here; without boxes, the language then settles
    // below which one stays.
    for (const char* part : {"RewardTxt", "GoldChinese", "GoldEnglise"}) mUIObject.Find(part).SetActive(!hasBoxes);
    if (hasBoxes) return GetChildComponent<engine::Label>("RewardType")->SetText(Get("ChallengeNoticeBoxes"));
    // The first level stands for the whole run: once it has been passed, the sum is taken from the
    // ordinary table, even if later levels are still unpassed.
    const bool isFirst = LocalUser::Current.HasPassedChallenge[0] == 0;
    GetChildComponent<engine::Label>("RewardType")
        ->SetText(Get(isFirst ? "UIChallengeNoticeFirstPassReward" : "UIChallengeNoticePassReward"));
    const int gold = TypeExtend::Sum(isFirst ? CapsConfig::ChallengeFirstReward : CapsConfig::ChallengeReward);
    GetChildComponent<engine::Label>("RewardTxt")->SetText(Get("ChallengePassReward", {std::to_string(gold)}));
    const bool isChinese = GameEnviroment::Instance().CurLanguage == Language::Chinese;
    mUIObject.Find("GoldChinese").SetActive(isChinese);
    mUIObject.Find("GoldEnglise").SetActive(!isChinese);
}

void UIChallengeNotice::Accept() {
    // Closed first, so that the notice doesn't lie over what comes next.
    Close();
    LoginState::Instance->PopChallengeListUI();
    GA::LogEvent("Challenge:ChallengeNoticeClick");
    GlobalVars::InvokeStarterStep(StarterStep::ClickNoticeBtn);
}
