/*
 * Tests the life of a window: showing and hiding with or without effects, its place in the pop-up
 * stack, its depth, its end, and how its controls are found and pressed. A test writes a small
 * template, has the registry build the window from it, then calls the window and lets frames pass
 * with Play. Hooks and callbacks append words to one shared log, so a comparison checks both which
 * steps ran and in what order. TakeLog empties the log, so an expectation covers just the steps
 * since the last take.
 */
#include "engine/app/Window.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Button.h"
#include "engine/scene/Panel.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Touch.h"
#include "engine/services/Files.h"
#include "engine/services/Picture.h"
#include "ui/MapPopManager.h"
#include "ui/UIEffectPlayer.h"
#include "ui/UIToolkits.h"
#include "ui/WindowFixture.h"

namespace {

std::string s_log;

std::string TakeLog() {
    return std::exchange(s_log, "");
}

}  // namespace

// Writes down its hooks.
class TestWindow : public UIWindow {
public:
    void OnCreate() override { s_log += "create "; }
    void OnOpen() override {
        ++Openings;
        if (InOpen) InOpen();
    }
    // The exclamation mark tells that the object was still active, as when a show cuts off a
    // running hide.
    void OnPreShow() override { s_log += mUIObject.IsActive() ? "preshow! " : "preshow "; }
    void OnShow() override {
        s_log += "show ";
        if (InShow) InShow();
    }
    // Without effects the object is already off here; with effects it must stay on while they
    // play.
    void OnHide() override { s_log += mUIObject.IsActive() ? "hide " : "hide(gone) "; }
    void OnDestory() override { s_log += "destroy "; }
    void OnCloseWindow() override { s_log += "close "; }
    void OnShowEffectPlayOver() override {
        UIWindow::OnShowEffectPlayOver();
        s_log += "shown ";
    }
    void OnHideEffectPlayOver() override {
        UIWindow::OnHideEffectPlayOver();
        s_log += "hidden ";
    }
    void OnUpdate() override {
        UIWindow::OnUpdate();
        if (InUpdate) InUpdate();
    }
    std::function<void()> InOpen, InShow, InUpdate;
    int Openings = 0;
};

class OtherWindow : public UIWindow {};
class LowWindow : public UIWindow {
    bool KeepsDepth() const override { return true; }
};

class WindowsTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        s_log.clear();
        Write("OtherWindow", R"(<Panel name="OtherWindow"/>)");
    }
    TestWindow& Make(const std::string& content = "") {
        // The template must be there before the registry is asked, since the window is built from
        // it. TakeLog then drops what creation has logged.
        Write("TestWindow", "<Panel name=\"TestWindow\">" + content + "</Panel>");
        TestWindow& window = *Windows->GetUIWindow<TestWindow>();
        Windows->WindowShowedCallBack.Add([](const std::string& name) { s_log += "event:" + name + " "; });
        TakeLog();
        return window;
    }
    // Its 0.1 seconds keep a window in the playing states over several calls; Play(0.3) is enough
    // to finish it.
    static constexpr const char* Effect =
        R"(<Widget name="Part"><ShowSimpleUIEffect duration="0.1"/><BoxCollider/></Widget>)";
};

TEST_F(WindowsTest, AWindowWithoutEffectsShowsAndHidesInOneCall) {
    TestWindow& window = Make();
    // The action runs after OnShow, then comes the event, then the end of the effects. Asking for
    // the state the window already has runs no hook.
    window.ShowWindow([] { s_log += "callback "; });
    EXPECT_EQ("preshow show callback event:TestWindow shown ", TakeLog());
    window.ShowWindow();
    EXPECT_EQ("", TakeLog());
    window.HideWindow([] { s_log += "callback "; });
    EXPECT_EQ("hide(gone) callback hidden ", TakeLog());
    window.HideWindow(true);
    EXPECT_EQ("", TakeLog());
}

TEST_F(WindowsTest, AWindowThatHidesWhileItShowsStaysHidden) {
    TestWindow& window = Make();
    // ShowWindow still has steps ahead when OnShow hides the window. It must give them up: neither
    // the event nor "shown" may follow.
    window.InShow = [&] { window.HideWindow(true); };
    window.ShowWindow();
    EXPECT_FALSE(window.Visible());
    EXPECT_EQ("preshow show hide(gone) hidden ", TakeLog());
}

