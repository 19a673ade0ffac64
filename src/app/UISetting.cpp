#include "app/UISetting.h"

#include "app/RewardCodes.h"
#include "cloud/CloudLoginManager.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LoginState.h"
#include "engine/base/Log.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "levelui/UIHowToPlay.h"
#include "notices/GDPRManager.h"
#include "notices/HelpDesk.h"
#include "notices/UIContactUs.h"
#include "social/SocialLoginManager.h"
#include "social/UISocialLogout.h"
#include "ui/LayoutParts.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

using engine::Localization::Get;

namespace {

bool SwitchPush() {
    GlobalVars::UsePush = GlobalVars::UsePush == 1 ? 0 : 1;
    return GlobalVars::UsePush == 1;
}

bool SwitchEffects() {
    return GlobalVars::UseShaderEffects = !GlobalVars::UseShaderEffects;
}

bool SwitchConsent() {
    GDPRManager::SetGDPR(!GDPRManager::UseGDPR);
    return GDPRManager::UseGDPR;
}

void ShowVideo(const char* logged) {
    if (!GlobalVars::Ads().CanPlayVideo()) engine::Log::Info(logged);
    engine::Log::Info("Show Video AD");
    GlobalVars::Ads().ShowVideo([] { engine::Log::Info("VideoAD reward"); });
}

}  // namespace

void UISetting::OnCreate() {
    UIWindow::OnCreate();
    mUIObject.Find("Android").SetActive(true);
    m_openPush = BindSwitch("OpenPushBtn", SwitchPush);
    m_openEffect = BindSwitch("OpenEffectBtn", SwitchEffects);
    m_music = BindSwitch("MusicBtn", GameAudio::SwitchMusic);
    m_sound = BindSwitch("SoundBtn", GameAudio::SwitchSounds);
    m_gdprBtn = BindSwitch("GDPRBtn", SwitchConsent);
    m_rewordCodeTxt = mUIObject.Get<engine::TextInput>("RewordCodeTxt");
    mUIObject.Get<engine::Label>("Version")->SetText(Get("VersionInfo", {GameEnviroment::Instance().VersionString}));
    AddButtonClick("Version", [this] { OpenDev(); });
    AddButtonClick("HelpBtn", [] { UIWindowManager::Singleton->GetUIWindow<UIHowToPlay>()->PopUp(true); });
    AddButtonClick("ReportBtn", [] { UIWindowManager::Singleton->GetUIWindow<UIContactUs>()->PopUp(false); });
    AddButtonClick("SocialLoginBtn", [] { UIWindowManager::Singleton->GetUIWindow<UISocialLogout>()->PopUp(true); });
    AddButtonClick("RewordCodeBtn", [this] { SendRewardCode(); });
    AddButtonClick("CloseBtn", [this] {
        Close();
        if (GameEnviroment::Instance().TestAD) ShowVideo("Video Not Ready");
    });
    BindTestButtons();
}

void UISetting::BindTestButtons() {
    const auto bind = [this](const char* name, void (*action)()) {
        if (mUIObject.Find(name)) AddButtonClick(name, action);
    };
    bind("VideoADBtn", [] { ShowVideo("VideoAD Not Ready"); });
    bind("InsAdBtn", [] {
        if (!GlobalVars::Ads().IsInsertADReady()) engine::Log::Info("InsertAD Not Ready");
        engine::Log::Info("Show InsertAD");
        GlobalVars::Ads().ShowInsertAD(false, "");
    });
    bind("GiftAdBtn", [] {
        if (!GlobalVars::Ads().IsGiftAdAvailable()) engine::Log::Info("GiftAD Not Ready");
        engine::Log::Info("Show Gift AD");
        GlobalVars::Ads().ShowGiftAd([] { engine::Log::Info("GiftAD reward"); });
    });
}

engine::Ref<engine::Sprite> UISetting::BindSwitch(const char* name, bool (*turn)()) {
    const engine::Object button = mUIObject.Find(name);
    if (!button) return {};
    const engine::Ref<engine::Sprite> sprite = button.Get<engine::Sprite>();
    UIToolkits::AddChildComponentMouseClick(button, [sprite, turn] { ShowSwitch(sprite, turn()); });
    return sprite;
}

void UISetting::ShowSwitch(const engine::Ref<engine::Sprite>& button, bool isOn) {
    if (button) button->SetSprite(isOn ? "switch-on" : "switch-off");
}

void UISetting::OnShow() {
    UIWindow::OnShow();
    const GameEnviroment& build = GameEnviroment::Instance();
    ShowSwitch(m_openPush, GlobalVars::UsePush == 1);
    ShowSwitch(m_openEffect, GlobalVars::UseShaderEffects);
    ShowSwitch(m_music, GlobalVars::UseMusic);
    ShowSwitch(m_sound, GlobalVars::UseSFX);
    ShowSwitch(m_gdprBtn, GDPRManager::UseGDPR);
    mUIObject.Find("ConsentRow").SetActive(GDPRManager::IsEuropn());
    mUIObject.Find("ReportBtn").SetActive(HelpDesk::Exists());
    UIToolkits::SetActive(mUIObject.Find("TestAds"), build.TestAD && !build.AdsPlatform.empty());
    mUIObject.Find("RewardCode").SetActive(build.UseRewardCode);
    m_rewordCodeTxt->Hint = Get("UITitleRewardCode");
    m_rewordCodeTxt->SetText("");
    ShowAccount();
    Arrange();
}

void UISetting::Arrange() const {
    constexpr float Frame = 24, Below = 50;
    const auto board = GetChildComponent<FittedBoard>("Android");
    GetChildComponent<engine::Sprite>("Inset")->SetHeight(GetChildComponent<engine::Grid>("Switches")->Size().y +
                                                          Frame);
    GetChildComponent<engine::Grid>("Switches")->Reposition();
    board->Fit();
    mUIObject.Find("TestAds").SetLocalY(-board->Height() - Below);
}

// The number by which friends and the support find the player, and the way out for those who have logged in.
void UISetting::ShowAccount() const {
    const CloudLoginManager* cloud = CloudLoginManager::Instance;
    const Language language = GameEnviroment::Instance().CurLanguage;
    const bool isChinese = language == Language::Chinese || language == Language::ChineseTraditional;
    const bool hasNumber = cloud != nullptr && cloud->IsLoggedIn();
    GetChildComponent<engine::Label>("UserID")->SetText(
        hasNumber ? (isChinese ? "账号：" : "UserID = ") + std::to_string(cloud->CurrentUser()->NumberId()) : "");

    const SocialLoginManager* social = SocialLoginManager::Instance;
    const engine::Object button = mUIObject.Find("SocialLoginBtn");
    button.SetActive(social != nullptr && social->HasLogined());
    if (button.IsActive()) social->RefreshLoginBtn(button);
}

void UISetting::OpenDev() const {
    if (!GameEnviroment::Instance().OpenDevModeOnMobile) return;
    if (UIWindow* panel = UIWindowManager::Singleton->OpenByName("UIDevelopControl"))
        LoginState::Instance->PopUpWindow(panel);
}

void UISetting::SendRewardCode() const {
    std::string code = m_rewordCodeTxt->Text();
    std::ranges::transform(code, code.begin(), [](unsigned char letter) { return std::toupper(letter); });
    ClosePopUp();
    RewardCodes::Send(code);
}
