// Small parts of the loading templates.
#pragma once

#include "engine/scene/Component.h"

// Plays the tweens of its children again and again.
class LoadingAnim : public engine::Component {
public:
    float AnimInterval = 2;  // seconds from one start to the next
    float StartDelay = 0;

    // Puts the children back to their beginning and waits anew.
    void Play(float delay);
    void PlayLoading();

    static void Describe(engine::Fields& fields);
    void OnStart() override;
    void OnUpdate() override;

private:
    double m_toWait = 0;  // until the next play
};

// Puts one of the tips for everybody on its label.
class LoadingTips : public engine::Component {
public:
    static constexpr int Count = 7;

    // A tip of that many, with its heading.
    static std::string Random(int count);

    void OnStart() override;
};
