// An effect on the board as its template describes it: how long it is seen and, if it flies, how. Tweens, clips and
// particles below it play together with it.
//
//     <Object name="JamFly">
//         <BoardEffect seconds="0.8" way="0 0; 0.2 -0.06; 0.8 1" rise="0 0; 0.4 90; 0.8 0"/>
//         <Sprite name="Picture" atlas="GameElement" size="68 68" depth="60"/>
//     </Object>
//
// Whatever is called "Picture" takes the picture that the caller names. An effect whose name ends in a colour ("-3") is
// made from the template without it: pictures that belong to colour 1 there (Crumb1) take that colour's.
#pragma once

#include <vector>

#include "engine/scene/Clip.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"

class BoardEffect : public engine::Component {
public:
    float Seconds = 1;                                // until the next user may have it
    engine::Curve Way = engine::Curve::Constant(0);   // by the time: 0 at the start, 1 at the end
    engine::Curve Rise = engine::Curve::Constant(0);  // and how far above the straight line, in units
    float Sway = 0;                                   // to one side of the line, at its middle
    bool Reaches = false;                             // its part "Beam" is stretched from the start to the end
    bool Turns = false;                               // it points where it flies

    static void Describe(engine::Fields& fields);

    // Gives the pictures the colour, once, when a copy is made.
    void TakeColor(int color);
    // Gets ready to play without taking anything from the heap.
    void Warm();
    // Hidden until it begins.
    void Prepare(engine::Vector3 from, engine::Vector3 to, std::string_view picture, float delay, float speed);
    // Moves on; false when it is over.
    bool Advance(float seconds);
    bool HasBegun() const { return m_time >= 0; }
    // Shows the number with its parts "Digit1", "Digit2" …, in pictures named by the family and a digit.
    void ShowNumber(std::string_view family, int number);
    // The thing that it shows goes its own way again; the rest plays on.
    void LetGo();

private:
    void Collect();
    void Begin();
    void Place();
    void Reach();

    float m_time = 0, m_speed = 1;
    engine::Vector3 m_from, m_to;
    bool m_collected = false;
    std::vector<engine::Ref<engine::Tween>> m_tweens;
    std::vector<engine::Ref<engine::ClipPlayer>> m_clips;
    std::vector<engine::Ref<engine::ParticleSystem>> m_particles;
    std::vector<engine::Ref<engine::Sprite>> m_pictures, m_digits;
};
