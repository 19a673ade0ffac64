// The commands of scripts that decide how something ends which lies outside the game: a purchase, a log-in, an ad.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

#include "engine/app/Driver.h"
#include "engine/base/Errors.h"

// The outcome that the command's one word names. Any other word fails the script, with a list of those there are.
template <typename Outcome, size_t Count>
Outcome ReadOutcome(engine::Driver::Words words, const std::pair<std::string_view, Outcome> (&outcomes)[Count]) {
    const auto* found =
        std::ranges::find_if(outcomes, [&](const auto& each) { return words.size() == 1 && each.first == words[0]; });
    if (found != std::end(outcomes)) return found->second;
    std::string names;
    for (const auto& [name, outcome] : outcomes) names += " " + std::string(name);
    throw engine::Error("expected one of" + names);
}
