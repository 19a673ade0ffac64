#include <filesystem>

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Errors.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/services/Files.h"

using namespace engine;
namespace fs = std::filesystem;

TEST(Files, ReplacesWholeFilesAndLeavesNothingBeside) {
    const TemporaryFolder folder;
    const fs::path file = folder / "deep/below/file.bin";
    EXPECT_EQ(Files::Read(file), std::nullopt);
    Files::Write(file, std::string("first\0text", 10));
    Files::Write(file, "second");
    EXPECT_EQ(Files::Read(file), "second");
    Files::Write(file, "", Files::Access::OwnerOnly);
    EXPECT_EQ(Files::Read(file), "");
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_EQ(std::distance(fs::directory_iterator(file.parent_path()), {}), 1);
    Files::Delete(file);
    Files::Delete(file);
    EXPECT_FALSE(Files::Exists(file));
}

TEST(Files, AFailedWriteThrowsAndKeepsTheOldFile) {
    const TemporaryFolder folder;
    fs::create_directories(folder / "taken/by/a/folder");
    EXPECT_THROW(Files::Write(folder / "taken", "text"), Error);
    EXPECT_TRUE(fs::is_directory(folder / "taken/by"));
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.Path()), {}), 1);
}

TEST(Files, AProfileIsHeldByOneProgram) {
    const TemporaryFolder folder;
    Files::SetProfile(folder / "profile");
    const auto isFreeForAnother = [] {
        const pid_t other = fork();
        if (other == 0) _exit(Files::LockProfile() ? 1 : 0);
        int status = 0;
        waitpid(other, &status, 0);
        return WEXITSTATUS(status) == 1;
    };
    EXPECT_TRUE(isFreeForAnother());
    EXPECT_TRUE(Files::LockProfile());
    EXPECT_FALSE(isFreeForAnother());
}
