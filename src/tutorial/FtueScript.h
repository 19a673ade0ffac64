// The loaded tutorial, and how far the player has come with it. Its steps belong to the moves of a level: what is said
// before the first move is step 0.
#pragma once

#include <string>

#include "tutorial/FTUEData.h"
#include "tutorial/RowGroups.h"

class FtueScript {
public:
    // Reads a tutorial in the place of the present one; false where there is no such text. The second group of the A/B
    // test has texts of its own.
    bool Load(const std::string& name);
    void Forget();
    // Back to before the first step.
    void Restart();

    // Goes to a step, or stays in it. False where it has ended, or nothing is said then.
    bool GoTo(int step);
    // What is to be said now; null between the steps.
    const FTUEData* Entry() const;
    // The next thing of the step; false after the last one.
    bool GoOn();
    void EndStep();
    // Ends the tutorial: no further step of it comes.
    void Finish();

    // The script has steps, and one of them is the present one.
    bool HasFtue() const { return !m_curFTUEMap.IsEmpty() && m_ftueData != nullptr; }
    bool HasStepAfter(int step) const { return m_curFTUEMap.HasAfter(step); }
    bool IsStepOver() const { return m_finishedStep >= m_curStep; }
    const std::string& Name() const { return m_curFTUEName; }
    // Where it stands, for the log.
    std::string Place() const;

private:
    static constexpr int None = -1, All = 100;

    std::string m_curFTUEName;  // empty when nothing is loaded
    RowGroups<FTUEData> m_curFTUEMap;
    const RowGroups<FTUEData>::Group* m_ftueData = nullptr;  // of the present step
    int m_curStep = None, m_finishedStep = None;
    size_t m_FTUEIndex = 0;
};
