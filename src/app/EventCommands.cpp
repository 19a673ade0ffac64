/*
 * Collects the names of reported events and lets a script ask for them. The listener appends each
 * name to s_told, and Tell takes the whole list and checks it.
 */
#include "app/EventCommands.h"

#include <algorithm>

#include "core/EventJournal.h"
#include "engine/app/Driver.h"
#include "engine/base/Errors.h"

namespace {

std::vector<std::string> s_told;

std::string Tell(engine::Driver::Words words) {
    // Emptied before the check, so a call that fails also uses up the events. Order, repeats and
    // further events don't matter to the check.
    const std::vector<std::string> told = std::exchange(s_told, {});
    std::string text;
    for (const std::string& name : told) text += (text.empty() ? "" : ", ") + name;
    for (const std::string& name : words)
        if (std::ranges::find(told, name) == told.end())
            throw engine::Error(name + " wasn't reported" + (text.empty() ? "" : ", but " + text));
    return text;
}

}  // namespace

void RegisterEventCommands() {
    EventJournal::SetListener([](const std::string& name) { s_told.push_back(name); });
    engine::Driver::Register("told",
                             "told [NAME …]                   the events reported since the last time (most only with "
                             "EnableGA=true); fails without these",
                             Tell);
}
