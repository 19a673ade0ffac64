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
    struct Range {  // a number drawn between two
        float Low = 0, High = 0;
    };
    enum class Source { Point, Circle, Rim, Box, Cone };

    float Duration = 1;  // of the emission, in seconds
    bool Loop = false;
    bool PlayAtStart = true;
    float Delay = 0;
    float Rate = 10;                                                     // particles a second
    int Burst = 0;                                                       // and at once at the beginning
    int Most = 200;                                                      // alive at a time
    Vector2 Lifetime{1, 1}, Speed{100, 100}, Size{20, 20}, Angle, Spin;  // each drawn between two numbers
    Source Shape = Source::Circle;
    Vector2 ShapeSize{0, 0};                       // radius, or width and height
    Vector2 Direction{0, 360};                     // of flight, in degrees from the right; for Point, Box and Cone
    Vector2 Gravity;                               // added to the speed each second
    float Drag = 0;                                // part of the speed lost each second
    Color StartColor;                              // one constant colour
    Color ColorAtBirth, ColorAtDeath{1, 1, 1, 0};  // multiply it over each life
    Curve SizeOverLife = Curve::Constant(1);
    bool World = false;  // particles stay behind when the system moves
    bool Additive = false;
    float Scale = 1;  // of sizes, speeds and the source
    std::string Family = "GameElement", SpriteName;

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
    void OnEnable() override;
    void OnDisable() override;
    void Draw(DrawList& list, float alpha) override;

private:
    friend class ParticleRunner;
    struct Particle {
        Vector3 position;
        Vector2 speed;
        float age, lifetime, size, angle, spin;
    };
    void Advance(float seconds);
    void Emit();

    std::vector<Particle> m_particles;
    double m_time = 0, m_due = 0;
    bool m_emitting = false;
    int m_runIndex = -1;
    std::shared_ptr<Atlas> m_atlas;
    const AtlasSprite* m_sprite = nullptr;
    std::string m_shownName;
};

}  // namespace engine
