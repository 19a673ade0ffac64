#include "core/CountDownManager.h"

#include <array>
#include <optional>

#include "core/ConfigOperator.h"
#include "core/DB.h"
#include "core/GlobalVars.h"
#include "core/StringHelper.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"

namespace {

const std::string StoreKey = "CountDownString";
constexpr std::array<std::string_view, 3> ClockNames{"Local", "LocalUTC", "Server"};

std::string EntryKey(const std::string& name, CountDownManager::CountDownType clock) {
    return name + "_" + std::string(ClockNames[static_cast<size_t>(clock)]);
}

}  // namespace
