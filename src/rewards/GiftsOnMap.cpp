/*
 * Connects the map with the log-in offer of GiftBagManager: the constructor fills a side board
 * with functions that ask the manager for state and time, and a tap there leads through PopGift to
 * the gift window. Whether an offer is waiting is kept in UIGift::popPos, which the window and
 * this class share.
 */
#include "rewards/GiftsOnMap.h"

#include "core/BackEnd.h"
#include "rewards/GiftBagManager.h"
#include "rewards/UIGift.h"
#include "ui/MapPopManager.h"
#include "ui/SideBoard.h"
#include "ui/UIWindowManager.h"

namespace {

// The map has one occasion for packs.
constexpr auto Login = GiftBagManager::PopPos::Login;

void ShowPack() {
    // The occasion is set before the window opens, and thereby also marks the offer as pending.
    UIGift::popPos = Login;
    UIWindowManager::Singleton->GetUIWindow<UIGift>()->PopUp(false);
}

}  // namespace

GiftsOnMap::GiftsOnMap() {
    Take();
    SideBoard& board = SideBoard::Of("GiftBagBoard");
    board.IsShown = Tied([this] {
        // Active comes first, because it checks that the manager exists before CheckCanPop is
        // called on it.
        return Active() && BackEnd::Current().CurrLoginState() == KiiLoginState::LoginSuccess &&
               GiftBagManager::Instance->CheckCanPop(Login);
    });
    board.TimeLeft = Tied([] { return GiftBagManager::Instance->GetLeftActiveTime(Login); });
    // The true marks a wish of the player, which the limit on showings doesn't stop.
    board.OnTap = Tied([this] { PopGift(ShowPack, true); });
    MapPopManager::Dropped.Add(Tied([this](const UIWindow* window) {
        // A gift window that was dropped must not leave its offer pending.
        if (window->TemplateName() == "UIGift") SetPending(false);
    }));
}

bool GiftsOnMap::Active() const {
    return GiftBagManager::Instance != nullptr && GiftBagManager::Active();
}
bool GiftsOnMap::IsPending() const {
    return UIGift::popPos != GiftBagManager::PopPos::None;
}
void GiftsOnMap::SetPending(bool pending) {
    UIGift::popPos = pending ? Login : GiftBagManager::PopPos::None;
}
void GiftsOnMap::PopGift(engine::Call show, bool fromHud) {
    GiftBagManager::Instance->PopGift(Login, show, fromHud);
}
void GiftsOnMap::CachePictures() {
    if (Active()) GiftBagManager::Instance->StartCacheImg();
}
