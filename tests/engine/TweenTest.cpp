#include "SceneFixture.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Motion.h"
#include "engine/scene/Panel.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"

namespace engine {

class TweenTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        m_object = Object::Create("Object");
        m_done = 0;
    }
    std::function<void()> Count() {
        return [this] { ++m_done; };
    }
    float X() const { return m_object.LocalPosition().x; }

    Object m_object;
    int m_done = 0;
};

TEST_F(TweenTest, PlaysBothWaysAndFiresAtEitherEnd) {
    const Ref<TweenPosition> tween = m_object.Add<TweenPosition>();
    tween->SetEnabled(false);
    tween->Set({0, 0, 0}, {100, 0, 0}, 1);
    tween->AddFinished(Count());
    tween->PlayForward();
    Run(0.5);
    EXPECT_NEAR(X(), 50, 3);
    tween->PlayReverse();
    Run(0.25);
    EXPECT_NEAR(X(), 25, 5);
    Run(0.5);
    EXPECT_EQ(X(), 0);
    EXPECT_EQ(m_done, 1);
    EXPECT_FALSE(tween->IsEnabled());
    tween->ResetToBeginning();  // of the way back
    EXPECT_EQ(X(), 100);
    tween->PlayForward();  // stands at the end already
    EXPECT_EQ(m_done, 1);
    RunFrame();
    EXPECT_EQ(m_done, 2);
    tween->Restart();
    EXPECT_EQ(X(), 0);
}

TEST_F(TweenTest, FinishesLaterEvenAtDurationZeroAndMayGoOnFromThere) {
    const Ref<TweenScale> tween = m_object.Add<TweenScale>();
    tween->Set({0, 0, 1}, {2, 2, 1}, 0);
    tween->SetFinished([&] {
        if (++m_done == 1) tween->PlayReverse();
    });
    tween->PlayForward();
    EXPECT_EQ(m_done, 0);
    RunFrame();
    EXPECT_EQ(m_done, 1);
    EXPECT_TRUE(tween->IsEnabled());
    Run(0.1);
    EXPECT_EQ(m_done, 2);
    EXPECT_EQ(m_object.LocalScale().x, 0);
}

TEST_F(TweenTest, AHiddenObjectArmsItsTween) {
    const Ref<TweenAlpha> tween = m_object.Add<TweenAlpha>();
    const Ref<Panel> panel = m_object.Add<Panel>();
    const Ref<Sprite> below = Object::Create("Below", m_object).Add<Sprite>();
    below->SetAlpha(0.5f);
    tween->Set(0, 1, 0.5f);
    tween->Delay = 0.2f;
    m_object.SetActive(false);
    tween->Restart();
    Run(1);
    EXPECT_EQ(panel->Alpha(), 0);
    m_object.SetActive(true);
    Run(0.15);
    EXPECT_EQ(panel->Alpha(), 0);
    Run(0.3);
    EXPECT_NEAR(panel->Alpha(), 0.5, 0.05);
    EXPECT_NEAR(below->Owner().FinalAlpha(), 0.25, 0.03);
    tween->Style = TweenStyle::PingPong;
    Run(0.5);
    EXPECT_NEAR(panel->Alpha(), 0.5, 0.05);
    EXPECT_FALSE(tween->IsForward());
}

TEST_F(TweenTest, MotionsRunWhileHiddenAndEndInSilenceWithTheirObject) {
    int started = 0;
    Motion motion = Motion::Move(m_object, {100, 0, 0}, 1);
    motion.SetDelay(0.5f).OnStart([&] { ++started; }).OnComplete(Count());
    Run(1);
    EXPECT_EQ(X(), 0);  // made paused
    motion.Play();
    m_object.SetActive(false);
    Run(0.4);
    EXPECT_EQ(started, 0);
    m_object.SetLocalX(50);  // it starts from where the object stands then
    Run(0.6);
    EXPECT_EQ(started, 1);
    EXPECT_NEAR(X(), 75, 2);
    Run(1);
    EXPECT_EQ(m_done, 1);
    EXPECT_EQ(X(), 100);
    EXPECT_FALSE(motion.IsAlive());

    Motion::Move(m_object, {0, 0, 0}, 0).OnComplete(Count()).Play();
    EXPECT_EQ(m_done, 1);
    RunFrame();
    EXPECT_EQ(m_done, 2);

    Motion::Move(m_object, {9, 0, 0}, 0.5f).OnComplete(Count()).Play();
    m_object.DestroyNow();
    Run(1);
    EXPECT_EQ(m_done, 2);
    EXPECT_EQ(Motion::Count(), 0);
    EXPECT_TRUE(Errors.empty());

    // One may stop itself, and a failing one ends alone.
    Motion self;
    std::string alive = "alive, and longer than a short string";
    self = Motion::Value([] { return 0.0f; },
                         [&self, alive](float) {
                             self.Stop();
                             EXPECT_EQ(alive.size(), 37u);
                         },
                         1, 1)
               .OnComplete(Count())
               .Play();
    Motion::Value([]() -> float { throw Error("broken"); }, [](float) {}, 1, 1).OnComplete(Count()).Play();
    Run(2);
    EXPECT_EQ(Errors.size(), 1u);
    EXPECT_EQ(m_done, 2);
}