TEST_F(WindowsTest, AWindowWaitsForItsEffects) {
    TestWindow& window = Make(Effect);
    window.ShowWindow();
    EXPECT_EQ("preshow show ", TakeLog());
    EXPECT_EQ(UIWindowStateEnum::PlayingShowEffect, window.WindowState());
    Play(0.3);
    EXPECT_EQ("event:TestWindow shown ", TakeLog());

    window.HideWindow(true);
    EXPECT_TRUE(window.Visible());
    Play(0.3);
    EXPECT_EQ("hide hidden ", TakeLog());
    EXPECT_FALSE(window.mUIObject.IsActive());
}

TEST_F(WindowsTest, AWindowComesWithItsPictures) {
    const engine::TemporaryFolder folder;
    engine::Files::Write(folder / "photo.png", engine::EncodePng({1, 1, {255, 0, 0, 255}}));
    const engine::Window screen({"test", 64, 64, true});
    // With reading ahead on, the texture isn't there at once. Until it is, the window neither ends
    // its effect nor draws anything.
    engine::Texture::SetReadAhead(true);
    TestWindow& window = Make(std::string(R"(<Picture name="Photo"/><Picture name="Later" active="false"/>)") + Effect);
    const engine::TexturePtr photo = engine::Texture::FromFile(folder / "photo.png");
    window.GetChildComponent<engine::Picture>("Photo")->SetTexture(photo);
    // A picture is a quad of 4 vertices, so 0, 4 and 8 stand for none, one and two pictures drawn.
    // The late one holds back only itself.
    const auto countVertices = [] {
        int vertices = 0;
        engine::Scene::Draw([&](engine::Camera&, const engine::DrawList& list) { vertices += list.VertexCount(); });
        return vertices;
    };

    window.ShowWindow();
    Play(0.3);
    EXPECT_EQ("preshow show ", TakeLog());
    EXPECT_EQ(0, countVertices());
    while (!photo->ReadAhead()) engine::Renderer::Current()->BeginFrame();
    Play(0.3);
    EXPECT_EQ("event:TestWindow shown ", TakeLog());
    EXPECT_EQ(4, countVertices());

    const engine::TexturePtr later = engine::Texture::FromFile(folder / "photo.png");
    window.GetChildComponent<engine::Picture>("Later")->SetTexture(later);
    window.mUIObject.Find("Later").SetActive(true);
    EXPECT_EQ(4, countVertices());
    while (!later->ReadAhead()) engine::Renderer::Current()->BeginFrame();
    Play(0.1);
    EXPECT_EQ(8, countVertices());
    engine::Texture::SetReadAhead(false);
}

TEST_F(WindowsTest, RowsComeInWheneverTheyAreMadeAndTakeNoTapWhileTheWindowHides) {
    TestWindow& window = Make(R"(<Sprite name="Part" x="-200"><ShowSimpleUIEffect duration="0.1"/></Sprite>
        <Sprite name="Row" size="100 100" active="false"><Button/>
        <ShowSimpleUIEffect bTweenPos="false" duration="0.1" startScale="0 0 1" PlayWhileHideWindow="false"/></Sprite>)");
    const engine::Object row = window.mUIObject.Find("Row");
    std::vector<engine::Object> rows;
    // Rows are made before the show, inside OnShow, in the open window and while it hides. The
    // first round checks 3 of them at full size, the second 6, among them the one made during the
    // hide.
    const auto addRow = [&] {
        const engine::Object made = rows.emplace_back(row.CloneInPlace());
        made.Get<engine::Button>()->SetClick([] { s_log += "bought "; });
        made.SetActive(true);
    };
    addRow();
    window.InShow = addRow;
    for (int round = 0; round < 2; ++round) {
        window.ShowWindow();
        Play(0.5);
        addRow();
        Play(0.5);
        for (const engine::Object one : rows) EXPECT_FLOAT_EQ(1, one.LocalScale().x);
        TakeLog();
        const engine::Vector2 middle{320, 568};
        EXPECT_TRUE(engine::Touch::Press(0, middle));
        engine::Touch::Release(0, middle, false);
        window.HideWindow(true);
        addRow();
        EXPECT_TRUE(engine::Touch::Press(0, middle));  // nor does what lies behind get it
        EXPECT_EQ("bought hide ", TakeLog());
        Play(0.5);
    }
}

