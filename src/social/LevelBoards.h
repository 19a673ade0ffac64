// The best twenty players of each level. A board is good for a minute; what was seen last is kept on the device, so
// that there is something to show at once.
//
//     LevelBoards::Instance->GetLevelScoreData(12, "", Tied([this](const auto& board) { Show(board); }), {});
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/Freshness.h"
#include "engine/base/Life.h"

struct CloudLevelData {
    static constexpr int StarUnit = 10'000'000;  // scores have the stars above the points

    std::string Head = {};
    int Star = 0;
    int Score = 0;
    std::string UserId = {};
    std::string DisplayName = {};
    int64_t NumberId = 0;
    int Level = 0;
    std::string Tag = {};

    int Points() const { return Score - Star * StarUnit; }

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("Head", Head);
        fields("Star", Star);
        fields("Score", Score);
        fields("UserId", UserId);
        fields("DisplayName", DisplayName);
        fields("NumberId", NumberId);
        fields("Level", Level);
        fields("Tag", Tag);
    }
};

class LevelBoards : public engine::Living {
public:
    static inline LevelBoards* Instance = nullptr;
    LevelBoards();
    ~LevelBoards();

    using Board = std::vector<CloudLevelData>;
    using Found = engine::Callback<void(const Board& board)>;

    // The levels of the road are tagged "Stage", which an empty tag means, those of riddles "Riddle".

    // What is known of a board, however old; the best first.
    const Board& Known(int level, const std::string& tag);
    // The board as it is now. One of the two runs in the end, where it is given. A better result that the player has at
    // home goes up with it.
    void GetLevelScoreData(int level, const std::string& tag, const Found& onSuccess, const engine::Call& onError);
    // Sends a result, if it gets a place. The action runs in any case; one without a place has nothing to lose.
    using Sent = engine::Callback<void(bool isSaved)>;
    void UploadLevelData(int level, int score, int star, const std::string& tag, const Sent& callback);

private:
    struct Entry {
        Board Rows;
        Freshness Fresh = {};  // over for one that was kept
    };
    Entry& Find(int level, const std::string& tag);
    void Load(int level, const std::string& tag, const engine::Call& onSuccess, const engine::Call& onError);
    void Send(int level, int score, int star, const std::string& tag, const Sent& callback);
    void Keep(const std::string& key) const;

    std::map<std::string, Entry> m_levelScoresMap;  // by their keys on the device
};
