/*
 * Tells whether a new day has begun, and stores it at once so that asking again answers false.
 */
#include "core/PlayerDay.h"

#include "core/BackEnd.h"

engine::DateTime PlayerDay::Now() {
    return BackEnd::Current().LocalTime();
}

bool PlayerDay::Begins(Stored<engine::DateTime>& last) {
    const engine::DateTime today = Today();
    if (!BackEnd::Current().IsTimeKnown() || !IsLater(today, last)) return false;
    last = today;
    return true;
}
