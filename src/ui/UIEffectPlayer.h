// Plays one object's part of its window's show, idle and hide effect. The window finds the players on its objects,
// starts them, and advances them every frame until all have finished. The copy of an object, such as a row of a list,
// has what its original's players had made.
#pragma once

#include <functional>

#include "engine/scene/Clip.h"
#include "engine/scene/Tween.h"

class UIEffectPlayer : public engine::Component {
public:
    enum class EffectState { Showing, ShowOver, HideOver, Delay, Idle, Hiding };

    bool IsShownWhenDelay = false;  // else the object is switched off until the delay is over
    float StateTimeOut = 1;         // the longest time of a hide effect
    float Delay = 0;                // before the show effect
    bool PlayWhileShowWindow = true, PlayWhileHideWindow = true;

    // The action runs once, when the effect has ended.
    void ShowEffect(std::function<void()> finishedFunc = {});
    void HideEffect(std::function<void()> finishedFunc = {});
    // Counts as finished without playing.
    void SetShowOver() { m_state = EffectState::ShowOver; }
    void SetHideOver() { m_state = EffectState::HideOver; }

    // A player on a hidden object is over with everything, unless it only waits for its delay.
    bool IsShowOver() const { return m_state == EffectState::ShowOver || IsOutOfSight(); }
    bool IsHideOver() const { return m_state == EffectState::HideOver || IsOutOfSight(); }
    bool IsIdle() const { return m_state == EffectState::Idle; }
    bool IsDelaying() const { return m_state == EffectState::Delay; }
    EffectState CurState() const { return m_state; }

    // Once a frame, by whoever drives the player.
    void DoUpdate();

    virtual bool IsPlaying() { return false; }
    // Once, before the first show.
    virtual void CreateEffect() { m_bCreated = true; }
    virtual void ResetToBeginning() {}
    // The window was hidden without effects: the next show begins at the beginning.
    virtual void SetResetWhenShow() {}

    static void Describe(engine::Fields& fields);

protected:
    virtual void DoShowEffect() {}
    virtual void DoHideEffect() {}
    virtual void DoIdleEffect() {}

    // The object's clip player. One that has to be added gets the clips, under the names given with them.
    struct NamedClip {
        const char* name;
        engine::ClipPtr clip;
    };
    engine::Ref<engine::ClipPlayer> ClipPlayerWith(std::initializer_list<NamedClip> clips) const;

    bool m_bCreated = false;
    double m_curStateStartTime = 0;  // on the application clock

private:
    bool IsOutOfSight() const { return !IsDelaying() && !Owner().IsActiveInHierarchy(); }
    void Enter(EffectState state);

    EffectState m_state = EffectState::Showing;
    double m_delayStartTime = 0;  // on the engine's clock
    std::function<void()> m_showOverCallback, m_hideOverCallback;
};

// Plays clips: assets/animations/ holds them. What comes and goes by one can be heard.
class ShowAnimUIEffect : public UIEffectPlayer {
public:
    engine::ClipPtr ShowAnim, HideAnim, IdleAnim;  // each may be missing
    std::string sound = "BoardIn";                 // of what comes; none: it goes in silence, too

    bool IsPlaying() override;
    void CreateEffect() override;

    static void Describe(engine::Fields& fields);

protected:
    void DoShowEffect() override;
    void DoHideEffect() override;
    void DoIdleEffect() override { Play("IdelAnim", IdleAnim); }

private:
    void Play(const char* name, const engine::ClipPtr& clip);

    engine::Ref<engine::ClipPlayer> m_animation;
};

// Moves, scales and fades its object to where the template has it, and back.
class ShowSimpleUIEffect : public UIEffectPlayer {
public:
    bool bTweenAlpha = true, bTweenScale = true, bTweenPos = true;
    bool bResetWhenShow = false;     // each show begins at the beginning
    bool bReverseYWhenHide = false;  // leaves to the other side
    engine::Vector2 from, to;        // the way it comes
    float duration = 0.2f;
    float startAlpah = 0.2f, endAlpah = 1;
    engine::Vector3 startScale{0.1f, 0.1f, 1}, endScale{1, 1, 1};  // of the object's own scale
    engine::ClipPtr IdleAnim;
    engine::Curve forwardPositionAnimationCurve, backwardPositionAnimationCurve;
    engine::Curve forwardScaleAnimationCurve, backwardScaleAnimationCurve;
    // Made where the template has none.
    engine::Ref<engine::TweenPosition> mTweenPos;
    engine::Ref<engine::TweenAlpha> mTweenAlpha;
    engine::Ref<engine::TweenScale> mTweenScale;

    bool IsPlaying() override;
    void CreateEffect() override;
    void ResetToBeginning() override;
    void SetResetWhenShow() override { bResetWhenShow = true; }

    static void Describe(engine::Fields& fields);

protected:
    void DoShowEffect() override;
    void DoHideEffect() override;
    void DoIdleEffect() override;

private:
    void AddPosition();
    void AddScale();
    void AddAlpha();
    void Take(engine::Tween& tween);

    float m_fromY = 0;
    engine::Ref<engine::ClipPlayer> m_animation;
    std::vector<engine::Ref<engine::Tween>> mTweenList;
};
