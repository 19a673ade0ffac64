// What the rooms add to a step of the main loop, in a fixed order. The application fills the lists when it starts; a
// feature that is switched off adds nothing.
#pragma once

#include <functional>
#include <vector>

class StepList {
public:
    void Add(std::function<void()> step) { m_steps.push_back(std::move(step)); }
    // Runs all steps in order. One that throws ends the walk, and the main loop's guard logs it.
    void Run() const {
        for (const std::function<void()>& step : m_steps) step();
    }

private:
    std::vector<std::function<void()>> m_steps;
};
