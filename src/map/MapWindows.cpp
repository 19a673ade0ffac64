#include "map/MapWindows.h"

#include "cloud/UIConnectWaitting.h"
#include "map/MapRoles.h"
#include "ui/MapPopManager.h"
#include "ui/MapVisit.h"
#include "ui/UIWindowManager.h"

bool MapWindows::Exists(const std::string& name) {
    return UIWindowManager::Exists(name);
}

bool MapWindows::IsVisible(std::string_view name) {
    return UIWindowManager::Singleton->IsVisible(name);
}

bool MapWindows::IsPopUpOpen() {
    return MapPopManager::IsPopUpOpen();
}

bool MapWindows::Queue(const std::string& name, int slot) {
    return Exists(name) && MapPopManager::SetPopWindowInMap(UIWindowManager::Singleton->OpenByName(name), slot);
}

bool MapWindows::Remind(const std::string& name, int slot) {
    return Exists(name) && MapVisit::Remind(UIWindowManager::Singleton->OpenByName(name), slot);
}

bool MapWindows::Invite(const std::string& name) {
    return Exists(name) && MapVisit::Invite(UIWindowManager::Singleton->OpenByName(name), OfferSlot);
}

void MapWindows::Withdraw(const std::string& name) {
    if (Exists(name)) MapPopManager::Withdraw(UIWindowManager::Singleton->OpenByName(name));
}

void MapWindows::PopUpOnline(const std::string& name) {
    if (MapTutorials::Current().HoldsScreen())
        PopUp(name);
    else
        UIConnectWaitting::WhenLoggedIn(engine::Free([name] { PopUp(name); }));
}

bool MapWindows::PopUp(const std::string& name, bool isSubWindow) {
    if (!Exists(name)) return false;
    UIWindowManager::Singleton->OpenByName(name)->PopUp(isSubWindow);
    return true;
}
