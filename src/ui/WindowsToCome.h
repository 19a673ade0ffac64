// Windows that are asked for by name already, and come with their features. Whoever makes one takes it from here.
#pragma once

#include <string_view>

inline constexpr std::string_view WindowsToCome[] = {
    "UIComment", "UINewVersion", "UIPrivacyPolicy",
};
