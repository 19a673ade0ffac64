#include <gtest/gtest.h>

#include "core/ConfigOperator.h"
#include "core/CustomConfig.h"
#include "core/GameEnviroment.h"
#include "engine/services/Files.h"

// Each title's settings can be read, carry its version numbers, and count the stages that there are.
TEST(Titles, SettingsAreComplete) {
    const std::filesystem::path assets = PROJECT_ROOT "/assets";
    ConfigOperator config;
    config.Read(engine::Files::Read(assets / "config/GameConfig.txt").value(), true);
    int titles = 0;
    for (const auto& file : std::filesystem::directory_iterator(assets / "titles")) {
        SCOPED_TRACE(file.path());
        GameEnviroment& build = GameEnviroment::Instance();
        build = {};
        build.Load(engine::Files::Read(file.path()).value());
        EXPECT_EQ(NameOf(build.CurSkin), file.path().stem().string());
        EXPECT_EQ(build.TotalStageCount, config.GetIntValue("TotalStageCount"));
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
