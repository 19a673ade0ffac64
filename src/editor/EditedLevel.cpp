/*
 * Puts the editor's kind of level in the place of the chosen one, and moves between levels through
 * that origin. GoTo loads by way of the origin and undoes the step if the level isn't playable.
 */
#include "editor/EditedLevel.h"

#include "core/GlobalVars.h"
#include "engine/base/Errors.h"
#include "events/EventsInLevel.h"
#include "leveldata/StageData.h"

void EditedLevel::Begin() {
    // A second call would make this its own origin, and Flow would call itself without end.
    if (IsCurrent()) return;
    EventsInLevel::ReturnEntry();
    m_origin = &Current();
    Choose(m_origin->Number());
}

bool EditedLevel::GoTo(int number) {
    // Held here because Load replaces the current level.
    const std::shared_ptr<StageData> before = GlobalVars::CurStageData;
    const int old = Number();
    m_origin->Choose(number);
    m_origin->Load();
    const bool isThere = GlobalVars::CurStageData->IsPlayable();
    if (!isThere) m_origin->Choose(old);
    Choose(isThere ? number : old);
    Take(isThere ? GlobalVars::CurStageData : before);
    return isThere;
}

std::unique_ptr<StageData> EditedLevel::ReadAnew() const {
    const StageData& loaded = *GlobalVars::CurStageData;
    std::unique_ptr<StageData> level = StageData::CreateStageData();
    const auto read = [&] {
        level->ReadFile(loaded.fileName);
        level->LoadedStageNum = loaded.LoadedStageNum;
    };
    // Without a file name nothing is read; if reading fails, the half-read level is dropped for a
    // copy.
    return !loaded.fileName.empty() && engine::Guard("file of the level", read) ? std::move(level) : loaded.CopyWhole();
}
