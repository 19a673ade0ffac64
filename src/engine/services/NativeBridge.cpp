#include "engine/services/NativeBridge.h"

#include <deque>
#include <map>
#include <mutex>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

constexpr size_t MostRememberedCalls = 1000;

struct Message {
    std::string object, method, text;
};

struct BridgeState {
    std::function<std::optional<std::string>(const NativeBridge::Call&)> target;
    std::deque<NativeBridge::Call> calls;
    std::map<std::string, std::function<void(const std::string&, const std::string&)>, std::less<>> receivers;
    std::mutex mutex;
    std::vector<Message> messages;  // guarded by the mutex
};

BridgeState& State() {
    static BridgeState state;
    return state;
}

}  // namespace

void NativeBridge::SetTarget(std::function<std::optional<std::string>(const Call&)> target) {
    State().target = std::move(target);
}

std::optional<std::string> NativeBridge::CallStatic(std::string_view className, std::string_view method,
                                                    std::vector<std::string> arguments) {
    const Call call{std::string(className), std::string(method), std::move(arguments)};
    State().calls.push_back(call);
    if (State().calls.size() > MostRememberedCalls) State().calls.pop_front();
    return State().target ? State().target(call) : std::nullopt;
}

std::vector<NativeBridge::Call> NativeBridge::TakeCalls() {
    const std::deque<Call> calls = std::exchange(State().calls, {});
    return {calls.begin(), calls.end()};
}

void NativeBridge::Listen(std::string_view object,
                          std::function<void(const std::string&, const std::string&)> receiver) {
    if (receiver)
        State().receivers.insert_or_assign(std::string(object), std::move(receiver));
    else
        State().receivers.erase(std::string(object));
}

void NativeBridge::Send(std::string object, std::string method, std::string message) {
    std::lock_guard lock(State().mutex);
    State().messages.push_back({std::move(object), std::move(method), std::move(message)});
}

void NativeBridge::Pump() {
    std::vector<Message> messages;
    {
        std::lock_guard lock(State().mutex);
        messages.swap(State().messages);
    }
    for (const Message& message : messages) {
        const auto found = State().receivers.find(message.object);
        if (found == State().receivers.end()) {
            Log::Error("nobody listens for messages to " + message.object);
            continue;
        }
        const auto receiver = found->second;  // it may end its own listening
        Guard("message to " + message.object, [&] { receiver(message.method, message.text); });
    }
}

}  // namespace engine
