#include "ui/FlightEnd.h"

#include "core/Timer.h"

// The last one who lets go of the shared nothing runs the action.
FlightEnd::FlightEnd(engine::Call action)
    : m_flights(nullptr, [action = std::move(action)](std::nullptr_t) {
          if (action) Timer::AddDelayFunc([] { return true; }, action);
      }) {}

engine::Call FlightEnd::Part() const {
    return engine::Free([flight = std::make_shared<std::shared_ptr<void>>(m_flights)] { flight->reset(); });
}
