#include "modes/UIChallengeRuleAndReward.h"

#include <algorithm>

#include "core/GameEnviroment.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "modes/ChallengeBoxScene.h"
#include "modes/ChallengeManager.h"
#include "play/ChallengeRun.h"

namespace {

using engine::Localization::Get;

constexpr const auto& LastRanks = ChallengeManager::LastRanks;

std::string NameOf(size_t band) {
    const bool isChinese = GameEnviroment::Instance().CurLanguage == Language::Chinese;
    const std::string name = isChinese ? "排名 " : "No.";
    const int last = LastRanks[band];
    if (band + 1 == LastRanks.size()) return name + (isChinese ? "> " : ">") + std::to_string(LastRanks[band - 1]);
    const int first = band == 0 ? 1 : LastRanks[band - 1] + 1;
    return name + std::to_string(first) + (first == last ? "" : "~" + std::to_string(last));
}

}  // namespace

void UIChallengeRuleAndReward::OnCreate() {
    constexpr float Step = 60;
    UIWindow::OnCreate();
    AddButtonClick("CancelBtn", [this] { Close(); });
    AddButtonClick("ChangeBtn", [this] { ShowPage(!m_bShowRewards); });
    m_list[0] = mUIObject.Find("item1");
    for (size_t band = 0; band < m_list.size(); ++band) {
        if (band > 0) m_list[band] = m_list[0].CloneInPlace();
        m_list[band].SetLocalY(m_list[0].LocalPosition().y - Step * static_cast<float>(band));
        m_list[band].Get<engine::Label>("code")->SetText(NameOf(band));
        m_list[band].Find("bg").SetActive(band % 2 == 0);
    }
}

void UIChallengeRuleAndReward::OnShow() {
    UIWindow::OnShow();
    ShowPage(true);
}

void UIChallengeRuleAndReward::ShowPage(bool isReward) {
    m_bShowRewards = isReward;
    mUIObject.Find("reward").SetActive(isReward);
    mUIObject.Find("rule").SetActive(!isReward);
    GetChildComponent<engine::Label>("ChangeBtnLabel")->SetText(Get(isReward ? "TxtTournamentRule" : "TxtRewardRule"));
    if (isReward)
        ShowReward();
    else
        ShowRule();
}

void UIChallengeRuleAndReward::ShowRule() {
    GetChildComponent<engine::Label>("Title")->SetText(Get("UIChallengeRule"));
    if (ChallengeBoxScene::HasBoxes())
        mUIObject.Find("Rule4").Get<engine::Label>("Text")->SetText(Get("ChallengeRuleBoxes"));
}

void UIChallengeRuleAndReward::ShowReward() {
    std::string title = Get("UIChallengeAllReward");
    std::erase(title, '>');
    GetChildComponent<engine::Label>("Title")->SetText(title);
    const ChallengeRun& run = ChallengeRun::Current();
    const auto own = static_cast<size_t>(std::ranges::lower_bound(LastRanks, run.MyRank) - LastRanks.begin());
    for (size_t band = 0; band < m_list.size(); ++band) {
        const engine::Object row = m_list[band];
        const auto reward = ChallengeManager::GetBand(run.CurrChallengeUserCount, LastRanks[band]).Now;
        row.Get<engine::Label>("GoldTxt")->SetText(reward.Gold);
        for (const char* name : {"ReputationTxt", "PetPointTxt"})
            row.Get<engine::Label>(name)->SetText(reward.Reputation);
        row.Find("select").SetActive(run.MyRank >= 1 && band == own);
    }
}
