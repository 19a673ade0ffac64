#include "server/Friends.h"

#include <algorithm>
#include <limits>

#include "engine/base/Text.h"
#include "server/Accounts.h"
#include "server/ChallengeRooms.h"
#include "server/RecordTable.h"
#include "server/Request.h"

namespace server {

namespace {

constexpr size_t MostIds = 1000;

const Bucket& FriendBucket() {
    return OneBucket("GameUserShareData", 2);
}

// No more than games can read.
int64_t SumOf(std::string_view numbers) {
    int64_t sum = 0;
    while (!numbers.empty()) sum += engine::ParseNumber<int>(engine::TakePart(numbers, ',')).value_or(0);
    return std::clamp<int64_t>(sum, 0, std::numeric_limits<int>::max());
}

// What a friend's record says of him, from his own.
void CopyProgress(const engine::Json& player, engine::DateTime lastLogIn, engine::Json& record) {
    constexpr std::pair<const char*, const char*> Copied[] = {
        {"displayName", "Value6"}, {"AvailabeStage", "Value7"}, {"Stars", "Value8"},
        {"Scores", "Value9"},      {"HeadUrl", "Value10"},      {"FinishedStageCount", "Value11"}};
    for (const auto& [from, to] : Copied)
        if (player.contains(from)) record[to] = player[from];
    record["Value12"] = lastLogIn.ToIso();
    record["Value13"] = SumOf(engine::GetMember<std::string>(player, "Stars"));
}

}  // namespace

engine::Json Friends::Sync(const engine::Json& ids) {
    m_connection.Hold(m_caller.Player);
    RecordTable table(m_connection);
    engine::Json friends = engine::Json::array();
    if (ids.size() > MostIds) throw Refusal(Refusal::Reason::TooLarge, "too many friends");
    for (const engine::Json& text : ids) {
        const std::optional<std::string> id = ReadPlayerId(engine::JsonText(text));
        if (!id) continue;
        for (Record& record : table.Select({.Buckets = {&FriendBucket()}, .Section = *id, .Owner = m_caller.Player})) {
            const engine::Json player = Accounts::Load(m_connection, *id);
            if (!player.is_null()) {
                CopyProgress(player, Accounts::LastLogIn(m_connection, *id), record.Keys);
                table.Store(FriendBucket(), record, m_caller);
            }
            friends.push_back(record.ToJson(FriendBucket(), m_caller));
        }
    }
    return friends;
}

void Friends::Remove(const std::string& player) {
    RecordTable table(m_connection);
    table.DeleteOf(FriendBucket(), m_caller.Player, player);
    table.DeleteOf(FriendBucket(), player, m_caller.Player);
}

void Friends::RemoveAccount() {
    ChallengeRooms(m_connection, m_caller).Leave();
    m_connection.Run("DELETE FROM records WHERE bucket = $1 AND section = $2",
                     {FriendBucket().StoredName(), m_caller.Player});
    m_connection.Run("DELETE FROM bodies WHERE id IN (SELECT id FROM records WHERE owner = $1)", {m_caller.Player});
    for (const char* table : {"records", "tokens"})
        m_connection.Run(std::string("DELETE FROM ") + table + " WHERE owner = $1", {m_caller.Player});
    m_connection.Run("DELETE FROM users WHERE id = $1", {m_caller.Player});
}

}  // namespace server
