/*
 * Static calls go straight to the target on the caller's thread, while messages back wait in a
 * queue until Pump hands them to the receiver of their object. Everything lives in one shared
 * state, of which the mutex guards just the message queue. Send may therefore come from another
 * thread; the other functions touch unguarded state and must stay together on one thread.
 */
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

BridgeState& TheBridge() {
    static BridgeState state;
    return state;
}

}  // namespace

void NativeBridge::SetTarget(std::function<std::optional<std::string>(const Call&)> target) {
    TheBridge().target = std::move(target);
}

std::optional<std::string> NativeBridge::CallStatic(std::string_view className, std::string_view method,
                                                    std::vector<std::string> arguments) {
    const Call call{std::string(className), std::string(method), std::move(arguments)};
    // Remembered with a target as well, and before it runs. The 1001st call pushes out the first.
    TheBridge().calls.push_back(call);
    if (TheBridge().calls.size() > MostRememberedCalls) TheBridge().calls.pop_front();
    return TheBridge().target ? TheBridge().target(call) : std::nullopt;
}

std::vector<NativeBridge::Call> NativeBridge::TakeCalls() {
    const std::deque<Call> calls = std::exchange(TheBridge().calls, {});
    return {calls.begin(), calls.end()};
}

void NativeBridge::Listen(std::string_view object,
                          std::function<void(const std::string&, const std::string&)> receiver) {
    if (receiver)
        TheBridge().receivers.insert_or_assign(std::string(object), std::move(receiver));
    else
        TheBridge().receivers.erase(std::string(object));
}

void NativeBridge::Send(std::string object, std::string method, std::string message) {
    std::lock_guard lock(TheBridge().mutex);
    TheBridge().messages.push_back({std::move(object), std::move(method), std::move(message)});
}

void NativeBridge::Pump() {
    // The queue is emptied in one swap, so that the mutex is free while receivers run. A receiver
    // that calls Send would otherwise lock it twice; as it is, its message waits for the next
    // Pump.
    std::vector<Message> messages;
    {
        std::lock_guard lock(TheBridge().mutex);
        messages.swap(TheBridge().messages);
    }
    for (const Message& message : messages) {
        // Looked up anew for each message, since an earlier receiver may have changed the list.
        const auto found = TheBridge().receivers.find(message.object);
        if (found == TheBridge().receivers.end()) {
            Log::Error("nobody listens for messages to " + message.object);
            continue;
        }
        const auto receiver = found->second;  // it may end its own listening
        Guard("message to " + message.object, [&] { receiver(message.method, message.text); });
    }
}

}  // namespace engine
