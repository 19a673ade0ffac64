/*
 * Keeps what the networks' callbacks tell, from whichever thread, in one list under a mutex until
 * TakeReplies hands over the whole batch and leaves the list empty.
 */
#include "ads/AdLayer.h"

#include <mutex>
#include <utility>

#include "engine/base/Time.h"

namespace {

std::mutex s_mutex;
std::vector<AdLayer::Reply> s_replies;  // guarded by the mutex

void Keep(bool isOfInit, std::string message) {
    // The time is read under the lock too, so replies are stamped in the order in which they are
    // kept.
    const std::lock_guard lock(s_mutex);
    s_replies.push_back({isOfInit, std::move(message), engine::Time::RealTime()});
}

}  // namespace

void AdLayer::InitCallback(std::string message) {
    Keep(true, std::move(message));
}
void AdLayer::AdCallback(std::string message) {
    Keep(false, std::move(message));
}

std::vector<AdLayer::Reply> AdLayer::TakeReplies() {
    const std::lock_guard lock(s_mutex);
    return std::exchange(s_replies, {});
}
