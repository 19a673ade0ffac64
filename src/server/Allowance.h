// How much each account may ask: a game's busiest minute at once, and a few requests a second all the time. Large ones
// count more. Whoever asks more is refused, and the others don't notice him, however often he logs in.
#pragma once

#include <algorithm>
#include <mutex>
#include <string>
#include <unordered_map>

namespace server {

class Allowance {
public:
    static constexpr double AtOnce = 300, ASecond = 5;
    // A password takes much work to check, and nobody should guess many.
    static constexpr double LogIn = 30;
    // What so many bytes that are sent, read or written count.
    static constexpr double Size(size_t bytes) { return static_cast<double>(bytes) / (64 << 10); }

    // Callable from any thread. `now` are seconds of any clock that only goes forward.
    bool Take(const std::string& account, double now, double requests = 1);
    // For what is known only afterwards: the account may owe it, and waits the longer.
    void Owe(const std::string& account, double now, double requests);

private:
    // What is left of an account's requests. One that has all of them isn't kept.
    struct Rest {
        double Requests = AtOnce, Time = 0;
        double At(double now) const { return std::min(AtOnce, Requests + (now - Time) * ASecond); }
    };
    Rest& RestOf(const std::string& account, double now);

    std::mutex m_mutex;
    std::unordered_map<std::string, Rest> m_rests;
    double m_cleared = 0;
};

}  // namespace server
