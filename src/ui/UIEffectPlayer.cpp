#include "ui/UIEffectPlayer.h"

#include "core/GameAudio.h"
#include "core/Timer.h"
#include "engine/base/Time.h"
#include "engine/scene/Panel.h"

void UIEffectPlayer::Enter(EffectState state) {
    m_state = state;
    m_curStateStartTime = Timer::GetSysTimeSinceStartUp();
}

void UIEffectPlayer::ShowEffect(std::function<void()> finishedFunc) {
    m_showOverCallback = std::move(finishedFunc);
    if (Delay == 0) {
        Enter(EffectState::Showing);
        DoShowEffect();
        return;
    }
    Enter(EffectState::Delay);
    Owner().SetActive(IsShownWhenDelay);
    if (IsShownWhenDelay) ResetToBeginning();
    m_delayStartTime = engine::Time::SinceStart();
}

void UIEffectPlayer::HideEffect(std::function<void()> finishedFunc) {
    Enter(EffectState::Hiding);
    DoHideEffect();
    m_hideOverCallback = std::move(finishedFunc);
}

void UIEffectPlayer::DoUpdate() {
    if (m_state == EffectState::Delay && engine::Time::SinceStart() - m_delayStartTime > Delay) {
        Enter(EffectState::Showing);
        Owner().SetActive(true);
        if (Owner().IsActiveInHierarchy()) DoShowEffect();
    }
    if (!Owner().IsActiveInHierarchy()) return;

    if (m_state == EffectState::Showing && !IsPlaying()) {
        m_state = EffectState::ShowOver;
        if (!m_showOverCallback) return;
        std::exchange(m_showOverCallback, nullptr)();
    } else if (m_state == EffectState::ShowOver) {
        Enter(EffectState::Idle);
        DoIdleEffect();
    }
    if (m_state == EffectState::Hiding && !IsPlaying()) {
        m_state = EffectState::HideOver;
        return;
    }
    if (m_state == EffectState::HideOver && m_hideOverCallback) std::exchange(m_hideOverCallback, nullptr)();
}

engine::Ref<engine::ClipPlayer> UIEffectPlayer::ClipPlayerWith(std::initializer_list<NamedClip> clips) const {
    engine::Ref<engine::ClipPlayer> player = Owner().Get<engine::ClipPlayer>();
    if (player) return player;
    player = Owner().Add<engine::ClipPlayer>();
    for (const NamedClip& one : clips)
        if (one.clip) player->Add(one.clip, one.name);
    return player;
}

void UIEffectPlayer::Describe(engine::Fields& fields) {
    fields.Add("IsShownWhenDelay", &UIEffectPlayer::IsShownWhenDelay)
        .Add("StateTimeOut", &UIEffectPlayer::StateTimeOut)
        .Add("Delay", &UIEffectPlayer::Delay)
        .Add("PlayWhileShowWindow", &UIEffectPlayer::PlayWhileShowWindow)
        .Add("PlayWhileHideWindow", &UIEffectPlayer::PlayWhileHideWindow)
        .Keep(&UIEffectPlayer::m_bCreated);
}

void ShowAnimUIEffect::CreateEffect() {
    if (m_bCreated) return;
    UIEffectPlayer::CreateEffect();
    m_animation = ClipPlayerWith({{"ShowAnim", ShowAnim}, {"HideAnim", HideAnim}, {"IdelAnim", IdleAnim}});
}

void ShowAnimUIEffect::DoShowEffect() {
    if (ShowAnim && !sound.empty()) GameAudio::PlaySound(sound);
    Play("ShowAnim", ShowAnim);
}
void ShowAnimUIEffect::DoHideEffect() {
    if (HideAnim && !sound.empty()) GameAudio::PlaySound("BoardOut");
    Play("HideAnim", HideAnim);
}

void ShowAnimUIEffect::Play(const char* name, const engine::ClipPtr& clip) {
    if (!m_animation) return;
    m_animation->Stop();
    if (clip) m_animation->Play(name);
}

bool ShowAnimUIEffect::IsPlaying() {
    if (!m_animation) return false;
    if (CurState() == EffectState::Hiding && Timer::GetSysTimeSinceStartUp() - m_curStateStartTime > StateTimeOut) {
        m_animation->Stop();
        return false;
    }
    const bool isMoving = CurState() == EffectState::Showing || CurState() == EffectState::Hiding;
    return (isMoving || IsDelaying()) && m_animation->IsPlaying();
}

void ShowAnimUIEffect::Describe(engine::Fields& fields) {
    UIEffectPlayer::Describe(fields);
    fields.Add("ShowAnim", &ShowAnimUIEffect::ShowAnim)
        .Add("HideAnim", &ShowAnimUIEffect::HideAnim)
        .Add("IdleAnim", &ShowAnimUIEffect::IdleAnim)
        .Add("sound", &ShowAnimUIEffect::sound)
        .Keep(&ShowAnimUIEffect::m_animation);
}

void ShowSimpleUIEffect::CreateEffect() {
    if (m_bCreated) return;
    UIEffectPlayer::CreateEffect();
    if (bTweenPos) AddPosition();
    if (bTweenScale) AddScale();
    if (bTweenAlpha) AddAlpha();
    if (IdleAnim) m_animation = ClipPlayerWith({{"IdelAnim", IdleAnim}});
}

