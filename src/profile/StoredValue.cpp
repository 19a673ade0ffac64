#include "profile/StoredValue.h"

#include "core/DB.h"
#include "engine/base/Errors.h"

namespace {

template <typename Value, typename Read>
Value ReadOr(const std::string& key, Value otherwise, const Read& read) {
    engine::Guard("stored " + key, [&] { otherwise = read(); });
    return otherwise;
}

}  // namespace

int64_t StoredValue::Long(const std::string& key) {
    return ReadOr(key, int64_t{0}, [&] { return DB::GetLong(key, 0); });
}

std::vector<int> StoredValue::IntArray(const std::string& key, int size) {
    return ReadOr(key, std::vector<int>(static_cast<size_t>(size)), [&] { return DB::GetIntArray(key, 0, size); });
}

engine::DateTime StoredValue::Date(const std::string& key) {
    if (!DB::HasKey(key)) return {};
    return ReadOr(key, engine::DateTime(), [&] { return engine::DateTime::Parse(DB::GetString(key)); });
}
