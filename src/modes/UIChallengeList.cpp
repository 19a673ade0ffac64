#include "modes/UIChallengeList.h"

#include <algorithm>

#include "anim/AgileManager.h"
#include "anim/CameraEffectManager.h"
#include "cloud/CloudSyncManager.h"
#include "cloud/UIConnectWaitting.h"
#include "core/AnnouncedVersion.h"
#include "core/BackEnd.h"
#include "core/BaseApplication.h"
#include "core/CountDownManager.h"
#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ScreenFlow.h"
#include "core/State.h"
#include "core/StoreFront.h"
#include "core/Timer.h"
#include "economy/GameUserItemManager.h"
#include "economy/PaymentManager.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "leveldata/CapsConfig.h"
#include "map/MapController.h"
#include "map/MapOffers.h"
#include "map/MapWindows.h"
#include "modes/ChallengeCourse.h"
#include "modes/ChallengeManager.h"
#include "modes/UIChallengeReward.h"
#include "modes/UIChallengeRoomList.h"
#include "modes/UIChallengeRuleAndReward.h"
#include "play/ChallengeRun.h"
#include "rewards/ArchivementManager.h"
#include "rewards/UIBuyPetPosition.h"
#include "rewards/UIPetList.h"
#include "social/Player.h"
#include "social/RankManager.h"
#include "social/UIChangeName.h"
#include "ui/CountDownLabel.h"
#include "ui/HudManager.h"
#include "ui/UILoading.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWindowManager.h"
#include "ui/WindowHelper.h"

namespace {

using engine::Localization::Get;
using LoadingResult = UILoading::LoadingResult;
using LoadingState = RankManager::LoadingState;

constexpr const char *Source = "Challenge", *KEY_WATCH_VIDEO_START = "WatchVideoStartChallenge";
constexpr const char *StartPanelName = "StartPanel", *PetPanelName = "PetPanel";
constexpr int LastStageWithoutPets = 39;

std::string Format(const char* key, const std::vector<std::string>& values) {
    return engine::Localization::Format(Get(key), values);
}

double s_startLoading = 0;  // when the ranking was asked for, on the application's clock; 0 for not
bool s_isRecordKnown = false;

void EndReading() {
    s_isRecordKnown = true;
    ChallengeResults::Instance->SendKeptResult();
}

// Another device may have played since this one has read the player's record, or taken his reward. What a result that
// was kept is worth depends on that.
void ReadRecord() {
    s_isRecordKnown = false;
    if (RankManager::IsCommitingChallengeResult || RankManager::Instance->IsCachedDataAvailable()) return EndReading();
    Player()->Reread(CloudSyncManager::IsMerged, [](CloudUser*, const CloudRequestState&) { EndReading(); });
}

int Price() {
    return CapsConfig::GetItemPrice(PurchasedItem::Item_Challenge);
}

void AskForNewVersion() {
    UIMessageBox::ShowConfirm(
        Get("NeedNewVersion"), false, [] { UIWindow::ClosePopUp(); },
        [] {
            UIWindow::ClosePopUp();
            AnnouncedVersion::OpenPage();
        },
        Get("NeedNewVersionCancelBtn"), Get("NeedNewVersionOKBtn"));
}

// Asked every frame behind the cover.
LoadingResult ComeIn() {
    const KiiLoginState login = BackEnd::Current().CurrLoginState();
    RankManager& ranks = *RankManager::Instance;
    if (login == KiiLoginState::LoginFailed) {
        GA::LogEvent("Challenge:FailedLogin");
        return LoadingResult::Failed;
    }
    if (login == KiiLoginState::Logining || !s_isRecordKnown || RankManager::IsCommitingChallengeResult)
        return LoadingResult::Waiting;
    if (ChallengeManager::Instance->CanGetChallengeReward()) {
        UIWindowManager::Singleton->GetUIWindow<UIChallengeReward>()->PopUp(false);
        return LoadingResult::Suc;
    }
    if (ranks.CurLoadingState == LoadingState::Failed) {
        GA::LogEvent("Challenge:FailedRanking");
        return LoadingResult::Failed;
    }
    if (ranks.IsCachedDataAvailable()) {
        UIWindowManager::Singleton->GetUIWindow<UIChallengeList>()->ShowWindow();
        if (s_startLoading != 0)
            GA::LogEvent("Challenge:LoadingSuc", static_cast<float>(Timer::GetSysTimeSinceStartUp() - s_startLoading));
        s_startLoading = 0;
        return LoadingResult::Suc;
    }
    if (ranks.CurLoadingState != LoadingState::Loading) {
        s_startLoading = Timer::GetSysTimeSinceStartUp();
        GA::LogEvent("Challenge:StartLoading");
        UIChallengeList::InitCloudData();
    }
    return LoadingResult::Waiting;
}

bool MustWaitForVideo() {
    return !GameEnviroment::Instance().DisableRewardedVideoIntervalControll &&
           CountDownManager::Instance->CountDown(KEY_WATCH_VIDEO_START, CountDownManager::CountDownType::Local);
}

// Who pays seldom waits less; so does who has been here long.
int PauseAfterVideo() {
    constexpr int FewCoins = 50;
    constexpr double SmallPurchase = 0.1, LargePurchase = 4.99;
    if (PaymentManager::GetInstance().Coins() > FewCoins) return 1800;
    if (PaymentManager::PurchaseInTotal >= LargePurchase) return 600;
    if (PaymentManager::PurchaseInTotal > SmallPurchase) return 300;
    const int days = static_cast<int>((GlobalVars::TimeNow() - GlobalVars::RegDay).TotalDays());
    return days < 3 ? 300 : days < 7 ? 180 : 120;
}

}  // namespace

