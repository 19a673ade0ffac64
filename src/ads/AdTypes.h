// The kinds of ads, and how far a placement's ad has come.
#pragma once

#include <string_view>

// As the ad layer numbers them.
enum class AdType : int {
    Insert,  // fills the screen
    Banner,
    Video,  // pays a reward
    Native,
};
constexpr int AdTypeCount = 4;

enum class AdState : int { None, Loaded, Click, Played, Cancel, Error, Reward, Requesting };

// The members' names; empty for a number that is no member.
std::string_view NameOf(AdType type);
std::string_view NameOf(AdState state);
