#include "SceneFixture.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Panel.h"
#include "engine/scene/Sprite.h"

namespace engine {

namespace {

std::string s_drawn;

class Marker : public Drawable {
public:
    void Draw(DrawList&, float alpha) override {
        s_drawn += Owner().Name();
        if (alpha != 1) s_drawn += std::to_string(static_cast<int>(alpha * 100 + 0.5f));
        s_drawn += " ";
    }
};

}  // namespace

class DrawOrderTest : public SceneTest {
protected:
    static Object Make(const char* name, Object parent) {
        const Object object = Object::Create(name, parent);
        object.Add<Marker>();
        return object;
    }
    static std::string Draw() {
        s_drawn.clear();
        Scene::Draw([](Camera&, const DrawList&) { s_drawn += "| "; });
        return s_drawn;
    }
};

// The list puts them into order by depth afterwards; equal ones keep the order of writing.
TEST_F(DrawOrderTest, FollowsTheTreeWhateverComesAndGoes) {
    Scene::CreateRoots();
    const Object ui = Scene::Find("UIRoot/CenterAnchor");
    const Object a = Make("a", ui), b = Make("b", ui), c = Make("c", a);
    const Object loose = Make("loose", {}), game = Make("game", Scene::Find("GameRoot"));
    EXPECT_EQ(Draw(), "game loose | a c b | ");
    a.SetActive(false);
    EXPECT_EQ(Draw(), "game loose | b | ");
    b.SetSiblingIndex(0);
    c.SetParent(b);
    a.SetActive(true);
    EXPECT_EQ(Draw(), "game loose | b c a | ");
    loose.SetLayer(Layer::Ui);
    game.DestroyNow();
    Scene::EndFrame();
    EXPECT_EQ(Draw(), "| b c a loose | ");
    b.Add<Panel>()->SetAlpha(0.5f);
    c.Add<Widget>()->SetAlpha(0.5f);
    a.Add<Widget>()->SetAlpha(0);
    EXPECT_EQ(Draw(), "| b50 c25 loose | ");
}

TEST_F(DrawOrderTest, ACameraDrawsOnceIntoAPicture) {
    Scene::CreateRoots();
    const Object holder = Object::Create("Holder");
    holder.SetLayer(Layer::Capture);
    Make("captured", holder);
    const Ref<Camera> camera = Object::Create("Camera", holder).Add<Camera>();
    camera->Draws = Layer::Capture;
    camera->Drawn = [holder] { holder.SetActive(false); };
    EXPECT_EQ(Draw(), "captured | | | ");
    Scene::EndFrame();
    EXPECT_EQ(Draw(), "| | ");
}

TEST_F(DrawOrderTest, ClipsAndPanelsChangeWhatIsSeen) {
    const Object outer = Object::Create("Outer"), inner = Object::Create("Inner", outer);
    const Ref<Panel> clip = outer.Add<Panel>();
    const Ref<Panel> panel = inner.Add<Panel>();
    clip->Clips = true;
    clip->ClipSize = {100, 100};
    const Ref<Marker> marker = Make("marker", inner).Get<Marker>();
    EXPECT_EQ(marker->GetPanel(), panel);
    EXPECT_FALSE(panel->Shows({60, 0, 0}));
    outer.SetLocalX(20);
    EXPECT_TRUE(panel->Shows({60, 0, 0}));
    panel->SetEnabled(false);
    EXPECT_EQ(marker->GetPanel(), clip);
    const Ref<Panel> front = Object::Create("Front").Add<Panel>();
    marker->SetPanel(front);
    EXPECT_EQ(marker->GetPanel(), front);
    front->Owner().DestroyNow();
    EXPECT_EQ(marker->GetPanel(), clip);
}

}  // namespace engine
