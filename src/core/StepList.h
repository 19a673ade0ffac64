// What the rooms add to a step of the main loop, in a fixed order. The application fills the lists when it starts; a
// feature that is switched off adds nothing.
#pragma once

#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Life.h"

class StepList {
public:
    // A step ends with the owner that it is tied to.
    void Add(engine::Call step) { m_steps.push_back(std::move(step)); }
    // Runs all steps in order. One that throws is logged, and the next ones run all the same.
    void Run() const {
        for (const engine::Call& step : m_steps) engine::Guard("step", step);
    }

private:
    std::vector<engine::Call> m_steps;
};
