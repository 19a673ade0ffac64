// What differs between the titles and is no setting of their builds. Most titles have the values that stand here; each
// of the others has a row in TitleTraits.cpp. Layouts that belong to one window stay with it, such as StoreLayout.
#pragma once

#include <optional>

#include "engine/base/Math.h"

// How the collect targets stand in the head of a level.
enum class TargetLayout {
    Bottle,
    Row,
    Square,
    Fernhollow,
    Hazelmoor,
    Marisquo,
    Dunmarra2,
    BoardMoves,  // the targets stay where they are on it
    Stored,      // in the template, one for each number of targets
};

struct TitleTraits {
    // Of the title that is built.
    static const TitleTraits& Current();

    // The log-in.
    bool HasChineseLogo = false;
    bool TriesNewChallenge = false;  // with one of the two groups of players
    bool OperatorOpensLogin = false;

    // Ads, offers and what is told of them.
    bool HasBanners = false;         // below windows, until ads are removed
    bool ShortensAdInterval = true;  // the further the player has come
    bool TracksSpending = false;     // who pays often or much, and who opens a piggy bank
    bool HasFirstPackBonus = false;  // for each coin pack that wasn't bought before
    bool RemembersWheelVideo = true;
    bool HasOwnTaskBoxes = false;  // other rewards for the tasks of a day

    // The board.
    bool HasOneEatEffect = false;  // in place of one for each colour
    bool SparksWhereRaysEnd = false;
    bool MachinesSpit = false;  // chocolate
    const char* ChocolateEffect = "ChocolateEffect";
    float FlyBombDrawnAt = 0;  // degrees

    // The head of a level.
    TargetLayout Targets = TargetLayout::Bottle;
    bool TargetsSwing = false;
    bool TargetsSwingInChallenge = false;
    bool ShowsRaceInChallenge = false;  // between two levels
    bool WritesOutRank = false;
    float BarEmpty = 0, BarFull = 1;  // how much of the score bar shows nothing, and all
    float BarFrom = 0, BarTurn = 0;   // where the bar is an arc: how far its marks go round, in degrees

    // Other windows and the map.
    const char* HardBoard = "BoardStart";
    const char* UseButton = "BtnMid";
    std::optional<float> AimedBoosterX{};  // without one it moves to the start of its row
    bool HasNarrowBanner = false;          // that tells the targets
    bool BannerFillsScreen = true;
    float BannerTargetsY = -30;
    bool ScalesBackground = true;
    bool WritesTasksInBlack = false;
    bool HasOldStreakDial = false;
    bool HidesFinishedTimeStage = false;
    bool LowersHardNumbers = false;  // of the stages on the map
    bool HasChinesePiggy = false;
    engine::Vector2 BagCard{150, 200};
    engine::Vector2 HeadStep{100, 70};  // between the heads to choose from
};
