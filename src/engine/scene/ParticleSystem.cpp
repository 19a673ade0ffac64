/*
 * Moves small sprites step by step and writes them out as quads. Play resets the clock and turns
 * emission on. Advance then ages and moves what is alive first and, while emission is on, lets
 * Emit add new particles, which so get their first step a frame later. AdvanceAll reaches the
 * systems in the running list, which OnEnable and OnDisable keep. Calls meant for the systems
 * below are passed on with false, because ForEachBelow already visits the whole subtree.
 */
#include "engine/scene/ParticleSystem.h"

#include "engine/base/Random.h"
#include "engine/scene/Node.h"

namespace engine {

namespace {

float Draw(Vector2 range) {
    return range.x == range.y ? range.x : Random::Range(range.x, range.y);
}

template <typename Do>
void ForEachBelow(Object object, Do&& act) {
    for (const Object child : object.Children()) {
        if (const Ref<ParticleSystem> system = child.Get<ParticleSystem>()) act(*system);
        ForEachBelow(child, act);
    }
}

}  // namespace

void ParticleSystem::AdvanceAll(float seconds) {
    Running().Each([&](ParticleSystem& system) { Guard("particles", [&] { system.Advance(seconds); }); });
}

void ParticleSystem::Play(bool withChildren) {
    m_time = m_due = 0;
    m_emitting = true;
    // Rate times the longest lifetime is about how many live at once: with the defaults, 0 + 10 *
    // 1 + 1 = 11. It is just a first size, and the list may outgrow it. Most must not be negative,
    // as std::clamp needs its limits in order.
    m_particles.reserve(static_cast<size_t>(std::clamp(Burst + static_cast<int>(Rate * Lifetime.y) + 1, 0, Most)));
    m_burstDone = false;
    if (withChildren) ForEachBelow(Owner(), [](ParticleSystem& system) { system.Play(false); });
}

void ParticleSystem::StopEmitting(bool withChildren) {
    m_emitting = false;
    if (withChildren) ForEachBelow(Owner(), [](ParticleSystem& system) { system.StopEmitting(false); });
}

void ParticleSystem::Clear(bool withChildren) {
    m_particles.clear();
    if (withChildren) ForEachBelow(Owner(), [](ParticleSystem& system) { system.Clear(false); });
}

bool ParticleSystem::IsPlaying(bool withChildren) const {
    bool playing = m_emitting || !m_particles.empty();
    if (withChildren) ForEachBelow(Owner(), [&](ParticleSystem& system) { playing = playing || system.IsPlaying(); });
    return playing;
}

void ParticleSystem::SetScale(float scale) {
    UniformScale = scale;
    ForEachBelow(Owner(), [&](ParticleSystem& system) { system.UniformScale = scale; });
}

void ParticleSystem::OnStart() {
    // A system already started from code keeps its run. Those below aren't started from here,
    // since each goes by its own PlayAtStart.
    if (PlayAtStart && !m_emitting) Play(false);
}

// The clock and m_emitting stay, so a system switched off in mid-run goes on from there once
// enabled, without its old particles.
void ParticleSystem::OnDisable() {
    Running().Remove(*this);
    m_particles.clear();
}

void ParticleSystem::Emit() {
    if (static_cast<int>(m_particles.size()) >= Most) return;
    Particle particle{};
    // The class's own Draw hides the helper of that name, hence the engine:: in front.
    float direction = engine::Draw(Direction);
    if (Shape == Source::Box) {
        particle.position = {Random::Range(-0.5f, 0.5f) * ShapeSize.x, Random::Range(-0.5f, 0.5f) * ShapeSize.y};
    } else if (Shape != Source::Point) {
        // The square root spreads particles evenly over the area: a drawn 0.25 gives half the
        // radius, and that inner circle holds a quarter of the area.
        const float distance = Shape == Source::Rim ? 0.5f : 0.5f * std::sqrt(Random::Value());
        const Vector2 outwards{std::cos(ToRadians(direction)), std::sin(ToRadians(direction))};
        particle.position = {outwards.x * distance * ShapeSize.x, outwards.y * distance * ShapeSize.y};
    }
    const float speed = engine::Draw(Speed) * UniformScale;
    particle.position = particle.position * UniformScale;
    particle.speed = Vector2{std::cos(ToRadians(direction)), std::sin(ToRadians(direction))} * speed;
    particle.lifetime = engine::Draw(Lifetime);
    particle.size = engine::Draw(Size) * UniformScale;
    particle.angle = engine::Draw(Angle);
    particle.spin = engine::Draw(Spin);
    if (InWorld) {
        // Draw leaves world particles where they are, so the system's place and size must go into
        // them at birth.
        const Transform3& place = OwnerNode()->World();
        particle.position = Vector2(place.Apply(particle.position));
        particle.speed = Vector2(place.ApplyDirection(particle.speed));
        particle.size *= place.y.Length();
    }
    m_particles.push_back(particle);
}

void ParticleSystem::Advance(float seconds) {
    for (size_t i = 0; i < m_particles.size();) {
        Particle& particle = m_particles[i];
        particle.age += seconds;
        if (particle.age >= particle.lifetime) {
            // The last particle fills the gap, and i stays so that this one gets its step too. The
            // order of the particles changes with it.
            particle = m_particles.back();
            m_particles.pop_back();
            continue;
        }
        particle.speed += Gravity * (UniformScale * seconds);
        // Without the floor at 0 a long frame would turn the flight round: a drag of 5 over 0.25
        // seconds gives 1 - 1.25.
        particle.speed = particle.speed * std::max(0.0f, 1 - Drag * seconds);
        particle.position += particle.speed * seconds;
        particle.angle += particle.spin * seconds;
        ++i;
    }
    // While nothing is alive and the picture isn't there yet, the clock stands still, so that the
    // burst isn't spent unseen.
    if (!m_emitting || (m_particles.empty() && !HasPicture())) return;
    m_time += seconds;
    const float time = m_time - Delay;
    if (time < 0) return;
    if (!m_burstDone) {
        m_burstDone = true;
        for (int i = 0; i < std::min(Burst, Most); ++i) Emit();
    }
    // With a duration of 1, a time of 1.02 and a frame of 0.05, there are 0.03 seconds of emission
    // left.
    const bool ends = !Loop && time >= Duration;
    // The last part of a frame may lie behind the end.
    m_due += Rate * std::max(0.0f, ends ? seconds - (time - Duration) : seconds);
    // The fraction stays for the next frame: a rate of 10 at 0.05 seconds gives 0.5, so a particle
    // comes every second frame. When the system is full the rest is dropped, or it would burst out
    // once places come free.
    for (; m_due >= 1; m_due -= 1) {
        if (static_cast<int>(m_particles.size()) >= Most) {
            m_due = 0;
            break;
        }
        Emit();
    }
    if (ends) {
        m_emitting = false;
    } else if (Loop && Duration > 0 && time >= Duration) {
        // Taking off Duration alone keeps the overshoot and lets the delay count just once: with a
        // delay of 0.5 and a duration of 1, a clock of 1.52 goes back to 0.52, which is 0.02 into
        // the next round.
        m_time -= Duration;
        m_burstDone = false;
    }
}

bool ParticleSystem::HasPicture() const {
    const AtlasSprite* sprite = Family ? Family->Find(SpriteName) : nullptr;
    // A missing sprite counts as ready, or the clock of an empty system would wait for it for
    // ever.
    return sprite == nullptr || sprite->Page->ReadAhead();
}

void ParticleSystem::KeepTexturesAtHand() const {
    if (const AtlasSprite* sprite = Family ? Family->Find(SpriteName) : nullptr) sprite->Page->KeepAtHand();
}

void ParticleSystem::Draw(DrawList& list, float alpha) {
    if (m_particles.empty() || !Family) return;
    const AtlasSprite* sprite = Family->Find(SpriteName);
    if (sprite == nullptr) return;
    static const Transform3 world;
    const Transform3& place = InWorld ? world : OwnerNode()->World();
    // A particle's size is its height, so a 64 by 32 sprite at size 20 is 40 wide.
    const float aspect = sprite->Height > 0 ? sprite->Width / sprite->Height : 1;
    VertexWriter out =
        list.AddQuads(*sprite->Page, static_cast<int>(m_particles.size()), Additive ? Blend::Additive : Blend::Normal);
    for (const Particle& particle : m_particles) {
        const float life = particle.lifetime > 0 ? particle.age / particle.lifetime : 1;
        const float half = particle.size * SizeOverLife.At(life) / 2;
        const float sine = std::sin(ToRadians(particle.angle)), cosine = std::cos(ToRadians(particle.angle));
        const Vector2 x = Vector2{cosine, sine} * (half * aspect), y = Vector2{-sine, cosine} * half;
        const Vector2 p = particle.position;
        Color color = StartColor * Lerp(ColorAtBirth, ColorAtDeath, life);
        color.a *= alpha;
        const uint32_t packed = PackColor(color);
        out.Put(place.Apply(p - x - y), sprite->U0, sprite->V1, packed);
        out.Put(place.Apply(p + x - y), sprite->U1, sprite->V1, packed);
        out.Put(place.Apply(p + x + y), sprite->U1, sprite->V0, packed);
        out.Put(place.Apply(p - x + y), sprite->U0, sprite->V0, packed);
    }
}

void ParticleSystem::Describe(Fields& fields) {
    Drawable::Describe(fields);
    fields.Add("duration", &ParticleSystem::Duration)
        .Add("loop", &ParticleSystem::Loop)
        .Add("playAtStart", &ParticleSystem::PlayAtStart)
        .Add("delay", &ParticleSystem::Delay)
        .Add("rate", &ParticleSystem::Rate)
        .Add("burst", &ParticleSystem::Burst)
        .Add("most", &ParticleSystem::Most)
        .Add("lifetime", &ParticleSystem::Lifetime)
        .Add("speed", &ParticleSystem::Speed)
        .Add("size", &ParticleSystem::Size)
        .Add("angle", &ParticleSystem::Angle)
        .Add("spin", &ParticleSystem::Spin)
        .Add("shape", &ParticleSystem::Shape, {"Point", "Circle", "Rim", "Box"})
        .Add("shapeSize", &ParticleSystem::ShapeSize)
        .Add("direction", &ParticleSystem::Direction)
        .Add("gravity", &ParticleSystem::Gravity)
        .Add("drag", &ParticleSystem::Drag)
        .Add("startColor", &ParticleSystem::StartColor)
        .Add("colorAtBirth", &ParticleSystem::ColorAtBirth)
        .Add("colorAtDeath", &ParticleSystem::ColorAtDeath)
        .Add("sizeOverLife", &ParticleSystem::SizeOverLife)
        .Add("inWorld", &ParticleSystem::InWorld)
        .Add("additive", &ParticleSystem::Additive)
        .Add("uniformScale", &ParticleSystem::UniformScale)
        .Add("atlas", &ParticleSystem::Family)
        .Add("sprite", &ParticleSystem::SpriteName);
}

}  // namespace engine
