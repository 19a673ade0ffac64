/*
 * Checks the windows that come over others (message box, wait and loading cover) and the common
 * end of several flights. Their actions add words to s_notes, and TakeNotes() returns and clears
 * them, so one comparison shows which actions ran, how often and in what order. Where no Play()
 * stands between a call and its check, the effect must come at once. Some tests first open a
 * UIMask as an earlier pop-up: it must be hidden below the tested window and return when that
 * closes, which shows that the stack of pop-ups is still in order.
 */
#include "core/GlobalVars.h"
#include "engine/base/Errors.h"
#include "engine/scene/Button.h"
#include "engine/scene/Touch.h"
#include "ui/FlightEnd.h"
#include "ui/UILoading.h"
#include "ui/UIMask.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWait.h"
#include "ui/WindowFixture.h"

namespace {

std::string s_notes;

engine::Call Note(const char* word) {
    // The action keeps the pointer, not the text, so word must outlive it; the literals passed
    // here do.
    return engine::Free([word] { s_notes += word; });
}
std::string TakeNotes() {
    return std::exchange(s_notes, "");
}

}  // namespace

class BoxesTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        // The notes are global and would carry over from a test that left some behind.
        s_notes.clear();
    }
    template <typename T>
    T& Get() {
        return *Windows->GetUIWindow<T>();
    }
    void Tap(UIWindow& window, const char* button) { window.GetChildComponent<engine::Button>(button)->Click(); }
    std::string TextOf(UIWindow& window, const char* label) {
        return window.GetChildComponent<engine::Label>(label)->Text();
    }
    static bool IsSeen(UIWindow& window, const char* object) {
        // False as well when a parent is switched off, so it answers for the player's view and not
        // for the object's own switch.
        return window.mUIObject.Find(object).IsActiveInHierarchy();
    }
};

TEST_F(BoxesTest, AMessageClosesAfterItsActions) {
    UIMask& parked = Get<UIMask>();
    parked.PopUp(false);
    UIMessageBox::Show("old", true, Note("old "));
    // The second message replaces the first in the same box, and the action of "old" is lost with
    // it. On OK the button's action runs before the message's own, which gives "ok new ".
    UIMessageBox::Show("new", true, Note("new "));
    UIMessageBox::SetMidButtonAction(Note("ok "));
    UIMessageBox& box = Get<UIMessageBox>();
    EXPECT_EQ("new", TextOf(box, "MessageLabel"));
    EXPECT_FALSE(IsSeen(box, "LeftBtn"));
    Tap(box, "MidBtn");
    EXPECT_EQ("ok new ", TakeNotes());
    Play(1);
    EXPECT_FALSE(box.Visible());
    EXPECT_TRUE(parked.Visible());

    // What OK would have done is not left to the next message.
    UIMessageBox::Show("closed", true);
    UIMessageBox::SetMidButtonAction(Note("stale "));
    box.OnBackKey();
    UIMessageBox::Show("next", true);
    Tap(box, "MidBtn");
    EXPECT_EQ("", TakeNotes());
}

TEST_F(BoxesTest, AMessageMayLeadToTheNext) {
    UIMask& parked = Get<UIMask>();
    parked.PopUp(false);
    UIMessageBox& box = Get<UIMessageBox>();
    // The next message is opened in the same box while the first one is closing. That closing must
    // not take away the new text or its icon, nor bring back the parked window too early.
    UIMessageBox::Show("one", true, [] {
        UIMessageBox::Show("two", true);
        UIMessageBox::SetItemIcon(PurchasedItem::ItemInGame_Hammer);
    });
    Play(1);
    Tap(box, "MidBtn");
    Play(1);
    EXPECT_EQ("two", TextOf(box, "MessageLabel"));
    EXPECT_TRUE(IsSeen(box, "SpriteGetItem"));
    EXPECT_FALSE(parked.Visible());
    Tap(box, "MidBtn");
    Play(1);
    EXPECT_FALSE(box.Visible());
    EXPECT_TRUE(parked.Visible());
}

TEST_F(BoxesTest, AQuestionStaysUntilItsActionClosesIt) {
    // Neither button closes a question by itself: the left action leaves it open, the right one
    // calls ClosePopUp().
    UIMessageBox::ShowConfirm(
        "?", true, Note("left "),
        [] {
            s_notes += "right ";
            UIWindow::ClosePopUp();
        },
        "No", "");
    UIMessageBox& box = Get<UIMessageBox>();
    Play(1);
    EXPECT_TRUE(IsSeen(box, "LeftBtn"));
    EXPECT_FALSE(IsSeen(box, "MidBtn"));
    EXPECT_EQ("No", TextOf(box, "LeftBtn/Text"));
    Tap(box, "LeftBtn");
    EXPECT_TRUE(box.Visible());
    Tap(box, "RightBtn");
    Play(1);
    EXPECT_FALSE(box.Visible());
    EXPECT_EQ("left right ", TakeNotes());
}

