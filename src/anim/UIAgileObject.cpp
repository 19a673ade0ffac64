/*
 * Plays the items of animations on one object in turn. Play bundles the settings made so far into
 * a Run and starts or queues its items; PlayItem starts the tweens of one, CountAnimation counts
 * those that end, and EndItem fires triggers and moves on to the next. A Run ends when it has no
 * items left and its clip has stopped, whichever comes last. Settings therefore have to be made
 * before Play, which takes them away.
 */
#include "anim/UIAgileObject.h"

#include "anim/AgileManager.h"
#include "anim/EffectManager.h"
#include "anim/ParticleEffect.h"
#include "core/GameAudio.h"
#include "engine/base/Log.h"
#include "engine/base/Recycled.h"
#include "engine/scene/Panel.h"
#include "engine/scene/Scene.h"

using engine::Object;
using engine::Ref;
using engine::Vector3;

namespace {

const TweenerData& RecordOf(const AgileData& item, UITweenType kind) {
    // The order has to be that of UITweenType, whose value is the index. The record of the kind
    // must exist.
    const TweenerData* records[] = {item.posData.get(), item.scaleData.get(), item.alphaData.get(),
                                    item.rotateData.get(), item.colorData.get()};
    return *records[static_cast<int>(kind)];
}

// Whether an item moves the object away from where it stands.
bool LeavesPlace(const AgileData& item) {
    using Kind = TweenerData_Pos::MoveType;
    // The flag alone isn't enough, as a used property may have no record.
    return item.usePos && item.posData &&
           (item.posData->posType == Kind::MoveToRelativePos || item.posData->posType == Kind::MoveToTarget);
}

}  // namespace

void UIAgileObject::Awake() {
    if (std::exchange(m_awake, true)) return;
    // Playing takes nothing from the heap.
    constexpr size_t Room = 4;
    m_playSequence.reserve(Room);
    m_to.reserve(Room);
    m_sprite = Owner().Get<engine::BasicSprite>();
    if (!Owner().Get<engine::Widget>() && !Owner().Get<engine::Panel>()) Owner().Add<engine::Widget>();
}

void UIAgileObject::OnDisable() {
    // Before the first Play there is no item, and RestorePlace needs one. The flag is cleared
    // below, so the object goes back once until ResetOriginal asks again.
    if (!m_current.item || !m_resetOnDisable) return;
    RestorePlace();
    m_resetOnDisable = false;
}

void UIAgileObject::RememberPlace() {
    originalLocalPos = Owner().LocalPosition();
    originalScale = Owner().LocalScale();
    originalRatate = Owner().LocalAngles();
}

void UIAgileObject::RestorePlace() {
    const AgileData& item = *m_current.item;
    if (LeavesPlace(item)) Owner().SetLocalPosition(originalLocalPos);
    if (item.useScale) Owner().SetLocalScale(originalScale);
    if (item.useRotation) Owner().SetLocalAngles(originalRatate);
}

void UIAgileObject::FromTo(const Vector3& from, const Vector3& to) {
    // Drops the former path, so that ThenTo adds to a new one, and marks the points as world
    // positions again.
    m_to.assign(1, to);
    m_toIsLocal = false;
    // Moves the object now, so a Play that needn't wait remembers this start as the original
    // place.
    Owner().SetPosition(from);
}

void UIAgileObject::RotateFromTo(const Vector3& from, const Vector3& to) {
    m_rotateFrom = from;
    m_rotateTo = to;
}

void UIAgileObject::DisableResetOriginal() {
    // ResetOriginal sets this as well; the two differ only in what happens on disabling.
    m_next.resets = true;
    m_resetOnDisable = false;
}

void UIAgileObject::Play(std::string_view agileName) {
    const auto run = engine::MakeRecycled<Run>();
    // Leaves empty settings behind, so nothing carries over to the next call, even if the name
    // turns out to be unknown.
    run->settings = std::exchange(m_next, {});
    run->agile = AgileScriptableObject::Instance->GetAgileName(agileName);
    if (run->agile == nullptr) return engine::Log::Error("AgileObject " + std::string(agileName) + " is null!");
    // Only Playing makes others wait; a Looping item is replaced at once.
    const bool waits = m_state == AnimState::Playing;
    if (!waits) {
        m_workingCamrea = {};
        // Skipped while something plays, or a place halfway through a tween would count as the
        // original.
        RememberPlace();
    }
    std::pmr::vector<Waiting> items(engine::RecycledMemory());
    for (const auto& item : *AgileScriptableObject::Instance->GetDatas(agileName))
        if (item->HasConfig()) items.push_back({item, run});
    if (items.empty()) {
        engine::Log::Error("AgileObject " + run->agile->Name + " has no datas!");
        // The end of an empty animation comes like every other, but at once.
        items.push_back({std::make_shared<AgileData>(), run});
    }
    // The item that plays now serves as the first of the new run. If a and b are asked for while a
    // plays, only b is queued; if a was all, the run joins the current one and finishes with it.
    if (waits && items.front().item->name == m_current.item->name) {
        items.erase(items.begin());
        if (items.empty()) return m_current.run->repeats.push_back(run);
    }
    run->itemsLeft = static_cast<int>(items.size());
    for (Waiting& next : items) {
        if (m_state == AnimState::Playing)
            m_playSequence.push_back(std::move(next));
        else
            PlayItem(next);
    }
}