void UIChallengeList::Open() {
    constexpr float TimeOut = 20;
    // From a level there may be a cover already.
    const auto stay = [] {
        if (GlobalVars::IsLoading) UILoading::HideLoading();
    };
    if (!ChallengeManager::Instance->Exists() || BackEnd::Current().CurrLoginState() == KiiLoginState::OffLine)
        return stay();
    if (MapOffers::HasNewVersion) {
        stay();
        return AskForNewVersion();
    }
    BaseApplication::BaseSingleton->mCurGameState->CloseAllPopUpWindow();
    if (BackEnd::Current().CurrLoginState() != KiiLoginState::LoginSuccess) {
        stay();
        return UIConnectWaitting::WhenLoggedIn([] { Open(); });
    }
    HudManager::Current().HideAllItem(false);
    s_startLoading = 0;
    ReadRecord();
    UILoading::ShowLoadingWaitServer(
        ComeIn, TimeOut,
        [] {
            if (RankManager::Instance->CurLoadingState == LoadingState::Failed)
                RankManager::Instance->CurLoadingState = LoadingState::Idle;
        },
        [] {
            GA::LogEvent("Challenge:TimeOut");
            RankManager::IsCommitingChallengeResult = false;
            HudManager::Current().ShowMapItems();
            if (!MapWindows::IsPopUpOpen()) UIMessageBox::Show(Get("ServerTimeOut"), false);
        });
}

void UIChallengeList::InitCloudData() {
    RankManager& ranks = *RankManager::Instance;
    const auto load = [] {
        RankManager::Instance->InitChallengeData([] {
            auto* lobby = UIWindowManager::Singleton->GetUIWindowIfExist<UIChallengeList>();
            if (lobby != nullptr && lobby->Visible()) lobby->RefreshList();
        });
    };
    if (Player() != nullptr && Player()->ChallengeRoomId != 0) {
        if (!ranks.IsCachedDataAvailable()) load();
        return;
    }
    ranks.CurLoadingState = LoadingState::Loading;
    ChallengeResults::Instance->AutoJoinRoom(load,
                                             [] { RankManager::Instance->CurLoadingState = LoadingState::Failed; });
}

