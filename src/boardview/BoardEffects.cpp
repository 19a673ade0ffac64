/*
 * Keeps a pool of copies for each effect name and moves those that are playing. Play takes a copy
 * from the pool, prepares it and enters it in m_playing; Update advances it, makes its calls and
 * puts it back. Those calls may play more effects and so grow the lists in the middle of a loop,
 * which is why entries are reached by index and a call is taken out of its entry before it is
 * made.
 */
#include "boardview/BoardEffects.h"

#include "core/GameAudio.h"
#include "engine/base/Time.h"
#include "engine/scene/Templates.h"

namespace {

// "EatEffect-3" is "EatEffect" in colour 3.
int ColorOf(std::string_view name) {
    const size_t size = name.size();
    return size > 2 && name[size - 2] == '-' && name[size - 1] >= '1' && name[size - 1] <= '6' ? name[size - 1] - '0'
                                                                                               : 0;
}

}  // namespace

BoardEffects::BoardEffects(engine::Object parent) : m_parent(parent) {
    // Playing takes nothing from the heap.
    constexpr int Room = 256;
    m_playing.reserve(Room);
    m_calls.reserve(Room);
}

BoardEffects::Kind& BoardEffects::KindOf(std::string_view name) {
    const auto known = m_kinds.find(name);
    if (known != m_kinds.end()) return known->second;
    // Entered even if the template turns out to be missing, so the search for it isn't repeated.
    // Playing entries point to a Kind, which works because an unordered_map doesn't move its
    // elements when it grows.
    Kind& kind = m_kinds[std::string(name)];
    kind.color = ColorOf(name);
    if (kind.color != 0) name.remove_suffix(2);
    kind.original = engine::Templates::Get("Effects/" + std::string(name));
    return kind;
}

engine::Ref<BoardEffect> BoardEffects::Copy(Kind& kind) const {
    const engine::Object copy = kind.original.Clone(m_parent);
    copy.SetActive(false);
    const engine::Ref<BoardEffect> effect = copy.GetOrAdd<BoardEffect>();
    if (kind.color != 0) effect->TakeColor(kind.color);
    return effect;
}

void BoardEffects::Preload(std::string_view name, int copies) {
    Kind& kind = KindOf(name);
    if (!kind.original) return;
    // Only free copies count: with two of them free, a request for five makes three more.
    for (kind.free.reserve(static_cast<size_t>(copies)); static_cast<int>(kind.free.size()) < copies;) {
        kind.free.push_back(Copy(kind));
        kind.free.back()->Warm();
    }
}

BoardEffect* BoardEffects::Play(const Order& order) {
    Kind& kind = KindOf(order.name);
    if (!kind.original) return nullptr;
    if (kind.free.empty()) kind.free.push_back(Copy(kind));
    const engine::Ref<BoardEffect> effect = kind.free.back();
    kind.free.pop_back();
    effect->Prepare(order.from, order.to, order.picture, order.delay, order.speed);
    m_playing.push_back({effect, &kind, std::string(order.sound), order.begins, order.ends});
    // Without a delay Prepare has already begun the effect, so Update would never see it change
    // from waiting to begun; its sound and call are due here.
    if (effect->HasBegun()) Begin(m_playing.size() - 1);
    return &*effect;
}

void BoardEffects::PlaySound(std::string_view name) {
    constexpr double ShortestInterval = 0.04;
    if (name.empty()) return;
    const std::string sound(name);
    const double now = engine::Time::SinceStart();
    double* last = m_soundTimes.TryGet(sound);
    // A skipped sound doesn't renew the time: of requests at 0, 0.03 and 0.05 seconds the first
    // and the last are heard.
    if (last != nullptr && now - *last < ShortestInterval) return;
    m_soundTimes.Set(sound, now);
    GameAudio::PlaySound(sound);
}

// The call may play further effects.
void BoardEffects::Begin(size_t index) {
    const std::string sound = std::move(m_playing[index].sound);
    const LevelCall begins = std::exchange(m_playing[index].begins, {});
    PlaySound(sound);
    if (begins) begins();
}

void BoardEffects::Update(float seconds) {
    for (size_t i = 0; i < m_calls.size();) {
        // A call added by another call lands at the end of the list, so this same pass reaches it
        // and takes the step off its time too.
        if ((m_calls[i].seconds -= seconds) > 0) {
            ++i;
            continue;
        }
        const LevelCall call = m_calls[i].call;
        m_calls.erase(m_calls.begin() + static_cast<std::ptrdiff_t>(i));
        engine::Guard("effect", call);
    }
    for (size_t i = 0; i < m_playing.size();) {
        const engine::Ref<BoardEffect> effect = m_playing[i].effect;
        const bool hadBegun = effect->HasBegun();
        const bool goesOn = effect->Advance(seconds);
        if (!hadBegun && effect->HasBegun()) Begin(i);
        if (goesOn) {
            ++i;
            continue;
        }
        const LevelCall ends = m_playing[i].ends;
        m_playing[i].kind->free.push_back(effect);
        // The last entry fills the gap, and the index stays so that this one gets its turn as
        // well. The order of the entries isn't kept.
        if (i + 1 < m_playing.size()) m_playing[i] = std::move(m_playing.back());
        m_playing.pop_back();
        // Hidden before the call, not after it: the copy is free again, and the call may already
        // play it anew.
        effect->Owner().SetActive(false);
        if (ends) engine::Guard("effect", ends);
    }
}

void BoardEffects::Clear() {
    m_calls.clear();
    for (const Playing& playing : m_playing) {
        playing.effect->Owner().SetActive(false);
        playing.kind->free.push_back(playing.effect);
    }
    m_playing.clear();
}
