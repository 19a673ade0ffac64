#include "rewards/UIArchivement.h"

#include <algorithm>

#include "core/BackEnd.h"
#include "rewards/ArchivementManager.h"
#include "rewards/ClaimRules.h"
#include "ui/RewardPicture.h"
#include "ui/ScrollingList.h"

namespace {

constexpr int MostTiers = 5;
constexpr ArchivementType Tabs[] = {ArchivementType::Normal, ArchivementType::Special};

// Claimable ones first, else as the table has them.
std::vector<const ArchivementData*> ShownOf(ArchivementType type) {
    std::vector<const ArchivementData*> shown;
    for (const ArchivementData& one : ArchivementManager::Instance->ArchivementList)
        if (one.type == type) shown.push_back(&one);
    std::ranges::stable_partition(shown, [](const auto* one) { return one->state == ArchivementState::CanGetReward; });
    return shown;
}

int ClaimableOf(ArchivementType type) {
    return static_cast<int>(std::ranges::count_if(
        ShownOf(type), [](const auto* one) { return one->state == ArchivementState::CanGetReward; }));
}

}  // namespace

void UIArchivement::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("CancelBtn", [this] { Close(); });
    m_tabs.Bind(*this, static_cast<int>(std::size(Tabs)), [this](int tab) { SelectTab(tab); });
    m_grid = GetChildComponent<engine::Grid>("Rows");
    m_list = {m_grid->Owner().Child("Item")};
}

void UIArchivement::OnOpen() {
    UIWindow::OnOpen();
    BackEnd::Current().FollowOtherDevices(WhileOpen([this] { m_needRefreshList = true; }), {});
}

void UIArchivement::OnShow() {
    UIWindow::OnShow();
    SelectTab(0);
    ClaimRules::ShowBanner();
}

void UIArchivement::OnHide() {
    UIWindow::OnHide();
    ClaimRules::HideBanner();
}

void UIArchivement::OnUpdate() {
    UIWindow::OnUpdate();
    if (std::exchange(m_needRefreshList, false)) ShowList();
}

void UIArchivement::SelectTab(int tab) {
    m_tabs.Choose(tab);
    m_tab = tab;
    ShowList();
    GetChildComponent<ScrollingList>("List")->ResetPosition();
}

void UIArchivement::ShowList() {
    for (int tab = 0; tab < static_cast<int>(std::size(Tabs)); ++tab) m_tabs.ShowCount(tab, ClaimableOf(Tabs[tab]));
    const std::vector<const ArchivementData*> shown = ShownOf(Tabs[m_tab]);
    while (m_list.size() < shown.size()) m_list.push_back(m_list[0].CloneInPlace());
    for (size_t i = 0; i < m_list.size(); ++i) {
        m_list[i].SetActive(i < shown.size());
        if (i < shown.size()) FillRow(m_list[i], *shown[i]);
    }
    m_grid->Reposition();
}

void UIArchivement::FillRow(engine::Object row, const ArchivementData& achievement) {
    const bool isFinished = achievement.state == ArchivementState::Finished;
    const auto claim = row.Get<engine::Button>("GetRewardBtn");
    claim->Owner().SetActive(!isFinished);
    claim->SetEnabled(achievement.state == ArchivementState::CanGetReward);
    row.Find("Done").SetActive(isFinished);
    row.Get<engine::Label>("CollectInfo")->SetText(achievement.Text());
    const bool hasPicture = achievement.targetImg != "None";
    row.Find("shadow").SetActive(hasPicture);
    row.Get<engine::Sprite>("CollectImg")->SetSprite(hasPicture ? achievement.targetImg : "");
    const auto picture = row.Get<engine::Sprite>("RewardImg");
    picture->SetSprite(RewardPicture::Of(achievement.Reward()));
    row.Get<engine::Label>("RewardCount")->SetText("x" + std::to_string(achievement.Reward().Value));
    claim->SetClick([this, id = achievement.id, from = picture->Owner()] { OnClaim(id, from); });
    ShowStars(row, achievement);
    ShowProgress(row, achievement);
}

void UIArchivement::ShowStars(engine::Object row, const ArchivementData& achievement) {
    const int tiers = static_cast<int>(achievement.targets.size());
    const int claimed = achievement.state == ArchivementState::Finished ? tiers : achievement.currentProgress;
    for (int i = 0; i < MostTiers; ++i) {
        const auto star = row.Get<engine::Sprite>("star" + std::to_string(i + 1));
        star->Owner().SetActive(i < tiers);
        star->SetSprite(i < claimed ? "starComment" : "starComment1");
    }
}

void UIArchivement::ShowProgress(engine::Object row, const ArchivementData& achievement) {
    const auto label = row.Get<engine::Label>("TargetCount");
    label->Owner().SetActive(achievement.showProgress);
    const std::string count = std::to_string(achievement.getNum), target = std::to_string(achievement.Target());
    const bool isReached = achievement.state == ArchivementState::CanGetReward;
    label->SetText("[000000]" + (isReached ? "[34ab1e]" + count + "[-]" : count) + "/" + target + "[-]");
}

// The row keeps its place until the next frame, since the reward flies from it.
void UIArchivement::OnClaim(ArchivementIDEnum id, engine::Object picture) {
    if (!ClaimRules::CanClaim()) return;
    if (ArchivementManager::Instance->GetArchivementReward(id, picture)) m_needRefreshList = true;
}
