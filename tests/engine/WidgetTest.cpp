#include "SceneFixture.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/ProgressBar.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Touch.h"

namespace engine {

using WidgetTest = SceneTest;

namespace {

std::shared_ptr<Atlas> MakeAtlas() {
    const auto atlas = std::make_shared<Atlas>("Test");
    const auto page = std::make_shared<Texture>(Pixels{64, 64, std::vector<uint8_t>(64 * 64 * 4, 255)});
    AtlasSprite star{"Star", page, 0, 0, 40, 20, 20, 10};
    star.Left = star.Right = 4;
    atlas->Add(star);
    return atlas;
}

int VerticesDrawn() {
    int vertices = 0;
    Scene::Draw([&](Camera&, const DrawList& list) { vertices += list.VertexCount(); });
    return vertices;
}

}  // namespace

TEST_F(WidgetTest, SpritesShowWhatTheirAtlasHolds) {
    Scene::CreateRoots();
    const Ref<Sprite> sprite = Object::Create("Sprite", Scene::Find("UIRoot")).Add<Sprite>();
    EXPECT_EQ(VerticesDrawn(), 0);
    sprite->SetAtlas(MakeAtlas());
    sprite->SetSize({100, 50});
    sprite->SetSprite("Unknown");
    EXPECT_EQ(VerticesDrawn(), 0);
    EXPECT_EQ(Errors.size(), 1u);
    sprite->SetSprite("Star");
    EXPECT_EQ(VerticesDrawn(), 4);
    EXPECT_EQ(sprite->Width(), 100);
    sprite->Type = FillType::Sliced;
    EXPECT_EQ(VerticesDrawn(), 9 * 4);
    sprite->Type = FillType::Tiled;
    EXPECT_EQ(VerticesDrawn(), 5 * 5 * 4);
    sprite->Type = FillType::Filled;
    sprite->FillAmount = 0;
    EXPECT_EQ(VerticesDrawn(), 4);  // without an area, but its picture is at hand
    sprite->UseNaturalSize();
    EXPECT_EQ(sprite->Size(), (Vector2{20, 10}));
}

TEST_F(WidgetTest, BarsGrowFromTheirBeginningAndSlidersFollowTheFinger) {
    Scene::CreateRoots();
    const Object object = Object::Create("Bar", Scene::Find("UIRoot/CenterAnchor"));
    const Ref<Widget> fill = Object::Create("Fill", object).Add<Widget>();
    fill->SetSize({200, 20});
    object.Add<BoxCollider>()->Size = {200, 20, 0};
    const Ref<Slider> slider = object.Add<Slider>();
    slider->Foreground = fill;
    slider->SetValue(1.3f);
    EXPECT_EQ(slider->Value(), 1.3f);
    EXPECT_EQ(fill->Width(), 200);
    slider->SetValue(0.25f);
    EXPECT_EQ(fill->Width(), 50);
    EXPECT_EQ(fill->Owner().LocalPosition().x, -75);

    // A copy knows how long the whole bar is.
    const Ref<Slider> copy = object.CloneInPlace().Get<Slider>();
    copy->SetValue(0.5f);
    EXPECT_EQ(copy->Foreground->Width(), 100);
    copy->Owner().DestroyNow();

    float changed = 0;
    slider->SetChange([&](float value) { changed = value; });
    slider->Steps = 5;
    Touch::Press(0, Screen::ToPixel({45, 0}));
    EXPECT_EQ(changed, 0.75f);
    Touch::Move(0, Screen::ToPixel({500, 0}), true);
    EXPECT_EQ(changed, 1);
}

TEST_F(WidgetTest, GridsAndTablesPutChildrenInOrder) {
    const Object object = Object::Create("Layout");
    std::vector<Object> children;
    for (int i = 0; i < 5; ++i) {
        children.push_back(Object::Create("Child", object));
        children[i].Add<Widget>()->SetSize({10.0f * (i + 1), 20});
    }
    children[1].SetActive(false);
    const Ref<Grid> grid = object.Add<Grid>();
    grid->CellWidth = 100;
    grid->CellHeight = 50;
    grid->PerLine = 2;
    grid->Reposition();
    EXPECT_EQ(children[2].LocalPosition(), Vector3(100, 0));
    EXPECT_EQ(children[3].LocalPosition(), Vector3(0, -50));
    grid->Align = Pivot::Center;
    grid->Reposition();
    EXPECT_EQ(children[0].LocalPosition(), Vector3(-50, 25));
    children[4].SetActive(false);
    grid->Reposition();
    EXPECT_EQ(children[3].LocalPosition(), Vector3(0, -25));
    grid->Align = Pivot::Top;
    grid->Reposition();
    EXPECT_EQ(children[3].LocalPosition(), Vector3(-50, -50));
    children[4].SetActive(true);

    const Ref<Table> table = object.Add<Table>();
    table->Columns = 2;
    table->Padding = {1, 2};
    table->Reposition();
    // Columns 40 and 50 wide, rows 20 high; each child begins at its cell's top left.
    EXPECT_EQ(children[0].LocalPosition(), Vector3(1 + 5, -2 - 10));
    EXPECT_EQ(children[2].LocalPosition(), Vector3(42 + 1 + 15, -2 - 10));
    EXPECT_EQ(children[3].LocalPosition(), Vector3(1 + 20, -24 - 2 - 10));
}

TEST_F(WidgetTest, ATypewriterEndsOnceEvenWithoutText) {
    const Object object = Object::Create("Label");
    const Ref<Label> label = object.Add<Label>();
    const Ref<Typewriter> typewriter = object.Add<Typewriter>();
    int finished = 0;
    typewriter->SetFinished([&] { ++finished; });
    Run(0.1);
    EXPECT_EQ(finished, 1);
    label->SetText("Twenty letters, here");
    typewriter->Restart();
    Run(0.5);
    EXPECT_NEAR(label->ShownLetters, 10, 1);
    EXPECT_EQ(finished, 1);
    Run(0.6);
    EXPECT_EQ(finished, 2);
    EXPECT_LT(label->ShownLetters, 0);
}

}  // namespace engine
