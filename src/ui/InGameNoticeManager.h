// The queue of short notices that slide in at the top of the screen while play goes on below: messages, achievements,
// the collection event, and finished tasks. One comes after the other. Whoever has news hands it over:
//
//     InGameNoticeManager::Current().AddNotice(Localization::Get("NoticeNeedInternet"), 1.5f);
//
// What waits is lost with the game's end.
#pragma once

#include <deque>
#include <string>
#include <vector>

#include "engine/base/Life.h"
#include "engine/base/Role.h"

class UIInGameNotice;

class InGameNoticeManager : public engine::Role<InGameNoticeManager>, public engine::Living {
public:
    // The text, in the player's language, stands for so many seconds. It replaces one that still waits.
    void AddNotice(const std::string& text, float displayTime);
    // An achievement, by its number, that can be claimed. It is told on the map.
    void AddAchivement(int id) { m_finishedArchivement.push_back(id); }
    // The collection event's count has grown. It is told beside the result of the level, or on the map.
    void AddCollect() { m_needPopCollect = true; }
    // A daily task is done. All that are done by then are told on the map, once nothing else happens there.
    void AddTaskNotice(int taskIndex) { m_taskNum.push_back(taskIndex); }
    // Notices of daily tasks are playing, or are about to; the map opens no window meanwhile.
    bool IsPopTasks() const;

    // What waits is about another player's deeds.
    void Forget();

    // Every fixed step: starts the next notice when nothing is shown.
    void Update();

private:
    void PopArchivement();
    void PopNotice();
    void PopTasks();
    void CloseTasks();
    void HideLater(UIInGameNotice& window, double seconds) const;

    std::deque<int> m_finishedArchivement;
    std::vector<int> m_taskNum;
    bool m_needPopNotice = false, m_needPopCollect = false, m_isPopTasks = false;
    std::string m_popNoticeString;
    float m_noticeDisplayTime = 0;
};
