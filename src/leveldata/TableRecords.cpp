/*
 * Turns the skill and payment signals into their text names. Each table lists its names in the
 * same order as the enumerators of its signal type, and NameOf hands table and signal to a shared
 * lookup.
 */
#include "leveldata/TableRecords.h"

#include <array>

#include "core/EnumHelper.h"

namespace {

// A signal added in the middle of HardScores needs its name at the same place here: NoBomb has the
// value 6 and stands seventh.
constexpr std::array<std::string_view, 25> HardScoreNames{
    "EasyScore",     "HardScore",        "WrongCollectColor", "WrongCollectIce", "WrongCollectNut",
    "WrongMove",     "NoBomb",           "WrongClick",        "NoMoreMove",      "SlowAct1",
    "SlowAct2",      "MissBomb",         "WrongMoves",        "SkipFTUE",        "FastPassLevel",
    "FoundBombs",    "KeepGettingBombs", "FastAct1",          "FastAct2",        "PassLevelUp",
    "PassLevelDown", "Challenge20",      "Challenge100",      "HaveyUser",       "LightUser",
};

// Ends with Buy, value 14, as the fifteenth name.
constexpr std::array<std::string_view, 15> PayScoreNames{
    "MiserScore",     "NormalScore",        "PayTrendScore", "CloseMallIn2Sec", "CloseGiftIn2Sec",
    "WatchGiftVideo", "WatchRewardedVideo", "NoHeartQuit",   "StayInGift5Sec",  "ClickGiftInStore",
    "OpenMall",       "TryToBuy",           "Challenger",    "PetUser",         "Buy",
};

}  // namespace

std::string_view NameOf(HardScores signal) {
    return EnumHelper::NameIn(HardScoreNames, signal);
}
std::string_view NameOf(PayScores signal) {
    return EnumHelper::NameIn(PayScoreNames, signal);
}
