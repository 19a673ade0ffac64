// The copy of a level: what the board plays on and what the editor keeps to undo.
#include "core/GlobalVars.h"
#include "engine/base/Log.h"
#include "leveldata/StageData.h"

// Copies a level at two depths. CopyStageData assigns the plain values, so records held by shared
// pointers are common to both levels, while hidden and special blocks get objects of their own; it
// then works out afresh what follows from the collect targets. CopyWhole builds on it and
// duplicates the shared records too, so a change to one of those in either level doesn't reach the
// other.
void StageData::CopyStageData(const StageData& data, bool isAutoSave) {
    static_cast<LevelValues&>(*this) = data;
    HiddenBlocks = data.HiddenBlocks ? std::make_unique<HiddenBlockData>(*data.HiddenBlocks) : nullptr;
    CopySpecialBlocks(data);

    // Has to come before CountNutTargets, which reads CollectCount.
    if (isAutoSave && GlobalVars::CurStageData) CollectCount = GlobalVars::CurStageData->CollectCount;
    CountNutTargets();
    HasSpecialCollect = std::ranges::any_of(CollectColors, [](TBlockColor color) { return color > TBlockColor::Cyan; });
    RefreshJellyCount();

    for (int x = 0; x < BoardColumns; ++x)
        for (int y = 0; y < BoardRows; ++y)
            if (const int key = Position::ToInt(x, y); key >= static_cast<int>(ExtendBirths.size()))
                engine::Log::Error(std::to_string(key));
    ExtendBirths.resize(BoardCellKeys);
}

void StageData::CopySpecialBlocks(const StageData& data) {
    // The new object is bound to this level's Board, not to that of the source.
    specialBlockData =
        data.specialBlockData ? std::make_unique<SpecialBlockData>(*data.specialBlockData, Board) : nullptr;
}

std::unique_ptr<StageData> StageData::CopyWhole() const {
    std::unique_ptr<StageData> copy = CreateStageData();
    copy->CopyStageData(*this, false);
    const auto separate = [](auto&... maps) {
        const auto each = [](auto& map) {
            for (auto& [key, record] : map)
                if (record) record = std::make_shared<std::decay_t<decltype(*record)>>(*record);
        };
        (each(maps), ...);
    };
    separate(copy->Flowers, copy->RoundDoors, copy->DoorsData, copy->Ropes, copy->SpecialDrops,
             copy->SpecialAreaGenTypes);
    // Both tables list the same link.
    const auto link = [](auto& to, auto& from) {
        // Separating both tables on their own would split one link into two objects, so this one
        // is refilled from the other, keyed by the cell where the link starts.
        from.Clear();
        for (auto& [key, portal] : to) {
            portal = std::make_shared<Portal>(*portal);
            from.Add(portal->from.ToInt(), portal);
        }
    };
    link(copy->PortalToMap, copy->PortalFromMap);
    link(copy->TransporterToMap, copy->TransporterFromMap);
    return copy;
}

void StageData::CountNutTargets() {
    Nut1Count = Nut2Count = CollectNutCount = 0;
    for (int slot = 0; slot < CollectSlots; ++slot) {
        if (CollectColors[slot] == TBlockColor::Nut1)
            Nut1Count = CollectCount[slot];
        else if (CollectColors[slot] == TBlockColor::Nut2)
            Nut2Count = CollectCount[slot];
        else
            continue;
        // Reached for nut slots only: Nut1 with 10 and Nut2 with 5 give 15.
        CollectNutCount += CollectCount[slot];
    }
}
