// The copy of a level: what the board plays on and what the editor keeps to undo.
#include "core/GlobalVars.h"
#include "engine/base/Log.h"
#include "leveldata/StageData.h"

namespace {

// Fields that a copy takes as they are.
constexpr std::array CopiedNumbers{
    &StageData::LoadedStageNum,       &StageData::StepLimit,
    &StageData::ConstStepLimit,       &StageData::ColorCount,
    &StageData::WenXiangCount,        &StageData::VirusMinCount,
    &StageData::FissionVirusMinCount, &StageData::SuperVirusMinCount,
    &StageData::MinBeeCount,          &StageData::RandBoxCount,
    &StageData::NutInitCount,         &StageData::NutMaxCount,
    &StageData::NutMinCount,          &StageData::NutStep,
    &StageData::RandItemID,           &StageData::Seed,
    &StageData::TimeBombInitCount,    &StageData::UseColorArray,
    &StageData::IsStoryStage,         &StageData::NeedCoinsToUnlock,
    &StageData::NeedStarToUnlock,     &StageData::TimeBombSingleCountDown,
    &StageData::TimeBombMinCount,     &StageData::TimeBombCountDown,
    &StageData::TimeBombCreateSpace,  &StageData::GenRandBoxInterval,
    &StageData::GenRandBoxMinCount,   &StageData::DisableFTUE,
    &StageData::SelfGrowBlockCount,   &StageData::StoneCount,
};

constexpr int LastPlainColor = ToNumber(TBlockColor::Cyan);

// Adds the entries anew, so that the copy enumerates as the source does whatever was removed from either before.
template <typename Map>
void Refill(Map& target, const Map& source) {
    target.Clear();
    for (const auto& [key, value] : source) target.Add(key, value);
}

}  // namespace

void StageData::CopyStageData(const StageData& data, bool isAutoSave) {
    for (int StageData::*number : CopiedNumbers) this->*number = data.*number;
    StoryName = data.StoryName;
    StoryDiscribe = data.StoryDiscribe;
    fileName = data.fileName;
    IsDrawn = data.IsDrawn;
    NutsByChance = data.NutsByChance;

    CopyTargets(data, isAutoSave && GlobalVars::CurStageData ? *GlobalVars::CurStageData : data);

    GridData = data.GridData;
    ExtendBirths.resize(BoardCellKeys);
    for (int x = 0; x < BoardColumns; ++x)
        for (int y = 0; y < BoardRows; ++y) {
            const int key = Position::ToInt(x, y);
            if (key < static_cast<int>(data.ExtendBirths.size())) {
                ExtendBirths[key] = data.ExtendBirths[key];
            } else {
                ExtendBirths[key].reset();
                engine::Log::Error(std::to_string(key));
            }
        }

    Refill(BigGridsMap, data.BigGridsMap);
    Refill(SpecialBlockNum, data.SpecialBlockNum);
    Refill(PortalToMap, data.PortalToMap);
    Refill(PortalFromMap, data.PortalFromMap);
    Refill(TransporterFromMap, data.TransporterFromMap);
    Refill(TransporterToMap, data.TransporterToMap);
    Refill(Flowers, data.Flowers);
    Refill(JetBottles, data.JetBottles);
    Refill(TreasureBoxes, data.TreasureBoxes);
    Refill(CollectBoxes, data.CollectBoxes);
    Refill(FishBirths, data.FishBirths);
    Refill(RoundDoors, data.RoundDoors);
    Refill(DoorsData, data.DoorsData);
    Refill(SpecialBlock, data.SpecialBlock);
    Refill(ColorArray, data.ColorArray);
    Refill(Ropes, data.Ropes);
    Refill(SpecialDrops, data.SpecialDrops);
    Refill(SpecialAreaGenTypes, data.SpecialAreaGenTypes);
    colorWeight = data.colorWeight;

    HiddenBlocks = data.HiddenBlocks ? std::make_unique<HiddenBlockData>(*data.HiddenBlocks) : nullptr;
    specialBlockData = data.specialBlockData ? std::make_unique<SpecialBlockData>(*data.specialBlockData) : nullptr;
    RandBoxConfig = data.RandBoxConfig;
    RefreshJellyCount();
}

std::unique_ptr<StageData> StageData::CopyWhole() const {
    std::unique_ptr<StageData> copy = CreateStageData();
    copy->CopyStageData(*this, false);
    copy->version = version;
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

void StageData::CopyTargets(const StageData& data, const StageData& required) {
    StarScore = data.StarScore;
    CollectColors = data.CollectColors;
    CollectSpecial = data.CollectSpecial;
    CollectCount = required.CollectCount;
    CountNutTargets();
    HasSpecialCollect = std::any_of(CollectColors.begin(), CollectColors.end(),
                                    [](TBlockColor color) { return ToNumber(color) > LastPlainColor; });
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
        CollectNutCount += CollectCount[slot];
    }
}
