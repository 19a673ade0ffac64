// What moves and bends the camera while a level plays.
#include <gtest/gtest.h>

#include "core/GlobalVars.h"
#include "engine/base/Place.h"
#include "engine/services/Files.h"
#include "play/LevelRunner.h"

namespace {

class CameraWatch : public SilentLevelView {
public:
    using SilentLevelView::SilentLevelView;
    void AddForcusEffect(Position, float, float, float, float) override { ++Moves; }
    void AddShockWavesEffect(Position) override { ++Moves; }
    void AddShakeCameraEffect(float, float, float, float, float) override { ++Moves; }

    static inline int Moves = 0;
};

TEST(Camera, StandsStillWithoutShaderEffects) {
    const std::filesystem::path root = engine::InProject();
    LevelRunner game(root / "assets", [&] { return std::make_unique<CameraWatch>(AnimationLengths(root / "assets")); });
    for (const bool usesEffects : {true, false}) {
        GlobalVars::UseShaderEffects = usesEffects;
        CameraWatch::Moves = 0;
        for (const auto& file : std::filesystem::directory_iterator(root / "tests/levels")) {
            if (!file.path().stem().string().starts_with("Pair")) continue;
            std::shared_ptr<StageData> level = StageData::CreateStageData();
            level->ReadText(*engine::Files::Read(file.path()));
            game.Start(level, 1);
            ASSERT_TRUE(game.Swap({4, 4}, {5, 4})) << file.path();
        }
        EXPECT_EQ(CameraWatch::Moves > 0, usesEffects);
    }
}

}  // namespace
