// Sparks, stars and dust: small sprites that are born, fly and fade. Systems below it play and stop with it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/render/Atlas.h"
#include "engine/scene/Curve.h"
#include "engine/scene/Drawable.h"

namespace engine {

class ParticleSystem : public Drawable {
public:
    enum class Source { Point, Circle, Rim, Box };

    // What it sends out. Each Vector2 here is the lowest and the highest of numbers drawn at random.
    float Duration = 1;  // of the emission, in seconds
    bool Loop = false;
    bool PlayAtStart = true;
    float Delay = 0;  // before the emission
    float Rate = 10;  // particles a second
    int Burst = 0;    // and so many at once when it begins
    int Most = 200;   // alive at a time
    Vector2 Lifetime{1, 1}, Speed{100, 100}, Size{20, 20}, Angle, Spin;
    Source Shape = Source::Point;
    Vector2 ShapeSize;          // the radius twice, or width and height
    Vector2 Direction{0, 360};  // of flight, in degrees from the right; from a circle they fly outwards

    // What becomes of it.
    Vector2 Gravity;                               // added to the speed each second
    float Drag = 0;                                // part of the speed lost each second
    Color StartColor;                              // one constant colour for all
    Color ColorAtBirth, ColorAtDeath{1, 1, 1, 0};  // multiply it, each life long
    Curve SizeOverLife = Curve::Constant(1);
    bool InWorld = false;  // particles stay behind when the system moves
    bool Additive = false;
    float UniformScale = 1;  // of sizes, speeds and the source
    std::shared_ptr<Atlas> Family;
    std::string SpriteName;

    void Play(bool withChildren = true);
    void StopEmitting(bool withChildren = true);  // what is alive lives on
    void Clear(bool withChildren = true);
    // Until the last particle has died; its own ones, and those of the systems below when asked.
    bool IsPlaying(bool withChildren = false) const;
    int Alive() const { return static_cast<int>(m_particles.size()); }

    // The same uniform scale for this system and all below it.
    void SetScale(float scale);

    static void Describe(Fields& fields);
    void OnStart() override;
    void OnEnable() override { Running().Add(*this); }
    void OnDisable() override;
    void Draw(DrawList& list, float alpha) override;
    void KeepTexturesAtHand() const override;

    // Advances all that run; the scene's tween step calls it.
    static void AdvanceAll(float seconds);

private:
    struct Particle {
        Vector2 position, speed;  // in the system's space, or in the world
        float age, lifetime, size, angle, spin;
    };
    static RunningList<ParticleSystem>& Running() { return RunningOf<ParticleSystem>(); }
    void Advance(float seconds);
    bool HasPicture() const;  // else it is on its way
    void Emit();

    std::vector<Particle> m_particles;
    float m_time = 0;  // since Play
    float m_due = 0;   // parts of a particle still to come
    bool m_emitting = false, m_burstDone = false;
};

}  // namespace engine
