/*
 * Checks the life of scene objects and their components: the order of hooks, destruction, search,
 * cloning and moves between parents. Witness appends the hooks it receives to the shared string
 * s_seen, and TakeSeen reads and empties it, so a test can compare what happened between two
 * points. The fixture supplies a fresh scene, whole frames through RunFrame, and the logged
 * errors.
 */
#include "SceneFixture.h"
#include "engine/scene/Button.h"
#include "engine/scene/Sprite.h"

namespace engine {

namespace {

std::string s_seen;

// Writes down what happens to it.
class Witness : public Component {
public:
    std::string Letter = "w";
    Object Friend;
    std::vector<Ref<Widget>> Widgets;
    int Secret = 0;  // not described

    // A clone takes over the fields named here, and references among them can be turned towards
    // the copy.
    static void Describe(Fields& fields) {
        fields.Add("letter", &Witness::Letter).Add("friend", &Witness::Friend).Add("widgets", &Witness::Widgets);
    }
    void OnCreate() override { Note("create"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void OnUpdate() override { Note("update"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }

private:
    void Note(const char* what) { s_seen += Letter + ":" + what + " "; }
};

class SelfDestroyer : public Component {
public:
    int Value = 7;
    void OnUpdate() override {
        Owner().DestroyNow();
        Value = 8;  // its memory must last until the hook has returned
        EXPECT_FALSE(Owner());
    }
};

class Thrower : public Component {
public:
    void OnUpdate() override { throw Error("thrown on purpose"); }
};

// Emptying the record on reading makes the next check see only what came after this one.
std::string TakeSeen() {
    return std::exchange(s_seen, {});
}

}  // namespace

using ObjectTest = SceneTest;

TEST_F(ObjectTest, ComponentsLiveInOrder) {
    // s_seen outlives a single test, so what earlier ones left is dropped first.
    TakeSeen();
    const Object object = Object::Create("Object");
    // Hidden before the component is added; on a visible object create and enable would come at
    // once.
    object.SetActive(false);
    const Ref<Witness> witness = object.Add<Witness>();
    RunFrame();
    EXPECT_EQ(TakeSeen(), "");  // nothing hidden runs
    object.SetActive(true);
    EXPECT_EQ(TakeSeen(), "w:create w:enable ");
    RunFrame();
    EXPECT_EQ(TakeSeen(), "w:start w:update ");
    // Hiding and showing bring disable and enable but no second start, and a disabled component
    // gets no update.
    object.SetActive(false);
    object.SetActive(true);
    witness->SetEnabled(false);
    RunFrame();
    EXPECT_EQ(TakeSeen(), "w:disable w:enable w:disable ");
    witness->SetEnabled(true);
    // Destroy takes effect during the next frame, after one more update; until then the handle
    // stays valid.
    object.Destroy();
    EXPECT_TRUE(object);
    RunFrame();
    EXPECT_EQ(TakeSeen(), "w:enable w:update w:disable w:destroy ");
    EXPECT_FALSE(object);
}

TEST_F(ObjectTest, StartsBeforeItIsDrawnWhenActivatedLate) {
    const Object object = Object::Create("Object");
    object.SetActive(false);
    object.Add<Witness>();
    TakeSeen();
    object.SetActive(true);
    // No frame step runs here, so Draw itself has to give the late start, and no update follows.
    Scene::Draw([](Camera&, const DrawList&) {});
    EXPECT_EQ(TakeSeen(), "w:create w:enable w:start ");
}

TEST_F(ObjectTest, MayEndBeforeItStarts) {
    const Object object = Object::Create("Object");
    object.Add<Witness>();
    // Start is still due at this point and must not reach the destroyed component in the next
    // frame.
    object.DestroyNow();
    Scene::EndFrame();
    TakeSeen();
    RunFrame();
    EXPECT_EQ(TakeSeen(), "");
}

TEST_F(ObjectTest, DestroyedEqualsNone) {
    const Object object = Object::Create("Object");
    const Ref<Witness> witness = object.Add<Witness>();
    const int id = object.Id();
    object.DestroyNow();
    EXPECT_EQ(object, Object());
    EXPECT_EQ(witness, Ref<Witness>());
    EXPECT_THROW(object.Name(), Error);
    EXPECT_THROW(witness->Letter.size(), Error);
    RunFrame();
    const Object next = Object::Create("Next");  // takes the same place in memory
    EXPECT_FALSE(object);
    // The id is not used again along with the memory, so an old handle does not come alive with
    // the new object.
    EXPECT_NE(next.Id(), id);
    EXPECT_NE(next, object);
}

TEST_F(ObjectTest, MayDestroyItselfInsideItsOwnHook) {
    const Object object = Object::Create("Object");
    const Object child = Object::Create("Child", object);
    object.Add<SelfDestroyer>();
    RunFrame();
    EXPECT_FALSE(object);
    EXPECT_FALSE(child);
}

TEST_F(ObjectTest, AThrowingHookEndsAlone) {
    Object::Create("Broken").Add<Thrower>();
    Object::Create("Fine").Add<Witness>();
    TakeSeen();
    RunFrame();
    EXPECT_EQ(TakeSeen(), "w:start w:update ");
    ASSERT_EQ(Errors.size(), 1u);
    // The message names the object whose hook threw, and one frame logs it once.
    EXPECT_NE(Errors[0].find("on Broken: thrown on purpose"), std::string::npos);
}

TEST_F(ObjectTest, FindsDirectChildrenFirstThenEarlierSubtrees) {
    const Object root = Object::Create("Root");
    const Object first = Object::Create("First", root), second = Object::Create("Second", root);
    const Object deep = Object::Create("Title", Object::Create("Inner", first));
    const Object lessDeep = Object::Create("Title", second);
    // deep lies three levels down and lessDeep two, but First comes before Second and its whole
    // subtree is searched first.
    EXPECT_EQ(root.Find("Title"), deep);
    const Object direct = Object::Create("Title", root);
    first.SetActive(false);
    // direct was added last and still wins, since direct children are compared before the search
    // goes deeper.
    EXPECT_EQ(root.Find("Title"), direct);
    EXPECT_EQ(root.Find("Second/Title"), lessDeep);
    // A path may begin at any depth below root, and hidden objects count too: First is inactive by
    // now.
    EXPECT_EQ(root.Find("Inner/Title"), deep);
    EXPECT_EQ(root.Find("Root"), Object());
    EXPECT_EQ(root.Child("Inner"), Object());

    // Inner is neither outermost nor active here, and only FindAny reaches it.
    EXPECT_EQ(Scene::Find("Inner"), Object());
    EXPECT_EQ(Scene::FindAny("Inner/Title"), deep);
    EXPECT_EQ(Scene::Find("Root/Second/Title"), lessDeep);
}

TEST_F(ObjectTest, ACloneKeepsFieldsAndPointsIntoItself) {
    const Object outside = Object::Create("Outside");
    const Object parent = Object::Create("Parent");
    const Object original = Object::Create("Row", parent);
    const Object icon = Object::Create("Icon", original);
    icon.SetActive(false);
    const Ref<Sprite> sprite = icon.Add<Sprite>();
    sprite->SetWidth(33);
    sprite->SetEnabled(false);
    const Ref<Witness> witness = original.Add<Witness>();
    witness->Letter = "x";
    witness->Friend = outside;
    // sprite belongs to the cloned tree, so the copy must point at its own Icon, while outside
    // stays the same object. The empty entry keeps its place in the list.
    witness->Widgets = {sprite, nullptr};
    // Describe leaves this field out, so the copy has the default 0.
    witness->Secret = 5;
    original.SetLocalPosition({1, 2, 3});

    const Object copy = original.CloneInPlace();
    EXPECT_EQ(copy.Name(), "Row(Clone)");
    EXPECT_EQ(copy.Parent(), parent);
    EXPECT_EQ(copy.LocalPosition(), Vector3(1, 2, 3));
    const Ref<Witness> copied = copy.Get<Witness>();
    EXPECT_EQ(copied->Letter, "x");
    EXPECT_EQ(copied->Secret, 0);
    EXPECT_EQ(copied->Friend, outside);
    ASSERT_EQ(copied->Widgets.size(), 2u);
    EXPECT_EQ(copied->Widgets[0], copy.Get<Sprite>("Icon"));
    EXPECT_NE(copied->Widgets[0], sprite);
    EXPECT_EQ(copied->Widgets[0]->Width(), 33);
    EXPECT_FALSE(copied->Widgets[0]->IsEnabled());
    EXPECT_FALSE(copy.Child("Icon").IsActive());
}

TEST_F(ObjectTest, MovesBetweenParentsWithOrWithoutItsPlace) {
    const Object parent = Object::Create("Parent");
    parent.SetLocalPosition({100, 0, 0});
    parent.SetLocalAngleZ(90);
    parent.SetLocalScale(2);
    const Object child = Object::Create("Child");
    child.SetLocalPosition({10, 20, 0});
    // With true the place in the world is kept. Seen from the parent the child is at (-90, 20),
    // which turned back by 90 degrees is (20, 90) and halved (10, 45); angle and scale become -90
    // and 0.5.
    child.SetParent(parent, true);
    EXPECT_NEAR(child.Position().x, 10, 1e-4);
    EXPECT_NEAR(child.Position().y, 20, 1e-4);
    EXPECT_NEAR(child.LocalAngles().z, -90, 1e-4);
    EXPECT_NEAR(child.LocalScale().x, 0.5, 1e-4);
    child.SetParent({}, true);
    // Without true the local (10, 20) is kept: doubled (20, 40), turned by 90 degrees (-40, 20),
    // moved by 100 it ends at (60, 20).
    child.SetParent(parent);
    EXPECT_NEAR(child.LocalPosition().x, 10, 1e-4);
    EXPECT_NEAR(child.Position().x, 60, 1e-3);
    EXPECT_NEAR(child.Position().y, 20, 1e-3);
    // An object below its own child would close a ring, so this is refused.
    EXPECT_THROW(parent.SetParent(child), Error);
}

}  // namespace engine
