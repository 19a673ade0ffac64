/*
 * Describes the kinds of record in one constant table and finds rows in it. A name that comes from
 * outside goes through FindBuckets, which may answer with several rows or none; code that knows
 * its row asks OneBucket, and BucketOfMessages picks the row by a message's type. What they return
 * points into the table, which lives as long as the program, so nobody has to free or copy it. The
 * lookups go from top to bottom, and two of them stop at the first match, so the order of rows
 * matters. StoredName turns a row into the name that its records carry in storage.
 */
#include "server/Bucket.h"

#include "engine/base/Errors.h"

namespace server {

namespace {

using enum KeyType;

// LongText is 262144, the same number that the row of backups has as its limit for the whole
// record.
constexpr int64_t Name = 1000, Comment = 2000, LongText = 256 << 10;  // lengths of texts
constexpr size_t LargestMessage = 4 << 10;

// The three rows for messages share these keys. The bounds of "Value1" take in the types 1 and 6,
// which have rows of their own; the other types share the general row.
const std::vector<Key> MessageKeys{{"Value1", Number, 1, 8}, {"Value2"},       {"Value3", Text, 0, Name},
                                   {"Value4", Player},       {"Value5", Head}, {"Answers", Text, 0, Name},
                                   {"_writer", Hidden}};
// Messages stand together when they have the same owner, the same writer and the same "Value4".
// The general row keeps ten of such a group, and 200 of an owner over all his groups.
const std::vector<std::string_view> MessageGroups{"_owner", "_writer", "Value4"};

// The rows copy MessageKeys and MessageGroups while static objects are set up, which happens in
// the order of definition, so both must stay above the table. Fields in a row must follow the
// order of their declaration in Bucket, or it doesn't compile; a field left out has the default
// from there. A rank that contains a level is bounded by both: in "NewGameLevel" three stars and
// the most points give 3 * 10,000,000 + 1,000,000 = 31,000,000. Among the rows for messages, the
// one without Message must come last, since it matches every type.
const std::vector<Bucket> BucketTable{
    {.Name = "GameUserShareData",
     .DataType = 1,
     .Message = 6,  // requests to be friends, which strangers may send, too
     .May = Others::LeaveMessage,
     .Keys = MessageKeys,
     .Groups = MessageGroups,
     .One = Single::OfPlayer,
     .OwnerKeeps = 30,
     .Largest = LargestMessage},
    {.Name = "GameUserShareData",
     .DataType = 1,
     .Message = 1,  // who wants help at a closed gate needs it once
     .May = Others::LeaveMessage,
     .Keys = MessageKeys,
     .Groups = MessageGroups,
     .One = Single::OfPlayer,
     .OwnerKeeps = 30,
     .Largest = LargestMessage},
    {.Name = "GameUserShareData",
     .DataType = 1,  // all other messages
     .May = Others::LeaveMessage,
     .Keys = MessageKeys,
     .Groups = MessageGroups,
     .GroupKeeps = 10,
     .OwnerKeeps = 200,
     .Largest = LargestMessage},
    {.Name = "GameUserShareData",
     .DataType = 2,  // friends
     .May = Others::BeFriends,
     .Keys = {{"Value1", Date},
              {"Value2", Date},
              {"Value3", Date},
              {"Value4", Date},
              {"Value5", Player},
              {"Value6", Text, 0, Name},
              {"Value7", Number},
              {"Value8", NumberList},
              {"Value9", NumberList},
              {"Value10", Head},
              {"Value11", Number},
              {"Value12", Date},
              {"Value13", Number},
              {"Value14", Private, 0, Name},
              {"Invite", Text, 0, Name}},
     .Groups = {"Value5"}},
    {.Name = "GameUserShareData",
     .DataType = 3,  // used codes, and when they were used
     .Keys = {{"Value1", Text, 0, Name}, {"Value2", Date}},
     .Groups = {"Value1"},
     .One = Single::ForEver,
     .IsWhole = true},
    {.Name = "GameUserShareData",
     .DataType = 4,  // backups
     .Keys = {{"Value1", Number}, {"Value2", Text, 0, LongText}, {"Value3", Text, 0, Name}},
     .OwnerKeeps = 10,
     .Largest = LongText},
    {.Name = "GameUserShareData", .DataType = 5, .Keys = {{"Value1", Text, 0, Name}, {"Value2", Number}}},  // invites
    {.Name = "GameUserShareData",
     .DataType = 6,  // what others like
     .May = Others::Raise,
     .Keys = {{"Value1", Number}, {"Value2", Number}},
     .One = Single::OfPlayer,
     .Raised = "Value1",
     .OwnerSets = true,
     .Likes = Liked::Daily},
    {.Name = "GameUserShareData", .DataType = 7, .Keys = {}},

    {.Name = "NewGameLevel",
     .May = Others::TakePlace,
     .Keys = {{"Score", Number},
              {"StarNum", Number, 0, 3},
              {"Head", Head},
              {"DisplayName", Text, 0, Name},
              {"UserId", Writer},
              {"NumberId", Number, 0, std::numeric_limits<int64_t>::max()},
              {"Level", Number, 1, 1000},
              {"Tag", Board}},
     .Groups = {"Level", "Tag"},
     .Rank = "Score",
     .Level = "StarNum",
     .MostPoints = 1'000'000,
     .One = Single::OfPlayer,
     .GroupKeeps = 20},
    {.Name = "ChallengeWeekRank",
     .May = Others::TakePlace,
     .Keys = {{"Reputation", Number}, {"Head", Head}, {"UserName", Text, 0, Name}, {"UserId", Writer}, {"Week", Week}},
     .Groups = {"Week"},
     .Rank = "Reputation",
     .One = Single::OfPlayer,
     .GroupKeeps = 100,
     .Days = 31},
    {.Name = "GameChallenge",
     .May = Others::ReadOnlyHere,
     .Keys = {{"RoomId", Number},
              {"ChallengeDay", Date},
              {"ChallengeLevel", Number},
              {"ChallengeScore", Number},
              {"ChallengeName", Text, 0, Name},
              {"HeadImg", AnyNumber},
              {"HeadUrl", Head},
              {"UserId", Writer}},
     .Groups = {"RoomId", "ChallengeDay"},
     .Rank = "ChallengeScore",
     .Level = "ChallengeLevel",
     .One = Single::OfPlayer,
     .Days = 366},

    {.Name = "GameChallengeRooms",
     .May = Others::ReadOnlyHere,
     .Keys = {{"RoomId", Number},
              {"EmptyPosition", Number},
              {"UserCount", Number},
              {"ChallengeUserCount", Number},
              {"Area", Number},
              {"State", Number},
              {"ChallengeDay"},
              {"Top3User"},
              {"Area1"},
              {"RoomName"}},
     .Groups = {"RoomId"},
     .Rank = "EmptyPosition"},

    {.Name = "StageComment",
     .May = Others::Raise,
     .Keys = {{"DisplayName", Text, 0, Name},
              {"HeadUrl", Head},
              {"Comment", Text, 0, Comment},
              {"Sentiment", Number},
              {"CommentState", Number},
              {"Level", Number}},
     .Groups = {"Level"},
     .Rank = "Sentiment",
     .Raised = "Sentiment",
     .Likes = Liked::Once,
     .IsWhole = true},
    {.Name = "StageCommentCount",
     .May = Others::Raise,
     .Keys = {{"Stage", Number, 1, 1000}, {"Count", Number}},  // games ask for all at once
     .Rank = "Stage",
     .One = Single::OfRank,
     .Raised = "Count"},
    {.Name = "ChallengeComment",
     .May = Others::Read,
     .Keys = {{"DisplayName", Text, 0, Name},
              {"HeadUrl", Head},
              {"Comment", Text, 0, Comment},
              {"CommentState", Number},
              {"Sentiment", Number},
              {"Rank", Number, -1},  // while the game doesn't know it
              {"Score", Number},
              {"RoomId", Number},
              {"ChallengeDay", Date}},
     .Groups = {"RoomId", "ChallengeDay"},
     .Rank = "Score",
     .Days = 366,
     .IsWhole = true},

    {.Name = "GameFriendNomination",
     .May = Others::RemoveFull,
     .Keys = {{"AvailabeStage", Number},
              {"FriendCount", Number},
              {"Reputation", Number},
              {"UserId", Writer},
              {"DisplayName", Text, 0, Name},
              {"HeadUrl", Head},
              {"TotalStar", AnyNumber}},
     .One = Single::OfPlayer,
     .Days = 2,
     .IsDaily = true},

    {.Name = "AdsSource", .Keys = {{"source", Text, 0, Comment}}},
    {.Name = "PhoneFareRewardBucket",
     .Keys = {{"PhoneNumber", Text, 0, Name},
              {"Money", Number},
              {"NumberId", Number, 0, std::numeric_limits<int64_t>::max()},
              {"DisplayName", Text, 0, Name},
              {"ChannelName", Text, 0, Name},
              {"Stage", Number},
              {"Purchase", Number}}},
    {.Name = "HeadBucket", .Keys = {}, .HasPictures = true},
};

// What follows the name of a daily bucket: a year and the number of a day in it.
bool IsDay(std::string_view text) {
    // Four digits of the year and one to three of the day make five to seven: "20241" and
    // "2024366" pass, while an empty rest doesn't, so the bare name of a daily bucket finds
    // nothing.
    return text.size() >= 5 && text.size() <= 7 && text.find_first_not_of("0123456789") == std::string_view::npos;
}

}  // namespace

// Parts that are 0 leave no trace: the rows give "GameUserShareData.1.6", "GameUserShareData.1"
// and plain "GameChallenge". Records are stored under this name, so a changed Name, DataType or
// Message in a row cuts it off from what was stored before.
std::string Bucket::StoredName() const {
    // Inside the method, Name is the member of Bucket, which hides the constant for the length of
    // texts.
    std::string name(Name);
    for (const int part : {DataType, Message})
        if (part != 0) name += "." + std::to_string(part);
    return name;
}

// Returns the first row that fits both. Three rows share DataType 1, and of these it gives the one
// for Message 6; use BucketOfMessages to tell them apart. A pair that the table lacks is an error
// here, not an empty answer.
const Bucket& OneBucket(std::string_view name, int dataType) {
    for (const Bucket& bucket : BucketTable)
        if (bucket.Name == name && bucket.DataType == dataType) return bucket;
    throw engine::Error("no such bucket: " + std::string(name));
}

// Type 6 stops at the first row and type 1 at the second; type 3 passes both and ends at the row
// whose Message is 0. As long as that row exists, the error below can't happen.
const Bucket& BucketOfMessages(int type) {
    for (const Bucket& bucket : BucketTable)
        if (bucket.May == Others::LeaveMessage && (bucket.Message == type || bucket.Message == 0)) return bucket;
    throw engine::Error("messages lie nowhere");
}

std::vector<const Bucket*> FindBuckets(std::string_view name, std::string& day) {
    std::vector<const Bucket*> found;
    for (const Bucket& bucket : BucketTable) {
        // The prefix is tested before substr, which throws when it has to start behind the end of
        // a shorter name.
        const bool matches = bucket.IsDaily ? name.starts_with(bucket.Name) && IsDay(name.substr(bucket.Name.size()))
                                            : name == bucket.Name;
        if (!matches) continue;
        // The search goes on after a match, because one name can have several rows:
        // "GameUserShareData" gives nine, in the order of the table.
        found.push_back(&bucket);
        // For a daily bucket "GameFriendNomination2024366" leaves "2024366"; for others the name
        // ends here and the rest is empty. Where nothing matches, the caller's string stays as it
        // was.
        day = name.substr(bucket.Name.size());
    }
    return found;
}

}  // namespace server
