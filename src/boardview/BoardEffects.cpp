#include "boardview/BoardEffects.h"

#include "core/GameAudio.h"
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
    engine::Components::Register<BoardEffect>("BoardEffect");
}

BoardEffects::Kind& BoardEffects::KindOf(std::string_view name) {
    const auto known = m_kinds.find(name);
    if (known != m_kinds.end()) return known->second;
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
    while (kind.original && static_cast<int>(kind.free.size()) < copies) kind.free.push_back(Copy(kind));
}

BoardEffect* BoardEffects::Play(const Order& order, Action begins, Action ends) {
    Kind& kind = KindOf(order.name);
    if (!kind.original) return nullptr;
    if (kind.free.empty()) kind.free.push_back(Copy(kind));
    const engine::Ref<BoardEffect> effect = kind.free.back();
    kind.free.pop_back();
    effect->Prepare(order.from, order.to, order.picture, order.delay, order.speed);
    Playing& playing =
        m_playing.emplace_back(Playing{effect, &kind, std::string(order.sound), std::move(begins), std::move(ends)});
    if (effect->HasBegun()) Begin(playing);
    return &*effect;
}

void BoardEffects::Begin(Playing& playing) {
    if (!playing.sound.empty()) GameAudio::PlaySound(playing.sound);
    if (const Action begins = std::exchange(playing.begins, nullptr)) begins(*playing.effect);
}

void BoardEffects::Update(float seconds) {
    // Actions may play further effects.
    for (size_t i = 0; i < m_playing.size();) {
        const engine::Ref<BoardEffect> effect = m_playing[i].effect;
        const bool hadBegun = effect->HasBegun();
        const bool goesOn = effect->Advance(seconds);
        if (!hadBegun && effect->HasBegun()) Begin(m_playing[i]);
        if (goesOn) {
            ++i;
            continue;
        }
        Playing over = std::move(m_playing[i]);
        if (i + 1 < m_playing.size()) m_playing[i] = std::move(m_playing.back());
        m_playing.pop_back();
        effect->Owner().SetActive(false);
        if (over.ends) over.ends(*effect);
        over.kind->free.push_back(effect);
    }
}

void BoardEffects::Clear() {
    for (Playing& playing : m_playing) {
        playing.effect->Owner().SetActive(false);
        playing.kind->free.push_back(playing.effect);
    }
    m_playing.clear();
}
