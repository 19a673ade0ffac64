/*
 * Plays particle effects, camera effects and small moving components frame by frame, and checks
 * their places, their times and that they clean up after themselves. Particle effects come from
 * the fixture's EffectManager, which Run updates. Camera effects are entries in a list on the
 * camera; their manager belongs to CameraEffectTest and is updated by Pass, so those tests have to
 * use Pass instead of Run. The stored animations of windows are checked as plain records, without
 * playing them.
 */
#include "AnimTest.h"
#include "anim/AnimationScriptObjects.h"
#include "anim/CameraEffectManager.h"
#include "anim/ParticleEffect.h"
#include "anim/RainbowEffects.h"
#include "anim/ReplayTweener.h"
#include "anim/SceneMotions.h"
#include "anim/Shakers.h"
#include "core/GlobalVars.h"
#include "engine/services/Device.h"

using engine::Object;
using engine::Vector3;

TEST_F(AnimTest, EffectsFollowTheirTargetAndGoBackToThePool) {
    const Object target = MakeSprite("Target", {10, 0});
    const auto effect = m_effects->GetEffect<ParticleEffect>("StarTarget");
    effect->SetOffset({0, 5}).SetTarget(target, false).Play();
    const Object object = effect->EffectObj();
    // The offset is added to the target's place: 10 + 0 and 0 + 5. Play already sets it, before
    // any frame has run.
    EXPECT_EQ(object.LocalPosition(), Vector3(10, 5));
    target.SetLocalX(40);
    Run(0.1);
    EXPECT_EQ(object.LocalPosition(), Vector3(40, 5));
    // The first effect is still playing, so the pool may not hand out its object; once it has
    // ended, the same object comes back.
    const auto other = m_effects->GetEffect<ParticleEffect>("StarTarget");
    EXPECT_NE(other->EffectObj(), object);
    Run(2);
    EXPECT_FALSE(object.IsActive());
    EXPECT_EQ(m_effects->GetEffect<ParticleEffect>("StarTarget")->EffectObj(), object);
}

TEST_F(AnimTest, EffectsAndTheirCallbacksHaveTheirTimes) {
    std::string log;
    const auto effect = m_effects->GetEffect<ParticleEffect>("Glow");
    // The callback's 0.5 seconds count from the start, not from Play, so it is due at 0.4 + 0.5 =
    // 0.9. The checks are at 0.35, 0.55, 0.85 and 1.0 seconds; counted from Play, it would already
    // show at 0.55.
    effect->SetDelay(0.4f).OnStart([&] { log += "start "; }).SetCallBack([&] { log += "later "; }, 0.5f).Play();
    EXPECT_THROW(effect->SetCallBack([] {}, -1), engine::Error);
    Run(0.35);
    EXPECT_EQ(log, "");
    Run(0.2);
    EXPECT_EQ(log, "start ");
    Run(0.3);
    EXPECT_EQ(log, "start ");
    Run(0.15);
    EXPECT_EQ(log, "start later ");

    // One that waits keeps its object, however long that takes.
    const auto late = m_effects->GetEffect<ParticleEffect>("Glow");
    late->SetDelay(2).Play();
    Run(1);
    // Gives the pool a chance to take back what looks unused, which an effect still waiting for
    // its delay must survive.
    GameObjectPool::Instance().PoolUpdate();
    const auto next = m_effects->GetEffect<ParticleEffect>("Glow"),
               third = m_effects->GetEffect<ParticleEffect>("Glow");
    EXPECT_NE(next->EffectObj(), late->EffectObj());
    EXPECT_NE(third->EffectObj(), late->EffectObj());

    // Without a template nothing is shown, but the callback comes.
    m_effects->GetEffect<ParticleEffect>("Nothing")
        ->SetTarget(m_root, true)
        .SetCallBack([&] { log = "end"; }, 0)
        .Play();
    Run(0.05);
    EXPECT_EQ(log, "end");
    // The missing template is logged, and taking the error here keeps TearDown from failing the
    // test.
    EXPECT_FALSE(TakeErrors().empty());
    // The fixture's manager still exists, and a second one beside it is refused.
    EXPECT_THROW(EffectManager(), engine::Error);
}

TEST_F(AnimTest, ChainedPartsReplayInTurn) {
    const Object first = MakeSprite("First"), second = MakeSprite("Second");
    second.SetActive(false);
    const auto replay = first.Add<ReplayTweener>();
    // Switched off while its lists are filled, so that switching it on below starts it with both
    // in place.
    replay->SetEnabled(false);
    replay->anims = {second};
    replay->durations = {0.3f};
    second.Add<ReplayTweener>();
    const auto tween = second.Add<engine::TweenPosition>();
    tween->Set({}, {100, 0}, 0.5f);
    replay->SetEnabled(true);
    // At 0.25 seconds the part's 0.3 aren't over yet; at 0.45 they are, and its own tween has
    // begun to move it.
    Run(0.25);
    EXPECT_FALSE(second.IsActive());
    Run(0.2);
    EXPECT_TRUE(second.IsActive());
    EXPECT_GT(second.LocalPosition().x, 0);
}

