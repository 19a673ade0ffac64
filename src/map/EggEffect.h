// Light and stars over a stage that has just opened.
#pragma once

#include "engine/base/Life.h"
#include "engine/scene/Object.h"

class EggEffect : public engine::Living {
public:
    // There is one on the map, whichever area is loaded.
    explicit EggEffect(engine::Object map);

    // The head sets out for that stage.
    void PlaceAt(engine::Object stage);
    // Shows it for three seconds, once for each place.
    void Show();

private:
    engine::Object m_eggParticle;
    bool m_isShowStageOpenEffect = false;
};
