// The way to classes of the phone's own side, such as an ad library: static calls there, messages back. Where there is
// no such side, calls are remembered and do nothing.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine::NativeBridge {

// Stands for the phone's current activity among a call's arguments.
inline const std::string Activity = "<activity>";

struct Call {
    std::string Class;
    std::string Method;
    std::vector<std::string> Arguments;
    bool operator==(const Call&) const = default;
};

// Who carries out the calls: the phone's side, or a test. None at start.
void SetTarget(std::function<std::optional<std::string>(const Call&)> target);

// Calls a static method. Answers its result as text; none where the method gives nothing, or without a target.
std::optional<std::string> CallStatic(std::string_view className, std::string_view method,
                                      std::vector<std::string> arguments = {});
// Every call since the last time this was asked.
std::vector<Call> TakeCalls();

// Who receives the messages sent to a scene object of that name; an empty function ends it.
void Listen(std::string_view object,
            std::function<void(const std::string& method, const std::string& message)> receiver);
// Sends a message, from any thread. It arrives in the next Pump; one that nobody listens for is logged.
void Send(std::string object, std::string method, std::string message);
// Delivers the messages, in their order. The main loop calls it once a frame.
void Pump();

}  // namespace engine::NativeBridge
