// What templates name must be there: a missing picture or text would only leave a gap on the screen.
#include <regex>
#include <set>
#include <sstream>

#include "anim/AnimComponents.h"
#include "boardview/BoardScreen.h"
#include "cloud/CloudRoom.h"
#include "engine/SceneFixture.h"
#include "engine/base/Place.h"
#include "engine/scene/Localization.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/services/Files.h"
#include "map/MapRoom.h"
#include "tutorial/TutorialRoom.h"
#include "ui/RegisterParts.h"

using namespace engine;

// Registers the components of the whole game, not just of one part, because the templates of all
// windows are built here. The two rooms are kept as members so that they live as long as the test.
class AssetsTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        // Registration comes before any template is built, since a template can only make
        // components that are known by then.
        RegisterAnimComponents();
        RegisterUIParts();
        RegisterCloudParts();
        BoardScreen::RegisterComponents();
        m_map = StartMap();
        m_tutorial = StartTutorial();
        Templates::SetFolder(InProject("assets/windows"));
        Atlas::SetFolder(InBuild("assets/atlas"));
        Localization::Load("English", Files::Read(InProject("assets/config/En_Config/Localization.txt")).value());
        Localization::SetLanguage("English");
    }

private:
    std::unique_ptr<Room> m_map, m_tutorial;
};

TEST_F(AssetsTest, TemplatesNameWhatThereIs) {
    // What is missing is gathered in one text, so a single run lists all of it instead of stopping
    // at the first.
    std::string missing;
    for (const std::string& name : Templates::Names()) {
        const Object object = Templates::Get(name);
        if (!object) continue;  // has been logged
        const auto lacks = [&](const std::string& what) { missing += name + ": " + what + "\n"; };
        // A sprite without a name is left empty on purpose and passes; one with a name has to have
        // found its picture.
        for (const Ref<Sprite>& sprite : object.GetAll<Sprite>())
            if (!sprite->SpriteName().empty() && !sprite->Shown())
                lacks("no sprite " + sprite->SpriteName() + " for " + sprite->Owner().Name());
        // Unlike with sprites, an empty name isn't excused here: it too has to be found in the
        // family.
        for (const Ref<ParticleSystem>& system : object.GetAll<ParticleSystem>())
            if (!system->Family || !system->Family->Find(system->SpriteName))
                lacks("no particle " + system->SpriteName + " for " + system->Owner().Name());
        for (const Ref<LocalizedText>& text : object.GetAll<LocalizedText>())
            if (!Localization::Contains(text->Key)) lacks("no text " + text->Key);
    }
    EXPECT_EQ(missing, "");
    // Templates that couldn't be built were skipped above, and their logged errors fail the test
    // here.
    EXPECT_EQ(Errors, std::vector<std::string>());
}

// Of two, the last one holds; a merge has brought old ones back that way.
TEST_F(AssetsTest, NoTextIsWrittenTwice) {
    std::istringstream texts(Files::Read(InProject("assets/config/En_Config/Localization.txt")).value());
    std::set<std::string> keys;
    for (std::string line; std::getline(texts, line);) {
        // The key is what stands before the first " = ", so later ones belong to the text. Lines
        // without it and comments hold no key.
        const size_t end = line.find(" = ");
        if (end == std::string::npos || line.starts_with("//")) continue;
        // insert reports false for a key that is already there, and the message shows the whole
        // second line.
        EXPECT_TRUE(keys.insert(line.substr(0, end)).second) << line;
    }
}

TEST(Assets, EverySoundThatIsAskedForIsThere) {
    // Takes the value of a sound attribute as group 1, without its quotes: sound="click" asks for
    // assets/sound/click.ogg. An empty value doesn't match, so it asks for nothing.
    const std::regex asked("\\bsound=\"([^\"]+)\"");
    int count = 0;
    for (const char* folder : {"/assets/animations", "/assets/windows"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(InProject(folder))) {
            if (!file.is_regular_file()) continue;
            // Needs a name of its own, because the matches below point into this string.
            const std::string text = Files::Read(file.path()).value();
            for (std::sregex_iterator found(text.begin(), text.end(), asked), end; found != end; ++found, ++count) {
                EXPECT_TRUE(std::filesystem::exists(InBuild("assets/sound/") + found->str(1) + ".ogg"))
                    << file.path() << " asks for " << found->str(1);
            }
        }
    // If the search found nothing at all, the checks above would pass without having tested
    // anything.
    EXPECT_GT(count, 0);
}

// A player loads them before the first game, over any net.
TEST(Assets, PicturesAndSoundsAreASmallDownload) {
    constexpr uintmax_t Limit = 25'000'000;
    uintmax_t size = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(InBuild("assets")))
        for (const char* kind : {".json", ".webp", ".ogg"})
            if (file.path().extension() == kind) size += file.file_size();
    // A folder that is empty or half built would meet the limit easily, so at least a tenth of it,
    // 2.5 million bytes, has to be there.
    EXPECT_GT(size, Limit / 10);
    EXPECT_LT(size, Limit);
}