TEST_F(WindowsTest, ChangingItsMindEndsTheRunningEffectFirst) {
    TestWindow& window = Make(Effect);
    window.ShowWindow([] { s_log += "callback "; });
    TakeLog();
    window.HideWindow([] { s_log += "gone "; });
    // Turning round first completes the running show with its action, event and last hook, so
    // whoever waits for the action gets it even when the effect is cut short.
    EXPECT_EQ("callback event:TestWindow shown hide ", TakeLog());
    window.ShowWindow();
    EXPECT_EQ("gone hidden preshow! show ", TakeLog());
    Play(0.3);
    EXPECT_EQ(UIWindowStateEnum::Show, window.WindowState());

    // An action that does the same by itself leaves nothing to do.
    window.HideWindow(engine::Free([&] { window.ShowWindow(engine::Free([&] { window.HideWindow(true); })); }));
    TakeLog();
    // Ending the hide runs its action, which shows the window by itself. The outer call then finds
    // it showing and adds no second "preshow". The HideWindow below mirrors this: the action hides
    // first, then the event and "shown" of the ended show follow.
    window.ShowWindow();
    EXPECT_EQ("preshow! show hidden ", TakeLog());
    window.HideWindow(true);
    EXPECT_EQ("hide event:TestWindow shown ", TakeLog());
}

