/*
 * Leads a log-in from the social platform to the back end, as a machine of states that
 * ChangeSDKState guards and Enter acts on. Login starts it with LoginingToSDK; the adapter then
 * delivers the identity through FillUserData and asks for LoginingToKii, where LoginToKii waits
 * for the back end and BindToCloudServer ties the identity to the account. It ends in Success or
 * Failed, and EndRequest tells the one who asked. An identity that the platform still knows but
 * the back end hasn't taken is marked by m_isUnbound, and Update binds it without a window. Update
 * has to be called regularly, as it also ends the wait for the back end.
 */
#include "social/SocialLoginManager.h"

#include "cloud/CloudLoginManager.h"
#include "cloud/CloudStore.h"
#include "cloud/HeadPictures.h"
#include "core/Attribution.h"
#include "core/DB.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ScreenFlow.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "map/MapController.h"
#include "map/MapRoles.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "profile/PlayerRecord.h"
#include "social/FBLoginAdapter.h"
#include "social/RankManager.h"
#include "social/UISocialLoginConnect.h"
#include "ui/HudManager.h"
#include "ui/MapPopManager.h"
#include "ui/UILoading.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr const char *TypeKey = "LoginType", *StateKey = "LoginState";

std::string OfChannel(const char* key) {
    return GameEnviroment::Instance().GetSDKName() + key;
}

const char* NameOf(SocialLoginState state) {
    // The state's value is the index, so the names must stand in the order of the enum, and a new
    // state needs its name at the same place.
    constexpr const char* Names[] = {"UnLogin", "Failed", "LoginingToSDK", "LoginingToKii", "Success"};
    return Names[static_cast<int>(state)];
}

}  // namespace

std::unique_ptr<SocialLoginAdapter> SocialLoginManager::MakeAdapter() {
    if (SocialPlatform::Current().Exists()) return std::make_unique<FBLoginAdapter>();
    return std::make_unique<EmptyAdapter>();
}

SocialLoginManager::SocialLoginManager() {
    if (Instance != nullptr) throw engine::Error("there is a social log-in already");
    Instance = this;
    Take();
    LocalUser::HasSocialLogin = [] { return Instance != nullptr && Instance->m_state == SocialLoginState::Success; };
    // This is what FillUserData stored in an earlier run, so the identity is there before the
    // platform has answered anything.
    m_myInfo = {DB::GetString(KeyOf("_NickName")), DB::GetString(KeyOf("_Id")), DB::GetString(KeyOf("_HeadUrl"))};
    if (!HasLogined()) return;
    // A log-in that the local mode has kept is bound once.
    const bool isNewInLocalMode = FBLoginAdapter::IsLocal() && !FBLoginAdapter::IsBoundLocally;
    if (isNewInLocalMode) FBLoginAdapter::IsBoundLocally = true;
    // The platform's log-in alone isn't enough: m_boundId holds the id that the back end took
    // last. Where the two differ, the state stays UnLogin, and Update starts the binding as soon
    // as the back end is logged in.
    m_isUnbound = isNewInLocalMode || m_boundId.Get() != GetSocialLoginID();
    if (m_isUnbound) return;
    m_state = SocialLoginState::Success;
    UISocialLoginConnect::PromiseReward();
}

SocialLoginManager::~SocialLoginManager() {
    Instance = nullptr;
}

bool SocialLoginManager::HasCreatedSocialLoginAdapter() const {
    return dynamic_cast<const EmptyAdapter*>(m_curLoginAdapter.get()) == nullptr;
}

bool SocialLoginManager::HasLogined() const {
    return HasCreatedSocialLoginAdapter() && m_curLoginAdapter->IsAuthorizedValid();
}

int SocialLoginManager::AdapterLoginType() {
    return DB::GetInt(OfChannel(TypeKey), StoredPlatform);
}

std::string SocialLoginManager::Token() const {
    const auto token = SocialPlatform::Current().CurrentToken();
    return token ? token->Text : "";
}

// The back end has refused the identity, or there is none.
void SocialLoginManager::CancelSDKLogin() {
    // From Success the change of state does the work, as Enter logs out of the platform for
    // Failed. In other states only the adapter is told, and m_state stays as it is.
    if (m_state == SocialLoginState::Success) return ChangeSDKState(SocialLoginState::Failed);
    m_curLoginAdapter->CancelAuthorize();
}

