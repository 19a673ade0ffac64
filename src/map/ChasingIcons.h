// The box and the key of the chasing event, on their stages of the loaded area.
#pragma once

#include <array>

#include "engine/base/Life.h"
#include "map/MapArea.h"
#include "map/MapRoles.h"

class ChasingIcons : public engine::Living {
public:
    enum class Kind { Box, Key };

    // The templates are below the map's root; a title without the event lacks them.
    explicit ChasingIcons(engine::Object map);

    // As the event wants them. They go with their area.
    void Refresh(const MapArea& area);
    // The icon appears, and the player has a moment to look at it.
    void Play(Kind kind);
    bool IsAppearing() const;
    // The stage where it stands; 0 where there is none.
    static int StageOf(Kind kind);

private:
    static std::optional<ChasingEvent::Icon> Wanted(Kind kind);
    static engine::Object PlaceOf(const MapArea& area, int stage);

    struct Place {
        engine::Object Original, Icon;
    };
    std::array<Place, 2> m_icons;
    double m_seenTime = 0;  // seconds since the start
};
