/*
 * Keeps the waiting windows in a fixed array in which null marks a free place, and hands them out
 * from the lowest index. Each window taken out is reported to MapVisit, which then refuses to
 * remind of it again on the same visit. IsMapQuiet counts a waiting window as unrest, so actions
 * given to WhenMapIsQuiet come after the queue is empty.
 */
#include "ui/MapPopManager.h"

#include <algorithm>

#include "core/BaseApplication.h"
#include "core/GlobalVars.h"
#include "core/State.h"
#include "core/Timer.h"
#include "engine/base/Log.h"
#include "leveldata/FestivalFacts.h"
#include "ui/MapMotion.h"
#include "ui/MapVisit.h"
#include "ui/UIWindowManager.h"

bool MapPopManager::SetPopWindowInMap(UIWindow* window, int slot) {
    auto& slots = InMapNeedPopWindowList;
    // A null window, a negative place or a window that waits already is refused without a log
    // entry.
    if (window == nullptr || slot < 0 || std::ranges::find(slots, window) != slots.end()) return false;
    // The search only goes up. With 5 and 6 taken, a window for 5 gets 7; with 5 to 9 taken it
    // fails, even if 0 is free.
    for (; slot < SlotCount; ++slot) {
        if (slots[slot] != nullptr) continue;
        slots[slot] = window;
        return true;
    }
    engine::Log::Error("Too more pop ui in map please check again!");
    return false;
}

UIWindow* MapPopManager::GetMapPopWindow() {
    const auto next =
        std::ranges::find_if(InMapNeedPopWindowList, [](const UIWindow* slot) { return slot != nullptr; });
    if (next == InMapNeedPopWindowList.end()) return nullptr;
    MapVisit::NoteCome((*next)->TemplateName());
    return std::exchange(*next, nullptr);
}

bool MapPopManager::IsPopUpOpen() {
    const BaseApplication* application = BaseApplication::BaseSingleton;
    const State* state = application == nullptr ? nullptr : application->mCurGameState;
    return state != nullptr && state->GetPopUpWindow() != nullptr;
}

bool MapPopManager::IsMapQuiet() {
    constexpr const char* Busy[] = {"UINewItem",         "UIActivityDraw", "UIStageInfo", "UIGift",
                                    "UIChallengeNotice", "UIDailyTasks",   "UISubscribe", "UIDailyRewards",
                                    "UINoticeAlert",     "UIFTUE",         "UIFTUENew"};
    return GlobalVars::CurAppFlow() == TAppFlow::Map && !FestivalFacts::Current().IsFestivalMode() &&
           !GlobalVars::IsLoading && !MapVisit::IsAskDue() && !HasMapPopWindow() && !IsPopUpOpen() &&
           !MapMotion::Current().IsWatched() &&
           std::ranges::none_of(Busy, [](const char* key) { return UIWindowManager::Singleton->IsVisible(key); });
}

void MapPopManager::WhenMapIsQuiet(engine::Call action) {
    // The check itself is handed over, not its present result.
    Timer::AddDelayFunc(IsMapQuiet, std::move(action));
}

int MapPopManager::GetPopWindowCount() {
    return SlotCount - static_cast<int>(std::ranges::count(InMapNeedPopWindowList, nullptr));
}

void MapPopManager::ClearMapPopWindow() {
    // The place is emptied before Dropped is raised, so its listeners no longer find the window in
    // the queue.
    for (UIWindow*& slot : InMapNeedPopWindowList)
        if (UIWindow* window = std::exchange(slot, nullptr)) Dropped(window);
}

void MapPopManager::Withdraw(UIWindow* window) {
    std::ranges::replace(InMapNeedPopWindowList, window, static_cast<UIWindow*>(nullptr));
}
