/*
 * Collects notices and shows them one at a time in the one UIInGameNotice window. While that is
 * visible, Update starts nothing and only cuts short what has lost its place. Otherwise it starts
 * the first that may be shown, in the order achievement, message, collection, tasks. The first
 * three are hidden by a timer, the tasks through CloseTasks.
 */
#include "ui/InGameNoticeManager.h"

#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "leveldata/FestivalFacts.h"
#include "ui/MapPopManager.h"
#include "ui/NoticeContents.h"
#include "ui/UIInGameNotice.h"
#include "ui/UIWindowManager.h"

namespace {

UIInGameNotice& Window() {
    return *UIWindowManager::Singleton->GetUIWindow<UIInGameNotice>();
}
bool IsShowing() {
    const UIWindow* window = UIWindowManager::Singleton->GetUIWindowIfExist<UIInGameNotice>();
    return window != nullptr && window->Visible();
}

// The player has opened nothing over the road.
bool IsMapFree() {
    return GlobalVars::CurAppFlow() == TAppFlow::Map && !FestivalFacts::Current().IsFestivalMode() &&
           !MapPopManager::IsPopUpOpen();
}

// The collection's board lies where the head of a level stands, and the title of a window on the map. Only the result's
// window leaves it room.
bool HasRoomForCollect() {
    if (GlobalVars::CurAppFlow() == TAppFlow::Map) return !MapPopManager::IsPopUpOpen();
    return UIWindowManager::Singleton->IsVisible("UIRetry");
}

}  // namespace

void InGameNoticeManager::AddNotice(const std::string& text, float displayTime) {
    m_needPopNotice = true;
    m_popNoticeString = text;
    m_noticeDisplayTime = displayTime;
}

// The second half covers the time between AddTaskNotice and the Update that starts the notice.
bool InGameNoticeManager::IsPopTasks() const {
    return m_isPopTasks || (!m_taskNum.empty() && !IsShowing() && MapPopManager::IsMapQuiet());
}

// A notice already on the screen stays, and m_isPopTasks with it, as CloseTasks still has to clear
// that.
void InGameNoticeManager::Forget() {
    m_finishedArchivement.clear();
    m_taskNum.clear();
    m_needPopNotice = m_needPopCollect = false;
}

void InGameNoticeManager::Update() {
    constexpr double CollectionTime = 3;
    if (IsShowing()) {
        if (m_isPopTasks && !IsMapFree()) return Window().DropTasks();
        const bool isCovering = GlobalVars::CurAppFlow() == TAppFlow::Map && MapPopManager::IsPopUpOpen();
        const bool isAwaited = !m_taskNum.empty() && MapPopManager::IsMapQuiet();
        // The collection's board gives way before its time is up; other notices stay until their
        // timer.
        if ((isCovering || isAwaited) && Window().ShowsCollectBoard()) Window().HideWindow(true);
        return;
    }

    // An achievement that has to wait for a quiet map doesn't hold up the notices after it.
    if (!m_finishedArchivement.empty() && MapPopManager::IsMapQuiet()) {
        PopArchivement();
    } else if (std::exchange(m_needPopNotice, false)) {
        PopNotice();
    } else if (m_needPopCollect && HasRoomForCollect()) {
        m_needPopCollect = false;
        Window().PopCollectBoard();
        HideLater(Window(), CollectionTime);
    } else if (!m_taskNum.empty() && MapPopManager::IsMapQuiet()) {
        PopTasks();
    }
}

void InGameNoticeManager::PopArchivement() {
    constexpr double DisplayTime = 1.5;
    const int id = m_finishedArchivement.front();
    m_finishedArchivement.pop_front();
    const std::optional<std::string> text = RewardNotices::Current().AchievementText(id);
    // The number is already off the queue, so an achievement without text is skipped and the next
    // one gets its turn in a later Update.
    if (!text) return;
    Window().PopArchivement(*text);
    HideLater(Window(), DisplayTime);
}

void InGameNoticeManager::PopNotice() {
    const TAppFlow flow = GlobalVars::CurAppFlow();
    const bool isMapFree = (flow == TAppFlow::Map || flow == TAppFlow::RiddleScreen) && !MapPopManager::IsPopUpOpen();
    if (isMapFree)
        Window().PopNoticeInMap(m_popNoticeString);
    else
        Window().PopNotice(m_popNoticeString);
    HideLater(Window(), m_noticeDisplayTime);
}

void InGameNoticeManager::HideLater(UIInGameNotice& window, double seconds) const {
    Timer::AddDelayFunc(seconds, window.WhileOpen([&window] { window.HideWindow(true); }));
}

void InGameNoticeManager::PopTasks() {
    // Set before the queue is emptied, so that IsPopTasks doesn't turn false in between. All
    // waiting tasks go into one notice; later ones wait for the next.
    m_isPopTasks = true;
    Window().PopTaskNotice(std::exchange(m_taskNum, {}), Tied([this] { CloseTasks(); }));
}

void InGameNoticeManager::CloseTasks() {
    constexpr double Pause = 0.5;
    Timer::AddDelayFunc(Pause, Tied([this] {
                            // Another notice may have taken the window during the pause, and that
                            // one must stay. The flag and TasksShown are due either way.
                            if (Window().ShowsTasks()) Window().HideWindow(true);
                            m_isPopTasks = false;
                            RewardNotices::Current().TasksShown();
                        }));
}
