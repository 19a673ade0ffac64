/*
 * Plays a made-up story through the dialogue window and checks how taps, waiting times and the
 * skip button move it on. SetUp() fills the text tables before a test asks for the story; Tell()
 * then starts it for stage 3, Play() lets time pass, and Said() gives the part of the text that is
 * shown so far. The end is counted in m_ended by a callback tied to the window.
 */
#include "core/GameEnviroment.h"
#include "core/TestFacts.h"
#include "engine/scene/Button.h"
#include "tutorial/TutorialRoom.h"
#include "tutorial/UIDialog.h"
#include "ui/RegisterParts.h"
#include "ui/WindowFixture.h"

// A story of three lines; the second one goes on by itself.
class StoryTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        RegisterUIParts();
        // The time source is global, so TearDown() has to put the empty one back.
        engine::Time::SetSource({.UtcNow = {}, .LocalOffset = {}, .RealTime = engine::Time::SinceStart});
        m_room = StartTutorial();
        GameEnviroment::Instance() = {};
        GameEnviroment::Instance().CurLanguage = Language::English;
        // Stage 3, moment 0 (its start) and group 1, which is the first column of the lines below.
        // The number before each text is its waiting time: the second line goes on after 2 s, the
        // lines with 0 wait for a tap.
        m_texts.Texts["DialogEvent"] = "3 0 1 None\n";
        m_texts.Texts["Dialog"] =
            "1 L dog chick None None 0 #One\n"
            "1 R dog chick None None 2 #Two\n"
            "1 L bear chick None None 0 #Three\n";
    }
    void TearDown() override {
        GameEnviroment::Instance() = {};
        engine::Time::SetSource({});
        WindowTest::TearDown();
    }
    UIDialog& Window() { return *Windows->GetUIWindow<UIDialog>(); }
    bool Tell() {
        return Window().TriggerDialog(3, DialogTriggerPos::StageStart, Window().Tied([this] { ++m_ended; }));
    }
    // What is seen of the words.
    std::string Said() {
        // A negative ShownLetters means the whole text. The cut counts bytes, which is the same as
        // letters in these ASCII lines.
        const auto label = Window().GetChildComponent<engine::Label>("DialogText");
        return label->ShownLetters < 0 ? label->Text() : label->Text().substr(0, size_t(label->ShownLetters));
    }
    void Tap() { Window().GetChildComponent<PressReceiver>("DialogBoard")->OnPress(true); }

    std::unique_ptr<Room> m_room;
    TestTexts m_texts;
    int m_ended = 0;
};

TEST_F(StoryTest, ItGoesOnByTapsOrByItself) {
    EXPECT_FALSE(Window().TriggerDialog(4, DialogTriggerPos::StageStart, Window().Tied([this] { ++m_ended; })));
    // The counter is reset here, so the 1 at the end of the test belongs to the real story.
    EXPECT_EQ(1, std::exchange(m_ended, 0)) << "what follows must come without a story, too";

    ASSERT_TRUE(Tell());
    Tap();
    Play(2);
    EXPECT_EQ("One", Said()) << "a tap before the last word does nothing";
    Tap();
    Play(1.5);
    EXPECT_EQ("Two", Said());
    // The second line has stood for 1.5 s. At 1.9 s it must still be there, so the tap has not
    // shortened its 2 s.
    Tap();
    Play(0.4);
    EXPECT_EQ("Two", Said()) << "it has its time";
    Play(3);
    EXPECT_EQ("Three", Said());
    EXPECT_EQ("bear", Window().GetChildComponent<engine::Sprite>("LeftHead")->SpriteName());
    Tap();
    // The second tap meets a story that is already ending and must not end it twice.
    Tap();
    Play(2);
    EXPECT_FALSE(Window().Visible());
    EXPECT_EQ(1, m_ended);
}

TEST_F(StoryTest, WhoSkipsItHearsNoMore) {
    ASSERT_TRUE(Tell());
    Play(0.1);
    for (int i = 0; i < 2; ++i) Window().GetChildComponent<engine::Button>("SkipBtn")->Click();
    Play(0.3);
    EXPECT_EQ(0, Window().mUIObject.Find("DialogBoard").FinalAlpha()) << "it goes with the tap, not with the heads";
    EXPECT_FALSE(Window().mUIObject.Find("SkipBtn").IsActive());
    Play(3);
    EXPECT_FALSE(Window().Visible());
    EXPECT_EQ("", Said());
    EXPECT_EQ(1, m_ended);
    // A skipped story can be told again, and from its first line.
    ASSERT_TRUE(Tell());
    Play(2);
    EXPECT_EQ("One", Said());
}
