/*
 * Starts a whole game on a back end whose downloads are all broken texts and runs its frames until
 * the comic window is up. The configuration tables must be filled all the same, so their values
 * can only come from the game's own assets. The back end has to be in place before the game is
 * built, because loading starts from there.
 */
#include <thread>

#include <gtest/gtest.h>

#include "app/Game.h"
#include "core/BackEnd.h"
#include "core/BaseApplication.h"
#include "core/GameEnviroment.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Place.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/services/Files.h"
#include "leveldata/CapsConfig.h"
#include "ui/UIWindowManager.h"

namespace {

// A back end that has sent nothing but damaged texts.
struct DamagedTexts : BackEnd {
    DamagedTexts() { Take(); }
    std::optional<std::string> DownloadedText(const std::string&) const override { return "{\"half\": [\n- ?? x\n"; }
};

}  // namespace

TEST(Downloads, DamagedTextsGiveWayToThoseOfTheGame) {
    const engine::TemporaryFolder profile;
    const DamagedTexts backEnd;
    const std::vector<std::string> words{"profile=" + profile.Path().string(), "size=640x1136"};
    const Game game({engine::InProject("assets"), engine::InBuild("assets")}, engine::Launch::Read(words), true);
    const auto isComicUp = [] { return UIWindowManager::Singleton->IsVisible("UIComic"); };
    // The tables are read on threads of their own, so the frames take their time.
    for (int frame = 0; frame < 1000 && !isComicUp(); ++frame) {
        engine::MainLoop::RunFrame(1.0 / 60);
        // While the tables load, each frame sleeps 10 ms, so 1000 frames give the threads at least
        // 10 s; once loading is finished the frames run without a pause.
        std::this_thread::sleep_for(
            std::chrono::milliseconds(BaseApplication::BaseSingleton->LoadingFinished() ? 0 : 10));
    }
    EXPECT_TRUE(isComicUp());
    EXPECT_EQ(CapsConfig::TotalStageCount, GameEnviroment::Instance().TotalStageCount);
    EXPECT_EQ(CapsConfig::GameItems.size(), PurchasedItemCount);
    EXPECT_FALSE(CapsConfig::GiftBags.empty());
    EXPECT_FALSE(CapsConfig::Blockers.empty());
    EXPECT_FALSE(CapsConfig::HardStages.empty());
    EXPECT_GE(CapsConfig::Instance->LevelMap.Count(), CapsConfig::TotalStageCount);
}