void SocialLoginManager::Login(engine::Call sucFunc, engine::Call failedFunc, int loginPlatform) {
    if (!HasCreatedSocialLoginAdapter()) return;
    BackEnd& backEnd = BackEnd::Current();
    if (backEnd.CurrLoginState() == KiiLoginState::LoginFailed) backEnd.AutoLogin();
    // A negative platform stands for the one stored by the last log-in, or StoredPlatform where
    // there is none.
    m_loginPlatform = loginPlatform < 0 ? AdapterLoginType() : loginPlatform;
    if (m_state != SocialLoginState::UnLogin && m_state != SocialLoginState::Failed) return;
    // Platform and back end agree already, so the state is set directly. ChangeSDKState would run
    // OnSuccess, with its refresh of the map and its reward, once more.
    if (HasLogined() && m_boundId.Get() == GetSocialLoginID() &&
        backEnd.CurrLoginState() == KiiLoginState::LoginSuccess) {
        engine::Log::Info("[socialLogin] login success!");
        GlobalVars::GiveFacebookGold = 0;
        m_state = SocialLoginState::Success;
        return;
    }
    // After a failure the platform is asked anew, even where it still knows the player.
    if (HasLogined() && m_state != SocialLoginState::Failed) return ChangeSDKState(SocialLoginState::LoginingToKii);

    m_needWaittingKii = false;
    engine::Log::Info(std::string("[socialLogin] login state = ") + NameOf(m_state));
    auto* window = UIWindowManager::Singleton->GetUIWindow<UISocialLoginConnect>();
    // The two functions are stored before the change of state, which calls Authorize: an answer
    // that came at once would otherwise find none to run.
    m_loginSucFunc = std::move(sucFunc);
    m_loginFailedFunc = std::move(failedFunc);
    ChangeSDKState(SocialLoginState::LoginingToSDK);
    window->PopUp(false);
}

void SocialLoginManager::FillUserData(const std::string& nickName, const std::string& id, const std::string& headUrl) {
    engine::Log::Info("[Social] id:" + id + "  nickName:" + nickName + "  headUrl:" + headUrl);
    m_myInfo = {nickName, id, headUrl};
    DB::SetString(KeyOf("_Id"), id);
    DB::SetString(KeyOf("_NickName"), nickName);
    DB::SetString(KeyOf("_HeadUrl"), headUrl);
}

void SocialLoginManager::ChangeSDKState(SocialLoginState state) {
    engine::Log::Info(std::string("Change to ") + NameOf(state) + " " +
                      engine::Time::Now().Format("MM/dd/yyyy HH:mm:ss"));
    // A finished log-in isn't bound again by a repeated answer of the platform.
    if (m_state == SocialLoginState::Success && state == SocialLoginState::LoginingToKii) return;
    if (m_state == SocialLoginState::Failed) {
        m_needWaittingKii = false;
        // After a failure only a new request counts. If the wait has timed out and the adapter
        // then asks for LoginingToKii, that is logged and dropped. A second Failed is dropped as
        // well, so the failure isn't handled twice.
        if (state != SocialLoginState::LoginingToSDK)
            return engine::Log::Info(std::string("[socialLogin]Can only change to LoginingToSDK from failed state") +
                                     NameOf(state));
        AdapterLoginResult = false;
    }
    // This runs before m_state changes: what OnLoginSuccess calls still sees the old state, but
    // AdapterLoginResult is true by then.
    if (state == SocialLoginState::Success && m_state != SocialLoginState::Success) {
        AdapterLoginResult = true;
        OnLoginSuccess();
    }
    // The state must be set before Enter, which may change it again from inside: LoginToKii can
    // fail at once and set Failed, and setting the state afterwards would overwrite that.
    m_state = state;
    Enter(state);
    UISocialLoginConnect::RefreshLoginingState();
}

void SocialLoginManager::Enter(SocialLoginState state) {
    switch (state) {
        case SocialLoginState::Failed:
            engine::Log::Info("[socialLogin]failed!");
            m_curLoginAdapter->CancelAuthorize();
            EndRequest(false);
            break;
        case SocialLoginState::LoginingToSDK:
            engine::Log::Info("[socialLogin]Request Authroize");
            GA::LogEvent("SocialLogin:Request Login");
            m_curLoginAdapter->Authorize(m_loginPlatform);
            break;
        case SocialLoginState::LoginingToKii:
            return LoginToKii();
        case SocialLoginState::Success:
            return OnSuccess();
        case SocialLoginState::UnLogin:
            break;
    }
}

// A later end is another log-in's, for which nobody here waits.
void SocialLoginManager::EndRequest(bool hasSucceeded) {
    // Both functions are taken out before one runs, so each request is answered once, and a new
    // Login started from within can store its own.
    const engine::Call onSuccess = std::exchange(m_loginSucFunc, {}), onError = std::exchange(m_loginFailedFunc, {});
    (hasSucceeded ? onSuccess : onError)();
}

