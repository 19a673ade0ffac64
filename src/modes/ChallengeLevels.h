// The levels of the daily challenge: stages of the road with fewer moves, five in a row, under the numbers that they
// have there. What they bring is booked by ChallengeCourse, which leads from one to the next.
#pragma once

#include "play/LevelKind.h"

class ChallengeLevels : public LevelKind {
public:
    static constexpr const char* KindName = "Challenge";
    ChallengeLevels() : LevelKind(KindName) {}

    TAppFlow Flow() const override { return TAppFlow::GameMode_Challenge; }
    int FewerMoves() const override;
    bool TakesChosenBoosters() const override { return false; }
    bool IsOfRun() const override { return true; }

    std::string Title() const override;
    std::string Background() const override { return "Lagoon"; }

    void DressQuestion(engine::Object window) override;

    bool IsBooked() const override { return true; }
    void BookWin(const LevelResult& result) override;
    void BookLoss(const LevelResult& result) override;
    std::string ReportName() const override { return "ChallengeStage"; }
    const char* SourceOfItems() const override { return "PreGame"; }
    const char* SourceOfGameEnd() const override { return "ChallengeGameEnd"; }
    const char* SourceOfSpin() const override { return "ChallengeSpin"; }
    void ShowResult(bool isLost) override;
    void Leave(bool withCover) override;
    void OnScreenLeft() override;

    void OnLevelBegins() override;
    void OnScoreRises(int points) override;
};
