#include "social/LevelBoards.h"

#include <algorithm>

#include "cloud/CloudLog.h"
#include "cloud/CloudObject.h"
#include "core/DB.h"
#include "engine/base/Errors.h"
#include "profile/LocalUser.h"
#include "social/Player.h"

namespace {

constexpr size_t BoardPlaces = 20;
constexpr const char* LevelBucket = "NewGameLevel";

std::string TagOr(const std::string& tag) {
    return tag.empty() ? "Stage" : tag;
}

std::string KeyOf(int level, const std::string& tag) {
    return "LevelScore_" + std::to_string(level) + "_" + TagOr(tag);
}

void Sort(LevelBoards::Board& board) {
    std::ranges::stable_sort(board, std::greater(), &CloudLevelData::Score);
}

}  // namespace

LevelBoards::LevelBoards() {
    Instance = this;
}
LevelBoards::~LevelBoards() {
    Instance = nullptr;
}

LevelBoards::Entry& LevelBoards::Find(int level, const std::string& tag) {
    const std::string key = KeyOf(level, tag);
    const auto [found, isNew] = m_levelScoresMap.try_emplace(key);
    const std::string kept = isNew ? DB::GetString(key) : "";
    const bool isRead = kept.empty() || engine::Guard("board of a level", [&, &entry = found->second] {
                            engine::ReadJson(engine::ParseJson(kept), entry.Rows);
                        });
    if (!isRead) {
        found->second.Rows.clear();
        DB::DeleteKey(key);
    }
    return found->second;
}

const LevelBoards::Board& LevelBoards::Known(int level, const std::string& tag) {
    return Find(level, tag).Rows;
}

void LevelBoards::Keep(const std::string& key) const {
    DB::SetString(key, engine::PrintJson(engine::WriteJson(m_levelScoresMap.at(key).Rows)));
}

void LevelBoards::Load(int level, const std::string& tag, const engine::Call& onSuccess, const engine::Call& onError) {
    if (Find(level, tag).Fresh.Lasts()) return onSuccess();
    CloudQuery query(CloudClause::And({CloudClause::Equals("Level", level), CloudClause::Equals("Tag", TagOr(tag))}));
    query.SortByDesc("Score");
    query.SetLimit(BoardPlaces);
    const auto take = [=, this](const Board& rows, const CloudObjects&, const CloudRequestState& state) {
        if (!state.ResponseSuccess) return onError();
        Entry& entry = Find(level, tag);
        entry = {rows, Freshness::Begin()};
        for (CloudLevelData& row : entry.Rows) row.Star = row.Score / CloudLevelData::StarUnit;
        Sort(entry.Rows);
        Keep(KeyOf(level, tag));
        onSuccess();
    };
    CloudBucket(LevelBucket).Query<CloudLevelData>(query, Tied(take));
}

void LevelBoards::GetLevelScoreData(int level, const std::string& tag, const Found& onSuccess,
                                    const engine::Call& onError) {
    if (Player() == nullptr) return onError();
    const auto tell = Tied([=, this] { onSuccess(Known(level, tag)); });
    const auto offerBest = Tied([=, this] {
        const LocalUser& user = LocalUser::Current;
        const auto place = static_cast<size_t>(level - 1);
        const int score = TagOr(tag) == "Stage" ? user.StageScores[place] : 0;
        if (score <= 0) return tell();
        Send(level, score, user.StageStars[place], tag, engine::Free([tell](bool) { tell(); }));
    });
    Load(level, tag, offerBest, onError);
}

void LevelBoards::UploadLevelData(int level, int score, int star, const std::string& tag, const Sent& callback) {
    if (Player() == nullptr) return callback(false);
    Load(level, tag, Tied([=, this] { Send(level, score, star, tag, callback); }),
         engine::Free([callback] { callback(false); }));
}

// Into a board that has just been loaded.
void LevelBoards::Send(int level, int score, int star, const std::string& tag, const Sent& callback) {
    constexpr int MostPoints = 1'000'000;
    const CloudGameUser* const player = Player();
    if (player == nullptr || player->NumberId() == 0 || score > MostPoints) return callback(true);
    const CloudLevelData result{.Head = player->HeadUrl,
                                .Star = star,
                                .Score = score + star * CloudLevelData::StarUnit,
                                .UserId = player->UserId(),
                                .DisplayName = player->DisplayName(),
                                .NumberId = player->NumberId(),
                                .Level = level,
                                .Tag = TagOr(tag)};
    Board& rows = Find(level, tag).Rows;
    const auto own = std::ranges::find(rows, result.UserId, &CloudLevelData::UserId);
    const bool isThere = own != rows.end();
    const bool isKnown =
        isThere && own->Score >= result.Score && own->Head == result.Head && own->DisplayName == result.DisplayName;
    if (isKnown || (!isThere && rows.size() >= BoardPlaces && rows.back().Score >= result.Score)) return callback(true);
    const auto row = CloudBucket(LevelBucket).CreateNewObj();
    row->Set("Score", result.Score);
    row->Set("StarNum", result.Star);
    row->Set("Head", result.Head);
    row->Set("DisplayName", result.DisplayName);
    row->Set("UserId", result.UserId);
    row->Set("Level", result.Level);
    row->Set("Tag", result.Tag);
    row->Save(Tied([=, this](CloudObject* saved, const CloudRequestState&) {
        if (saved == nullptr) return callback(false);
        CloudLog::Log("[kiicloud] upload level data success!");
        CloudLevelData placed = result;
        // The back end keeps the player's best.
        placed.Score = std::max(placed.Score, saved->Get<int>("Score"));
        placed.Star = placed.Score / CloudLevelData::StarUnit;
        Board& board = Find(level, tag).Rows;
        std::erase_if(board, [&](const CloudLevelData& one) { return one.UserId == placed.UserId; });
        board.push_back(placed);
        Sort(board);
        board.resize(std::min(board.size(), BoardPlaces));
        Keep(KeyOf(level, tag));
        callback(true);
    }));
}