TEST_F(WindowsTest, PlayersThatAreGoneOrOffHoldNothingBack) {
    TestWindow& window = Make(Effect + std::string(R"(
        <Widget name="Off"><ShowSimpleUIEffect enabled="false"/></Widget>
        <Widget name="Gone"><ShowSimpleUIEffect duration="99"/></Widget>)"));
    // If the destroyed player still counted, its 99 seconds would hold the window far beyond
    // Play(0.3). The second round checks the same after a hide.
    window.mUIObject.Find("Gone").DestroyNow();
    for (int round = 0; round < 2; ++round) {
        window.ShowWindow();
        Play(0.3);
        EXPECT_EQ(UIWindowStateEnum::Show, window.WindowState());
        window.HideWindow(true);
        Play(0.5);
        EXPECT_EQ(UIWindowStateEnum::Hide, window.WindowState());
    }
}

TEST_F(WindowsTest, ADelayedPartComesLater) {
    TestWindow& window = Make(R"(<Widget name="Late"><ShowSimpleUIEffect Delay="0.5" duration="0.1"/></Widget>)");
    const engine::Object part = window.mUIObject.Find("Late");
    window.ShowWindow();
    // At 0.4 the delay of 0.5 still runs, and the part must not stand there at full size. By 0.8
    // both the delay and the 0.1 of the effect are over.
    Play(0.4);
    EXPECT_FALSE(part.IsActive());
    EXPECT_EQ(UIWindowStateEnum::PlayingShowEffect, window.WindowState());
    Play(0.4);
    EXPECT_TRUE(part.IsActive());
    EXPECT_FLOAT_EQ(1, part.LocalScale().x);
    EXPECT_EQ(UIWindowStateEnum::Show, window.WindowState());
}

TEST_F(WindowsTest, HidingWithoutEffectsStartsTheNextShowAnew) {
    TestWindow& window = Make(Effect);
    window.ShowWindow();
    Play(0.3);
    window.HideWindow(false);
    EXPECT_EQ(UIWindowStateEnum::Hide, window.WindowState());
    window.ShowWindow();
    // The part stood at scale 1 when the window went. It must be back at the start of its effect
    // at once, or it would be seen at full size before it grows.
    EXPECT_FLOAT_EQ(0.1f, window.mUIObject.Find("Part").LocalScale().x);
}

TEST_F(WindowsTest, TheRegistryKeepsOneWindowOfAClass) {
    TestWindow& window = Make();
    EXPECT_EQ(&window, Windows->GetUIWindow<TestWindow>());
    EXPECT_EQ(&window, Windows->GetUIWindow("TestWindow"));
    EXPECT_EQ(nullptr, Windows->GetUIWindowIfExist<OtherWindow>());
    // The name belongs to a window of another class, so the result is null rather than a pointer
    // of the wrong type.
    EXPECT_EQ(nullptr, Windows->CreateWindow<OtherWindow>("TestWindow", UIAnchor::Top, true));
    EXPECT_EQ(Windows->UIAnchorObject(UIAnchor::Center), window.mUIObject.Parent());

    window.ShowWindow();
    EXPECT_TRUE(Windows->IsVisible<TestWindow>());
    EXPECT_TRUE(Windows->IsShowState<TestWindow>());

    Windows->MoveWindowToCamera(&window, UIWindow::WindowCamera::GameCamera);
    EXPECT_EQ(Windows->GameAnchorObject(UIAnchor::Center), window.mUIObject.Parent());
}

TEST_F(WindowsTest, AskingForAWindowSavesItFromItsEnd) {
    TestWindow& window = Make();
    Windows->Update();
    // With false the end is put off. Asking for the window before the next Update calls it off, so
    // no "destroy" is logged.
    Windows->DestroyWindow(&window, false);
    EXPECT_EQ(&window, Windows->GetUIWindow<TestWindow>());
    Windows->Update();
    EXPECT_EQ("", TakeLog());

    Windows->DestroyWindow(&window, false);
    // This call destroys at once. The end put off before must be forgotten with it, or the window
    // would be destroyed twice or the new one of the same name would be hit by the next Update.
    Windows->DestroyWindow(&window);
    EXPECT_EQ("destroy ", TakeLog());
    TestWindow* next = Windows->GetUIWindow<TestWindow>();
    EXPECT_NE(&window, next);
    Windows->Update();
    EXPECT_EQ(next, Windows->GetUIWindowIfExist<TestWindow>());
}

TEST_F(WindowsTest, AWindowMayDestroyItselfWhileItRuns) {
    TestWindow& window = Make(Effect);
    OtherWindow& other = *Windows->GetUIWindow<OtherWindow>();
    other.ShowWindow();
    window.ShowWindow();
    App->mCurGameState->PopUpWindow(&window);
    MapPopManager::SetPopWindowInMap(&window, 3);
    Windows->Update();
    // The running function is a member of the window it destroys, so the window must outlive its
    // own update. The pop-up stack and the queue for the map held pointers to it and must let go
    // of them.
    window.InUpdate = [&] { Windows->DestroyWindow(&window); };
    Play(0.1);
    EXPECT_EQ(nullptr, Windows->GetUIWindow("TestWindow"));
    EXPECT_EQ(nullptr, App->mCurGameState->GetPopUpWindow());
    EXPECT_FALSE(MapPopManager::HasMapPopWindow());
    EXPECT_TRUE(Windows->IsVisible<OtherWindow>());
}

TEST_F(WindowsTest, APopUpLeavesTheStackHoweverItGoes) {
    TestWindow& window = Make(Effect);
    OtherWindow& other = *Windows->GetUIWindow<OtherWindow>();
    window.PopUp(true);
    // True keeps the window below in the stack, hidden until this one goes; false would end its
    // opening.
    other.PopUp(true);
    Play(0.3);
    other.HideWindow(true);  // in place of Close
    Play(0.3);
    EXPECT_TRUE(window.IsPopUp());
    EXPECT_TRUE(window.Visible());
    // Coming back from below isn't an opening, so OnOpen doesn't run again.
    EXPECT_EQ(1, window.Openings);

    // Closed from below another one, it doesn't come back.
    other.PopUp(true);
    TakeLog();
    window.Close();
    EXPECT_EQ("close ", TakeLog());
    other.Close();
    Play(0.3);
    EXPECT_FALSE(window.Visible());
    EXPECT_EQ(nullptr, App->mCurGameState->GetPopUpWindow());

    window.PopUp(true);
    EXPECT_EQ(2, window.Openings);

    // Nobody can close what can't be seen.
    UIWindow* missing = Windows->CreateWindow("Nowhere", UIAnchor::Center, false);
    missing->PopUp(true);
    // The window without a template must leave the stack by itself, so that the one below comes
    // back.
    Play(0.1);
    EXPECT_TRUE(window.IsPopUp());
}

TEST_F(WindowsTest, AWindowThatOpensAnotherOneAtOnceWaitsBelowIt) {
    TestWindow& window = Make(Effect);
    OtherWindow& other = *Windows->GetUIWindow<OtherWindow>();
    // The other window pops up before the first has finished opening. The first must stay covered
    // and appear when the other closes, without a second OnOpen.
    window.InOpen = [&] { other.PopUp(true); };
    window.PopUp(false);
    Play(0.3);
    EXPECT_FALSE(window.Visible());
    EXPECT_TRUE(other.IsPopUp());
    other.Close();
    Play(0.3);
    EXPECT_TRUE(window.IsPopUp());
    EXPECT_TRUE(window.Visible());
    EXPECT_EQ(1, window.Openings);
}

TEST_F(WindowsTest, WhatComesLateIsForTheOpeningThatAskedForIt) {
    TestWindow& window = Make(Effect);
    OtherWindow& other = *Windows->GetUIWindow<OtherWindow>();
    State& state = *App->mCurGameState;
    int answers = 0;
    const auto ask = [&] {
        window.PopUp(false);
        // The answer is tied to the current opening, not to the window, which is the same object
        // each time it opens.
        return engine::Call(window.WhileOpen([&] { ++answers; }));
    };
    // In the last three ways the window is covered when its end comes, so the end must reach below
    // the top of the stack too.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"closed", [&] { window.Close(); }},
        {"replaced", [&] { other.PopUp(false); }},
        {"closed from below another", [&] { other.PopUp(true), window.Close(); }},
        {"closed with all others", [&] { other.PopUp(true), state.CloseAllPopUpWindow(); }},
        {"left for a level", [&] { other.PopUp(true), state.DeInitState(); }},
    };
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        const engine::Call answer = ask();
        other.PopUp(true);
        Play(0.5);
        EXPECT_FALSE(answer.Ended()) << "it is only covered";
        answer();
        EXPECT_EQ(std::exchange(answers, 0), 1);
        other.Close();
        Play(0.5);
        end();
        EXPECT_TRUE(answer.Ended());
        state.CloseAllPopUpWindow();
        Play(0.5);
        ask();
        // The window is open again, but the old answer belongs to the opening that ended and must
        // do nothing.
        answer();
        EXPECT_EQ(answers, 0) << "it was opened anew";
        state.CloseAllPopUpWindow();
        Play(0.5);
    }
}

