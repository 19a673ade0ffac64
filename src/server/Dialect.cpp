/*
 * Translates players' ids and numbers between the form used inside and those of the two dialects.
 * Writing depends on the dialect, while reading accepts either form without being told which.
 */
#include "server/Dialect.h"

#include "engine/base/Text.h"
#include "engine/services/Json.h"
#include "server/Ids.h"

namespace server {

namespace {

constexpr size_t DashPlace = 8;

}  // namespace

std::string PlayerIdFor(Dialect dialect, std::string id) {
    // "0123456789abcdef01234567" becomes "01234567-89abcdef01234567". The length check keeps
    // insert from throwing on a short id.
    if (dialect == Dialect::First && id.size() > DashPlace) id.insert(DashPlace, "-");
    return id;
}

std::optional<std::string> ReadPlayerId(std::string_view text) {
    std::string id(text);
    if (id.size() > DashPlace && id[DashPlace] == '-') id.erase(DashPlace, 1);
    // Checked once the dash is gone, so that both forms meet the same test.
    if (!IsId(id)) return std::nullopt;
    return id;
}

void WriteIdentity(Dialect dialect, engine::Json& user, const std::string& id, int64_t number) {
    if (dialect == Dialect::First) {
        user["userID"] = PlayerIdFor(dialect, id);
        user["emailAddress"] = std::to_string(number) + std::string(NumberDomain);
    } else {
        user["_id"] = id;
        user["numid"] = number;
    }
}

std::optional<int64_t> ReadPlayerNumber(std::string_view text) {
    // A text without the suffix is parsed as it is: 17 gives 17 with or without it.
    if (text.ends_with(NumberDomain)) text.remove_suffix(NumberDomain.size());
    return engine::ParseNumber<int64_t>(text);
}

}  // namespace server