void UIChallengeList::OnCreate() {
    UIWindow::OnCreate();
    m_ranks.emplace(*this);
    m_ribbon = mUIObject.Find("Ribbon");
    GetChildComponent<CountDownLabel>("TimeTxt")->Show(ChallengeManager::TimeLeft);
    m_video.emplace(*this, "StartWatchVideo",
                    VideoButton::Offer{.Placement = PlacementID::freeEntry,
                                       .Reward = [this] { StartByVideo(); },
                                       .IsOffered = [] { return !MustWaitForVideo(); },
                                       .WithoutVideo = VideoButton::Look::Grey});
    AddButtonClick("RewardBtn",
                   [] { UIWindowManager::Singleton->GetUIWindow<UIChallengeRuleAndReward>()->PopUp(false); });
    AddButtonClick("RoomBtn", [] { UIWindowManager::Singleton->GetUIWindow<UIChallengeRoomList>()->PopUp(false); });
    AddButtonClick("WeekRankBtn", [] { MapWindows::PopUp("UIWeekRankList"); });
    AddButtonClick("ChallengeBtn", [this] { OnStartClicked(); });
    AddButtonClick("CancelBtn", [this] { OnBackKey(); });
    AddButtonClick("StartUseCoin", [this] { StartWithCoin(); });
    AddButtonClick("CancelStartPanelBtn", [this] { ClosePanel(); });
    for (int slot = 0; slot < PetManager::SlotCount; ++slot)
        m_petPosBtns[static_cast<size_t>(slot)] =
            AddButtonClick("Pet" + std::to_string(slot + 1) + "Btn", [this, slot] { OnPopPetList(slot); });
    AddButtonClick("SelectPetBtn", [this] { ConfirmPet(); });
    AddButtonClick("CancelPetBtn", [this] { ClosePanel(); });
}

void UIChallengeList::OnShow() {
    UIWindow::OnShow();
    const GameEnviroment& build = GameEnviroment::Instance();
    if (build.HoldingBannerInGame) mUIObject.SetLocalY(build.HoldingBannerHeightReduce / 2);
    ScreenFlow::Current().EnterChallengeScreen();
    if (CameraEffectManager::Singleton != nullptr) CameraEffectManager::Singleton->EndBlurRapid();
    HudManager::Current().HideAllItem(true);
    GameAudio::AutoPlayMusic();
    m_isClick = m_isWaitingForExit = false;
    m_day = GlobalVars::ServerTime().Date();
    ClosePanel();
    mUIObject.Find("WeekRankBtn").SetActive(MapWindows::Exists("UIWeekRankList"));
    ChallengeManager::Instance->RefreshDay();
    ChallengeCourse::Instance->ReturnEntries();
    RefreshChances();
    RefreshList();
    if (const int today = GlobalVars::TimeNow().DayOfYear(); LocalUser::Current.LastOpenChallengeUIDay != today)
        LocalUser::Current.LastOpenChallengeUIDay = today;
    GA::LogEvent("Challenge_UI");
    for (const StarterStep step :
         {StarterStep::ShowChallengeNotice, StarterStep::ClickNoticeBtn, StarterStep::ShowChallengeUI})
        GlobalVars::InvokeStarterStep(step);
}

void UIChallengeList::OnHide() {
    UIWindow::OnHide();
    if (ArchivementManager::Instance != nullptr) ArchivementManager::Instance->RefreshArchivement();
    if (m_isWaitingForExit && MapController::Instance != nullptr) MapController::Instance->Show();
}

void UIChallengeList::OnRecordChanged() {
    RefreshChances();
    RefreshList();
}

void UIChallengeList::OnUpdate() {
    UIWindow::OnUpdate();
    m_ranks->Update();
    const bool hasCounters = MapWindows::IsPopUpOpen() || m_openPanel == StartPanelName;
    m_ribbon.SetActive(!hasCounters);  // they stand there
    if (m_openPanel == StartPanelName) RefreshStartPanel();
    LeaveWithDay();
}

// A phone may sleep over the day's last second, so dates are compared.
void UIChallengeList::LeaveWithDay() {
    if (GlobalVars::ServerTime().Date() == m_day || m_isClick || m_isWaitingForExit || GlobalVars::IsLoading) return;
    ClosePanel();
    LeaveToMap([] {
        if (ChallengeManager::Instance->CanGetChallengeReward())
            UIWindowManager::Singleton->GetUIWindow<UIChallengeReward>()->PopUp(false);
    });
}

void UIChallengeList::RefreshList() {
    const int room = Player() == nullptr ? 0 : Player()->ChallengeRoomId.Get();
    constexpr int FirstRoom = 10'000;
    GetChildComponent<engine::Label>("SectionLabel")
        ->SetText(Format("ChallengeRoomText", {std::to_string(room > FirstRoom ? room - FirstRoom : room)}));
    const ChallengeRun& run = ChallengeRun::Current();
    const bool isLoading = RankManager::Instance->IsLoadingRank();
    GetChildComponent<engine::Label>("UserCount")->SetText(std::max(run.CurrChallengeUserCount, 0));
    WindowHelper::LoadingData(*this, isLoading);
    m_ranks->DisplayList();
    RefreshNotice();
    RefreshPetPosition();
}

