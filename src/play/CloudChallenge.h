#pragma once

#include <string>

// A player's result of a day, in his room of the daily challenge.
struct CloudChallenge {
    // Scores of the challenge have the number of levels passed above the points.
    static constexpr int LevelUnit = 10'000'000;

    int ChallengeScore = 0;
    int ChallengeLevel = 0;
    std::string ChallengeName = {};
    int HeadImg = 0;
    std::string HeadUrl = {};  // the number of a head, or a picture's address
    std::string UserId = {};

    int Points() const { return ChallengeScore % LevelUnit; }
    // Who has chosen none has the first one.
    std::string Head() const { return HeadUrl.empty() ? "1" : HeadUrl; }

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("ChallengeScore", ChallengeScore);
        fields("ChallengeLevel", ChallengeLevel);
        fields("ChallengeName", ChallengeName);
        fields("HeadImg", HeadImg);
        fields("HeadUrl", HeadUrl);
        fields("UserId", UserId);
    }
};
