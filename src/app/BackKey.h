// Leads the back key through the windows that want a say before the pop-up closes, in a fixed order.
#pragma once

#include <initializer_list>
#include <string_view>

// The key goes to each visible window of the list until one acts on it or refuses it. Answers whether one did.
bool TakesBackKey(std::initializer_list<std::string_view> windows);
