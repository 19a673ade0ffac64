/*
 * Keeps one body of bytes for a record, in a table of its own beside the records. Store writes it
 * unpublished, Publish checks it as a picture and sets the flag, and LoadPublished gives it out
 * while the flag is 1. Storing new bytes clears the flag again, so they need another check.
 */
#include "server/Bodies.h"

#include "engine/services/PictureFile.h"
#include "server/RecordTable.h"
#include "server/Request.h"

namespace server {

namespace {

constexpr size_t Largest = 256 << 10;
constexpr int64_t MostPictures = 5;
// Games send what a social platform shows of a player, or a JPEG of 256 pixels at most.
constexpr int LongestSide = 1024;

}  // namespace

void Bodies::Store(const std::string& player, const std::string& record, const std::string& bytes) {
    if (bytes.size() > Largest) throw Refusal(Refusal::Reason::TooLarge, "a body too large");
    m_connection.Run(
        "INSERT INTO bodies (id, published, data) VALUES ($1, 0, $2) "
        "ON CONFLICT (id) DO UPDATE SET published = 0, data = excluded.data",
        {record, Bytes(bytes)});
    // What has no picture yet may get one.
    std::vector<std::string> old;
    // The join skips records without a body, so they don't count towards the limit. With seven
    // pictures the offset of 5 leaves two to delete. One call clears at most 1000.
    m_connection.Run(
        "SELECT records.id FROM records JOIN bodies ON bodies.id = records.id WHERE owner = $1 "
        "ORDER BY place, records.id LIMIT 1000 OFFSET $2",
        {player, MostPictures}, [&](const Row& row) {
            old.push_back(row.Text(0));
            return true;
        });
    // The ids were gathered first, so that nothing is deleted while the query still reads the same
    // tables. Record and body go separately.
    for (const std::string& id : old) {
        RecordTable(m_connection).Delete(id);
        Remove(id);
    }
}

void Bodies::Remove(const std::string& record) {
    m_connection.Run("DELETE FROM bodies WHERE id = $1", {record});
}

std::optional<std::string> Bodies::Load(const std::string& record) {
    std::optional<std::string> bytes;
    m_connection.Run("SELECT data FROM bodies WHERE id = $1", {record}, [&](const Row& row) {
        bytes = row.Data(0);
        return false;
    });
    return bytes;
}

void Bodies::Publish(const std::string& record) {
    const std::optional<std::string> bytes = Load(record);
    if (!bytes) throw Refusal(Refusal::Reason::Missing, "the record has no body");
    try {
        // The flag is set after this check, so a body that fails stays unpublished.
        engine::CheckPicture(*bytes, LongestSide);
    } catch (const engine::Error& error) {
        throw Refusal(Refusal::Reason::Malformed, error.what());
    }
    m_connection.Run("UPDATE bodies SET published = 1 WHERE id = $1", {record});
}

std::optional<std::string> Bodies::LoadPublished(const std::string& record) {
    const bool isPublished = m_connection.Number("SELECT published FROM bodies WHERE id = $1", {record}) == 1;
    return isPublished ? Load(record) : std::nullopt;
}

}  // namespace server
