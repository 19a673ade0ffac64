#include "social/SocialRoom.h"

#include "core/GameEnviroment.h"
#include "engine/services/Files.h"
#include "social/LocalPlatform.h"
#include "social/UIChangeName.h"
#include "social/UIFacebookConnect.h"
#include "social/UIFacebookPop.h"
#include "social/UIFacebookSwitchNotice.h"
#include "social/UINeedLogin.h"
#include "social/UINewInviteFriends.h"
#include "social/UISocialLoginConnect.h"
#include "social/UISocialLogout.h"
#include "ui/UIWindowManager.h"

namespace {

class SocialRoom : public Room {
public:
    SocialRoom() {
        UIWindowManager::AddClass<UIChangeName>();
        UIWindowManager::AddClass<UIFacebookConnect>();
        UIWindowManager::AddClass<UIFacebookPop>();
        UIWindowManager::AddClass<UIFacebookSwitchNotice>();
        UIWindowManager::AddClass<UINeedLogin>();
        UIWindowManager::AddClass<UINewInviteFriends>();
        UIWindowManager::AddClass<UISocialLoginConnect>();
        UIWindowManager::AddClass<UISocialLogout>();
        const std::string& person = GameEnviroment::Instance().person;
        if (person.empty()) return;
        m_platform = std::make_unique<LocalPlatform>(person, engine::Files::ProfileFolder() / "platform.json");
        m_platform->Take();
    }

private:
    std::unique_ptr<LocalPlatform> m_platform;
};

}  // namespace

std::unique_ptr<Room> StartSocial() {
    return std::make_unique<SocialRoom>();
}
