#include "ui/FlightEnd.h"

#include "core/Timer.h"

// The last one who lets go of the shared nothing runs the action.
FlightEnd::FlightEnd(std::function<void()> action)
    : m_flights(nullptr, [action = std::move(action)](std::nullptr_t) {
          if (action) Timer::AddDelayFunc([] { return true; }, action);
      }) {}

std::function<void()> FlightEnd::Part() const {
    return [flight = std::make_shared<std::shared_ptr<void>>(m_flights)] { flight->reset(); };
}
