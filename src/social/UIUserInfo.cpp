/*
 * Shows one player's profile, either from the local record at once or from another player's record
 * after a request. m_currendUserId decides which, and OnRecordChanged is the one way to draw it:
 * it ends open calls, folds what lies over the window, and starts again. Both paths fill the same
 * labels and pet cards, so each has to set or hide whatever the other may have left. Answers about
 * another player are tied to m_question and are dropped as soon as the window turns to someone
 * else or closes.
 */
#include "social/UIUserInfo.h"

#include <algorithm>
#include <numeric>

#include "cloud/HeadPictures.h"
#include "cloud/SocialHeadTexture.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/TitleTraits.h"
#include "engine/base/Errors.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/ScrollView.h"
#include "engine/scene/Tween.h"
#include "map/MapController.h"
#include "map/MapRoles.h"
#include "profile/LocalUser.h"
#include "rewards/UIPetList.h"
#include "social/DailyGifts.h"
#include "social/HeadChoice.h"
#include "social/Likes.h"
#include "social/OtherPlayers.h"
#include "social/Player.h"
#include "social/SocialLoginManager.h"
#include "social/UIChangeName.h"
#include "ui/HudManager.h"
#include "ui/PlayerName.h"
#include "ui/UIWindowManager.h"
#include "ui/WindowHelper.h"

namespace {

bool ShowsBanner() {
    return TitleTraits::Current().HasBanners && !GlobalVars::Ads().HasBuyRemoveAds();
}

// A name and a head of the social platform stay as they are.
bool IsLoggedInSocially() {
    return SocialLoginManager::Instance != nullptr && SocialLoginManager::Instance->HasLogined();
}
bool HasHeadOfGame() {
    // The game's own heads are stored as a single character, such as the \"1\" that SelectHead
    // writes; an empty or longer string is none of them.
    return LocalUser::Current.LocalHead->size() == 1;
}

// The newest ones lie in the public record, if that is known, until the player's own game counts them.
int LikesOf(const CloudGameUser& player) {
    // With 12 in the record and 15 in the public one, 15 is shown. A missing public record counts
    // as 0, so the player's own number stands.
    const int newest = player.PublicData == nullptr ? 0 : player.PublicData->Sentiment.Get();
    return std::max(player.Sentiment.Get(), newest);
}

// What lies over the window for a moment grows out of its place, and goes back there.
void Unfold(engine::Object part) {
    const auto scale = part.Get<engine::TweenScale>();
    part.SetActive(true);
    // Fold leaves a call behind that switches the part off. Were it not cleared, the part would
    // vanish as soon as it had unfolded.
    scale->ClearFinished();
    scale->Restart();
}
void Fold(engine::Object part) {
    const auto scale = part.Get<engine::TweenScale>();
    // The part has to stay active until the tween is back at its start, or the way back wouldn't
    // be seen.
    scale->SetFinished([part] { part.SetActive(false); });
    scale->PlayReverse();
}
bool IsUnfolded(engine::Object part) {
    // A part that is folding is still active, so the direction counts too. A tap in that moment
    // opens it again.
    return part.IsActive() && part.Get<engine::TweenScale>()->IsForward();
}

}  // namespace

void UIUserInfo::ShowDetailsByUserId(const std::string& userId) {
    const GameEnviroment& build = GameEnviroment::Instance();
    const TAppFlow flow = GlobalVars::CurAppFlow();
    // Without challenges or pets in the build, or outside the map and the challenge screen, the
    // call does nothing.
    if (!build.UseChallenge || !build.OpenPet || (flow != TAppFlow::Map && flow != TAppFlow::ChallengeScreen)) return;
    auto* window = UIWindowManager::Singleton->GetUIWindow<UIUserInfo>();
    const CloudLoginManager* const login = CloudLoginManager::Instance;
    // An empty id needs no test here: it matches neither name, is stored as it is, and an empty
    // m_currendUserId already means the player himself.
    const bool isOwn =
        (Player() != nullptr && userId == Player()->UserId()) || (login != nullptr && userId == login->Account());
    window->m_currendUserId = isOwn ? "" : userId;
    // A window that is already up is drawn anew in place, with the same call that OnShow ends in.
    if (window->IsPopUp()) return window->OnRecordChanged();
    window->PopUp(true);
}

void UIUserInfo::OnCreate() {
    UIWindow::OnCreate();
    m_pets = ListRows::Of(mUIObject.Find("PetCard1"));
    HeadChoice::Make(mUIObject.Find("Head1"), 2, {85, 85}, [this](int index) { SelectHead(index); });
    AddButtonClick("CancelBtn", [this] { Close(); });
    AddButtonClick("WhatBtn1", [this] { ShowTip("UserInfoTip1"); });
    AddButtonClick("WhatBtn2", [this] { ShowTip("UserInfoTip2"); });
    for (const char* part : {"Board", "UITip"}) AddButtonClick(part, [this] { FoldAll(); });
    AddButtonClick("SentimentBtn", [this] { Like(); });
    AddButtonClick("MapHead", [this] { ToggleHeads(); });
    AddButtonClick("EditNameBtn",
                   [] { UIChangeName::ShowChangeNameUI(engine::Localization::Get("ChangeNameMessage"), {}); });
}

