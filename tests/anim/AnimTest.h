// The stored animations of the game on an empty screen, and frames as the application runs them.
#pragma once

#include "anim/AgileManager.h"
#include "anim/EffectManager.h"
#include "core/GameObjectPool.h"
#include "core/Timer.h"
#include "engine/SceneFixture.h"
#include "engine/app/Sound.h"
#include "engine/base/Place.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"

// Tests that play animations or effects build on this. Much of what it sets up is static and
// shared by all tests, so TearDown has to undo it.
class AnimTest : public engine::SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        Timer::Reset();
        engine::Templates::SetFolder(engine::InProject("assets/windows"));
        engine::Sound::SetFolder(engine::InBuild("assets/sound"));
        engine::Scene::CreateRoots();
        AgileManager::Init();
        m_effects = std::make_unique<EffectManager>();
        // The anchor exists only once CreateRoots has run. Objects from MakeSprite hang on it.
        m_root = engine::Scene::FindAny("UIRoot/CenterAnchor");
    }
    void TearDown() override {
        // An error that the test didn't take itself makes it fail here.
        EXPECT_EQ(TakeErrors(), std::vector<std::string>());
        m_effects.reset();
        AgileManager::Reset();
        GameObjectPool::Instance().Reset();
        engine::Templates::ReleaseAll();
        SceneTest::TearDown();
    }

    void Run(double seconds) {
        // Half a frame is subtracted so that rounding in the sum can't add a frame: Run(Frame)
        // runs exactly one.
        for (double time = 0; time < seconds - Frame / 2; time += Frame) {
            SceneTest::RunFrame();
            // The clock goes on before the managers update, so they see the time of this frame.
            Timer::Advance(Frame);
            AgileManager::Update();
            m_effects->Update();
        }
    }

    // What was logged so far, but for missing pictures: they may not have been drawn yet.
    std::vector<std::string> TakeErrors() {
        std::vector<std::string> errors = std::exchange(Errors, {});
        std::erase_if(errors, [](const std::string& error) { return error.starts_with("atlas "); });
        return errors;
    }

    engine::Object MakeSprite(const char* name, engine::Vector3 place = {}) {
        const engine::Object object = engine::Object::Create(name, m_root);
        object.Add<engine::Sprite>();
        object.SetLocalPosition(place);
        return object;
    }

    // Makes an animation of these items, as its file would have them.
    static void Define(const std::string& name, const std::vector<std::function<void(AgileData&)>>& items) {
        AgileScriptableObject& all = *AgileScriptableObject::Instance;
        // A stored animation of that name has to go first, because CreateAgile returns null for a
        // name that exists. For the same reason only the first item uses it.
        all.RemoveAgile(name);
        for (size_t i = 0; i < items.size(); ++i) {
            const auto item = i == 0 ? all.CreateAgile(name) : all.CreateAgileAnimation(name);
            items[i](*item);
        }
        // Without this the new animation couldn't be found by name when it is played.
        all.LoadRuntimeData();
    }
    static auto Move(engine::Vector3 by, float seconds) {
        // The values are copied, as the function is called only later, in Define.
        return [=](AgileData& item) {
            item.usePos = true;
            item.posData = std::make_shared<TweenerData_Pos>();
            item.posData->to = by;
            item.posData->duration = seconds;
        };
    }
    static auto Grow(engine::Vector3 from, engine::Vector3 to, float seconds) {
        return [=](AgileData& item) {
            item.useScale = true;
            item.scaleData = std::make_shared<TweenerData_Scale>();
            item.scaleData->from = from;
            item.scaleData->to = to;
            item.scaleData->duration = seconds;
        };
    }

    engine::Object m_root;
    std::unique_ptr<EffectManager> m_effects;
};
