// One end for several flights, whatever they carry and however each of them ends:
//
//     FlightEnd end([] { ShowNextWindow(); });
//     for (…) Fly(icon, end.Part());
//
// The action runs once, in a frame after the last part was called or dropped; without any part, after the end itself
// has gone. It doesn't run any more while the game quits.
#pragma once

#include <memory>

#include "engine/base/Life.h"

class FlightEnd {
public:
    explicit FlightEnd(engine::Call action);

    // For one flight; to be called at its end.
    engine::Call Part() const;

private:
    std::shared_ptr<void> m_flights;
};
