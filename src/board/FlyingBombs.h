// The flight of a flying bomb, and what it does where it lands. FlyBombAim chooses the cell. One starts when it is
// eaten or swapped with another special, which it then carries.
#pragma once

#include <string_view>

#include "board/BoardWorker.h"

class FlyingBombs : private BoardWorker {
public:
    explicit FlyingBombs(GameArea& board);

    // `flySpecial` is what it carries; two flying bombs make three.
    void StartFlyBomb(Position starPos, float dely, TSpecialBlock flySpecial);

private:
    void LandFlyBomb(Position target, float landing, TSpecialBlock carried, TBlockColor color);
    void FlyBombExplode(Position position, float delay, bool onlyChangeGridOnce);
    void AddFlyBombCollect(float dely, std::string_view effectName, Position pos);

    const float m_flyBombDuration;
};
