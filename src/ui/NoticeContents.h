// What is said on the notices of other features. Their rooms take the roles.
#pragma once

#include <optional>
#include <string>

#include "engine/base/Role.h"

class RewardNotices : public engine::Role<RewardNotices> {
public:
    // What the player has achieved, in his language; none where its reward has been claimed since.
    virtual std::optional<std::string> AchievementText(int /*id*/) const { return std::nullopt; }

    struct Task {
        std::string Icon;  // of the atlas UIActivity
        std::string Label;
    };
    virtual Task GetTask(int /*taskIndex*/) const { return {}; }
    // The energy of the finished tasks has arrived: a box that is full now can be offered.
    virtual void TasksShown() {}
};

// How far the player has come in the collection event.
class CollectionNotices : public engine::Role<CollectionNotices> {
public:
    struct State {
        std::string Icon;  // of the atlas GameElement
        int Count = 0, Needed = 0;
        float ProgressBefore = 0, Progress = 0;  // 0 to 1, before the last level and now
    };
    virtual State GetState() const { return {}; }
};
