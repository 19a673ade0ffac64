// At rest a colour bomb is a small scene of its own. There are a few of them, and a piece borrows one for as long as it
// is a colour bomb.
#pragma once

#include <deque>
#include <vector>

#include "engine/scene/Sprite.h"

class ColorBombs {
public:
    struct One {
        engine::Object object;
        std::vector<engine::Ref<engine::Sprite>> parts;
    };

    // The colour bombs wait below the pool. Without an original there are none.
    ColorBombs(engine::Object original, engine::Object pool);

    // Shown as a child of the piece's picture; null where there are none.
    One* Take(engine::Object picture);
    void GiveBack(One& one);

private:
    One& Make();

    engine::Object m_original, m_pool;
    std::deque<One> m_all;
    std::vector<One*> m_free;
};
