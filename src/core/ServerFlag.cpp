/*
 * Keeps the flags as one stored string and as a map parsed from it. A new set is written to DB
 * first and then read back by the same routine that the constructor uses, so both ways give the
 * same map.
 */
#include "core/ServerFlag.h"

#include "core/DB.h"
#include "core/LogOut.h"
#include "core/TextValues.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"

namespace {

// The constructor reads this key, so Instance mustn't be called while constants of other files are
// being built.
const std::string StoredFlags = LogOut::Keeps("ServerExtend");

}  // namespace

ServerFlag& ServerFlag::Instance() {
    static ServerFlag instance;
    return instance;
}

void ServerFlag::LoadServerFlag(const std::string& flags) {
    DB::SetString(StoredFlags, flags);
    LoadServerExtend();
}

void ServerFlag::LoadServerExtend() {
    // A new set replaces the old one: flags that it doesn't name are gone.
    m_serverExtend.Clear();
    const std::string flags = DB::GetString(StoredFlags);
    for (const std::string_view entry : Split(flags, "|", Pieces::Filled)) {
        const size_t comma = entry.find(',');
        if (comma == std::string_view::npos) continue;
        const std::string name(entry.substr(0, comma));
        const std::string_view value = entry.substr(comma + 1);
        // The first entry of a name wins, and a value ends at its next comma: "a,1,x|b|a,2" gives
        // only a = "1".
        if (!m_serverExtend.Contains(name)) m_serverExtend.Add(name, std::string(value.substr(0, value.find(','))));
    }
}

int ServerFlag::GetIntFlag(std::string_view name, int otherwise) const {
    const std::string* value = m_serverExtend.TryGet(std::string(name));
    if (value == nullptr) return otherwise;
    try {
        // A stored "0" gives 0, not otherwise; ContainsKey stays true even for a value that fails
        // here.
        return TypeExtend::ToInt(*value);
    } catch (const engine::Error&) {
        return otherwise;
    }
}

std::string ServerFlag::GetStringFlag(std::string_view name) const {
    return m_serverExtend.GetOr(std::string(name));
}

bool ServerFlag::ContainsKey(std::string_view name) const {
    return m_serverExtend.Contains(std::string(name));
}