TEST_F(WindowsTest, AWindowThatOpensLiesInFrontWithAllThatIsInIt) {
    Write("OtherWindow", R"(<Panel name="OtherWindow" depth="100"><Panel name="List" depth="2"/></Panel>)");
    OtherWindow& other = *Windows->GetUIWindow<OtherWindow>();
    Write("TestWindow", R"(<Panel name="TestWindow" depth="100"/>)");
    TestWindow& window = *Windows->GetUIWindow<TestWindow>();
    const auto list = other.GetChildComponent<engine::Panel>("List");
    other.ShowWindow();
    // A depth inside a window counts from the window: 100 + 2. The next window also starts from
    // 100 and must rise above 102, not just above 100, or the list would lie over it.
    EXPECT_EQ(102, list->Depth());
    window.ShowWindow();
    EXPECT_GT(window.Depth(), list->Depth());
    other.HideWindow(true);
    other.ShowWindow();
    EXPECT_GT(other.Depth(), window.Depth());
    EXPECT_EQ(other.Depth() + 2, list->Depth());
}

TEST_F(WindowsTest, WhatAlwaysComesBackDoesNotClimb) {
    Write("LowWindow", R"(<Panel name="LowWindow"/>)");
    LowWindow& low = *Windows->GetUIWindow<LowWindow>();
    OtherWindow& other = *Windows->GetUIWindow<OtherWindow>();
    const int depth = low.Depth();
    low.ShowWindow();
    other.ShowWindow();
    EXPECT_GT(other.Depth(), depth);
    low.HideWindow(true);
    // An ordinary window would move to the front here. KeepsDepth holds this one at its depth,
    // however often it is shown.
    low.ShowWindow();
    EXPECT_EQ(low.Depth(), depth);
}