TEST_F(TweenTest, MotionsLoopTurnAndJoin) {
    Motion endless = Motion::MoveX(m_object, 10, 1).Repeat().OnComplete(Count()).Play();
    Run(2.5);
    EXPECT_NEAR(X(), 5, 0.5);
    endless.Stop();
    EXPECT_EQ(m_done, 0);
    m_object.SetLocalX(0);

    m_object.SetLocalAngleZ(350);
    Motion::Rotate(m_object, {0, 0, 10}, 1).Play();
    Run(0.5);
    EXPECT_NEAR(m_object.LocalAngles().z, 360, 1);
    Motion::StopAll();
    m_object.SetLocalAngleZ(0);
    Motion::Rotate(m_object, {0, 0, 720}, 1, TurnKind::Full).Play();
    Run(0.5);
    EXPECT_NEAR(m_object.LocalAngles().z, 360, 15);
    Motion::StopAll();

    Motion::Together({Motion::MoveX(m_object, 100, 1), Motion::MoveY(m_object, 100, 1).SetEase(Curve::EaseIn())})
        .OnComplete(Count())
        .Play();
    Run(0.5);
    EXPECT_NEAR(X(), 50, 2);
    EXPECT_NEAR(m_object.LocalPosition().y, 25, 3);
    Run(0.6);
    EXPECT_EQ(m_done, 1);
    EXPECT_EQ(Motion::Count(), 0);
}

TEST_F(TweenTest, PathsAndShakesEndWhereTheyShould) {
    Motion::Path(m_object, {{100, 0, 0}, {100, 300, 0}}, 1, PathKind::Linear).Play();
    Run(0.5);
    EXPECT_NEAR(X(), 100, 1e-3);
    EXPECT_NEAR(m_object.LocalPosition().y, 100, 8);  // even speed along 400 units
    Run(0.6);
    EXPECT_EQ(m_object.LocalPosition(), Vector3(100, 300, 0));

    using Property = Motion::Property;
    Motion::Shake(m_object, Property::Position, 0.5f, {20, 20, 0}).Play();
    Motion::Punch(m_object, Property::Scale, 0.5f, {1, 1, 0}).Play();
    float farthest = 0, largest = 0;
    for (int i = 0; i < 40; ++i) {
        RunFrame();
        farthest = std::max(farthest, (m_object.LocalPosition() - Vector3(100, 300, 0)).Length());
        largest = std::max(largest, m_object.LocalScale().x);
    }
    EXPECT_GT(farthest, 5);
    EXPECT_LE(farthest, 30);
    EXPECT_NEAR(largest, 2, 0.1);
    EXPECT_EQ(m_object.LocalPosition(), Vector3(100, 300, 0));
    EXPECT_EQ(m_object.LocalScale(), Vector3(1, 1, 1));
}

TEST_F(TweenTest, ClipsPlayByName) {
    const Ref<Sprite> eye = Object::Create("Eye", m_object).Add<Sprite>();
    const Ref<ClipPlayer> player = m_object.Add<ClipPlayer>();
    player->Add(Clip::Parse(R"(<clip length="1">
        <track property="X" keys="0 0; 1 100"/>
        <track object="Eye" property="Sprite" names="0 Open; 0.5 Closed"/>
        <track object="Gone" property="Alpha" keys="0 0"/>
    </clip>)",
                            "Blink.xml"),
                "Wink");
    player->Play("Unknown");
    EXPECT_FALSE(player->IsPlaying());
    player->Play("Wink");
    Run(0.25);
    EXPECT_NEAR(X(), 25, 2);
    EXPECT_EQ(eye->SpriteName(), "Open");
    player->SetSpeed(2);
    Run(0.25);
    EXPECT_EQ(eye->SpriteName(), "Closed");
    Run(0.2);
    EXPECT_FALSE(player->IsPlaying("Wink"));
    EXPECT_EQ(X(), 100);
    EXPECT_EQ(player->Length("Wink"), 1);
    player->Sample("Wink", 0.5f);
    EXPECT_EQ(X(), 50);
    EXPECT_EQ(Errors.size(), 1u);  // the missing object, once
    EXPECT_THROW(Clip::Parse("<clip>\n<track property='Colour'/></clip>", "a.xml"), Error);
}

TEST_F(TweenTest, ParticlesPlayUntilTheLastHasDied) {
    const Ref<ParticleSystem> system = m_object.Add<ParticleSystem>();
    system->PlayAtStart = false;
    system->Loop = true;
    system->Rate = 60;
    system->Lifetime = {0.5f, 0.5f};
    const Ref<ParticleSystem> child = Object::Create("Child", m_object).Add<ParticleSystem>();
    child->PlayAtStart = false;
    child->Burst = 3;
    child->Rate = 0;
    child->Duration = 0.1f;
    child->Lifetime = {2, 2};
    RunFrame();
    EXPECT_FALSE(system->IsPlaying());
    system->Play();
    Run(1);
    EXPECT_NEAR(system->Alive(), 30, 2);
    EXPECT_EQ(child->Alive(), 3);
    system->StopEmitting();
    EXPECT_TRUE(system->IsPlaying());
    Run(0.6);
    EXPECT_FALSE(system->IsPlaying());
    EXPECT_TRUE(system->IsPlaying(true));
    Run(0.6);
    EXPECT_FALSE(system->IsPlaying(true));
}

}  // namespace engine
