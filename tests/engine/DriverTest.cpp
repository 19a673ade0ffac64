#include <fstream>

#include <gtest/gtest.h>

#include "engine/app/Driver.h"
#include "engine/app/Launch.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Errors.h"
#include "engine/base/Place.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/base/Time.h"

namespace engine {

// Answers the exit status and what was printed.
std::pair<int, std::string> Play(const std::filesystem::path& script, const std::filesystem::path& folder) {
    const std::filesystem::path output = folder / "output";
    const int status =
        std::system((engine::InBuild("bin/showcase ") + script.string() + " > " + output.string()).c_str());
    std::ifstream stream(output);
    return {WEXITSTATUS(status), std::string(std::istreambuf_iterator<char>(stream), {})};
}

TEST(DriverTest, TapsThroughTheShowcase) {
    const engine::TemporaryFolder folder;
    const auto [status, output] = Play(engine::InProject("tests/engine/showcase.script"), folder.Path());
    EXPECT_EQ(status, 0) << output;
}

TEST(DriverTest, TheFirstFailureEndsTheScriptWithLineAndReason) {
    const engine::TemporaryFolder folder;
    const std::vector<std::pair<std::string, std::string>> cases{
        {"start\n\nsee Nothing\nwait 1", ":3: see Nothing\n    there is no Nothing"},
        {"start\nsee MotionPage", "MotionPage is not active"},
        {"start\ntext CountText 5", "it is \"0 taps\""},
        {"wait 1", "start comes first"},
        {"start\njump", "no such command: jump"},
        {"start size=0x5", "not a size"},
        {"start\ntap Greeting\nwait 1\nsee Nothing", "Before that, line 2, tap Greeting, caught by nothing"},
        // Ten minutes of the program's time.
        {"start now=2026-12-22T10:00:00\nuntil Nothing 600", "there is no Nothing"},
    };
    const auto begin = std::chrono::steady_clock::now();
    for (const auto& [script, reason] : cases) {
        std::ofstream(folder.Path() / "script") << script;
        const auto [status, output] = Play(folder.Path() / "script", folder.Path());
        EXPECT_EQ(status, 1) << script;
        EXPECT_NE(output.find(reason), output.npos) << output;
    }
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::minutes(5));
}

TEST(DriverTest, TheClockGoesOnInTheNextRunHoweverTheLastOneEnded) {
    Driver::Register("clock", "clock HH:mm", [](Driver::Words words) {
        const std::string time = Time::Now().Format("HH:mm");
        if (time != words[0]) throw Error("it is " + time);
        return time;
    });
    Driver::Register("leave", "leave", [](Driver::Words) {
        MainLoop::RequestQuit();
        return std::string();
    });
    std::istringstream script(
        "start now=2026-12-22T10:00:00\nwait 90\nkill\nclock 10:01\nwait 60\nleave\nwait 60\nrestart\nclock 10:02");
    EXPECT_TRUE(Driver::Run(script, "script", [](const Launch&) { return std::make_shared<int>(); }));
}

TEST(DriverTest, LinesSplitIntoWords) {
    using Words = std::vector<std::string>;
    EXPECT_EQ(Driver::SplitLine("text Name \"two words\" # why"), (Words{"text", "Name", "two words"}));
    EXPECT_EQ(Driver::SplitLine(R"(type "a \"b\" #c")"), (Words{"type", "a \"b\" #c"}));
    EXPECT_EQ(Driver::SplitLine("text Empty \"\""), (Words{"text", "Empty", ""}));
    EXPECT_EQ(Driver::SplitLine("  # nothing"), Words{});
    EXPECT_THROW(Driver::SplitLine("type \"open"), Error);
}

}  // namespace engine
