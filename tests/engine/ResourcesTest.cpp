/*
 * Checks how resources are found in added folders, kept in a shared cache and loaded in the
 * background. SetUp writes real files into a temporary folder and adds it as it is, then adds its
 * config/en once more under the prefix Config/. The list of folders is static, so TearDown clears
 * it.
 */
#include <chrono>

#include <gtest/gtest.h>

#include "engine/base/TemporaryFolder.h"
#include "engine/services/Files.h"
#include "engine/services/Jobs.h"
#include "engine/services/Resources.h"

using namespace engine;

namespace {

class ResourcesTest : public testing::Test {
protected:
    void SetUp() override {
        // The text begins with a UTF-8 byte order mark, which LoadText has to take off.
        Files::Write(folder / "config/en/Items.txt", "\xEF\xBB\xBFitems");
        Files::Write(folder / "art/Box.png", "picture");
        Files::Write(folder / "art/Box.json", "description");
        Resources::AddFolder(folder.Path());
        Resources::AddFolder(folder / "config/en", "Config/");
        // Adding a folder that does not exist must do no harm.
        Resources::AddFolder(folder / "no such folder");
    }
    void TearDown() override { Resources::RemoveFolders(); }
    const TemporaryFolder folder;
};

}  // namespace

TEST_F(ResourcesTest, AreFoundByPathWithoutExtension) {
    EXPECT_EQ(Resources::LoadText("Config/Items"), "items");
    EXPECT_EQ(Resources::LoadText("config/en/Items"), "items");
    // Two files share this path; without an extension the json is the one found.
    EXPECT_EQ(Resources::Load("art/Box")->Bytes, "description");
    EXPECT_EQ(Resources::Load("art/Box", ".png")->Bytes, "picture");
    // Wrong case, no prefix, a folder, an empty path, a way upwards and a written extension all
    // give an empty result instead of an error.
    for (const char* missing : {"Config/items", "Items", "art", "", "../art/Box", "art/Box.png"}) {
        EXPECT_EQ(Resources::Load(missing), nullptr) << missing;
        EXPECT_EQ(Resources::LoadText(missing), "");
        EXPECT_TRUE(Resources::LoadInBackground(missing)->Done);
    }
}

TEST_F(ResourcesTest, StayWhileSomeoneHoldsThem) {
    const ResourcePointer held = Resources::Load("art/Box");
    const std::weak_ptr<const Resource> dropped = Resources::Load("Config/Items");
    EXPECT_EQ(Resources::Load("art/Box"), held);
    // Only the cache still holds this one, so it lasts until ReleaseUnused.
    EXPECT_FALSE(dropped.expired());
    Resources::ReleaseUnused();
    EXPECT_EQ(Resources::Load("art/Box"), held);
    EXPECT_TRUE(dropped.expired());

    Files::Write(folder / "art/Box.json", "edited");
    // A time moved ahead tells the edit from the first write even where file times are coarse. The
    // new text must come although held keeps the old resource alive.
    std::filesystem::last_write_time(folder / "art/Box.json",
                                     std::filesystem::file_time_type::clock::now() + std::chrono::seconds(5));
    EXPECT_EQ(Resources::Load("art/Box")->Bytes, "edited");
}

TEST_F(ResourcesTest, LoadInTheBackground) {
    const auto load = Resources::LoadInBackground("art/Box", ".png");
    EXPECT_FALSE(load->Done);
    ASSERT_TRUE(Jobs::Wait(10));
    // Done is checked after Wait and Pump, as a finished job alone need not have delivered its
    // result.
    Jobs::Pump();
    ASSERT_TRUE(load->Done);
    EXPECT_EQ(load->Result->Bytes, "picture");
    EXPECT_EQ(Resources::Load("art/Box", ".png"), load->Result);
}
