/*
 * Ranks the player for the current level among friends or on the board of all players. Showing the
 * window, choosing a tab, a changed friend list and a new record all lead to RefreshFriendsRank,
 * which first drops the calls of the previous question and then picks the source. Friends are
 * ranked from the list at hand, while the board is shown as far as known and then asked for. Both
 * sources yield rivals marked as better or not, and ShowRanks derives the player's place from
 * those marks.
 */
#include "social/UIRankBottom.h"

#include <algorithm>

#include "cloud/HeadPictures.h"
#include "cloud/SocialHeadTexture.h"
#include "core/Timer.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/ScrollView.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "social/FriendList.h"
#include "social/LevelBoards.h"
#include "social/Player.h"
#include "social/UIUserInfo.h"
#include "ui/LowerPanel.h"
#include "ui/PlayerName.h"
#include "ui/WindowHelper.h"

namespace {

constexpr size_t Places = 20;

int BestScore(int stage) {
    // Stages count from 1 and the scores from 0. RefreshFriendsRank turns away any stage below 1
    // before this is reached.
    return LocalUser::Current.StageScores[static_cast<size_t>(stage - 1)];
}

int ScoreAt(const CloudFriendData& one, int stage) {
    const std::vector<int>& scores = one.Scores.Get();
    const auto place = static_cast<size_t>(stage - 1);
    return place < scores.size() ? scores[place] : 0;
}

void ShowPlayer(engine::Object row, const std::string& rank, const std::string& name, int score,
                const std::string& head) {
    row.Get<engine::Label>("Rank")->SetText(rank);
    ShowPlayerName(row.Get<engine::Label>("PlayerName"), name);
    row.Get<engine::Label>("Score")->SetText(score);
    row.Get<SocialHeadTexture>("SocialHead")->DisplayOther(head);
}

}  // namespace

void UIRankBottom::OnCreate() {
    UIWindow::OnCreate();
    m_tabs.Bind(*this, 2, [this](int tab) { SelectTab(tab); });
    m_rows = ListRows::Of(mUIObject.Find("RankItem1"));
    mUIObject.Find("MyInfo").Get<engine::Button>("SocialHead")->SetClick([] { UIUserInfo::ShowDetailsByUserId(""); });
    FriendList::Instance->Changed.Add(Tied([this] { RefreshFriendsRank(); }));
    AddButtonClick("BtnRankBottom", [] { LowerPanel::Current().ShowTimeStages(); });
}

void UIRankBottom::OnShow() {
    UIWindow::OnShow();
    mUIObject.Find("BtnRankBottom").SetActive(LowerPanel::Current().HasTimeStages());
    // The friends at hand are shown before the sync is asked for, and a change it brings comes
    // back through Changed.
    SelectTab(Friends);
    RefreshFriends();
}

// They have played on since the friends were loaded.
void UIRankBottom::RefreshFriends() {
    if (FriendList::All().empty() || m_friendsFreshness.Lasts()) return;
    m_friendsFreshness = Freshness::Begin();
    FriendList::Instance->SyncFriendsDatas();
}

void UIRankBottom::SelectTab(int tab) {
    m_currentTap = tab;
    m_tabs.Choose(tab);
    m_tabs.ShowCount(tab, 0);
    RefreshFriendsRank();
    GetChildComponent<engine::ScrollView>("DragView")->ResetPosition();
}

void UIRankBottom::RefreshFriendsRank() {
    const int stage = LevelKind::Current().Number();
    if (!Visible() || stage < 1) return;
    // A late answer for another tab or stage, or the wait for a log-in, would otherwise write over
    // what is shown now.
    m_question.EndCalls();
    const bool isLoggedIn = Player() != nullptr;
    WindowHelper::LoadingData(*this, !isLoggedIn);
    if (!isLoggedIn) return WaitForLogin();
    if (m_currentTap == Friends) return ShowRanks(FriendsAt(stage), true);
    AskForBoard(stage);
}

// The log-in refreshes the bar.
void UIRankBottom::WaitForLogin() {
    constexpr double Patience = 15;
    // Not all are known, so the player's row stands alone with "--" as its place.
    ShowRanks({}, false);
    Timer::AddDelayFunc(Patience, m_question.Tied([this] {
        WindowHelper::LoadingData(*this, false);
        ShowText("RankNoAnswer");
    }));
}

