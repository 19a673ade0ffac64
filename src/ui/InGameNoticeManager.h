// Short notices that come and go by themselves, one at a time: messages, achievements, tasks. This base shows nothing;
// the room of the notices puts its own in its place.
#pragma once

#include <memory>
#include <string>

class ArchivementData;

class InGameNoticeManager {
public:
    static inline std::unique_ptr<InGameNoticeManager> Instance = std::make_unique<InGameNoticeManager>();

    InGameNoticeManager() = default;
    InGameNoticeManager(const InGameNoticeManager&) = delete;
    InGameNoticeManager& operator=(const InGameNoticeManager&) = delete;
    virtual ~InGameNoticeManager() = default;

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
