/*
 * Lets the player choose a name and a head, or take both from the social platform.
 * ShowChangeNameUI stores the reason, the callback and the kind of name wanted before the window
 * opens, because OnShow reads them to fill it. While he types, the OK button follows the length of
 * the text; Submit then checks the trimmed name more strictly and stores name and head together.
 * The callback runs only at the end of a successful Submit, and OnHide drops it in all other
 * cases.
 */
#include "social/UIChangeName.h"

#include <algorithm>

#include "cloud/CloudLoginManager.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/TitleTraits.h"
#include "engine/base/Text.h"
#include "engine/scene/Button.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "map/MapController.h"
#include "profile/LocalUser.h"
#include "profile/PlayerRecord.h"
#include "social/FBLoginAdapter.h"
#include "social/RankManager.h"
#include "social/SocialLoginManager.h"
#include "ui/PlayerName.h"
#include "ui/UIWindowManager.h"

using engine::Localization::Get;

namespace {

constexpr int ShortestName = 4;

// Counts letters, not bytes: ReadLetter moves `place` past a whole letter, so a name of four
// letters with two bytes each counts as 4, not 8.
int LettersOf(std::string_view text) {
    int count = 0;
    for (size_t place = 0; place < text.size(); ++count) engine::ReadLetter(text, place);
    return count;
}

}  // namespace

void UIChangeName::ShowChangeNameUI(const std::string& str, engine::Call callback, Wanted wanted) {
    auto* window = UIWindowManager::Singleton->GetUIWindow<UIChangeName>();
    window->GetChildComponent<engine::Label>("MessageLabel")->SetText(str);
    window->m_callback = std::move(callback);
    window->m_wanted = wanted;
    window->PopUp(true);
}

void UIChangeName::OnCreate() {
    UIWindow::OnCreate();
    m_nameTxt = GetChildComponent<engine::TextInput>("NameTxt");
    m_nameTxt->SetChange([this](const std::string&) { RefreshOKBtnState(); });
    m_socialLoginBtn = mUIObject.Find("SocialLoginBtn");
    AddButtonClick("OKBtn", [this] { Submit(); });
    AddButtonClick("SocialLoginBtn", [this] { LogInSocially(); });
    AddButtonClick("CancelBtn", [this] { Close(); });
    m_heads = HeadChoice::Make(mUIObject.Find("Head1"), 3, TitleTraits::Current().HeadStep,
                               [this](int index) { SelectHead(index); });
}

void UIChangeName::OnShow() {
    UIWindow::OnShow();
    LocalUser& user = LocalUser::Current;
    if (user.LocalHead->empty()) user.LocalHead = "1";
    // A picture's address marks none.
    SelectHead(engine::ParseNumber<int>(user.LocalHead.Get()).value_or(0) - 1);
    // SelectHead has just overwritten m_headNum. For a picture's address the index is 0 - 1 = -1,
    // which marks no head and leaves "0" behind. Putting the stored value back keeps the picture
    // if the player changes only his name.
    m_headNum = user.LocalHead;
    m_nameTxt->SetText(m_wanted == Wanted::OwnName && user.IsDefaultName() ? "" : user.GetDisplayName());
    m_nameTxt->Replaces = user.IsDefaultName();  // nobody wants to delete it first
    m_nameTxt->Focus();
    RefreshOKBtnState();
    m_socialLoginBtn.SetActive(HasSocialButton());
    if (SocialLoginManager::Instance != nullptr) SocialLoginManager::Instance->RefreshLoginBtn(m_socialLoginBtn);
    GetChildComponent<engine::Grid>("Actions")->Reposition();
}

void UIChangeName::OnHide() {
    UIWindow::OnHide();
    // Whoever closes the window without a new name must not set off the waiting action, nor may it
    // be left over for the next opening.
    m_callback = {};
}