TEST_F(WindowsTest, AFailingWindowLeavesTheOthersAlone) {
    TestWindow& window = Make();
    window.ShowWindow();
    Windows->Update();
    // Throws in each update during the Play below. The error must be caught for this window alone,
    // or the other one's effect couldn't finish.
    window.InUpdate = [] { throw engine::Error("broken"); };
    Write("OtherWindow", std::string("<Panel name=\"OtherWindow\">") + Effect + "</Panel>");
    Windows->GetUIWindow<OtherWindow>()->ShowWindow();
    Play(0.3);
    EXPECT_TRUE(Windows->IsShowState<OtherWindow>());
}

TEST_F(WindowsTest, AMissingTemplateIsReportedAndHoldsNobodyUp) {
    UIWindow* window = Windows->CreateWindow("Nowhere", UIAnchor::Center, false);
    ASSERT_NE(nullptr, window);
    ASSERT_FALSE(Errors.empty());
    EXPECT_EQ("Load prefab name = Nowhere Error ", Errors.back());
    // The action runs at once although nothing can be seen; a caller that waits for it would
    // otherwise be stuck.
    window->ShowWindow([] { s_log += "on "; });
    EXPECT_EQ("on ", TakeLog());
    EXPECT_FALSE(window->Visible());
}

TEST_F(WindowsTest, ANameThatNobodyHasIsMissedOnce) {
    engine::Log::TakeMissing();
    Make();
    EXPECT_FALSE(Windows->IsVisible("TestWindow"));
    EXPECT_EQ("", engine::Log::TakeMissing());
    // Three requests for the unknown name, through two functions, give one line, so a check made
    // in each frame doesn't flood the log. A window that is merely hidden isn't missing.
    for (int frame = 0; frame < 2; ++frame) EXPECT_FALSE(Windows->IsVisible("UITsetWindow"));
    EXPECT_EQ(nullptr, Windows->GetUIWindow("UITsetWindow"));
    EXPECT_EQ("no window is called UITsetWindow\n", engine::Log::TakeMissing());
}

TEST_F(WindowsTest, ControlsAreFoundNearestFirstAndTheirFailuresAreLogged) {
    TestWindow& window = Make(R"(
        <Object name="Box"><Sprite name="Btn" x="1"><Button/></Sprite></Object>
        <Sprite name="Btn" x="2"><Button/></Sprite>)");
    // The x of 1 or 2 tells the buttons apart. The one in Box comes first in the template, yet the
    // plain name gives the direct child.
    EXPECT_EQ(2, UIToolkits::FindChild(window.mUIObject, "Btn").LocalPosition().x);
    EXPECT_EQ(1, UIToolkits::FindChild(window.mUIObject, "Box/Btn").LocalPosition().x);
    EXPECT_EQ(window.mUIObject, UIToolkits::FindWindow(window.mUIObject.Find("Box/Btn")));
    EXPECT_FALSE(window.AddChildComponentMouseClick("Box", [] {}));
    EXPECT_FALSE(window.GetChildComponent<engine::Button>("Bton"));
    EXPECT_EQ("the window TestWindow lacks the control Bton", Errors.back());

    window.AddChildComponentMouseClick("Btn", [] { s_log += "first "; });
    window.AddChildComponentMouseClick("Btn", [] { throw engine::Error("no sweets"); });
    // The handler added last has taken the place of the first. Its error ends up in the log, with
    // the names of control and window, instead of reaching the caller.
    window.GetChildComponent<engine::Button>("Btn")->Click();
    EXPECT_EQ("", TakeLog());
    ASSERT_FALSE(Errors.empty());
    EXPECT_EQ("Error:BtninTestWindow:no sweets", Errors.back());
}