void SocialLoginManager::Fail(const char* event) {
    GA::LogEvent(event);
    ChangeSDKState(SocialLoginState::Failed);
}

void SocialLoginManager::LoginToKii() {
    if (m_myInfo.Id.empty()) return Fail("SocialLogin:User Data Error");
    // The platform's type is stored at the first entry only; when Update comes back after a wait,
    // m_needWaittingKii is still true and this is skipped.
    if (!m_needWaittingKii) {
        DB::SetInt(OfChannel(TypeKey), m_loginPlatform);
        DB::SetInt(OfChannel(StateKey), 1);
    }
    const KiiLoginState state = BackEnd::Current().CurrLoginState();
    // The flag takes its new value while the old one tells whether the wait begins now. First
    // entry during Logining: false becomes true, and the clock starts. Entry from Update once the
    // back end is done: true becomes false, and the state decides between binding and failure. An
    // entry in the middle of a wait leaves the clock alone, so it can't put off the time-out.
    const bool isNewWait = !std::exchange(m_needWaittingKii, state == KiiLoginState::Logining);
    if (state == KiiLoginState::LoginSuccess) return BindToCloudServer();
    if (state != KiiLoginState::Logining) return Fail("SocialLogin:Cloud Login Faile");
    if (isNewWait) m_curLoginStateStartTime = engine::Time::SinceStart();
}

void SocialLoginManager::Update() {
    constexpr double LongestWait = 40;
    // This binds an identity left over from an earlier run or a failed try. The change leaves
    // UnLogin, so the next call doesn't start it again.
    if (m_isUnbound && m_state == SocialLoginState::UnLogin &&
        BackEnd::Current().CurrLoginState() == KiiLoginState::LoginSuccess)
        ChangeSDKState(SocialLoginState::LoginingToKii);
    if (!m_needWaittingKii) return;
    // Entering LoginingToKii a second time is intended: LoginToKii looks at the back end anew and
    // goes on from there.
    if (BackEnd::Current().CurrLoginState() != KiiLoginState::Logining)
        return ChangeSDKState(SocialLoginState::LoginingToKii);
    if (engine::Time::SinceStart() - m_curLoginStateStartTime <= LongestWait) return;
    GA::LogEvent("SocialLogin:Time out");
    engine::Log::Info("[socialLogin]time out!");
    ChangeSDKState(SocialLoginState::Failed);
}

void SocialLoginManager::OnPause() {
    engine::Log::Info("Social Login Pause");
    m_pauseTime = engine::Time::SinceStart();
}

void SocialLoginManager::OnResume() {
    const double pause = engine::Time::SinceStart() - m_pauseTime;
    engine::Log::Info("[socialLogin]resume time delay " + std::to_string(pause));
    // Time in the background doesn't count against the wait. One that began at 100, with a pause
    // from 110 to 170, gets 160 as its start and times out after 200, not after 140.
    m_curLoginStateStartTime += pause;
    // This is the new try after OnNotBound, which has cleared the mark; Update takes it up if the
    // platform still knows the player.
    if (m_state == SocialLoginState::UnLogin) m_isUnbound = HasLogined();
}

// An account that has this name already pays no reward, unless it was this device that gave it the name, and then
// didn't hear of it.
void SocialLoginManager::BindToCloudServer() {
    CloudLoginManager& login = *CloudLoginManager::Instance;
    const CloudGameUser& user = *login.CurrentUser();
    if (user.UserId().empty()) {
        engine::Log::Error("the account has no id to bind a player to");
        return ChangeSDKState(SocialLoginState::Failed);
    }
    // The social id serves as the account's name, so equal names mean that the binding is done and
    // nothing has to be registered.
    if (user.Account() == m_myInfo.Id) {
        GA::LogEvent("SocialLogin:DirectLogin");
        if (!login.TakeUnheardBinding(m_myInfo.Id)) GlobalVars::GiveFacebookGold = 0;
        return OnBound();
    }
    GA::LogEvent("SocialLogin:StartBind");
    login.RegeisterToLoginWithSocial(m_myInfo.Id, m_myInfo.NickName, Tied([this] {
                                         GA::LogEvent("SocialLogin:Logined");
                                         Attribution::Track("SocialLogin");
                                         OnBound();
                                     }),
                                     Tied([this] {
                                         GA::LogEvent("SocialLogin:RegisterToKiiFailed");
                                         OnNotBound();
                                     }));
}

// Where nobody waits for it, the next start or return tries again.
void SocialLoginManager::OnNotBound() {
    // The old mark tells who is concerned. A log-in that was asked for fails through
    // ChangeSDKState, which informs the caller and logs out of the platform. A quiet one goes back
    // to UnLogin directly, which keeps the platform's log-in for the next try; with its mark
    // cleared, Update doesn't repeat it at once.
    if (!std::exchange(m_isUnbound, false)) return ChangeSDKState(SocialLoginState::Failed);
    m_state = SocialLoginState::UnLogin;
}