void UIChallengeList::RefreshNotice() const {
    const ChallengeRun& run = ChallengeRun::Current();
    const std::string players = std::to_string(std::max(run.CurrChallengeUserCount, 0));
    const int levels = Player() == nullptr ? -1 : Player()->ChallengeLevel.Get();
    const int next = ChallengeManager::GetBand(run.CurrChallengeUserCount, run.MyRank).NextRank;
    const std::string text = levels < 0       ? Get("ChallengeNotice1")
                             : run.MyRank < 1 ? Format("ChallengeNotice2", {players})
                             : run.MyRank == 1
                                 ? Format("ChallengeNotice4", {players})
                                 : Format("ChallengeNotice3", {std::to_string(levels), std::to_string(run.MyRank),
                                                               std::to_string(run.MyRank - next)});
    GetChildComponent<engine::Label>("Notice")->SetText(text);
}

void UIChallengeList::RefreshChances() const {
    GetChildComponent<engine::Label>("ChanceTxt")
        ->SetText(GameUserItemManager::Instance->GetItemCount(PurchasedItem::Item_Challenge));
}

bool UIChallengeList::OnBackKey() {
    // What was paid for begins.
    if (m_isClick || m_isWaitingForExit) return true;
    if (!m_openPanel.empty())
        ClosePanel();
    else
        LeaveToMap({});
    return true;
}

void UIChallengeList::LeaveToMap(engine::Call action) {
    m_isWaitingForExit = true;
    UILoading::ShowLoading(Tied([this, action = std::move(action)] {
        GlobalVars::SetCurAppFlow(TAppFlow::Map);
        ScreenFlow::Current().EnterToMapStep1();
        HideWindow(false);
        HudManager::Current().ShowMapItems();
        UILoading::HideLoading(action);
    }));
}

void UIChallengeList::OnStartClicked() {
    constexpr int RunsWithoutName = 2;
    if (m_isClick) return;
    if (const int today = GlobalVars::TimeNow().DayOfYear(); LocalUser::Current.LastClickChallengeStartDay != today)
        LocalUser::Current.LastClickChallengeStartDay = today;
    GlobalVars::InvokeStarterStep(StarterStep::ClickStartBtn);
    GA::LogEvent("Challenge_Start");
    const bool isNameless = Player() != nullptr && Player()->UserType == KiiUserType::NewAnonymousUser;
    if (ChallengeCourse::Instance->JoinChallengeTimes < RunsWithoutName || !isNameless) return TryToStartChallenge();
    UIChangeName::ShowChangeNameUI(Get("UIChallengeChangeName"), WhileOpen([this] { TryToStartChallenge(); }));
}

template <typename Pay>
void UIChallengeList::Start(const Pay& pay) {
    if (m_isClick || m_isWaitingForExit || GlobalVars::ServerTime().Date() != m_day) return;
    m_isClick = true;
    if (!ChallengeCourse::Instance->Prepare()) {
        m_isClick = false;
        return UIMessageBox::Show(Get("ChallengeNoLevels"), false);
    }
    m_isClick = pay();
}

// A ticket flies to the button. Without one, the price is shown first.
void UIChallengeList::TryToStartChallenge() {
    // The player's own day may have begun meanwhile, and with it comes one.
    ChallengeManager::Instance->RefreshDay();
    RefreshChances();
    if (GameUserItemManager::Instance->GetItemCount(PurchasedItem::Item_Challenge) < 1) return PopStartPanel();
    Start([this] {
        if (!GameUserItemManager::Instance->UseItem(PurchasedItem::Item_Challenge, 1, Source)) return false;
        ChallengeCourse::Instance->KeepEntry();
        RefreshChances();
        mUIObject.Find("FTUEPointer").SetActive(false);
        AgileManager::Mode1("UseChallengeChance")
            ->Image(AgileAtlas::UISingle, "Item_Challenge")
            .FromTo(mUIObject.Find("Chance").Position(), mUIObject.Find("Heart1").Position())
            .OpenEndTrigger()
            .SetTriggers("ChallengeChanceShake", mUIObject.Find("Background"), true)
            .OnTriggerComplete(Tied([this](const std::string&) { StartChallenge(); }))
            .Play();
        return true;
    });
}

