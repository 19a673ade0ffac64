// What the back end knows of each bucket of records. The table in Bucket.cpp has a row each.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "server/Keys.h"

namespace server {

// What players may do with the records of others. With their own they do what they like, unless only the back end
// writes here.
enum class Others {
    Nothing,
    Read,
    LeaveMessage,  // write one; the inbox has rules of its own
    BeFriends,     // read; the records of two friends come and go together
    Raise,         // read, and add one to `Raised`
    TakePlace,     // read; who means to replace a record writes his own
    RemoveFull,    // read, and delete that of a player who has all the friends he can have
    ReadOnlyHere,  // read; nobody but the back end writes, not even his own
};

constexpr int64_t LevelPoints = 10'000'000;

// How many records there are for one group.
enum class Single {
    No,
    OfPlayer,  // one of each player
    OfRank,    // one for each rank, and it belongs to nobody
    ForEver,   // one of each player, which nobody changes or deletes
};

enum class Liked { Never, Daily, Once };

struct Bucket {
    std::string_view Name;
    int DataType = 0;  // where one bucket holds several kinds, they are told apart by this key
    int Message = 0;   // and messages that have rules of their own by "Value1"
    Others May = Others::Nothing;
    std::vector<Key> Keys;
    std::vector<std::string_view> Groups = {};  // records that agree in these keys stand together,
    std::string_view Rank = {};                 // the highest of this first; without it, the newest
    std::string_view Level = {};                // so many times LevelPoints are in the rank,
    int64_t MostPoints = LevelPoints;           // and at most these on top
    Single One = Single::No;
    std::string_view Raised = {};  // a number that only grows, by one at a time, whatever is sent
    bool OwnerSets = false;        // but the owner may set it
    Liked Likes = Liked::Never;    // how often one player may raise it; never: the back end counts
    int GroupKeeps = 0;            // the highest of a group; 0: all
    int OwnerKeeps = 0;            // the highest of an owner, whoever wrote them; 0: no more than he may write
    int Days = 0;                  // until a record runs out; 0: never
    size_t Largest = 32 << 10;     // bytes of a record
    bool IsWhole = false;          // a record must have every key
    bool HasPictures = false;      // as the bodies of its records
    bool IsDaily = false;          // the name goes on with the year and the day, which are a group, too

    // Whether records show themselves to their owners alone.
    bool IsPrivate() const { return May == Others::Nothing || May == Others::LeaveMessage; }
    // Under which name its records are stored.
    std::string StoredName() const;
};

// A row of the table.
const Bucket& OneBucket(std::string_view name, int dataType = 0);
// Where messages of a type lie.
const Bucket& BucketOfMessages(int type);
// All kinds of record that a bucket holds; none where there is no such bucket. `day` gets the rest of a daily name.
std::vector<const Bucket*> FindBuckets(std::string_view name, std::string& day);

}  // namespace server
