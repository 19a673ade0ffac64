// Windows and managers end while something of theirs is under way. Built with the address sanitizer, this also finds
// whoever reads what is gone.
#include <thread>

#include "anim/AgileManager.h"
#include "core/GameObjectPool.h"
#include "economy/EconomyEvents.h"
#include "economy/PlayerFixture.h"
#include "engine/services/Http.h"
#include "engine/services/Jobs.h"
#include "ui/FlightEnd.h"
#include "ui/UIMessageBox.h"
#include "ui/WindowFixture.h"

namespace {

// Lives outside the objects under test, so an answer is still counted when its asker is gone.
int s_answers = 0;

// Asks for everything that answers later, and writes each answer down in memory of its own.
class Questions {
public:
    // Registers one callback on each of six routes: timer, background job, HTTP request, end of an
    // animation, event and message box. Each goes through owner.Tied, so none may run once the
    // owner is gone.
    void Ask(const engine::Living& owner) {
        // Writes through `this` into heap memory owned by this object, so a call that comes too
        // late touches freed memory besides raising the count.
        const auto note = [this] { m_answers->push_back(++s_answers); };
        const auto tied = [&] { return owner.Tied(note); };
        Timer::AddDelayFunc(0.2, tied());
        BaseApplication::RunAsync([] { std::this_thread::sleep_for(std::chrono::milliseconds(50)); }, tied());
        // The callback ignores its answer, so a request that fails counts like one that succeeds.
        m_request = std::make_shared<engine::HttpRequest>(
            "http://127.0.0.1:1/", engine::HttpMethod::Get,
            owner.Tied([note](engine::HttpRequest&, const engine::HttpAnswer*) { note(); }));
        m_request->Send();
        const FlightEnd end(tied());
        AgileManager::Mode1("StarFly")->Image(AgileAtlas::UIBoard, "Item_Coins").OnAllComplete(end.Part()).Play();
        EconomyEvents::CoinsWereSpent.Add(owner.Tied([note](int) { note(); }));
        UIMessageBox::Show("?", true, tied());
    }
    // The number of callbacks that Ask registers; the two change together, as the tests compare
    // s_answers with it.
    static constexpr int Count = 6;

private:
    std::unique_ptr<std::vector<int>> m_answers = std::make_unique<std::vector<int>>();
    std::shared_ptr<engine::HttpRequest> m_request;
};

class AskingWindow : public UIWindow {
public:
    void OnShow() override { m_questions.Ask(*this); }

private:
    Questions m_questions;
};

class AskingManager : public Manager<AskingManager> {
public:
    // Asks on construction, so the instance that replaces this one asks anew.
    AskingManager() { m_questions.Ask(*this); }

private:
    Questions m_questions;
};

class EndsTest : public testing::Test {
protected:
    EndsTest() {
        AgileManager::Init();
        s_answers = 0;
    }
    ~EndsTest() override {
        AgileManager::Reset();
        GameObjectPool::Instance().Reset();
        engine::Http::Shutdown();
    }

    void Play(double seconds) {
        for (double time = 0; time < seconds; time += Screen.Frame) {
            engine::Http::Pump();
            engine::Jobs::Pump();
            BaseManager::ReleaseReplaced();
            Screen.App->Update();
            AgileManager::Update();
            Screen.Play(Screen.Frame);
        }
    }

    // Until every answer has come.
    void PlayToTheEnd() {
        // Frames for the timer and the animation come first, then the waits for jobs and requests;
        // the short second run delivers what those left behind. The event is raised by hand.
        Play(3);
        engine::Jobs::Wait(5);
        engine::Http::Wait(5);
        Play(0.1);
        EconomyEvents::CoinsWereSpent(5);
    }

    TestProfile Player;
    TestWindows Screen;
};

}  // namespace

TEST_F(EndsTest, NobodyAnswersAWindowThatIsGone) {
    AskingWindow& window = *Screen.Windows->CreateWindow<AskingWindow>("UIMask", UIAnchor::Center, false);
    window.PopUp(false);
    Play(0.03);
    const int before = s_answers;
    ASSERT_LT(before, Questions::Count) << "nothing is under way any more";
    Screen.Windows->DestroyWindow(&window);
    UIWindow::ClosePopUp();
    PlayToTheEnd();
    EXPECT_EQ(s_answers, before);
}

TEST_F(EndsTest, NobodyAnswersAManagerThatWasReplaced) {
    BaseManager::Create<AskingManager>();
    Play(0.03);
    BaseManager::ReloadAll();
    BaseManager::ReleaseReplaced();
    // Drops what the first manager was told, so the six expected answers are those of its
    // successor.
    s_answers = 0;
    UIWindow::ClosePopUp();
    PlayToTheEnd();
    EXPECT_EQ(s_answers, Questions::Count) << "the new one alone";
}