void UIChallengeList::PopStartPanel() {
    if (m_isClick || !m_openPanel.empty()) return;
    HudManager::Current().SetShowItem({.bShowCoins = true, .bShowAddBtn = true});
    GetChildComponent<engine::Button>("StartUseCoin")->Owner().Get<engine::Label>("Price")->SetText(Price());
    m_video->Refresh();
    mUIObject.Get<engine::Grid>("Ways")->Reposition();
    OpenPanel(StartPanelName);
    RefreshStartPanel();
    GA::LogEvent("Challenge:PopStartPanel");
}

void UIChallengeList::RefreshStartPanel() const {
    const bool isShown = MustWaitForVideo() && mUIObject.Find("StartWatchVideo").IsActive();
    const auto label = GetChildComponent<engine::Label>("WatchVideoCountDown");
    label->Owner().SetActive(isShown);
    if (isShown)
        label->SetText(Format("UIActivityDrawWatchVideoHint",
                              {CountDownManager::Instance->GetCountDownStr(KEY_WATCH_VIDEO_START,
                                                                           CountDownManager::CountDownType::Local)}));
}

void UIChallengeList::StartWithCoin() {
    if (m_openPanel != StartPanelName) return;
    Start([this] {
        if (!PaymentManager::GetInstance().ConsumeCoins(Price(), Source)) {
            StoreFront::Current().PopUp(StoreTab::COIN, true, Source);
            return false;
        }
        ChallengeCourse::Instance->KeepEntry();
        GameAudio::PlaySound("Purchase");
        ClosePanel();
        StartChallenge();
        return true;
    });
}

// Where no run can begin any more, the video has brought a ticket.
void UIChallengeList::StartByVideo() {
    ChallengeCourse::Instance->KeepEntry();
    LocalUser::Current.LastWatchChallengeVideoTick = GlobalVars::TimeNow().Ticks;
    LocalUser::Current.ChangePayScore(PayScores::WatchRewardedVideo);
    CountDownManager::Instance->StartCountDown(KEY_WATCH_VIDEO_START, PauseAfterVideo(),
                                               CountDownManager::CountDownType::Local);
    GA::LogEvent("Ads:StartChallengeFromRewardedVideo");
    Start([this] {
        ClosePanel();
        StartChallenge();
        return true;
    });
}

void UIChallengeList::StartChallenge() {
    ChallengeCourse::Instance->Begin(Tied([this] { HideWindow(false); }));
}

void UIChallengeList::RefreshPetPosition() {
    const PetManager* const pets = PetManager::Instance;
    if (pets == nullptr) return;
    const bool isOpen = GameEnviroment::Instance().OpenPet;
    const bool comesLater = LocalUser::Current.FinishedStageCount <= LastStageWithoutPets;
    const int places = comesLater || !isOpen ? 0 : LocalUser::Current.ChallengeTakePetCount.Get();
    GetChildComponent<engine::Label>("SelectPetTxt")
        ->SetText(!isOpen ? "" : Get(comesLater ? "ChoosePetForFight1" : "UITitleDetailsPet"));
    mUIObject.Find("Places").SetActive(isOpen);
    for (int slot = 0; slot < PetManager::SlotCount; ++slot) {
        const engine::Ref<engine::Button>& button = m_petPosBtns[static_cast<size_t>(slot)];
        const PetEnum id = pets->PetsUsedInChallenge[static_cast<size_t>(slot)];
        const PetObj* const pet = slot < places ? pets->GetPetObj(id) : nullptr;
        const engine::Object object = button->Owner();
        object.Find("Closed").SetActive(slot >= places);
        object.Find("BlinkAnim").SetActive(slot < places && pet == nullptr);
        object.Find("PetTrans").SetActive(pet != nullptr);
        // The next place can be bought.
        button->SetTakesTaps(places > 0 && slot <= places);
        if (pet == nullptr) continue;
        object.Get<engine::Sprite>("PetTrans")->SetSprite("Block" + std::to_string(static_cast<int>(id)));
        object.Get<engine::Label>("Lv")->SetText(Format("PetLevel", {std::to_string(pet->level)}));
    }
}