void UIAgileObject::PlayItem(const Waiting& next) {
    m_current = next;
    // Has to happen before ResetAnimation, because PlayTween counts up from here, and a state
    // still None afterwards shows that nothing moves.
    m_playingAnimCount = m_playedAnimCount = 0;
    m_state = AnimState::None;
    ++m_agileSubCode;
    engine::Guard(next.run->agile->Name, [this] { ResetAnimation(); });
    if (m_state == AnimState::None) {
        // Nothing moves: it ends with the next step, and lets those behind it begin.
        m_state = AnimState::Playing;
        const auto end = [self = Ref<UIAgileObject>(this)] {
            if (self) self->EndItem();
        };
        // A motion without duration delays the end. Calling EndItem directly would come before
        // Play has queued the items behind this one.
        engine::Motion::Value([] { return 0.0f; }, [](float) {}, 0, 0).OwnedBy(Owner()).OnComplete(end).Play();
    }
    Fire(&UIAgileObject::m_StartTriggers);
}

void UIAgileObject::PlayTween(engine::Motion motion, UITweenType kind) {
    // What makes no motion isn't counted, so the item doesn't wait for it.
    if (!motion.IsAlive()) return;
    const std::string& sound = RecordOf(*m_current.item, kind).sound;
    if (!sound.empty()) GameAudio::PlaySound(sound);
    ++m_playingAnimCount;
    const Ref<UIAgileObject> self = this;
    if (motion.IsEndless()) {
        // One tween with an end makes the item Playing, whether it comes before or after the
        // endless ones.
        if (m_state == AnimState::None) m_state = AnimState::Looping;
    } else {
        m_state = AnimState::Playing;
        motion.OnComplete([self, kind] {
            if (self) self->CountAnimation(kind);
        });
    }
    // Keeps the item along with the tween, since after a delay m_current may be another one.
    motion.OnStart([self, kind, playing = m_current] {
        if (self) self->StartTween(kind, playing);
    });
    motion.OwnedBy(Owner()).Play();
}

void UIAgileObject::StartTween(UITweenType kind, const Waiting& playing) {
    // Comes before the check for an effect, so the clip starts with the first tween even if that
    // has none.
    PlayClip(playing.run);
    const TweenerData& record = RecordOf(*playing.item, kind);
    if (record.effect.empty() || EffectManager::Instance == nullptr) return;
    const auto effect = EffectManager::Instance->GetEffect<ParticleEffect>(record.effect);
    effect->SetOffset(record.effectOffset).SetTarget(Owner(), false).Play();
    // An effect that a former item started may go on for ever.
    if (const auto former = std::exchange(m_effects[static_cast<int>(kind)], effect)) former->Stop();
}

void UIAgileObject::PlayClip(const RunPointer& run) {
    // Each tween of the run gets here, but the flag lets the clip start once. It stays unset if
    // there is no clip.
    if (run->agile->animation == nullptr || std::exchange(run->clipStarted, true)) return;
    Ref<engine::ClipPlayer> player;
    // A player at or below a child comes first; the object gets its own only if none is found.
    for (const Object child : Owner().Children())
        if (!player) player = child.GetBelow<engine::ClipPlayer>();
    if (!player) player = Owner().GetOrAdd<engine::ClipPlayer>();
    const engine::ClipPtr& clip = run->agile->animation;
    player->Add(clip, clip->Name);
    run->clipPlays = AgileManager::AnimationManager::Play(player, clip->Name, [self = Ref<UIAgileObject>(this), run] {
        run->clipPlays = false;
        if (self) self->EndRun(run);
    });
}

void UIAgileObject::CountAnimation(UITweenType kind) {
    ++m_playedAnimCount;
    if (const auto tweenPlayed = m_current.run->settings.tweenPlayed)
        engine::Guard("end of a tween", [&] { tweenPlayed(m_agileSubCode, kind); });
    // With a position and an alpha tween the count is 2, and the later of them ends the item.
    if (m_playedAnimCount == m_playingAnimCount) EndItem();
}