void ShowSimpleUIEffect::Take(engine::Tween& tween) {
    tween.Duration = duration;
    tween.SetEnabled(false);
    mTweenList.emplace_back(&tween);
}

void ShowSimpleUIEffect::AddPosition() {
    if (!mTweenPos) mTweenPos = Owner().Add<engine::TweenPosition>();
    const engine::Vector3 place = Owner().LocalPosition();
    mTweenPos->From = {place.x - (to.x - from.x), place.y - (to.y - from.y), place.z};
    mTweenPos->To = place;
    m_fromY = mTweenPos->From.y;
    Take(*mTweenPos);
}

void ShowSimpleUIEffect::AddScale() {
    if (!mTweenScale) mTweenScale = Owner().Add<engine::TweenScale>();
    const engine::Vector3 scale = Owner().LocalScale();
    mTweenScale->From = scale.Scaled(startScale);
    mTweenScale->To = scale.Scaled(endScale);
    Owner().SetLocalScale(mTweenScale->From);
    Take(*mTweenScale);
}

void ShowSimpleUIEffect::AddAlpha() {
    if (!Owner().Get<engine::Panel>() && !Owner().Get<engine::Widget>()) Owner().Add<engine::Widget>();
    engine::Ref<engine::TweenAlpha> tween = mTweenAlpha;
    if (!tween || tween->Owner() != Owner()) {
        tween = Owner().Add<engine::TweenAlpha>();
        if (mTweenAlpha)
            tween->Ease = mTweenAlpha->Ease;
        else
            mTweenAlpha = tween;
    }
    tween->From = startAlpah;
    tween->To = endAlpah;
    engine::SetAlphaOf(Owner(), startAlpah);
    Take(*tween);
}

void ShowSimpleUIEffect::ResetToBeginning() {
    if (mTweenPos) mTweenPos->ResetToBeginning();
    if (mTweenScale) mTweenScale->ResetToBeginning();
}

void ShowSimpleUIEffect::DoShowEffect() {
    if (mTweenPos) {
        mTweenPos->Ease = forwardPositionAnimationCurve;
        if (bReverseYWhenHide) mTweenPos->From.y = m_fromY;
    }
    if (mTweenScale) mTweenScale->Ease = forwardScaleAnimationCurve;
    for (const engine::Ref<engine::Tween>& tween : mTweenList) {
        tween->PlayForward();
        if (bResetWhenShow) tween->ResetToBeginning();
    }
    if (m_animation) m_animation->Stop();
}

void ShowSimpleUIEffect::DoHideEffect() {
    if (mTweenPos) {
        mTweenPos->Ease = backwardPositionAnimationCurve;
        if (bReverseYWhenHide) mTweenPos->From.y = -m_fromY;
    }
    if (mTweenScale) mTweenScale->Ease = backwardScaleAnimationCurve;
    for (const engine::Ref<engine::Tween>& tween : mTweenList) tween->PlayReverse();
    if (m_animation) m_animation->Stop();
}

void ShowSimpleUIEffect::DoIdleEffect() {
    if (!m_animation) return;
    m_animation->Stop();
    m_animation->Play("IdelAnim");
}

bool ShowSimpleUIEffect::IsPlaying() {
    for (const engine::Ref<engine::Tween>& tween : mTweenList)
        if (tween->IsRunning()) return true;
    return false;
}

void ShowSimpleUIEffect::Describe(engine::Fields& fields) {
    UIEffectPlayer::Describe(fields);
    fields.Add("bTweenAlpha", &ShowSimpleUIEffect::bTweenAlpha)
        .Add("bTweenScale", &ShowSimpleUIEffect::bTweenScale)
        .Add("bTweenPos", &ShowSimpleUIEffect::bTweenPos)
        .Add("bResetWhenShow", &ShowSimpleUIEffect::bResetWhenShow)
        .Add("bReverseYWhenHide", &ShowSimpleUIEffect::bReverseYWhenHide)
        .Add("from", &ShowSimpleUIEffect::from)
        .Add("to", &ShowSimpleUIEffect::to)
        .Add("duration", &ShowSimpleUIEffect::duration)
        .Add("startAlpah", &ShowSimpleUIEffect::startAlpah)
        .Add("endAlpah", &ShowSimpleUIEffect::endAlpah)
        .Add("startScale", &ShowSimpleUIEffect::startScale)
        .Add("endScale", &ShowSimpleUIEffect::endScale)
        .Add("IdleAnim", &ShowSimpleUIEffect::IdleAnim)
        .Add("forwardPositionAnimationCurve", &ShowSimpleUIEffect::forwardPositionAnimationCurve)
        .Add("backwardPositionAnimationCurve", &ShowSimpleUIEffect::backwardPositionAnimationCurve)
        .Add("forwardScaleAnimationCurve", &ShowSimpleUIEffect::forwardScaleAnimationCurve)
        .Add("backwardScaleAnimationCurve", &ShowSimpleUIEffect::backwardScaleAnimationCurve)
        .Add("mTweenPos", &ShowSimpleUIEffect::mTweenPos)
        .Add("mTweenAlpha", &ShowSimpleUIEffect::mTweenAlpha)
        .Add("mTweenScale", &ShowSimpleUIEffect::mTweenScale)
        .Keep(&ShowSimpleUIEffect::m_fromY)
        .Keep(&ShowSimpleUIEffect::m_animation)
        .Keep(&ShowSimpleUIEffect::mTweenList);
}