void UIChallengeList::OnPopPetList(int slot) {
    if (m_isClick || !m_openPanel.empty()) return;
    if (slot >= LocalUser::Current.ChallengeTakePetCount) return UIBuyPetPosition::BuyPosition(slot);
    m_curSelectPetPosition = slot;
    RefreshSelectPetPanel();
    OpenPanel(PetPanelName);
}

void UIChallengeList::RefreshSelectPetPanel() {
    const engine::Object pattern = mUIObject.Find("PetItem");
    for (const auto& [id, pet] : PetManager::Instance->MyPets) {
        if (pet.petData->canUseInChallenge != 1) continue;
        auto found = std::ranges::find(m_petToSelectBtns, id, &std::pair<PetEnum, engine::Object>::first);
        if (found == m_petToSelectBtns.end()) found = m_petToSelectBtns.insert(found, {id, pattern.CloneInPlace()});
        ShowChoice(found->second, pet);
    }
    pattern.SetActive(false);
    GetChildComponent<engine::Grid>("PetChoices")->Reposition();
    const PetEnum present = PetManager::Instance->PetsUsedInChallenge[static_cast<size_t>(m_curSelectPetPosition)];
    const bool hasPresent = present != PetEnum::None || m_petToSelectBtns.empty();
    OnPetClick(hasPresent ? present : m_petToSelectBtns.front().first);
}

void UIChallengeList::ShowChoice(engine::Object button, const PetObj& pet) {
    const PetEnum id = pet.petData->id;
    const int color = static_cast<int>(pet.petData->collectColor);
    button.SetActive(true);
    button.Get<engine::Button>()->SetClick([this, id] { OnPetClick(id); });
    button.Get<engine::Sprite>("Background")->SetSprite("Block" + std::to_string(static_cast<int>(id)));
    button.Find("Color").SetActive(color > 0);
    if (color > 0) button.Get<engine::Sprite>("Color")->SetSprite("GamePetCollect" + std::to_string(color));
    button.Get<engine::Label>("PetLevelTxt")->SetText(Format("PetLevel", {std::to_string(pet.level)}));
    const bool canGrow = PetManager::Instance->CanLevelUpByPetPoint(id);
    button.Find("LevelUp").SetActive(canGrow);
    const auto level = button.Get<engine::Button>("PetLevel");
    level->SetTakesTaps(canGrow);
    level->SetClick([this, id] {
        ClosePanel();
        UIPetList::SetShowPet(id);
        auto* const list = UIWindowManager::Singleton->GetUIWindow<UIPetList>();
        list->PopUp(true);
        list->SetHideWindowCallback(WhileOpen([this] { OnPopPetList(m_curSelectPetPosition); }));
    });
}

void UIChallengeList::OnPetClick(PetEnum pet) {
    m_curSelectPetID = pet;
    for (const auto& [id, button] : m_petToSelectBtns) button.Find("Select").SetActive(id == pet);
    GetChildComponent<engine::Label>("SkillContent")
        ->SetText(pet == PetEnum::None ? Get("ChoosePetForFight")
                                       : PetManager::Instance->GetPetSkillDescription(pet).current);
}

void UIChallengeList::ConfirmPet() {
    PetManager& pets = *PetManager::Instance;
    if (m_openPanel != PetPanelName) return;
    ClosePanel();
    if (m_curSelectPetID != PetEnum::None && pets.GetUsedIndexInChallenge(m_curSelectPetID) < 0) {
        pets.PetsUsedInChallenge[static_cast<size_t>(m_curSelectPetPosition)] = m_curSelectPetID;
        pets.Save();
    }
    RefreshPetPosition();
}

void UIChallengeList::OpenPanel(const char* name) {
    m_openPanel = name;
    mUIObject.Find("DarkPanel").SetActive(true);
    const engine::Object panel = mUIObject.Find(name);
    panel.SetActive(true);
    panel.Get<engine::TweenScale>()->Restart();
    mUIObject.Find("FTUEPointer").SetActive(false);
}

void UIChallengeList::ClosePanel() {
    if (m_openPanel == StartPanelName) HudManager::Current().HideAllItem(false);
    m_openPanel.clear();
    for (const char* name : {StartPanelName, PetPanelName, "DarkPanel"}) mUIObject.Find(name).SetActive(false);
    mUIObject.Find("FTUEPointer").SetActive(LocalUser::Current.HasPassedChallenge[0] == 0);
}
