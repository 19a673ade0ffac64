// Reports what the player does: designed events ("Ads:GetHeart"), gains and spends, and the progress through levels.
// Most callers report only while the build setting EnableGA is on; this doesn't look at it.
#pragma once

#include <string>

class GA {
public:
    enum class Flow : int { Source = 1, Sink };             // a gain, a spend
    enum class Status : int { Start = 1, Complete, Fail };  // of a level

    static void Init();
    static void LogEvent(const std::string& name);
    static void LogEvent(const std::string& name, int value);
    static void LogEvent(const std::string& name, float value);
    // To the engine's own analytics too, under the same name. Nothing where the build doesn't report.
    static void LogBoth(const std::string& name);
    static void LogResource(Flow flow, const std::string& currency, float amount, const std::string& itemType,
                            const std::string& itemId);
    // Levels of progress that aren't needed stay empty.
    static void LogStage(Status status, const std::string& progression01, const std::string& progression02 = "",
                         const std::string& progression03 = "");
    // Tells the service the player's group, and the ranges of coins and stages that the player is in.
    static void ResetCustomDimensions();
};
