// What the developers' checks find on the simulated board.
#include "core/GameEnviroment.h"
#include "engine/base/Log.h"
#include "play/DeveloperChecks.h"
#include "play/LevelTest.h"

namespace {

class DeveloperCheckTest : public LevelTest {
protected:
    DeveloperCheckTest() {
        engine::Log::SetSink([this](engine::Log::Level, std::string_view line) { m_lines.emplace_back(line); });
    }
    ~DeveloperCheckTest() override { engine::Log::SetSink({}); }

    auto CountLines(std::string_view start) const {
        return std::ranges::count_if(m_lines, [start](const std::string& line) { return line.starts_with(start); });
    }

private:
    std::vector<std::string> m_lines;
};

TEST_F(DeveloperCheckTest, FindASwapThatWouldHaveWon) {
    auto level = Draw(CalmBoard);
    for (const auto& [asked, found] : {std::pair{3, 1}, std::pair{99, 0}}) {
        Target(*level, TBlockColor::Red, asked);
        game.Start(level, 1);
        const auto pieces = game.Logic.m_blockArea.m_blocks;
        const auto before = CountLines("Get FUUU");
        game.Logic.Checks->AICheckFUUU();
        EXPECT_EQ(CountLines("Get FUUU") - before, found) << asked << " pieces";
        EXPECT_EQ(game.Logic.m_blockArea.m_blocks, pieces);
    }
}

TEST_F(DeveloperCheckTest, ForecastWhatACascadeLeaves) {
    auto level = Draw(CalmBoard);
    Target(*level, TBlockColor::Stone, 99);
    game.Start(level, 1);
    GameEnviroment::Instance().OpenAITest = true;
    for (int move = 0; move < 5; ++move) ASSERT_TRUE(game.SwapByHint());
    EXPECT_EQ(CountLines("AI works perfect!!"), 5);
    EXPECT_EQ(CountLines("AI Wrong result!"), 0);
}

}  // namespace
