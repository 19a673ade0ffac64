/*
 * Hands out places in the rooms of the daily challenge and keeps a summary of the day in each
 * room's record. List reads the rooms and goes on to write when places run short; Join moves the
 * caller from his old room to a new one; Refresh renews the summary from the stored results.
 * Whoever changes a room loads its record after holding the room's lock, because Store writes the
 * whole record back. A player's room is noted in his account record, from which RoomOf reads it.
 */
#include "server/ChallengeRooms.h"

#include "server/Accounts.h"
#include "server/ChallengeResults.h"

namespace server {

namespace {

constexpr int64_t FirstRoom = 10001, Places = 1000, KeptPlaces = 10, MostShown = 100, MostRooms = 1'000'000;
constexpr size_t BestShown = 3;

const Bucket& RoomBucket() {
    return OneBucket("GameChallengeRooms");
}

int64_t PlacesIn(const Record& room) {
    return room.Keys.value("EmptyPosition", int64_t{0});
}

engine::Json NobodyYet() {
    return {{"ChallengeScore", 0}, {"ChallengeLevel", 0}, {"ChallengeName", ""},
            {"HeadImg", 0},        {"HeadUrl", ""},       {"UserId", ""}};
}

// The operator closes a room to new players by its "State".
bool IsClosedRoom(const Record& room) {
    // A room without a "State" counts as open.
    return engine::GetMember<int>(room.Keys, "State", 1) == 0;
}

std::string LockOf(int64_t room) {
    return "room " + std::to_string(room);
}

}  // namespace

void ChallengeRooms::OpenEnough() {
    m_connection.Hold("rooms");
    // Looked up after the hold, so that whoever waited sees the room another has just opened and
    // doesn't add a second. A room with ten places or fewer doesn't count as enough.
    if (!WithPlaces(KeptPlaces + 1).empty()) return;
    Record room;
    // The number comes from the count: after three rooms the next is 10004. Deleting a room would
    // make a number come up twice.
    room.Keys = {{"RoomId", FirstRoom + m_table.Count({.Buckets = {&RoomBucket()}, .Limit = MostRooms})},
                 {"EmptyPosition", Places},
                 {"UserCount", 0},
                 {"ChallengeUserCount", 0},
                 {"Area", 0},
                 {"State", 1},
                 {"ChallengeDay", ""},
                 {"Top3User", engine::Json::array()},
                 {"Area1", ""},
                 {"RoomName", ""}};
    m_table.Store(RoomBucket(), room, m_caller);
}

engine::Json ChallengeRooms::List(Database& database, const Caller& caller) {
    std::vector<Record> open;
    engine::Json rooms;
    const auto read = [&](Connection& connection) {
        ChallengeRooms self(connection, caller);
        open = self.WithPlaces(1);
        rooms = self.ShownWithOwn(open);
    };
    database.Read(read);
    // The rooms are sorted by free places, so the first tells whether any has more than ten. Most
    // calls can thus do with the read; after a write the lists are read again in the same
    // transaction, to include a new room.
    if (open.empty() || PlacesIn(open.front()) <= KeptPlaces)
        database.Write([&](Connection& connection) {
            ChallengeRooms(connection, caller).OpenEnough();
            read(connection);
        });
    return rooms;
}

engine::Json ChallengeRooms::ShownWithOwn(const std::vector<Record>& open) {
    const engine::Json player = Accounts::Load(m_connection, m_caller.Player);
    const int64_t own = ChallengeResults::RoomOf(player);
    engine::Json rooms = engine::Json::array();
    // The caller's own room comes first, even when it is full or closed, and is left out below so
    // that it doesn't appear twice.
    if (const std::optional<Record> room = Find(own)) {
        rooms.push_back(Shown(*room));
        // A game leaves a closed room, and with it a result whose reward is still to come.
        if (ChallengeResults::HasOpenResult(player)) rooms.back()["State"] = 1;
    }
    for (const Record& room : open)
        if (room.Keys["RoomId"] != own) rooms.push_back(Shown(room));
    return rooms;
}

std::vector<Record> ChallengeRooms::WithPlaces(int64_t least) {
    Selection next{.Buckets = {&RoomBucket()}, .LeastRank = least, .Limit = MostShown};
    while (true) {
        std::vector<Record> rooms = m_table.Select(next);
        // Noted before closed rooms are taken out. Otherwise a page of 100 closed rooms would look
        // like the end, and open ones behind it would stay unseen.
        const bool isLast = rooms.empty();
        std::erase_if(rooms, IsClosedRoom);
        if (isLast || !rooms.empty()) return rooms;
        next.Offset += MostShown;
    }
}

std::optional<Record> ChallengeRooms::Find(int64_t number) {
    const std::vector<Record> rooms = m_table.Select({.Buckets = {&RoomBucket()}, .Section = std::to_string(number)});
    return rooms.empty() ? std::nullopt : std::optional(rooms.front());
}

std::optional<engine::Json> ChallengeRooms::Join(int64_t number) {
    if (!Find(number)) return std::nullopt;  // what is held leaves a trace, and anybody can invent numbers
    m_connection.Hold(m_caller.Player);
    m_connection.Hold(LockOf(number));
    engine::Json player = Accounts::Load(m_connection, m_caller.Player);
    const int64_t old = ChallengeResults::RoomOf(player);
    // Read again under the lock, since the last place may have gone in the meantime. Who is
    // already in the room gets in even if it is full or closed, and takes no second place.
    std::optional<Record> room = Find(number);
    if (!room || (old != number && (PlacesIn(*room) <= 0 || IsClosedRoom(*room)))) return std::nullopt;
    engine::Json changes{{"ChallengeRoomId", number}};
    if (old != number) {
        // Today's result doesn't move along: LeaveRoom deletes it, and level -1 tells
        // HasOpenResult that nothing waits. An open result of an earlier day keeps its fields.
        if (ChallengeResults::IsOfToday(player, m_caller))
            changes.update({{"ChallengeLevel", -1}, {"ChallengeScore", 0}, {"ChallengeRank", 0}});
        // A player without a room has 0 here, for which LeaveRoom finds no record and returns.
        LeaveRoom(old);
        ChangePlaces(*room, 1);
        if (PlacesIn(*room) <= KeptPlaces) OpenEnough();
    }
    player.update(changes);
    Accounts::Store(m_connection, m_caller.Player, player);
    return changes;
}

// Frees the place and removes today's result; the room's number in the account record stays.
void ChallengeRooms::Leave() {
    LeaveRoom(ChallengeResults::RoomOf(Accounts::Load(m_connection, m_caller.Player)));
}

void ChallengeRooms::LeaveRoom(int64_t number) {
    m_connection.Hold(LockOf(number));
    std::optional<Record> room = Find(number);
    if (!room) return;
    // The result goes before Refresh, or the player would remain among the best three. Refresh
    // loads the room anew, so it must also follow ChangePlaces, whose count it would otherwise
    // overwrite.
    ChallengeResults(m_connection, m_caller).RemoveToday(number);
    ChangePlaces(*room, -1);
    Refresh(number);
}

void ChallengeRooms::ChangePlaces(Record& room, int taken) {
    // `taken` is 1 or -1. The players are derived from the places just set: from 400 free ones,
    // taking one leaves 399, and UserCount becomes 1000 - 399 = 601.
    room.Keys["EmptyPosition"] = PlacesIn(room) - taken;
    room.Keys["UserCount"] = Places - PlacesIn(room);
    m_table.Store(RoomBucket(), room, m_caller);
}

void ChallengeRooms::Refresh(int64_t number) {
    std::optional<Record> room = Find(number);
    if (!room) return;
    ChallengeResults results(m_connection, m_caller);
    // The summary is about today, even when Book has just stored a result for an earlier day.
    const Selection today = ChallengeResults::Of(number, m_caller.Now);
    room->Keys["ChallengeDay"] = ChallengeResults::DayOf(m_caller.Now);
    room->Keys["ChallengeUserCount"] = m_table.Count(today);
    room->Keys["Top3User"] = results.List(today, 0, BestShown);
    m_table.Store(RoomBucket(), *room, m_caller);
}

engine::Json ChallengeRooms::Shown(const Record& room) const {
    engine::Json shown = room.ToJson(RoomBucket(), m_caller);
    engine::Json best = engine::Json::array();
    // A summary of another day is hidden here, so no room needs to be reset at midnight.
    if (shown["ChallengeDay"] == ChallengeResults::DayOf(m_caller.Now))
        best = std::move(shown["Top3User"]);
    else
        shown["ChallengeUserCount"] = 0;
    // Ids are put into the caller's form before blanks fill the list up to three, so the blanks
    // keep their empty "UserId".
    for (engine::Json& player : best) player["UserId"] = PlayerIdFor(m_caller.Speaks, player["UserId"]);
    while (best.size() < BestShown) best.push_back(NobodyYet());
    // Stored as an array, but sent as a string that contains JSON.
    shown["Top3User"] = engine::PrintJson(best);
    return shown;
}

}  // namespace server
