// Plays stored animations on its object, item by item. AgileManager's builders set it up and start it; nobody else has
// to. An animation that comes while another runs waits behind it, and keeps its own actions.
#pragma once

#include <array>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "anim/AgileScriptableObject.h"
#include "engine/scene/Component.h"
#include "engine/scene/Motion.h"
#include "engine/scene/Sprite.h"

namespace engine {
class Camera;
}
class ParticleEffect;

class UIAgileObject : public engine::Component {
public:
    // An animation that starts on another object.
    struct TriggerItem {
        std::string Agile;
        engine::Object TriggerTarget;
        bool IsMain = false;
    };
    enum class AnimState { None, Played, Playing, Looping };

    // Settings of the next animation come first, then Play. The path is in the world; the object goes to its start at
    // once.
    void FromTo(const engine::Vector3& from, const engine::Vector3& to);
    void ThenTo(const engine::Vector3& to) { m_to.push_back(to); }
    // Targets of records that move to one. They hold until others are set.
    void ScaleTo(const engine::Vector3& scale) { m_scaleTo = scale; }
    void RotateTo(const engine::Vector3& degrees) { m_rotateTo = degrees; }
    void RotateFromTo(const engine::Vector3& from, const engine::Vector3& to);

    void OnAllComplete(engine::Function<void()> action) { m_next.finished = std::move(action); }
    void OnSubItemComplete(engine::Function<void(int)> action) { m_next.itemPlayed = std::move(action); }
    void OnTweenComplete(engine::Function<void(int, UITweenType)> action) { m_next.tweenPlayed = std::move(action); }
    void OnTriggerComplete(engine::Function<void(const std::string&)> action) {
        m_next.triggerPlayed = std::move(action);
    }

    // Groups that fire one an item, when it starts or ends.
    void OpenStartTrigger() { OpenGroup(m_StartTriggers); }
    void OpenEndTrigger() { OpenGroup(m_EndTriggers); }
    void SetTrigger(const TriggerItem& item);
    // Groups that found no item to go with.
    void ForgetTriggers() { m_StartTriggers = m_EndTriggers = m_openGroups = nullptr; }

    // The object goes back to where it stood before the animation when it is next disabled, or it doesn't.
    void ResetOriginal() { m_next.resets = m_resetOnDisable = true; }
    void DisableResetOriginal();

    void Play(std::string_view agileName);
    AnimState State() const { return m_state; }
    // Starts an animation on another object, unless that one is hidden.
    engine::Ref<UIAgileObject> PlayTrigger(engine::Object target, const std::string& agileName);

    // The first camera that shows the point, else the first of all.
    static engine::Ref<engine::Camera> GetWorkingCamera(const engine::Vector3& world);

    void OnCreate() override { Awake(); }
    void OnDisable() override;
    void OnDestroy() override { StopEffects(); }

private:
    struct Settings {
        bool resets = false;  // it begins where the object stood at first, whatever was played since
        engine::Function<void()> finished;
        engine::Function<void(int)> itemPlayed;
        engine::Function<void(int, UITweenType)> tweenPlayed;
        engine::Function<void(const std::string&)> triggerPlayed;
    };
    // One call of Play.
    struct Run {
        std::shared_ptr<const AgileScriptableObject::AgileName> agile;
        Settings settings;
        int itemsLeft = 0;
        bool clipStarted = false, clipPlays = false;
        std::vector<std::shared_ptr<Run>> repeats;  // the same animation again while it played; they end with it
    };
    using RunPointer = std::shared_ptr<Run>;
    struct Waiting {
        std::shared_ptr<const AgileData> item;
        RunPointer run;
    };
    using Groups = std::deque<std::vector<TriggerItem>>;

    void Awake();
    void RememberPlace();
    void RestorePlace();

    void PlayItem(const Waiting& next);
    void PlayTween(engine::Motion motion, UITweenType kind);
    void StartTween(UITweenType kind, const Waiting& playing);
    void CountAnimation(UITweenType kind);
    void EndItem();
    void FireRecordedTriggers(const Waiting& ended);
    void EndRun(const RunPointer& run);
    void PlayClip(const RunPointer& run);
    void StopEffects();

    void OpenGroup(std::shared_ptr<Groups>& groups);
    void Fire(std::shared_ptr<Groups> UIAgileObject::*groups);

    // The tweens of an item.
    void ResetAnimation();
    engine::Motion MakePosition(const TweenerData_Pos& record);
    engine::Motion MakeScale(const TweenerData_Scale& record);
    engine::Motion MakeRotation(const TweenerData_Rotation& record);
    engine::Motion MakeAlpha(const TweenerData_Alpha& record);
    engine::Motion MakeColor(const TweenerData_Color& record);
    void ConvertTargets();
    engine::Vector3 GetToLocalPos(const engine::Vector3& point, const engine::Vector3& offset) const;
    engine::Vector3 ToParent(const engine::Vector3& world) const;
    engine::Vector3 FromParent(const engine::Vector3& local) const;

    bool m_awake = false;
    engine::Ref<engine::BasicSprite> m_sprite;
    engine::Ref<engine::Camera> m_workingCamrea;

    AnimState m_state = AnimState::None;
    Settings m_next;
    Waiting m_current;
    std::vector<Waiting> m_playSequence;
    int m_playingAnimCount = 0, m_playedAnimCount = 0;         // tweens of the current item
    int m_agileSubCode = 0;                                    // the number of the item, from 1
    std::array<std::shared_ptr<ParticleEffect>, 5> m_effects;  // one a kind of tween

    std::shared_ptr<Groups> m_StartTriggers, m_EndTriggers;  // a main trigger shares them with its target
    std::shared_ptr<Groups> m_openGroups;                    // whose newest group SetTrigger fills

    std::vector<engine::Vector3> m_to;
    bool m_toIsLocal = false;  // once an item has used them
    engine::Vector3 m_scaleTo, m_rotateTo, m_rotateFrom;

    engine::Vector3 originalLocalPos, originalScale{1, 1, 1}, originalRatate;
    bool m_resetOnDisable = true;
};
