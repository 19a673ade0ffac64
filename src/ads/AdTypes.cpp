/*
 * Gives the members of the ad enums their names by position, so each array has to keep the order
 * of its enum.
 */
#include "ads/AdTypes.h"

#include "core/EnumHelper.h"

std::string_view NameOf(AdType type) {
    // These names are also part of stored keys and reported events, so changing one separates it
    // from earlier counts.
    static constexpr std::array<std::string_view, AdTypeCount> Names{"Insert", "Banner", "Video", "Native"};
    return EnumHelper::NameIn(Names, type);
}

std::string_view NameOf(AdState state) {
    static constexpr std::array<std::string_view, 8> Names{"None",   "Loaded", "Click",  "Played",
                                                           "Cancel", "Error",  "Reward", "Requesting"};
    return EnumHelper::NameIn(Names, state);
}
