// Levels of every kind, played in the real game: each answers for itself, and only the road's open the road.
#include <sstream>

#include <gtest/gtest.h>

#include "app/Game.h"
#include "app/LevelCommands.h"
#include "app/PlayerCommands.h"
#include "core/BaseApplication.h"
#include "core/State.h"
#include "engine/app/Driver.h"
#include "engine/app/DriverCommands.h"
#include "engine/base/Errors.h"
#include "engine/base/Place.h"
#include "events/FestivalManager.h"
#include "play/LevelKind.h"

namespace {

// A kind that nobody else knows, with levels of its own count.
class Garden : public LevelKind {
public:
    Garden() : LevelKind("Garden") {}
    bool IsBooked() const override { return true; }
    void BookWin(const LevelResult&) override { Told += " won"; }
    void BookLoss(const LevelResult&) override { Told += " lost"; }
    void Leave(bool withCover) override {
        Told += " left";
        LevelKind::Leave(withCover);
    }

    static inline std::string Told;
};

// Its levels can't be set up.
class Desert : public LevelKind {
public:
    Desert() : LevelKind("Desert") {}
    bool TakesHeart() const override { return true; }
    void OnLevelSetUp() override { throw engine::Error("there is no water"); }
};

// The window before a level.
std::string Offer(engine::Driver::Words words) {
    LevelKind::Of(words[0]).Choose(std::stoi(words[1]));
    BaseApplication::BaseSingleton->mCurGameState->PopUpStageInfo();
    return {};
}

std::string GoToFestival(engine::Driver::Words) {
    FestivalManager::Instance->ShowFestivalMap();
    return {};
}

// Each run of the game is a process of its own, so the kind is asked there.
std::string Told(engine::Driver::Words words) {
    if (Garden::Told != words[0]) throw engine::Error("the kind was told:" + Garden::Told);
    return {};
}

class Kinds : public testing::Test {
protected:
    static void SetUpTestSuite() {
        engine::RegisterDriverCommands();
        RegisterLevelCommands();
        RegisterPlayerCommands();
        engine::Driver::Register("offer", "offer KIND N", Offer);
        engine::Driver::Register("festival", "festival", GoToFestival);
        engine::Driver::Register("told", "told TEXT", Told);
    }

    static bool Plays(const std::string& text) {
        std::istringstream script(
            "start now=2026-10-28T10:00:00 seed=7 OpenCollection=false OpenChasing=false OpenWinningStreak=false\n"
            "stage 8\nrestart\nwait 1\ntap PlayBtn\nwait 4\n" +
            text);
        return engine::Driver::Run(script, "levels", [](const engine::Launch& launch) {
            return Game::ForScript({engine::InProject("assets"), engine::InBuild("assets")}, launch);
        });
    }

    // With the eighth stage as the newest one, a level is left, the next one lost and the last one won.
    static bool PlaysThree(const std::string& first, const std::string& next, const std::string& afterLoss,
                           const std::string& end) {
        const std::string play = "until PlayBtn\nwait 1.5\ntap PlayBtn\nuntil UIGameHead/Body/Board\nwait 4\n";
        return Plays(first + play + "back\nwait 3\nholds StageAvailableCount 8\n" +  //
                     next + play + "lose\nuntil GiveUpBtn\nwait 1\ntap GiveUpBtn\nwait 5\n" +
                     "holds ContinuousFailCount 1\nholds StageAvailableCount 8\n" + afterLoss +  //
                     next + play + "win\nwait 1\nholds ContinuousFailCount 0\n" + end);
    }
};

}  // namespace

TEST_F(Kinds, AWonStageOfTheRoadOpensTheNextOne) {
    const std::string offer = "offer Road 8\n";
    EXPECT_TRUE(PlaysThree(offer, offer, "back\nwait 3\n", "holds StageAvailableCount 9\n"));
}

// Its map offers the next level by itself.
TEST_F(Kinds, AFestivalLevelOpensNoStage) {
    EXPECT_TRUE(PlaysThree("festival\n", "", "", "holds StageAvailableCount 8\nholds Key_FinishStageIdHalloween 1\n"));
}

TEST_F(Kinds, AKindOfItsOwnOpensNoStage) {
    const Garden garden;
    const std::string offer = "offer Garden 3\n";
    EXPECT_TRUE(
        PlaysThree(offer, offer, "back\nwait 3\n", "holds StageAvailableCount 8\ntold \" left lost left won\"\n"));
}

TEST_F(Kinds, ALevelThatCantBeSetUpGivesItsHeartBackAndSaysSo) {
    const Desert desert;
    EXPECT_TRUE(
        Plays("offer Desert 3\nuntil PlayBtn\nwait 1.5\ntap PlayBtn\nholds HeartCount 4\nuntil UIMessageBox/Body\n"
              "wait 1\nholds HeartCount 5\ngone UIGameHead/Body/Board\n"));
}