TEST_F(BoxesTest, FontSizeAndIconAreForOneMessage) {
    UIMessageBox& box = Get<UIMessageBox>();
    const auto label = box.GetChildComponent<engine::Label>("MessageLabel");
    const float size = label->FontSize();
    UIMessageBox::SetFontSize(22);
    // The size is set twice before it is used. If the second call took 22 for the label's original
    // size, the check after closing would find 22 instead of size.
    UIMessageBox::SetFontSize(20);
    UIMessageBox::Show("small", true);
    UIMessageBox::SetItemIcon(PurchasedItem::ItemInGame_Hammer);
    EXPECT_EQ(20, label->FontSize());
    EXPECT_TRUE(IsSeen(box, "SpriteGetItem"));
    box.OnBackKey();
    EXPECT_EQ(size, label->FontSize());
    // Asks the object's own switch, because in a closed box IsSeen() could be false even if the
    // icon had been left on.
    EXPECT_FALSE(box.mUIObject.Find("SpriteGetItem").IsActive());
}

TEST_F(BoxesTest, AWaitEndsOnceAndOpensWhatFollows) {
    UIWait& wait = Get<UIWait>();
    // The number returned names this wait, and EndWait() needs it. The cancel button appears
    // somewhere between 4 and 6 s, so short waits don't show it.
    const int payment = wait.StartWait(60, "wait", [] { UIMessageBox::Show("paid", false); });
    Play(4);
    EXPECT_FALSE(IsSeen(wait, "CancelBtn"));
    Play(2);
    EXPECT_TRUE(IsSeen(wait, "CancelBtn"));
    wait.EndWait(payment);
    // The second call finds its wait already over and must do nothing. The finishing action opens
    // a new window while this one is closing, and that window has to stay.
    wait.EndWait(payment);
    Play(1);
    EXPECT_FALSE(wait.Visible());
    EXPECT_TRUE(Get<UIMessageBox>().Visible());
}

TEST_F(BoxesTest, AWaitTimesOutInEveryForm) {
    UIMask& other = Get<UIMask>();
    other.PopUp(false);
    UIWait& wait = Get<UIWait>();

    // The third argument runs when the wait is ended, the fourth when its time is up; one of them
    // excludes the other.
    wait.StartWait(1, "wait", Note("finished "), Note("late "));
    Play(2);
    EXPECT_EQ("late ", TakeNotes());
    EXPECT_FALSE(wait.Visible());
    EXPECT_TRUE(other.Visible());

    // Apart from the pop-ups and without an action, the player is told.
    wait.StartWaitWithoutPop(1, "wait", Note("finished "));
    Play(2);
    EXPECT_TRUE(other.Visible());
    EXPECT_EQ("ServerTimeOut", TextOf(wait, "IntroduceLabel"));
    EXPECT_TRUE(IsSeen(wait, "TimeOut"));
    // The window still shows the time-out of the wait before. A new wait must clear that notice
    // and hide the button again.
    wait.StartWaitWithoutPop(1, "wait");
    EXPECT_FALSE(IsSeen(wait, "TimeOut"));
    EXPECT_FALSE(IsSeen(wait, "CancelBtn"));
    Play(2);
    Tap(wait, "CancelBtn");
    Play(1);
    EXPECT_FALSE(wait.Visible());
    EXPECT_TRUE(other.Visible());

    // Begun and ended before a single frame has passed; the window must not stay behind.
    wait.EndWait(wait.StartWait(60, "again"));
    Play(1);
    EXPECT_FALSE(wait.Visible());
    EXPECT_TRUE(other.Visible());
    EXPECT_EQ("", TakeNotes());
}

TEST_F(BoxesTest, EachWaitHasItsOwnEnd) {
    UIWait& wait = Get<UIWait>();
    const int cancelled = wait.StartWait(60, "cancelled", Note("cancelled "));
    wait.SetCancelAction(Note("given-up "));
    Play(6);
    Tap(wait, "CancelBtn");
    const int payment = wait.StartWait(60, "payment", Note("paid "));
    // The first wait was cancelled and its answer comes late. The window now belongs to the
    // payment, so the old number must not end it.
    wait.EndWait(cancelled);
    Play(1);
    EXPECT_TRUE(wait.Visible());
    EXPECT_EQ("given-up ", TakeNotes());

    // A second wait on top of the first: the window shows the newer text and returns to the older
    // one when the newer wait ends.
    const int login = wait.StartWaitWithoutPop(60, "login", Note("logged-in "));
    EXPECT_EQ("login", TextOf(wait, "IntroduceLabel"));
    wait.EndWait(login);
    EXPECT_EQ("payment", TextOf(wait, "IntroduceLabel"));
    wait.EndWait(payment);
    Play(1);
    EXPECT_FALSE(wait.Visible());
    EXPECT_EQ("logged-in paid ", TakeNotes());
}

