// Where the install came from: whether it was organic, and by which campaign. Reports, and the judgement of who is
// worth a careful offer, read what is kept here.
#pragma once

#include <string>

#include "engine/base/Life.h"
#include "engine/base/Role.h"

// The store that the game was installed from. A phone's build takes this role; nobody else knows.
class InstallReferrer : public engine::Role<InstallReferrer> {
public:
    using Answer = engine::Callback<void(const std::string& referrer)>;

    // Asks it for its text about this install, such as "utm_source=google-play&utm_medium=organic". It comes at any
    // later time, on the main thread, or not at all.
    virtual void StartTrackUser(Answer) {}
};

class InstallTracker {
public:
    // Asks the store. Once a run.
    static void Init();
    // What the store tells. The campaign of the first text counts.
    static void TrackCallback(const std::string& url);
};
