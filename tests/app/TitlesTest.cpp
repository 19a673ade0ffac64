/*
 * Checks the shipped settings without starting a game: each title file is loaded and compared with
 * GameConfig, then the configuration tables are read while missing keys are noted. Both tests
 * change state shared by the whole process, such as the GameEnviroment instance and the hook for
 * missing keys, and put it back at the end.
 */
#include <gtest/gtest.h>

#include "core/ConfigOperator.h"
#include "core/GameEnviroment.h"
#include "core/ResourceManager.h"
#include "engine/base/Place.h"
#include "engine/services/Files.h"
#include "engine/services/Resources.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/CustomConfig.h"

// Each title's settings can be read, carry its version numbers, and count the stages that there are.
TEST(Titles, SettingsAreComplete) {
    const std::filesystem::path assets = engine::InProject("assets");
    ConfigOperator config;
    config.Read(engine::Files::Read(assets / "config/GameConfig.txt").value(), true);
    int titles = 0;
    for (const auto& file : std::filesystem::directory_iterator(assets / "titles")) {
        SCOPED_TRACE(file.path());
        GameEnviroment& build = GameEnviroment::Instance();
        // Otherwise a setting this title lacks would keep the value of the title before.
        build = {};
        build.Load(engine::Files::Read(file.path()).value());
        EXPECT_EQ(NameOf(build.CurSkin), file.path().stem().string());
        EXPECT_EQ(build.TotalStageCount, config.GetIntValue("TotalStageCount"));
        // A copy, because InitVersionCode works on the shared instance; equal values show that it
        // has nothing left to change.
        const GameEnviroment asShipped = build;
        CustomConfig::InitVersionCode();
        EXPECT_EQ(asShipped.clientVersionNumber, build.clientVersionNumber);
        EXPECT_EQ(asShipped.VersionString, build.VersionString);
        EXPECT_EQ(asShipped.GAVersion, build.GAVersion);
        ++titles;
    }
    EXPECT_GT(titles, 0);
    GameEnviroment::Instance() = {};
}

// A key that is missing reads as 0, which nobody would notice.
TEST(Titles, TheConfigurationHasEveryKeyThatIsRead) {
    std::string missing;
    ConfigOperator::OnMissingKey = [&](const std::string& path, const std::string& key) {
        if (path == "GameConfig") missing += key + " ";
    };
    ResourceManager::AddTextFolders(engine::InProject("assets"));
    CapsConfig::Create();
    CapsConfig::Instance.reset();
    engine::Resources::RemoveFolders();
    // The hook refers to the local `missing`, so it has to go before the test returns.
    ConfigOperator::OnMissingKey = {};
    EXPECT_EQ(missing, "");
}
