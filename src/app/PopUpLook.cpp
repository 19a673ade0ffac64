#include "app/PopUpLook.h"

#include <algorithm>
#include <optional>

#include "anim/CameraEffectManager.h"
#include "core/GlobalVars.h"
#include "play/LevelKind.h"
#include "ui/HudManager.h"
#include "ui/UIWindowManager.h"

namespace {

using Items = std::optional<HudItems>;
constexpr Items Hidden;  // all that is shown goes a moment later, unless something is asked for meanwhile
constexpr Items Nothing = HudItems{};
constexpr Items Coins = HudItems{.bShowCoins = true};
constexpr Items HeartsAlone = HudItems{.bShowHeart = true};
constexpr Items PetPoints = HudItems{.bShowCampaionPoint = true};
constexpr Items CoinsAndHearts = HudItems{.bShowCoins = true, .bShowHeart = true};
constexpr Items CoinsAndPetPoints = HudItems{.bShowCoins = true, .bShowCampaionPoint = true};
constexpr Items CoinsHeartsAndMenu = HudItems{.bShowCoins = true, .bShowHeart = true, .bShowMainMenu = true};

struct Row {
    std::string_view window;
    Items map, level;
};
constexpr Row Counters[] = {
    {"UIGetItem", CoinsAndHearts, Coins},
    {"UINoMoreHearts", CoinsAndHearts, HeartsAlone},
    {"UINoticeAlert", CoinsAndHearts, Hidden},
    {"UIPetList", CoinsAndPetPoints, Hidden},
    {"UIChallengeReward", CoinsAndPetPoints, Hidden},
    {"UIWeekRankList", PetPoints, Hidden},
    {"UIPiggyBreak", Coins, Hidden},
    {"UISubscribeReward", HeartsAlone, Hidden},
    {"UIChasingReward", CoinsHeartsAndMenu, Hidden},
    {"UICollectionReward", CoinsHeartsAndMenu, Hidden},
    {"UIChristmasReward", CoinsHeartsAndMenu, Hidden},
    {"UIHalloweenReward", CoinsHeartsAndMenu, Hidden},
    {"UIBuyPetPosition", CoinsAndPetPoints, Hidden},
    {"UIArchivement", CoinsAndPetPoints, Hidden},
    {"UIDailyRewards", CoinsAndPetPoints, Hidden},
    {"UIStore", Coins, Coins},
    {"UISocialLoginConnect", Coins, Hidden},
    {"UIBaggage", HeartsAlone, Hidden},
    {"UIActivityDraw", Coins, Hidden},
    {"UIDevelopControl", CoinsAndPetPoints, Hidden},
    {"UINewItem", CoinsAndPetPoints, CoinsAndPetPoints},
    {"UIGameEnd", Hidden, Coins},
    {"UIRetry", Hidden, HeartsAlone},
    {"UIDevilRewards", CoinsAndPetPoints, CoinsAndPetPoints},
    {"UIDailyTasks", Nothing, Hidden},
    {"UISocial", Nothing, Hidden},
    {"UIUnlockItem", Nothing, Hidden},
};

// What happens to the picture behind the window.
struct Backdrop {
    std::string_view window;
    bool isBlurred, isDimmed;
};
constexpr Backdrop Plain{"", true, true};
constexpr Backdrop MapBackdrops[] = {
    {"UIComment", false, true},      {"UIBlockerSelector", false, true}, {"UIFacebookConnect", true, false},
    {"UIActivityDraw", true, false}, {"UIRiddleRetry", true, false},     {"UIUnlockItem", false, false},
    {"UIComic", false, false},
};
constexpr Backdrop LevelBackdrops[] = {
    {"UIGameEnd", false, true},
    {"UIPiggyEffect", false, false},
    {"UIGameEndConfirm", false, false},
};

template <size_t Count>
const Backdrop& FindBackdrop(const Backdrop (&list)[Count], std::string_view window) {
    const Backdrop* found = std::ranges::find(list, window, &Backdrop::window);
    return found == std::end(list) ? Plain : *found;
}

// The reward pop-up leaves the picture as it is; the riddles' screen does so for nearly all windows.
bool KeepsPicture(std::string_view window) {
    constexpr std::string_view OwnPictures[] = {"UIComment", "UIBlockerSelector", "UIFacebookConnect", "UIActivityDraw",
                                                "UIComic"};
    if (window == "UINewItem") return true;
    return UIWindowManager::Singleton->IsVisible("UIRiddle") &&
           std::ranges::find(OwnPictures, window) == std::end(OwnPictures);
}

// On the riddles' screen.
constexpr std::pair<std::string_view, HudItems> RiddleCounters[] = {
    {"UINoMoreHearts", *CoinsAndHearts},  {"UIRiddleReduceTime", *Coins},
    {"UIUnlockItem", *CoinsAndPetPoints}, {"UIStore", *Coins},
    {"UIGetItem", *CoinsAndHearts},       {"UINewItem", *CoinsAndPetPoints},
};

Items CountersAtRiddle(std::string_view window) {
    const auto* row = std::ranges::find(RiddleCounters, window, &std::pair<std::string_view, HudItems>::first);
    return row == std::end(RiddleCounters) ? Hidden : Items(row->second);
}

void ShowCounters(std::string_view window, PopUpLook::Screen screen) {
    const Row* row = std::ranges::find(Counters, window, &Row::window);
    Items items = row == std::end(Counters) ? Hidden : screen == PopUpLook::Screen::Map ? row->map : row->level;
    if (GlobalVars::CurAppFlow() == TAppFlow::RiddleScreen) items = CountersAtRiddle(window);
    if (items && screen == PopUpLook::Screen::Level && !LevelKind::Current().TakesHeart()) items->bShowHeart = false;
    if (items)
        HudManager::Current().SetShowItem(*items);
    else
        HudManager::Current().HideAllItem(false);
}

}  // namespace

void PopUpLook::ForgetShowAction(ModalWindow& window) {
    if (auto* shown = dynamic_cast<UIWindow*>(&window)) shown->SetShowWindowCallback({});
}
void PopUpLook::ForgetHideAction(ModalWindow& window) {
    if (auto* hidden = dynamic_cast<UIWindow*>(&window)) hidden->SetHideWindowCallback({});
}

void PopUpLook::Show(std::string_view window, Screen screen, bool isFocused) {
    ShowCounters(window, screen);
    if (screen == Screen::Map && KeepsPicture(window)) return;
    const Backdrop& look =
        screen == Screen::Map ? FindBackdrop(MapBackdrops, window) : FindBackdrop(LevelBackdrops, window);
    CameraEffectManager::Singleton->BlurGameArea(look.isBlurred, isFocused, look.isDimmed);
}

void PopUpLook::Clear() {
    if (!UIWindowManager::Singleton->IsVisible("UIRiddle"))
        CameraEffectManager::Singleton->BlurGameArea(false, false, false);
}
