// A code that players can enter for a reward.
#pragma once

#include <string>
#include <vector>

#include "engine/base/DateTime.h"

enum class RewardCodeType : int { EverybodyCanGet, GetOneTime };

// What a code gives.
enum class RewardCodeGives : int {
    Gold,
    Heart,
    Prop,  // nothing
    JumpStage,
    CP,  // pet points
    OpenDev,
};

struct CloudReward {
    std::string RewardCode;  // at most 8 characters
    std::string Name;
    RewardCodeType CodeType = RewardCodeType::EverybodyCanGet;
    RewardCodeGives RewardType = RewardCodeGives::Gold;
    std::string Value1;  // how much, or how many finished stages
    std::string Value2;
    engine::DateTime StartTime;
    engine::DateTime EndTime;
    std::vector<std::string> UserIds;  // the numbers of those who may use it; empty: everybody

    // A missing date is no limit.
    bool IsOpenAt(engine::DateTime now) const {
        return (StartTime.Ticks == 0 || now >= StartTime) && (EndTime.Ticks == 0 || now <= EndTime);
    }

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("RewardCode", RewardCode);
        fields("Name", Name);
        fields("CodeType", CodeType);
        fields("RewardType", RewardType);
        fields("Value1", Value1);
        fields("Value2", Value2);
        fields("StartTime", StartTime);
        fields("EndTime", EndTime);
        fields("UserIds", UserIds);
    }
};
