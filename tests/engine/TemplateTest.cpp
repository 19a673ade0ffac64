/*
 * Checks that XML templates become object trees, that mistakes in them are reported with their
 * line, and that texts come by language and key. Write puts templates into a temporary folder;
 * Templates reads them from there by name, while Parse takes the text directly. Shelf and Slot
 * bring the harder kinds of field: an enum, lists, nested records and references to other objects.
 * Component types have to be registered before a template names them.
 */
#include <fstream>

#include "SceneFixture.h"
#include "engine/base/Place.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Button.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Toggle.h"
#include "engine/scene/Tween.h"

namespace engine {

namespace {

// As rooms write their own.
struct Slot {
    Vector3 Place;
    Ref<Widget> Icon;
    static void Describe(Fields& fields) { fields.Add("place", &Slot::Place).Add("icon", &Slot::Icon); }
};
class Shelf : public Component {
public:
    enum class Kind { Wood, Glass };
    Kind Material = Kind::Wood;
    std::vector<Slot> Slots;
    std::vector<Ref<Label>> Titles;
    std::vector<int> Numbers;
    static void Describe(Fields& fields) {
        // The names stand in the order of the enum's values, so Glass means 1. A change in Kind
        // has to be made here as well.
        fields.Add("Material", &Shelf::Material, {"Wood", "Glass"})
            .Add("slot", &Shelf::Slots)
            .Add("Titles", &Shelf::Titles)
            .Add("Numbers", &Shelf::Numbers);
    }
};

}  // namespace

class TemplateTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        // Ties the element name in the XML to the type; without it the Shelf element would be an
        // unknown component.
        Components::Register<Shelf>("Shelf");
        Templates::SetFolder(m_folder.Path());
    }
    void Write(const std::string& name, const std::string& text) {
        // A name such as Parts/Price.xml needs its folder first, as ofstream does not create one.
        std::filesystem::create_directories((m_folder.Path() / name).parent_path());
        std::ofstream(m_folder.Path() / name) << text;
    }
    engine::TemporaryFolder m_folder;
};

TEST_F(TemplateTest, BuildsAWindow) {
    Write("Parts/Price.xml", R"(<Sprite name="Price" size="120 50">
        <Button/>
        <Label name="Text" text="?" fontSize="20"/>
    </Sprite>)");
    // Shelf refers to Buy, which comes later in the text, and to Title outside its own object, so
    // references can be resolved only once the tree is built. Change alters the included part by
    // object name and can add components to it.
    Write("UIShop.xml", R"(<Panel name="UIShop" depth="12">
        <Label name="Title" y="200" text="Shop" color="#ff8000" pivot="Top"/>
        <Object name="Shelves" scale="2" rotation="90">
            <Shelf Material="Glass" Titles="Title; ; Text" Numbers="1; 2; 3">
                <slot place="1 2" icon="Buy"/>
                <slot place="3 4 5" icon="."/>
            </Shelf>
            <Widget/>
        </Object>
        <Include template="Parts/Price" name="Buy" position="10 20">
            <Change object="Text" text="90" x="5"><TweenScale duration="3" enabled="false" ease="0 0; 1 1"/></Change>
        </Include>
        <Toggle name="Music" on="true" mark="On"><Sprite/><Object name="On"><Widget/></Object></Toggle>
    </Panel>)");
    // A file directly in the folder is called by the prefix UIPrefab/, while one in a subfolder
    // keeps its path, as in Parts/Price.
    const Object window = Templates::Instantiate("UIPrefab/UIShop");
    ASSERT_TRUE(window) << (Errors.empty() ? "" : Errors[0]);
    EXPECT_EQ(window.Name(), "UIShop");
    EXPECT_TRUE(window.IsActiveInHierarchy());
    // Get returns the shared template, which stays hidden; Instantiate returns a visible copy of
    // it.
    EXPECT_FALSE(Templates::Get("UIPrefab/UIShop").IsActiveInHierarchy());
    EXPECT_EQ(window.Get<Label>("Title")->GetColor(), Color::FromBytes(255, 128, 0));
    const Ref<Shelf> shelf = window.Get<Shelf>("Shelves");
    EXPECT_EQ(shelf->Material, Shelf::Kind::Glass);
    EXPECT_EQ(shelf->Numbers, (std::vector{1, 2, 3}));
    // The blank between two semicolons is an entry of its own and stays an empty reference, so
    // later entries keep their index.
    ASSERT_EQ(shelf->Titles.size(), 3u);
    EXPECT_EQ(shelf->Titles[0], window.Get<Label>("Title"));
    EXPECT_FALSE(shelf->Titles[1]);
    ASSERT_EQ(shelf->Slots.size(), 2u);
    EXPECT_EQ(shelf->Slots[0].Icon, window.Get<Widget>("Buy"));
    EXPECT_EQ(shelf->Slots[1].Place, Vector3(3, 4, 5));
    EXPECT_EQ(window.Get<Label>("Buy/Text")->Text(), "90");
    EXPECT_EQ(window.Find("Buy/Text").LocalPosition().x, 5);
    EXPECT_FALSE(window.Get<TweenScale>("Buy/Text")->IsEnabled());
    EXPECT_TRUE(window.Get<BoxCollider>("Buy"));  // controls get one
    EXPECT_TRUE(window.Get<Toggle>("Music")->IsOn());
    EXPECT_TRUE(Errors.empty());
    EXPECT_EQ(Templates::Names(), (std::vector<std::string>{"Parts/Price", "UIPrefab/UIShop"}));
}

