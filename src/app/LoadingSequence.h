// What happens between the first frame and the first screen, step by step: one step a frame, each of which moves the
// loading bar. The order of the rooms' work stands in one list, in LoadingSequence.cpp.
#pragma once

#include <vector>

#include "engine/base/Life.h"
#include "engine/services/Routine.h"

class Match3Application;

class LoadingSequence {
public:
    explicit LoadingSequence(Match3Application& application) : m_application(application) {}

    // The routine; it begins inside the call that starts it.
    engine::Routine Run();

private:
    struct Work {
        const char* name;  // for the log, when it fails
        engine::Call run;
    };
    struct Step {
        int progress;  // of the bar, when the step is done; None: the next one follows in the same frame
        std::vector<Work> works;
        bool isLeftOut = false;
    };
    static constexpr int None = -1;

    std::vector<Step> Steps() const;
    bool IsReady() const;
    void FinishStatistics() const;

    Match3Application& m_application;
};