bool UIChangeName::HasSocialButton() {
    const SocialLoginManager* login = SocialLoginManager::Instance;
    // A local platform on which nobody has logged in before offers no button.
    const bool isClosed = FBLoginAdapter::IsLocal() && FBLoginAdapter::LastId->empty();
    return login != nullptr && login->HasCreatedSocialLoginAdapter() && !login->HasLogined() && !isClosed;
}

void UIChangeName::SelectHead(int index) {
    for (int i = 0; i < HeadChoice::Count; ++i) {
        // The chosen head takes no taps; all others do. With an index of -1 every head can be
        // tapped.
        m_heads[i].Get<engine::Button>()->SetTakesTaps(i != index);
        m_heads[i].Find("selected").SetActive(i == index);
    }
    // Heads are stored from 1 on, as text: index 0 becomes "1". OnShow subtracts the 1 again.
    m_headNum = std::to_string(index + 1);
}

void UIChangeName::Tell(const char* text) const {
    GetChildComponent<engine::Label>("EnterNameLabel")->SetText(Get(text));
}

void UIChangeName::RefreshOKBtnState() const {
    const bool isLongEnough = LettersOf(m_nameTxt->Text()) >= ShortestName;
    GetChildComponent<engine::Button>("OKBtn")->SetEnabled(isLongEnough);
    Tell(isLongEnough ? "UIEnterName" : "UINameLimit");
}

// Names that would speak for the game, and words that nobody wants to read.
bool UIChangeName::IsRefused(std::string name) const {
    constexpr std::string_view Taken[] = {"anonymous user", "admin", "administrator"};
    // Must come before the change to small letters, since the game's own names are compared as
    // they are written. Under AnyName such a name passes.
    if (m_wanted == Wanted::OwnName && LocalUser::IsDefaultName(PlayerName(name))) return true;
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
    // The taken names must match as a whole, the word may stand anywhere: "Admin" is refused,
    // "Admins" is not.
    return std::ranges::find(Taken, name) != std::end(Taken) || name.find("fuck") != std::string::npos;
}

void UIChangeName::Submit() {
    const std::string name(engine::Trim(m_nameTxt->Text()));
    if (name.empty() || name == Get("UINameInvalid")) return;
    // The button counts spaces at the ends, this line does not, and so it allows one letter less:
    // "Bob " has 4 letters and enables the button, and its trimmed 3 still pass. "Al  " leaves 2
    // and is refused.
    if (LettersOf(name) < ShortestName - 1 || IsRefused(name) || name == Get("UINameLimit"))
        return Tell("UINameInvalid");
    CloudLoginManager* login = CloudLoginManager::Instance;
    // If this fails, the window stays open with its text, and the head is left unchanged too.
    if (login == nullptr || !login->ChangeName(name)) return Tell("Can't connect server!");
    LocalUser::Current.LocalHead = m_headNum;
    login->ChangeHead();
    login->UploadUserData();
    if (MapController::Instance != nullptr) MapController::Instance->RefreshMySocialHead();
    // Taken out before Close, because OnHide empties m_callback.
    const engine::Call callback = std::exchange(m_callback, {});
    Close();
    PlayerRecord::TellOfChanges();
    callback();
}

// The name comes from there, and the window that shows how the log-in goes takes this one's place.
void UIChangeName::LogInSocially() const {
    // The button shows only if HasSocialButton has found an Instance, so there is no test here.
    // The call on success captures nothing of this window, which may be gone by then.
    SocialLoginManager::Instance->Login(
        [] {
            ClosePopUp();
            PlayerRecord::TellOfChanges();
            // This may be another account, in another room.
            if (GlobalVars::CurAppFlow() == TAppFlow::ChallengeScreen && RankManager::Instance != nullptr)
                RankManager::Instance->InitChallengeData([] { PlayerRecord::TellOfChanges(); },
                                                         [] { PlayerRecord::TellOfChanges(); });
        },
        {});
}
