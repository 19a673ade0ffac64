/*
 * Shows the week's ranking that WeekRanking loads, and keeps a second copy of the player's own row
 * within the visible part. OnOpen starts the request, and until it has succeeded m_isLoading makes
 * RefreshData and DisplayList show an empty list, whatever WeekRanking still holds. DisplayList
 * notes which row is the player's own, and OnUpdate lets the copy follow it.
 */
#include "social/UIWeekRankList.h"

#include <algorithm>

#include "core/GlobalVars.h"
#include "core/TypeExtend.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "social/DailyGifts.h"
#include "social/Likes.h"
#include "social/RankRow.h"
#include "ui/ScrollingList.h"
#include "ui/UIMessageBox.h"
#include "ui/WindowHelper.h"

using engine::Localization::Format, engine::Localization::Get;

void UIWeekRankList::OnCreate() {
    UIWindow::OnCreate();
    m_rows = ListRows::Of(mUIObject.Find("RankItem1"));
    m_myRankItem = mUIObject.Find("RankItemMySelf");
    m_highest = mUIObject.Find("Highest");
    m_lowest = mUIObject.Find("Lowest");
    AddButtonClick("CancelBtn", [this] { Close(); });
}

void UIWeekRankList::OnOpen() {
    UIWindow::OnOpen();
    m_isLoading = true;
    const auto fail = WhileOpen([] { UIMessageBox::Show(Get("ServerTimeOut"), false); });
    WindowHelper::LoadingData(*this, true, fail);
    const auto take = [this] {
        WindowHelper::LoadingData(*this, false);
        // An empty list leaves m_isLoading set, so the window goes on showing no count and no
        // rows.
        if (WeekRanking::Instance->ChallengeWeekList.empty()) return UIMessageBox::Show(Get("WeekRankNotStart"), false);
        // RefreshData reads the flag, so it has to be cleared first.
        m_isLoading = false;
        RefreshData();
        GetChildComponent<ScrollingList>("RankList")->ResetPosition();
    };
    WeekRanking::Instance->GetChallengeWeekRank(WhileOpen(take), fail);
}

void UIWeekRankList::OnShow() {
    UIWindow::OnShow();
    RefreshData();
}

void UIWeekRankList::RefreshData() {
    DisplayList();
    const size_t count = m_isLoading ? 0 : WeekRanking::Instance->ChallengeWeekList.size();
    const engine::DateTime now = GlobalVars::ServerTime();
    GetChildComponent<engine::Label>("WeekRankCount")
        ->SetText(m_isLoading ? "" : Get("WeekRankCount", {std::to_string(count)}));
    GetChildComponent<engine::Label>("TimeTxt")->SetText(
        Get("RankWeek", {std::to_string(now.Year()), std::to_string(TypeExtend::WeekOfYear(now))}));
}

void UIWeekRankList::DisplayList() {
    const WeekRanking& week = *WeekRanking::Instance;
    const std::vector<CloudChallengeMonthData> players =
        m_isLoading ? std::vector<CloudChallengeMonthData>() : week.ChallengeWeekList;
    const int myRank = m_isLoading ? 0 : week.ChallengeWeekRank;
    // The rows are about to be filled anew, and the old one may then belong to another player. It
    // is set again when the own row is filled.
    m_myRow = {};
    m_myRankItem.SetActive(myRank > 0);
    // Ranks count from 1 and the list from 0: rank 3 is players[2].
    if (myRank > 0) RefreshRankItem(m_myRankItem, myRank, players[static_cast<size_t>(myRank - 1)]);
    m_rows->Show(players.size(), [this, players, myRank](engine::Object row, size_t index) {
        const int rank = static_cast<int>(index) + 1;
        if (rank == myRank) m_myRow = row;
        RefreshRankItem(row, rank, players[index]);
    });
}

void UIWeekRankList::RefreshRankItem(engine::Object row, int rank, const CloudChallengeMonthData& player) {
    const bool isOwn = rank == WeekRanking::Instance->ChallengeWeekRank;
    const auto index = static_cast<size_t>(rank - 1);
    RankRow{rank, player.UserId, player.UserName, player.Head, player.Reputation, isOwn, index}.Show(row);
    const auto like = row.Get<engine::Button>("GoodJobBtn");
    like->Owner().SetActive(!isOwn);
    like->SetEnabled(DailyGifts::CanLike(player.UserId));
    // The id is copied, because the tap comes long after the reference to the player has ended.
    // DisplayList then asks CanLike again for each row it fills.
    like->SetClick([this, like, id = player.UserId] {
        Likes::Give(id, like->Owner());
        DisplayList();
    });
}

void UIWeekRankList::OnUpdate() {
    UIWindow::OnUpdate();
    if (!m_myRankItem.IsActive()) return;
    const float lowest = m_lowest.Position().y;
    engine::Vector3 place = m_myRankItem.Position();
    // With edges at -300 and 200, a row at 450 holds the copy at 200, and one at -700 holds it at
    // -300. A row that isn't made yet counts as below. Highest must not lie under Lowest, or
    // std::clamp has no defined result.
    place.y = m_myRow ? std::clamp(m_myRow.Position().y, lowest, m_highest.Position().y) : lowest;
    m_myRankItem.SetPosition(place);
}