TEST_F(BoxesTest, AWaitRunsOnBelowAMessage) {
    UIWait& wait = Get<UIWait>();
    UIMessageBox& message = Get<UIMessageBox>();
    const int answered = wait.StartWait(60, "wait", Note("answered "));
    Play(1);
    UIMessageBox::Show("news", true);
    Play(1);
    // The wait ends while the message covers it, so it must not come back when the message closes.
    wait.EndWait(answered);
    Tap(message, "MidBtn");
    Play(1);
    EXPECT_FALSE(wait.Visible());

    wait.StartWait(3, "wait", {}, Note("late "));
    UIMessageBox::Show("news", true);
    // The 3 s run on below the message and are over before it is closed.
    Play(4);
    Tap(message, "MidBtn");
    Play(1);
    EXPECT_FALSE(wait.Visible());
    EXPECT_EQ("answered late ", TakeNotes());

    wait.StartWaitWithoutPop(60, "wait");
    UIMessageBox::Show("news", true);
    EXPECT_GT(message.Depth(), wait.Depth());
}

TEST_F(BoxesTest, TheLoadingCoverHidesTheScreenUntilItIsToldToGo) {
    UILoading& cover = Get<UILoading>();
    UILoading::ShowLoading(Note("covered "));
    EXPECT_TRUE(GlobalVars::IsLoading);
    // IsLoading is set at once, but the action waits until the screen is fully covered. When the
    // cover is already there, as in the next call, it runs immediately.
    EXPECT_EQ("", TakeNotes());
    Play(1);
    EXPECT_EQ("covered ", TakeNotes());
    UILoading::ShowLoading(Note("still "));
    EXPECT_EQ("still ", TakeNotes());

    UILoading::HideLoading(Note("gone "));
    // Asked for again before it has gone, the cover stays. The action of HideLoading() runs all
    // the same, so its caller isn't left waiting.
    UILoading::ShowLoading();
    EXPECT_EQ("gone ", TakeNotes());
    EXPECT_TRUE(GlobalVars::IsLoading);
    Play(1);
    UILoading::HideLoading(Note("gone "));
    // Loading counts as over when the cover has gone, not when it is told to go.
    EXPECT_TRUE(GlobalVars::IsLoading);
    Play(0.1);
    // What shines through takes no touches yet.
    EXPECT_TRUE(engine::Touch::Press(0, {engine::Screen::PixelWidth() / 2.0f, engine::Screen::PixelHeight() / 2.0f}));
    Play(1);
    EXPECT_EQ("gone ", TakeNotes());
    EXPECT_FALSE(GlobalVars::IsLoading);
    EXPECT_FALSE(cover.Visible());
}

TEST_F(BoxesTest, WhoeverAsksForTheLoadingCoverIsAnswered) {
    UILoading::ShowLoading(Note("first "));
    UILoading::ShowLoading();
    // An action that throws must not keep the later ones from their turn. Nobody calls
    // HideLoading() here, yet the cover has to go, or the player would be stuck behind it.
    UILoading::ShowLoading([] { throw engine::Error("no level"); });
    UILoading::ShowLoading(Note("last "));
    Play(1);
    EXPECT_EQ("first last ", TakeNotes());
    Play(1);
    EXPECT_FALSE(GlobalVars::IsLoading);
}

TEST_F(BoxesTest, TheLoadingCoverAsksItsConditionUntilItKnows) {
    using Result = UILoading::LoadingResult;
    UILoading& cover = Get<UILoading>();
    Result answer = Result::Waiting;
    int questions = 0;
    // The answer is read by reference, so the test can change it while the cover goes on asking.
    const auto condition = engine::Free([&] {
        ++questions;
        return answer;
    });
    UILoading::ShowLoadingWaitServer(condition, 20, Note("covered "), Note("failed "));
    Windows->Update();
    // The condition isn't asked before the screen is covered.
    EXPECT_EQ(0, questions);
    Play(2);
    EXPECT_TRUE(cover.Visible());
    answer = Result::Failed;
    Play(1);
    EXPECT_FALSE(cover.Visible());
    EXPECT_EQ("covered failed ", TakeNotes());

    answer = Result::Waiting;
    // The condition keeps waiting beyond its 2 s, which counts as a failure: the last action runs
    // and a message tells the player.
    UILoading::ShowLoadingWaitServer(condition, 2, {}, Note("late "));
    Play(3);
    EXPECT_EQ("late ", TakeNotes());
    EXPECT_EQ("ServerTimeOut", TextOf(Get<UIMessageBox>(), "MessageLabel"));
    UILoading::ShowLoadingWaitServer(condition, 20, {}, Note("failed "));
    Play(1);
    UILoading::HideLoading();  // its owner knows better
    Play(1);
    // Counting starts anew after the wait was cut short. The next cover must not take up the old
    // condition.
    questions = 0;
    UILoading::ShowLoading();
    Play(1);
    EXPECT_EQ(0, questions);
}

TEST_F(BoxesTest, SeveralFlightsHaveOneEnd) {
    std::function<void()> first, second;
    {
        // The FlightEnd is gone after this block, so the parts alone keep the common action alive.
        const FlightEnd end(Note("landed "));
        first = end.Part();
        second = end.Part();
    }
    // One part counts once, however often it is called and although a copy of it lives on. The
    // second part is dropped without a call, and that counts as its landing; otherwise the end
    // would never come.
    const auto copy = first;
    first();
    first();
    Play(0.1);
    EXPECT_EQ("", TakeNotes());
    second = nullptr;  // dropped with its flight
    Play(0.1);
    EXPECT_EQ("landed ", TakeNotes());
}
