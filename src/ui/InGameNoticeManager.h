// Short notices that come and go by themselves, one at a time: messages, achievements, tasks. Nothing is
// shown until the room of the notices takes the role.
#pragma once

#include <string>

#include "engine/base/Role.h"

class ArchivementData;

class InGameNoticeManager : public engine::Role<InGameNoticeManager> {
public:
    // The text, in the player's language, stands for so many seconds. It replaces one that still waits.
    virtual void AddNotice(const std::string& text, float displayTime) {}
    virtual void AddAchivement(const ArchivementData& data) {}
    // The collection event's count has grown.
    virtual void AddCollect() {}
    virtual void AddTaskNotice(int taskIndex) {}
    // Notices of daily tasks are playing; the map opens no window meanwhile.
    virtual bool IsPopTasks() const { return false; }

    // Every fixed step.
    virtual void Update() {}
};