TEST_F(TemplateTest, TheExampleInTheReadmeWorks) {
    std::ifstream file(engine::InProject("assets/README.md"));
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    const size_t start = text.find("<Panel name=\"UIHello\"");
    ASSERT_NE(start, std::string::npos);
    // Cuts out the example from its first tag to the end of the closing one; 8 is the length of
    // </Panel>, and taking off start turns the end into a length.
    const Object window = Templates::Parse(text.substr(start, text.find("</Panel>", start) + 8 - start), "README.md");
    EXPECT_TRUE(window.Get<Button>("OkBtn"));
}

TEST_F(TemplateTest, NamesTheLineOfAMistake) {
    const std::pair<const char*, const char*> mistakes[] = {
        {"<Object name='A'>\n<Label name='B' txt='x'/></Object>", "w.xml:2: Label has no field txt"},
        {"<Object name='A'>\n\n<Lable name='B'/></Object>", "w.xml:3: no component is called Lable"},
        {"<Object name='A'>\n<Label name='B' fontSize='big'/></Object>", "w.xml:2: fontSize: not a number: \"big\""},
        {"<Object name='A'>\n<Toggle mark='Nobody'/></Object>", "w.xml:2: mark: no object Nobody"},
        {"<Object name='A' x='1e99'/>", "w.xml:1: x: not a number"},
        {"<Label/>", "w.xml:1: the outermost object has no name"},
        {"<Object name='A'>\n<Include template='No'/></Object>", "w.xml:2: no template \"No\""},
        {"<Object name='A'>\n</Objekt>", "w.xml:2: "},
        {"", "w.xml:1: "},
    };
    for (const auto& [text, expected] : mistakes) {
        try {
            Templates::Parse(text, "w.xml");
            ADD_FAILURE() << "accepted " << text;
        } catch (const Error& error) {
            // Only the beginning is compared, so two of the entries can leave the wording after
            // the line number open.
            EXPECT_EQ(std::string(error.what()).substr(0, std::strlen(expected)), expected);
        }
    }
}

TEST_F(TemplateTest, AFaultyOrMissingOneIsNoneAndLoggedOnce) {
    // The template includes itself, which must end in an error and not in endless recursion.
    Write("Loop.xml", "<Object name='A'>\n<Include template='UIPrefab/Loop'/></Object>");
    for (const char* name : {"UIPrefab/Loop", "UIPrefab/Missing", "../secret", "Effects/../../secret"}) {
        Errors.clear();
        EXPECT_FALSE(Templates::Instantiate(name));
        // The second call must return none again but stay silent, so that a faulty template used
        // every frame does not fill the log.
        EXPECT_FALSE(Templates::Instantiate(name));
        EXPECT_EQ(Errors.size(), 1u) << name;
    }
    Write("Fine.xml", "<Object name='Fine'/>");
    Templates::Get("UIPrefab/Fine").DestroyNow();
    EXPECT_TRUE(Templates::Get("UIPrefab/Fine"));  // read again
}

TEST_F(TemplateTest, TextsComeByLanguageAndKey) {
    // One text with several cases: a byte order mark, a written \n that becomes a line break, a
    // Windows line end, a comment line, and a value that contains the equals sign itself.
    Localization::Load("English", "\xEF\xBB\xBFHello = Good day,\\n{0}!\r\n// no text\nEqual = 1 = 1\n");
    Localization::Load("German", "Hello = Guten Tag!\n");
    Localization::SetLanguage("English");
    const Object object = Object::Create("Text");
    const Ref<Label> label = object.Add<Label>();
    // Hidden while the component is added, so that Key is set before its first hooks run.
    object.SetActive(false);
    object.Add<LocalizedText>()->Key = "Hello";
    object.SetActive(true);
    EXPECT_EQ(label->Text(), "Good day,\n{0}!");
    EXPECT_EQ(Localization::Get("Equal"), "1 = 1");
    // An unknown key comes back as its own text, and asking twice logs one error.
    EXPECT_EQ(Localization::Get("Unknown"), "Unknown");
    EXPECT_EQ(Localization::Get("Unknown"), "Unknown");
    EXPECT_EQ(Errors.size(), 1u);
    // A label already on show has to change along with the language, without being activated
    // again.
    Localization::SetLanguage("German");
    EXPECT_EQ(label->Text(), "Guten Tag!");
    // A tab separates key and text as well, and loading more for the current language also reaches
    // labels on show.
    Localization::Load("German", "Hello\tMoin");
    EXPECT_EQ(label->Text(), "Moin");
    // {1} and {0} take the second and first argument; {2} has none and stays as written, like {x}
    // and the open brace.
    EXPECT_EQ(Localization::Format("{1} of {0}, {2}, {x}, {", {"9", "3"}), "3 of 9, {2}, {x}, {");
}

}  // namespace engine