// Adds the game's camera, a manager for its effects and a mask to darken with.
class CameraEffectTest : public AnimTest {
protected:
    void SetUp() override {
        AnimTest::SetUp();
        m_camera = engine::Scene::FindAny("GameRoot").Get<engine::ScreenRoot>()->ViewCamera;
        GlobalVars::cameraGame = m_camera->Owner();
        m_manager = std::make_unique<CameraEffectManager>();
        m_mask = MakeSprite("Mask").Get<engine::Widget>();
        m_manager->SetColorMask(m_mask);
        Pass(0.5);
    }
    void TearDown() override {
        // The manager goes before the base class takes down the scene with the camera and the mask
        // it works on.
        m_manager.reset();
        GlobalVars::cameraGame = {};
        AnimTest::TearDown();
    }
    void Pass(double seconds) {
        for (double time = 0; time < seconds - Frame / 2; time += Frame) {
            // One frame at a time, so that the manager updates once after each, as it would in the
            // running game.
            Run(Frame);
            m_manager->Update();
        }
    }
    // Finds the first effect of this type, or null. The pointer leads into the camera's list, so
    // ask again after the list may have changed instead of keeping it.
    template <typename Effect>
    const Effect* Shown() const {
        for (const engine::CameraEffect& effect : m_camera->Effects)
            if (const auto* found = std::get_if<Effect>(&effect)) return found;
        return nullptr;
    }

    engine::Ref<engine::Camera> m_camera;
    engine::Ref<engine::Widget> m_mask;
    std::unique_ptr<CameraEffectManager> m_manager;
};

TEST_F(CameraEffectTest, TheGameAreaBlursBehindWindows) {
    // The first argument asks for the blur and the last for the dark mask, which together reach an
    // alpha of 0.4.
    m_manager->BlurGameArea(true, false, true);
    EXPECT_TRUE(m_manager->Blured());
    Pass(0.52);
    ASSERT_NE(Shown<engine::BlurEffect>(), nullptr);
    EXPECT_EQ(Shown<engine::BlurEffect>()->Iterations, 3);
    EXPECT_NEAR(Shown<engine::BlurEffect>()->Spread, 0.5, 0.001);
    EXPECT_NEAR(m_mask->Alpha(), 0.4, 0.001);
    m_manager->BlurGameArea(false, false, false);
    // The mask vanishes at once, but the blur fades: it is still there after 0.2 seconds and gone
    // after 0.4.
    EXPECT_FALSE(m_mask->Owner().IsActive());
    Pass(0.2);
    EXPECT_NE(Shown<engine::BlurEffect>(), nullptr);
    Pass(0.2);
    EXPECT_EQ(Shown<engine::BlurEffect>(), nullptr);

    // What only darkens ends a blur at once.
    m_manager->BlurGameArea(true, false, true);
    Pass(0.2);
    m_manager->BlurGameArea(false, false, false);
    m_manager->BlurGameArea(false, false, true);
    // Far shorter than the fading above, so the blur can't have ended that way.
    Pass(0.02);
    EXPECT_EQ(Shown<engine::BlurEffect>(), nullptr);

    // The mask alone darkens more.
    m_manager->BlurGameArea(false, false, true);
    Pass(0.6);
    EXPECT_EQ(Shown<engine::BlurEffect>(), nullptr);
    EXPECT_NEAR(m_mask->Alpha(), 0.5, 0.001);
    // No frame runs before the checks, so this has to take effect immediately.
    m_manager->EndBlurRapid();
    EXPECT_FALSE(m_manager->Blured());
    EXPECT_EQ(m_mask->Alpha(), 0);
}

TEST_F(CameraEffectTest, BlastsReachTheWholePicture) {
    m_manager->AddForcusEffect(320, 568, 0.25f, 0.5f, -0.3f, 0.15f);
    m_manager->AddShakeCameraEffect(1, 2, 10, 0.4f);
    m_manager->AddShockWavesEffect(160, 568);
    m_manager->AddShockWavesEffect(480, 568);
    Pass(0.4);
    ASSERT_NE(Shown<engine::RadialBlurEffect>(), nullptr);
    EXPECT_NEAR(Shown<engine::RadialBlurEffect>()->Intensity, -0.3, 0.02);
    // Places are given in units of a picture 640 wide and 1136 high and become fractions of it:
    // 320 / 640 and 568 / 1136 are both 0.5.
    EXPECT_EQ(Shown<engine::RadialBlurEffect>()->Center, engine::Vector2(0.5f, 0.5f));
    // Of the two waves the first is found, at 160 / 640 = 0.25.
    EXPECT_EQ(Shown<engine::ShockWaveEffect>()->Center, engine::Vector2(0.25f, 0.5f));
    // The shake was given 0.4 seconds and is over at 0.5, while the others may take until 1.0.
    Pass(0.1);
    EXPECT_EQ(Shown<engine::ShakeEffect>(), nullptr);
    Pass(0.5);
    EXPECT_TRUE(m_camera->Effects.empty());
}

