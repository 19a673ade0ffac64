// The boards of the riddles. A riddle's window offers them, and comes back after them. Their number counts on over all
// riddles, and is no stage's.
#pragma once

#include "play/LevelKind.h"

class RiddleLevels : public LevelKind {
public:
    RiddleLevels() : LevelKind("Riddle") {}

    int Number() const override;
    TAppFlow Flow() const override { return TAppFlow::GameMode_Riddle; }
    bool TakesHeart() const override { return true; }
    bool IsFreeToLeave() const override { return false; }

    std::string Title() const override;
    std::string Decoration() const override { return "Riddle"; }
    int Stars() const override;
    int BestScore() const override;

    bool IsBooked() const override { return true; }
    bool CountsTries() const override { return true; }
    void BookWin(const LevelResult& result) override;
    std::string ReportName() const override { return "RiddleStage"; }
    const char* SourceOfItems() const override { return "InRiddle"; }
    void Leave(bool withCover) override;
    void OnScreenLeft() override;

    void OnLevelSetUp() override;
    void OnLevelBegins() override;
    void OnLevelWon() override;

private:
    void SetNumber(int number) override;
    void Read(StageData& level) const override;
};