void UIRankBottom::AskForBoard(int stage) {
    // Draws what is known and tells whether that is anything to go by: rows alone suffice, and so
    // does an answer without rows.
    const auto show = [this, stage](bool hasAnswer) {
        const std::vector<Rival> rivals = BestAt(stage);
        const bool isKnown = hasAnswer || !rivals.empty();
        ShowRanks(rivals, isKnown);
        return isKnown;
    };
    // Only with no row at hand does the loading sign stay up until the answer.
    WindowHelper::LoadingData(*this, !show(false));
    const auto end = [this, show](bool hasAnswer) {
        WindowHelper::LoadingData(*this, false);
        // The text has to follow show, since ShowRanks clears it whenever the rivals may be
        // incomplete. After a failure with known rows, these stay and no text appears.
        if (!show(hasAnswer)) ShowText("RankNoAnswer");
    };
    LevelBoards::Instance->GetLevelScoreData(stage, "",
                                             m_question.Tied([end](const LevelBoards::Board&) { end(true); }),
                                             m_question.Tied([end] { end(false); }));
}

std::vector<UIRankBottom::Rival> UIRankBottom::FriendsAt(int stage) {
    std::vector<Rival> rivals;
    for (const FriendList::Friend& one : FriendList::All())
        if (one->FinishedStage >= stage) {
            const int score = ScoreAt(*one, stage);
            rivals.push_back({one->FriendUserId, one->DisplayName, one->HeadUrl, score, score >= BestScore(stage)});
        }
    // Sorted before the cut, so the best twenty stay; equal scores keep the order of the friend
    // list.
    std::ranges::stable_sort(rivals, std::greater(), &Rival::Score);
    rivals.resize(std::min(rivals.size(), Places));
    return rivals;
}

// The player's own row isn't among them, and more stars count more than points.
std::vector<UIRankBottom::Rival> UIRankBottom::BestAt(int stage) {
    const int stars = LocalUser::Current.StageStars[static_cast<size_t>(stage - 1)];
    // Put together to be compared with one.Score: 5000 points and 3 stars make 5000 + 3 *
    // StarUnit. The rows show Points() instead.
    const int own = BestScore(stage) + stars * CloudLevelData::StarUnit;
    std::vector<Rival> rivals;
    for (const CloudLevelData& one : LevelBoards::Instance->Known(stage, ""))
        if (Player() == nullptr || one.UserId != Player()->UserId())
            rivals.push_back({one.UserId, one.DisplayName, one.Head, one.Points(), one.Score >= own});
    return rivals;
}

// Whoever hasn't won the level stands behind those who have. Beyond the best twenty nobody knows the place.
void UIRankBottom::ShowRanks(const std::vector<Rival>& rivals, bool areAll) {
    const int stage = LevelKind::Current().Number();
    const bool isWorst = BestScore(stage) == 0;
    const auto ahead =
        isWorst ? static_cast<std::ptrdiff_t>(rivals.size()) : std::ranges::count_if(rivals, &Rival::IsBetter);
    // With three better rivals the player is fourth. Having no score yet, he comes behind all of
    // them: sixth after five.
    const int rank = static_cast<int>(ahead) + 1;
    const bool isKnown = areAll && (m_currentTap == Friends || rank <= static_cast<int>(Places));
    LocalUser& user = LocalUser::Current;
    ShowPlayer(mUIObject.Find("MyInfo"), isKnown ? std::to_string(rank) : "--", user.GetDisplayName(), BestScore(stage),
               HeadPictures::GetUserHeadStr());
    m_rows->Show(rivals.size(), [rivals, rank, isKnown](engine::Object row, size_t index) {
        const Rival& one = rivals[index];
        // With rank 4, rows 0 to 2 read 1 to 3 and row 3 reads 5.
        const int place = static_cast<int>(index) + 1;
        // The list leaves out the player's own place.
        ShowPlayer(row, std::to_string(isKnown && place >= rank ? place + 1 : place), one.Name, one.Score, one.Head);
        row.Get<engine::Button>("SocialHead")->SetClick([id = one.UserId] { UIUserInfo::ShowDetailsByUserId(id); });
    });
    // Rows need no text, and while some may be missing an empty list proves nothing.
    if (!rivals.empty() || !areAll) return ShowText(nullptr);
    ShowText(m_currentTap == Friends ? "RankNoFriends" : isWorst ? "RankFirstPlaceFree" : "RankFirstPlaceTaken");
}

void UIRankBottom::ShowText(const char* key) {
    GetChildComponent<engine::Label>("EmptyMsg")->SetText(key == nullptr ? "" : engine::Localization::Get(key));
}