void UIUserInfo::OnShow() {
    UIWindow::OnShow();
    if (ShowsBanner()) GlobalVars::Ads().ShowBanner(GameEnviroment::Instance().GetAdsId(PlacementID::ProfileScreen));
    OnRecordChanged();
}

void UIUserInfo::OnHide() {
    UIWindow::OnHide();
    if (ShowsBanner()) GlobalVars::Ads().HideBanner();
}

void UIUserInfo::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    // An answer that comes after the closing must not write into the window.
    m_question.EndCalls();
    FoldAll();
}

void UIUserInfo::OnRecordChanged() {
    // This comes first: a late answer for the player shown before would otherwise overwrite the
    // new one.
    m_question.EndCalls();
    FoldAll();
    // An earlier request may have left the message or the loading sign behind, and the player's
    // own page wouldn't remove them.
    mUIObject.Find("EmptyMsg").SetActive(false);
    WindowHelper::LoadingData(*this, false);
    if (m_currendUserId.empty())
        ShowMyDetials();
    else
        ShowOther();
}

void UIUserInfo::ShowMyDetials() {
    LocalUser& user = LocalUser::Current;
    ShowFigures(user.GetDisplayName(), HeadPictures::GetUserHeadStr(),
                {user.FinishedStageCount, user.TotalStar, user.Reputation, user.PetPoint});
    // The local record and the cloud record may differ, and the highest number wins. Without a
    // cloud record the local one stands alone.
    ShowLikes(Player() == nullptr ? user.Sentiment : std::max(user.Sentiment.Get(), LikesOf(*Player())));
    // Name and head can be changed only together: one log-in or one head from elsewhere locks
    // both.
    const bool canChange = !IsLoggedInSocially() && HasHeadOfGame();
    mUIObject.Find("EditNameBtn").SetActive(canChange);
    GetChildComponent<engine::Button>("MapHead")->SetTakesTaps(canChange);
    mUIObject.Find("SentimentBtn").SetActive(false);
    mUIObject.Find("WhatBtn1").SetActive(ChallengeOffer::Current().Exists());  // how one comes to fame
    GetChildComponent<engine::Label>("UserId")->SetText(GlobalVars::DeveloperMode ? "ID:" + user.UserShortId.Get()
                                                                                  : "");
    RefreshPetList(PetManager::Instance->MyPets, true);
}

void UIUserInfo::ShowOther() {
    // Placeholders and four zeros replace the last player's figures until the answer is there.
    ShowFigures("…", "1", {});
    ShowLikes(0);
    RefreshPetList({}, false);
    // This has to follow RefreshPetList, which shows NoPets for an empty list. While the record is
    // loading, nobody knows yet whether there are pets.
    for (const char* part : {"EditNameBtn", "SentimentBtn", "NoPets"}) mUIObject.Find(part).SetActive(false);
    GetChildComponent<engine::Button>("MapHead")->SetTakesTaps(false);
    GetChildComponent<engine::Label>("UserId")->SetText("");
    // A loading that takes too long, a missing player and an unreadable record all end here, with
    // the message in place of the loading sign.
    const auto fail = [this] {
        WindowHelper::LoadingData(*this, false);
        mUIObject.Find("EmptyMsg").SetActive(true);
    };
    WindowHelper::LoadingData(*this, true, m_question.Tied(fail));
    OtherPlayers::Instance->GetOtherUserInfo(
        m_currendUserId, false, m_question.Tied([this, fail](const OtherPlayers::Player& player) {
            // The other player's game wrote the record, and anything can stand there.
            const bool isShown =
                player != nullptr && engine::Guard("another player's record", [&] { ShowOtherUserDetials(*player); });
            // Reached with no player as well as with a record that broke off while it was being
            // shown.
            if (!isShown) return fail();
            WindowHelper::LoadingData(*this, false);
        }));
}

void UIUserInfo::ShowOtherUserDetials(const CloudGameUser& player) {
    // The record holds stars stage by stage, so the total is their sum: 3, 2 and 3 make 8.
    const std::vector<int>& stars = player.Stars.Get();
    ShowFigures(player.DisplayName(), HeadPictures::HeadOfOther(player.HeadUrl),
                {player.FinishedStageCount, std::accumulate(stars.begin(), stars.end(), 0), player.ChallengeReputation,
                 player.ChallengeFriendPoint});
    ShowLikes(LikesOf(player));
    if (GlobalVars::DeveloperMode)
        GetChildComponent<engine::Label>("UserId")->SetText("ID:" + std::to_string(player.NumberId()));
    RefreshPetList(PetManager::Instance->GetPetsMap(player.Pets), false);
    const bool canLike = DailyGifts::CanLike(m_currendUserId);
    mUIObject.Find("SentimentBtn").SetActive(canLike);
    // Like disables the button after a tap, and the same button serves the next player, so it has
    // to be enabled again.
    GetChildComponent<engine::Button>("SentimentBtn")->SetEnabled(canLike);
    if (canLike) GetChildComponent<engine::TweenPosition>("SentimentBtn")->Restart();
}

