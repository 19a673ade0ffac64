// The keys under which the gift packs on offer are stored: five for each occasion, and some for all.
#pragma once

#include <array>
#include <string>

#include "rewards/GiftBagManager.h"

namespace GiftKeys {

struct Prefix {
    const char* Text;
    std::string Of(GiftBagManager::PopPos popPos) const { return Text + std::to_string(static_cast<int>(popPos)); }
};

inline constexpr Prefix Id{"CurrentGiftBagId_"}, StartTime{"StartGiftTime_"}, PopCount{"CurrentGiftBagPopCount_"},
    VideoTime{"GiftPackVideoPlayTime_"}, VideoCount{"GiftPackVideoPlayCount_"};
inline constexpr std::array OfPosition{Id, StartTime, PopCount, VideoTime, VideoCount};

inline const std::string PopLimit = "BiftBagPopLimit_";  // with a pack's id: it is never offered again
inline const std::string Version = "GiftBagVersion";     // of the table

}  // namespace GiftKeys