void UIAgileObject::EndItem() {
    // A copy, because PlayItem replaces m_current before the last use below.
    const Waiting ended = m_current;
    const size_t waiting = m_playSequence.size();
    // The item still counts as playing: what its callback or a trigger starts on this object comes behind all others.
    if (ended.run->settings.itemPlayed)
        engine::Guard("end of an item", [&] { ended.run->settings.itemPlayed(m_agileSubCode); });
    if (m_playSequence.size() > waiting)
        engine::Log::Error("AgileObject Error! " + ended.run->agile->Id + " 不能在回调中改变动画播放序列!");
    Fire(&UIAgileObject::m_EndTriggers);
    FireRecordedTriggers(ended);
    // Comes after the triggers, which still need the run's settings; EndRun takes those away once
    // no items are left.
    const bool isLast = --ended.run->itemsLeft == 0;
    if (isLast) {
        // Before the next item starts, or its new effects would be stopped as well. With the code
        // back at 0, the first item of the next run is number 1.
        StopEffects();
        m_agileSubCode = 0;
    }
    m_state = AnimState::Played;
    if (!m_playSequence.empty()) {
        // Taken out of the queue first, since starting an item can add to the queue and move its
        // elements.
        const Waiting next = std::move(m_playSequence.front());
        m_playSequence.erase(m_playSequence.begin());
        PlayItem(next);
    }
    // Last, so that an action which calls Play finds the next item already playing and queues
    // behind it.
    if (isLast) EndRun(ended.run);
}

void UIAgileObject::EndRun(const RunPointer& run) {
    // Called at the end of the last item and at the end of the clip; the earlier call stops here.
    if (run->itemsLeft > 0 || run->clipPlays) return;
    const auto repeats = std::exchange(run->repeats, {});
    // The actions go, with whatever they hold.
    if (const auto finished = std::exchange(run->settings, {}).finished) engine::Guard("end of an animation", finished);
    for (const RunPointer& repeat : repeats)
        if (repeat->settings.finished) engine::Guard("end of an animation", repeat->settings.finished);
}

void UIAgileObject::StopEffects() {
    for (std::shared_ptr<ParticleEffect>& effect : m_effects)
        if (const auto playing = std::exchange(effect, nullptr)) playing->Stop();
}

void UIAgileObject::OpenGroup(std::shared_ptr<Groups>& groups) {
    if (!groups) groups = std::make_shared<Groups>();
    groups->emplace_back();
    // SetTrigger fills the newest group of whichever queue was opened last, start or end.
    m_openGroups = groups;
}

void UIAgileObject::SetTrigger(const TriggerItem& item) {
    if (!m_openGroups || m_openGroups->empty()) throw engine::Error("调用SetTrigger前,必须调用StartSequenceTrigger");
    m_openGroups->back().push_back(item);
}

void UIAgileObject::Fire(std::shared_ptr<Groups> UIAgileObject::*groups) {
    // Holds the queue even if a trigger makes this object forget or replace it.
    const std::shared_ptr<Groups> queue = this->*groups;
    if (!queue || queue->empty()) return;
    // The group leaves the queue before anything plays, because a trigger may fire from the same
    // queue.
    const std::vector<TriggerItem> group = std::move(queue->front());
    queue->pop_front();
    for (const TriggerItem& item : group) {
        const bool shares = item.IsMain && !queue->empty();
        const Ref<UIAgileObject> other = PlayTrigger(item.TriggerTarget, item.Agile);
        // A main trigger hands on the groups left: after group 1 starts it, its target's items
        // take group 2 as well. This follows PlayTrigger, so an item that starts there doesn't
        // take a group yet.
        if (shares && other) (*other).*groups = queue;
    }
}

void UIAgileObject::FireRecordedTriggers(const Waiting& ended) {
    const AgileData& item = *ended.item;
    // The count mustn't exceed the length of either list. A name that isn't found is logged, and
    // the others still fire.
    for (int i = 0; i < item.endTriggerCount; ++i) {
        const std::string& name = item.endTriggerObj[static_cast<size_t>(i)];
        const Object target = engine::Scene::Find(name);
        if (target)
            PlayTrigger(target, item.endTriggerAgile[static_cast<size_t>(i)]);
        else
            engine::Log::Error("UIAgileObject:<color=green>" + ended.run->agile->Name +
                               "</color> could no found trigger object:<color=red>" + name + "</color>");
    }
}

Ref<UIAgileObject> UIAgileObject::PlayTrigger(Object target, const std::string& agileName) {
    if (!target) return {};
    const Ref<UIAgileObject> other = target.GetOrAdd<UIAgileObject>();
    // A hidden target plays nothing but is still returned, so Fire can share its queue with it.
    if (!target.IsActiveInHierarchy()) return other;
    other->ResetOriginal();
    const auto played = m_current.run ? m_current.run->settings.triggerPlayed : nullptr;
    // Passes the action on: if this object starts B and B starts C, it hears of the end of both.
    other->OnTriggerComplete(played);
    other->OnAllComplete([played, agileName] {
        if (played) played(agileName);
    });
    other->Play(agileName);
    return other;
}
