// The stages of the road, which the map shows. A win of the newest one opens the next.
#pragma once

#include "play/LevelKind.h"

class RoadLevels : public LevelKind {
public:
    RoadLevels() : LevelKind("Road", Numbers::OfRoad) {}

    bool IsStage() const override { return true; }
    bool TakesHeart() const override { return true; }
    bool IsHard() const override;
    UIWindow* BelowStart() const override;
    UIWindow* BelowResult() const override;
    int Stars() const override;
    int BestScore() const override;

    bool IsBooked() const override { return true; }
    bool CountsTries() const override { return true; }
    void BookWin(const LevelResult& result) override;
    std::string ReportName() const override { return "NormalStage"; }
    void OnScreenLeft() override;

    void OnLevelSetUp() override;
    void OnLevelBegins() override;
    void OnLevelWon() override;
};
