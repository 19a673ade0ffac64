// Templates from packages that were fetched.
#include "core/ResourceManager.h"
#include "engine/SceneFixture.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/scene/Templates.h"
#include "engine/services/Codec.h"
#include "engine/services/Files.h"
#include "engine/services/Http.h"

namespace {

// Sets up a template folder with one built-in Sign, so that the name on a loaded panel tells
// whether it came from the folder or from a package.
class ResourcePackageTest : public testing::Test, public engine::TestScene {
protected:
    ResourcePackageTest() {
        engine::Files::Write(m_folder.Path() / "Sign.xml", R"(<Panel name="BuiltIn"/>)");
        engine::Templates::SetFolder(m_folder.Path());
    }
    // Runs before m_folder is destroyed, so Templates no longer points at the folder when it goes.
    ~ResourcePackageTest() override { engine::Templates::SetFolder({}); }

    // Fetches a package with that content, as number 3.
    void Load(const std::string& content) {
        engine::Files::Write(m_folder.Path() / "package", content);
        const std::string address = "file:///" + (m_folder.Path() / "package").string();
        const engine::RunningRoutine loading = engine::Routines::Start(Resources.LoadPackage(address, 3));
        // A failed ASSERT leaves Load only, not the test that called it.
        ASSERT_TRUE(engine::Http::Wait(20));
        // The finished transfer still has to be passed on by Pump and the routine resumed by Step;
        // five rounds must be enough for it to end.
        for (int frame = 0; frame < 5; ++frame) {
            engine::Http::Pump();
            RunFrame();
            engine::Routines::Step();
        }
        EXPECT_FALSE(loading.Running());
    }

    ResourceManager Resources;

private:
    engine::TemporaryFolder m_folder;
};

}  // namespace

TEST_F(ResourcePackageTest, TakesThePlaceOfTheBuiltInTemplatesWhereItIsInUse) {
    const std::string package =
        engine::Codec::Gzip(R"({"UIPrefab/Sign": "<Panel name=\"Packed\"/>", "Effects/Bad": "<Panel"})");
    Load(package);
    EXPECT_EQ(Resources.LoadResource(3, "UIPrefab/Sign").Name(), "BuiltIn") << "only the game's own are in use";

    Resources.useFilePath = UseFilePath::WebBundlePath;
    // Content that can't be read as a package leaves the built-in template in use.
    Load("no package");
    EXPECT_EQ(Resources.LoadResource(3, "UIPrefab/Sign").Name(), "BuiltIn");
    Load(package);
    EXPECT_EQ(Resources.LoadResource(3, "UIPrefab/Sign").Name(), "Packed");
    // The markup of this entry is cut off; the result is an empty object, not an exception.
    EXPECT_FALSE(Resources.LoadResource(3, "Effects/Bad"));
    EXPECT_FALSE(Resources.LoadResource(3, "UIPrefab/UIStore"));
    EXPECT_EQ(Resources.GetUIPrefabByName("Sign").Name(), "BuiltIn") << "no package has the number 0";
}
