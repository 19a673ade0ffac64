// Failures are exceptions; a guard at every callback boundary catches them, so that one failure ends one callback.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

// What the engine itself throws: an empty handle, a missing key, an index out of range, an unreadable number.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Logs the exception that is being handled, as an error of `where`. Call it in a catch block only.
void LogCurrentException(std::string_view where);

// Runs a callback; an exception is logged and ends it alone. Answers whether it came to its end.
template <typename Callback>
bool Guard(std::string_view where, Callback&& callback) {
    try {
        callback();
        return true;
    } catch (...) {
        LogCurrentException(where);
        return false;
    }
}

}  // namespace engine