void SocialLoginManager::OnBound() {
    // From here on, the next start finds the stored id equal to the platform's and goes straight
    // to Success.
    m_boundId = m_myInfo.Id;
    m_isUnbound = false;
    // A name that the player has typed stays.
    if (LocalUser::Current.IsDefaultName()) LocalUser::Current.DisplayName = m_myInfo.NickName;
    // Name and head are dealt with before Success, whose OnSuccess redraws the head on the map,
    // and before the upload of the player's data.
    CopyHead();
    ChangeSDKState(SocialLoginState::Success);
    BackEnd::Current().UploadUserData();
}

// Others see a copy of the picture, which lies on the back end.
void SocialLoginManager::CopyHead() const {
    const std::string& address = m_myInfo.PlatformHeadUrl;
    if (address.empty()) return;
    // An address with "kii" in it is taken for a copy on the back end. Then the picture is only
    // fetched to be set as the player's head; otherwise SaveHeadImg gets the platform's address.
    // Without an address nothing changes.
    if (CloudLoginManager::Instance->CurrentUser()->HeadUrl.Get().find("kii") != std::string::npos)
        return HeadPictures::DownLoadHead(address, engine::Free([](engine::TexturePtr picture) {
                                              if (picture) HeadPictures::SetMyHeadImg(std::move(picture));
                                          }));
    HeadPictures::SocialHeadUrl = address;
    HeadPictures::SaveHeadImg(address, {});
}

void SocialLoginManager::OnSuccess() {
    engine::Log::Info("[socialLogin]Login Suc");
    m_curLoginAdapter->SaveAuthorizeState();
    if (MapController::Instance != nullptr) {
        MapController::Instance->RefreshMapStages();
        MapController::Instance->RefreshMyHead();
    }
    // The loaded ranking dates from before this log-in, so the next check has to load it anew.
    if (RankManager::Instance != nullptr) RankManager::Instance->ClearCache();
    EndRequest(true);
    // Whoever has asked may have closed the window that pays.
    UISocialLoginConnect::PromiseReward();
}

void SocialLoginManager::RefreshLoginBtn(engine::Object button) const {
    if (const auto background = button.Get<engine::Sprite>("Background")) background->SetSprite("BtnFacebook");
    if (const auto text = button.Get<engine::Label>("SocialText"))
        text->SetText(engine::Localization::Get(m_curLoginAdapter->IsAuthorizedValid() ? "Logout" : "Login"));
    UIToolkits::SetActive(button.Find("Icon"), false);
}

// What LogOut and ResetAccountToNewUser share. The state is set directly, so no waiting function
// runs and nothing counts as a failure. Without m_boundId, a later log-in with the same identity
// has to be bound again.
void SocialLoginManager::ForgetPlayer() {
    m_state = SocialLoginState::UnLogin;
    m_boundId = "";
    GlobalVars::GiveFacebookGold = 0;
    for (const char* key : {TypeKey, StateKey}) DB::DeleteKey(OfChannel(key));
    m_curLoginAdapter->CancelAuthorize();
    CloudLoginManager::Instance->LogOut();
    CloudStore::ClearLocalProgress();
    HeadPictures::Forget(false);
}

void SocialLoginManager::LogOut() {
    ForgetPlayer();
    LocalUser::Current.GameStatistics = nullptr;
    // The deletions must be saved before the app is asked to quit, so that the next start doesn't
    // find the old player.
    DB::Save();
    engine::MainLoop::RequestQuit();
}

void SocialLoginManager::ResetAccountToNewUser() {
    // Here the app goes on running. The new log-in has to come after ForgetPlayer, which logs the
    // old account out.
    PlayerRecord::Replace([this] { ForgetPlayer(); });
    CloudLoginManager::Instance->AutoLogin();
}

void SocialLoginManager::LogOutToLoginUI(engine::Call shown) {
    constexpr const char* Title = "UILogin";
    UILoading::ShowLoading(Tied([shown] {
        if (GameEnviroment::Instance().CheckIsSDK("wechat")) DB::DeleteAll();
        // If the title is already open, only the loading screen is taken away again. In both cases
        // the caller is told last, when the title can be seen.
        if (!MapWindows::IsVisible(Title)) {
            UIWindow::ClosePopUp();
            HudManager::Current().HideAllItem(false);
            MapTutorials::Current().LoadMapFtue();
            ScreenFlow::Current().BackToTitle();
        }
        UILoading::HideLoading();
        shown();
    }));
}