TEST_F(AnimTest, ShakersComeBackToTheirPlace) {
    Run(0.1);
    const Object object = MakeSprite("Object", {3, 4});
    const auto shaker = object.Add<UIShaker>();
    Run(0.05);
    shaker->AddAShake(0.5f, 0.2f, 25);
    Run(0.02);
    EXPECT_EQ(object.LocalPosition().y, 4 - 10);
    // A second shake during the first is ignored. Its numbers differ widely from the first ones,
    // so the object wouldn't be back in its place in time if they were taken over.
    shaker->AddAShake(5, 9, 1);
    Run(0.3);
    EXPECT_EQ(object.LocalPosition(), Vector3(3, 4));
}

TEST_F(AnimTest, SceneryMoves) {
    const Object layer = MakeSprite("Layer", {-505, 0});
    layer.Add<LayerMovement>()->speed = -1;
    // Makes one frame worth 10 units. With a speed of -1 the layer goes from -505 to -515, and
    // then jumps by 1020 to the other side, to 505.
    LayerMovement::SceneMoveSpeed = static_cast<float>(10 / Frame);
    const Object picture = MakeSprite("Picture");
    picture.Add<MoveWithGravity>();
    engine::Device::Replacements tilted;
    tilted.Acceleration = Vector3(-3, 0.5f, 0);
    engine::Device::Replace(tilted);
    Run(Frame);
    EXPECT_NEAR(layer.LocalPosition().x, 505, 0.01);
    Run(2);
    // The picture moves against the tilt, by 100 for a full 1: -3 is cut off at -1 and gives 100,
    // while 0.5 gives -50.
    EXPECT_NEAR(picture.LocalPosition().x, 100, 0.01);
    EXPECT_NEAR(picture.LocalPosition().y, -50, 0.01);
    EXPECT_EQ(picture.Get<engine::Sprite>()->Width(), 300);
    // The replaced device and the scene's speed are static and would carry over into later tests.
    engine::Device::Replace({});
    LayerMovement::SceneMoveSpeed = 0;
}

TEST_F(AnimTest, WindowAnimationsBelongToTheirOwners) {
    AnimationScriptObjects all;
    const auto show = all.Create(UIAnimationType::Show, "Panel");
    // Creating it again returns the existing one, so its settings aren't lost.
    EXPECT_EQ(all.Create(UIAnimationType::Show, "Panel"), show);
    show->useScale = true;
    show->scaleData = std::make_shared<TweenerData_Scale>();
    show->scaleData->type = TweenerData::Style::Loop;
    // The showing of a window has to end, so Get hands it out as playing once, even though its
    // record was set to loop.
    EXPECT_EQ(all.Get("Panel", UIAnimationType::Show)->scaleData->type, TweenerData::Style::Once);
    all.Create(UIAnimationType::Customer, "Panel");
    // The new entry has an empty name at first, by which it is found here to be renamed.
    EXPECT_TRUE(all.ChangeName("Panel", "", "Open"));
    EXPECT_EQ(all.GetCustomerNames("Panel"), (std::vector<std::string>{"Open"}));
    // Show and Open count together, whereas GetCustomerNames lists Open alone.
    EXPECT_EQ(all.GetAnimNames("Panel").size(), 2u);
    all.RemoveCustomer("Panel", "Open");
    EXPECT_EQ(all.GetCustomer("Panel", "Open"), nullptr);
}

TEST_F(AnimTest, TheEffectsOfWindowsPlayAndEnd) {
    for (const char* name : {"+Star", "CollectIcon", "Glow", "HeartFullEffect", "Itemactivity", "ObtainItem",
                             "StarTarget", "VornicboxEffect", "itemhammer"}) {
        SCOPED_TRACE(name);
        const auto effect = m_effects->GetEffect<ParticleEffect>(name);
        const Object object = effect->EffectObj();
        // Without an object there is nothing more to check, and this leaves the whole test, not
        // just this round.
        ASSERT_TRUE(object);
        EXPECT_GT(effect->GetDuration(), 0);
        effect->SetTarget(m_root, true).Play();
        Run(0.1);
        EXPECT_TRUE(object.IsActive());
        effect->Stop();
        // Stopping doesn't hide the object at once, as particles already in the air may live on;
        // within 3 seconds it has to be gone.
        Run(3);
        EXPECT_FALSE(object.IsActive());
    }
}
