// The score in the head of a level: a number that runs up, the bar that fills with it, and the three stars, each where
// this level's score wants it. A star that is won flies there from the match that brought it.
#pragma once

#include <array>

#include "engine/base/Life.h"
#include "engine/scene/Sprite.h"

class ScoreBar : public engine::Living {
public:
    // The action runs each time that a won star is in its place.
    ScoreBar(engine::Object head, engine::Call whenStarLands);

    // For a new level: the marks go to the places that its stars have.
    void Reset();
    // The shown score has risen; true where that has won a star.
    bool Rise(int from, int to);
    std::array<engine::Vector3, 3> StarPlaces() const;

private:
    void FlyStar(int star) const;

    engine::Call m_whenStarLands;
    engine::Ref<engine::Sprite> m_scoreProgress;
    std::array<engine::Ref<engine::Sprite>, 3> m_starsSprites;
    int m_getStarCount = 0;  // won in this level
};
