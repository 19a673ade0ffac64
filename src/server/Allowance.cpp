#include "server/Allowance.h"

namespace server {

bool Allowance::Take(const std::string& account, double now, double requests) {
    std::lock_guard lock(m_mutex);
    Rest& rest = RestOf(account, now);
    if (rest.Requests < requests) return false;
    rest.Requests -= requests;
    return true;
}

void Allowance::Owe(const std::string& account, double now, double requests) {
    std::lock_guard lock(m_mutex);
    RestOf(account, now).Requests -= requests;
}

Allowance::Rest& Allowance::RestOf(const std::string& account, double now) {
    constexpr double Minute = 60;
    if (now - m_cleared > Minute) {
        std::erase_if(m_rests, [&](const auto& entry) { return entry.second.At(now) >= AtOnce; });
        m_cleared = now;
    }
    Rest& rest = m_rests.try_emplace(account, Rest{AtOnce, now}).first->second;
    rest = {rest.At(now), now};
    return rest;
}

}  // namespace server
