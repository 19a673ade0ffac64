/*
 * Builds the names and the parameters with which LevelBooking and RiddleLevels report a level.
 */
#include "modes/LevelReports.h"

#include "core/Timer.h"
#include "economy/GameUserItemManager.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"

// Pads to three digits and never cuts: 7 gives "007", 1234 stays "1234". The size is compared
// first because the subtraction is unsigned and would wrap around for longer numbers.
std::string LevelReports::Number(int number) {
    const std::string digits = std::to_string(number);
    return std::string(digits.size() < 3 ? 3 - digits.size() : 0, '0') + digits;
}

std::string LevelReports::NameOfLevel() {
    const LevelKind& kind = LevelKind::Current();
    return kind.ReportName() + Number(kind.Number());
}

GA::Parameters LevelReports::Details(const LevelResult& result, double playCount, double coins, int usedItems) {
    // Both times must come from the same clock; the cast drops the fraction of a second.
    const auto seconds = static_cast<int64_t>(Timer::GetSysTimeSinceStartUp() - result.Run.startPlayTime);
    // LevelBooking's ReportTry moves PlayCount by its position, so it has to stay second. Coins
    // and ItemCount are those at the time of the call.
    return {{"StageTime", seconds},
            {"PlayCount", playCount},
            {"CostCoins", coins},
            {"Coins", int64_t{LocalUser::Current.Coins}},
            {"UseItemCount", int64_t{usedItems}},
            {"ItemCount", int64_t{GameUserItemManager::Instance->GetNormalItemCount()}},
            {"WatchAdsCount", int64_t{result.Run.watchAdsCount}}};
}
