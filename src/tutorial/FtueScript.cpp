#include "tutorial/FtueScript.h"

#include "core/GlobalVars.h"
#include "leveldata/ConfigTable.h"

bool FtueScript::Load(const std::string& name) {
    Forget();
    ConfigTable table(GlobalVars::ABTest == 1 ? name + "B" : name);
    if (!table.Exists()) table = ConfigTable(name);
    if (!table.Exists()) return false;
    table.Each([this](const TableRow& row) { m_curFTUEMap.Add(row.Int(0), FTUEData(row)); });
    m_curFTUEName = name;
    return true;
}

void FtueScript::Forget() {
    Restart();
    m_curFTUEMap.Clear();
    m_curFTUEName.clear();
}

void FtueScript::Restart() {
    m_ftueData = nullptr;
    m_curStep = m_finishedStep = None;
    m_FTUEIndex = 0;
}

bool FtueScript::GoTo(int step) {
    if (m_finishedStep >= step) return false;
    if (step == m_curStep) return m_ftueData != nullptr;
    m_ftueData = m_curFTUEMap.Find(step);
    if (m_ftueData == nullptr) return false;
    m_curStep = step;
    return true;
}

const FTUEData* FtueScript::Entry() const {
    return m_ftueData != nullptr && m_FTUEIndex < m_ftueData->size() ? &(*m_ftueData)[m_FTUEIndex] : nullptr;
}

bool FtueScript::GoOn() {
    if (m_ftueData == nullptr || m_FTUEIndex + 1 >= m_ftueData->size()) return false;
    ++m_FTUEIndex;
    return true;
}

void FtueScript::EndStep() {
    m_finishedStep = m_curStep;
    m_FTUEIndex = 0;
}

void FtueScript::Finish() {
    Forget();
    m_finishedStep = All;
}

std::string FtueScript::Place() const {
    return "step = " + std::to_string(m_curStep) + " ftue index = " + std::to_string(m_FTUEIndex);
}