// The stage, stars, reputation and pet points.
void UIUserInfo::ShowFigures(const std::string& name, const std::string& head, std::array<int, 4> figures) {
    // The order must match the figures that both callers pass in, since they are paired by index.
    constexpr const char* Labels[] = {"LevelTxt", "StarTxt", "ReputationTxt", "FriendPointTxt"};
    GetChildComponent<engine::Label>("NameText")->SetText(PlayerName(name));
    GetChildComponent<SocialHeadTexture>("MapHead")->TryDisplayHead(head);
    for (size_t i = 0; i < figures.size(); ++i)
        mUIObject.Find("Figures").Get<engine::Label>(Labels[i])->SetText(figures[i]);
}

void UIUserInfo::ShowLikes(int likes) const {
    GetChildComponent<engine::Label>("SentimentTxt")
        ->SetText(engine::Localization::Get("Text_Likes", {std::to_string(likes)}));
}

// Two rows: of four pets, or as long as it takes.
void UIUserInfo::RefreshPetList(const PetManager::PetMap& pets, bool isOwn) {
    constexpr std::ptrdiff_t InSight = 8;
    const auto grid = GetChildComponent<engine::Grid>("Rows");
    // Up to eight pets fill rows of four. Nine go into columns of two, which makes five columns,
    // the last with a single card, and the list scrolls sideways.
    const bool isLong = std::ranges::distance(pets) > InSight;
    grid->Fill = isLong ? engine::Grid::Order::Columns : engine::Grid::Order::Rows;
    grid->PerLine = isLong ? 2 : 4;
    std::vector<std::pair<PetEnum, int>> levels;
    for (const auto& [pet, owned] : pets)
        if (PetManager::Instance->IsShown(pet)) levels.emplace_back(pet, owned.level);
    mUIObject.Find("NoPets").SetActive(levels.empty());
    // The levels are copied into the call, so it doesn't depend on this method's variables when a
    // card is filled.
    m_pets->Show(levels.size(), [levels, isOwn](engine::Object card, size_t index) {
        const auto [pet, level] = levels[index];
        card.Find("State").SetActive(false);
        card.Get<engine::Sprite>("Picture")->SetSprite("Block" + std::to_string(static_cast<int>(pet)));
        card.Get<engine::Label>("LevelTxt")->SetText("Lv" + std::to_string(level));
        // Cards are used again for other players, so this is set each time. The click below is
        // given to every card but works only on the player's own.
        card.Get<engine::Button>()->SetTakesTaps(isOwn);
        card.Get<engine::Button>()->SetClick([pet = pet] {
            if (UIWindowManager::Singleton->IsVisible("UIChallengeList")) return;
            UIPetList::SetShowPet(pet);
            UIWindowManager::Singleton->GetUIWindow<UIPetList>()->PopUp(true);
        });
    });
    // The list may have been scrolled for the player before.
    GetChildComponent<engine::ScrollView>("View")->ResetPosition();
}

void UIUserInfo::ToggleHeads() {
    const engine::Object board = mUIObject.Find("HeadBoard");
    // This has to be read before FoldAll, which turns the board back and would make it look closed
    // in any case.
    const bool opens = !IsUnfolded(board);
    FoldAll();
    if (opens) Unfold(board);
}

void UIUserInfo::SelectHead(int index) {
    // The index counts from 0 and the heads from 1, so the first one is stored as \"1\". A single
    // character also keeps HasHeadOfGame true, and the head can be changed again.
    LocalUser::Current.LocalHead = std::to_string(index + 1);
    CloudLoginManager* const login = CloudLoginManager::Instance;
    if (login != nullptr && login->ChangeHead()) login->UploadUserData();
    if (MapController::Instance != nullptr) MapController::Instance->RefreshMySocialHead();
    // Draws the new head and folds the board with it.
    OnRecordChanged();
}

void UIUserInfo::ShowTip(const char* key) {
    FoldAll();
    // The tip itself may just have been told to fold. Unfold takes that back, so it must come
    // second.
    Unfold(mUIObject.Find("UITip"));
    GetChildComponent<engine::Label>("TipContent")->SetText(engine::Localization::Get(key));
}

void UIUserInfo::FoldAll() const {
    for (const char* part : {"HeadBoard", "UITip"}) Fold(mUIObject.Find(part));
}

void UIUserInfo::Like() {
    const auto button = GetChildComponent<engine::Button>("SentimentBtn");
    // Disabled before anything is sent, so a quick second tap can't give another like.
    button->SetEnabled(false);
    HudManager::Current().SetShowItem({.bShowCampaionPoint = true});
    // The new number belongs to this player and is dropped when the window turns to another.
    // Hiding the HUD items depends only on the window being open, so it still happens then.
    Likes::Give(m_currendUserId, button->Owner(), m_question.Tied([this](int likes) { ShowLikes(likes); }),
                WhileOpen([] { HudManager::Current().HideAllItem(false); }));
}
