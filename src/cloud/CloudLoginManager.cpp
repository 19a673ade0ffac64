#include "cloud/CloudLoginManager.h"

#include "cloud/CloudStore.h"
#include "core/DB.h"
#include "engine/base/Errors.h"
#include "profile/LocalUser.h"

CloudLoginManager::CloudLoginManager() {
    if (Instance != nullptr) throw engine::Error("there is a log-in already");
    Instance = this;
    Take();
}

CloudLoginManager::~CloudLoginManager() {
    Instance = nullptr;
}

void CloudLoginManager::ChangeLoginState(KiiLoginState state) {
    m_state = state;
    OnLoginStateChange(state);
}

void CloudLoginManager::AutoLogin() {}
void CloudLoginManager::RetryAutoLogin() {}

void CloudLoginManager::OffLineMode() {
    m_state = KiiLoginState::OffLine;
}

void CloudLoginManager::LogOut() {
    m_user = std::make_shared<CloudGameUser>();
    m_flow = KiiLoginFlow::None;
    ChangeLoginState(KiiLoginState::UnLogin);
}

void CloudLoginManager::UploadUserData(engine::Call, engine::Call onError) {
    if (onError) onError();
}

void CloudLoginManager::RegeisterToLoginWithSocial(const std::string&, const std::string&, engine::Call,
                                                   engine::Call onError) {
    if (onError) onError();
}

bool CloudLoginManager::ChangeName(const std::string& name) {
    if (name.empty() || (!IsLoggedIn() && m_state != KiiLoginState::OffLine)) return false;
    LocalUser::Current.DisplayName = name;
    m_user->SetDisplayName(name);
    m_user->UserType = KiiUserType::NameChangedUser;
    return true;
}

bool CloudLoginManager::ChangeHead() {
    return false;
}

void CloudLoginManager::RefreshMyPublicData() const {
    if (IsLoggedIn()) CloudStore::RefreshPublicData(m_user, {}, {});
}
