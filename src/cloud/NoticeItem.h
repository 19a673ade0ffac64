// A short notice of the operator to the players.
#pragma once

#include <string>

#include "engine/base/DateTime.h"

struct NoticeItem {
    engine::DateTime StartDate;  // the first and the last day, both included
    engine::DateTime EndDate;
    std::string Name;
    int LowVersion = 0;       // of the game; the highest comes first
    std::string ChannelName;  // empty: every sales channel
    int HighVersion = 0;      // 0: no limit
    std::string DialogType;
    std::string DialogContent;  // what the player reads
    int LevelLimit = 0;         // 0: only for those far on; else only for those who have come no further
    std::string OKType;         // "url", "ui", or nothing
    std::string OKContent;
    int IsDebug = 0;
    bool IsRead = false;  // on this device
    int Frequency = 0;

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("StartDate", StartDate);
        fields("EndDate", EndDate);
        fields("Name", Name);
        fields("LowVersion", LowVersion);
        fields("ChannelName", ChannelName);
        fields("HighVersion", HighVersion);
        fields("DialogType", DialogType);
        fields("DialogContent", DialogContent);
        fields("LevelLimit", LevelLimit);
        fields("OKType", OKType);
        fields("OKContent", OKContent);
        fields("IsDebug", IsDebug);
        fields("IsRead", IsRead);
        fields("Frequency", Frequency);
    }
};