TEST_F(WindowsTest, AButtonGivesWayUnderTheFingerAndSpringsBack) {
    TestWindow& window = Make(R"(<Sprite name="Btn" size="200 100"><ButtonFeel sink="5"/><Button/><BoxCollider/>
        <Label name="Text" y="4"/></Sprite>)");
    window.AddButtonClick("Btn", [] { s_log += "click "; });
    window.ShowWindow();
    Play(0.1);
    TakeLog();
    const engine::Object button = window.mUIObject.Find("Btn"), text = button.Find("Text");
    const engine::Vector2 edge{320 + 98, 568};  // outside the button as it is while pressed
    engine::Touch::Press(0, edge);
    EXPECT_LT(button.LocalScale().x, 1);
    EXPECT_EQ(-1, text.LocalPosition().y);
    // At rest the button reaches 100 to each side, so the finger at 98 was on it when it came
    // down. The click must count although the button has shrunk away from it.
    engine::Touch::Release(0, edge, false);
    EXPECT_EQ("click ", TakeLog());
    Play(0.5);
    EXPECT_EQ(1, button.LocalScale().x);
    EXPECT_EQ(4, text.LocalPosition().y);

    engine::Touch::Press(0, edge);
    // No frame follows in which the button could spring back, so hiding must restore its scale and
    // its label at once, or the next show would find it pressed.
    window.HideWindow(false);
    EXPECT_EQ(1, button.LocalScale().x);
    EXPECT_EQ(4, text.LocalPosition().y);
}

TEST_F(WindowsTest, PlacesOnTheScreenCountFromItsTopLeft) {
    engine::Screen::SetSize(1280, 2272);
    TestWindow& window = Make(R"(<Sprite name="Spot" size="100 40" pivot="Left" position="20 30"/>
        <Object name="Holder"><Button target="Face"/><Sprite name="Face" size="60 20" position="10 5"/></Object>)");
    window.ShowWindow();
    // The centre of the layout is at (320, -568), so the pivot lies at 320 + 20 and -568 + 30. The
    // pivot is on the left edge: the rectangle has the same x, and its top is half the height
    // above, -538 + 20 = -518.
    EXPECT_EQ((engine::Vector2{340, -538}), window.GetChildPos("Spot"));
    EXPECT_EQ((engine::Rect{340, -518, 100, 40}), window.GetChildRect("Spot"));

    // A control without a widget of its own stands where the one stands that it tints.
    engine::Rect rect{100, -100, 0, 0};
    // The rectangle handed in says where the object stands. The face is centred 10 and 5 from
    // there, so its left is 100 + 10 - 30 = 80 and its top -100 + 5 + 10 = -85.
    EXPECT_TRUE(UIToolkits::GetWidgetComponentRect(window.mUIObject.Find("Holder"), rect));
    EXPECT_EQ((engine::Rect{80, -85, 60, 20}), rect);
}

TEST_F(WindowsTest, WindowsForTheMapWaitInTheirPlaces) {
    UIWindow* windows[] = {Windows->GetUIWindow<OtherWindow>(), &Make(),
                           Windows->CreateWindow("Third", UIAnchor::Center, false)};
    EXPECT_TRUE(MapPopManager::SetPopWindowInMap(windows[0], 5));
    EXPECT_TRUE(MapPopManager::SetPopWindowInMap(windows[1], 5));
    // A window that already waits is refused, even for an earlier place. Lower numbers come first,
    // and among equal ones the window put in first: windows[2] with 1, then windows[0] with 5.
    // windows[1] still waits when the queue is cleared.
    EXPECT_FALSE(MapPopManager::SetPopWindowInMap(windows[0], 1));
    EXPECT_TRUE(MapPopManager::SetPopWindowInMap(windows[2], 1));
    EXPECT_EQ(windows[2], MapPopManager::GetMapPopWindow());
    EXPECT_EQ(windows[0], MapPopManager::GetMapPopWindow());
    MapPopManager::ClearMapPopWindow();
    EXPECT_EQ(nullptr, MapPopManager::GetMapPopWindow());
}
