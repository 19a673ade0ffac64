// Which day it is for the player, and whether it is a new one. Whatever he gets once a day goes by it:
//
//     Stored<engine::DateTime> m_day{LogOut::KeepsForAccount("ChallengeDate")};
//     if (PlayerDay::Begins(m_day)) RefreshTickets();
//
// It is a day of his own calendar, by the back end's clock: a device's can be set. Where there is a back end, no day
// begins before the log-in.
#pragma once

#include "core/Stored.h"

struct PlayerDay {
    static engine::DateTime Now();
    static engine::DateTime Today() { return Now().Date(); }
    // Whether a later day than the stored one has begun, which then takes its place.
    static bool Begins(Stored<engine::DateTime>& last);

    // Two places on earth can be two dates apart: so far back leads a flight to the west.
    static constexpr int MostAhead = 2;
    // Whether a day comes after the last one. One that lies further ahead was left by a clock that was set wrong, and
    // counts as none.
    static bool IsLater(engine::DateTime day, engine::DateTime last) {
        return day > last || last > day.AddDays(MostAhead);
    }
};
