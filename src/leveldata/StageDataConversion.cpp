// The conversion of levels of the old form, which told what drops by counts and where it drops by cell flags.
#include "leveldata/StageData.h"

namespace {

// Turns the counts and cell flags of a level whose version is 0 into entries of SpecialDrops and
// ExtendBirths. CompatibleOldStage is the way in and leaves levels of another version untouched.
// The drops come from a table built on the spot from the level's own counts, the births from
// OldBirths, which pairs a cell flag with the kind it lets fall. Both steps pass over what the
// level already has in the new form, and the old counts and flags stay as they were.
struct OldBirth {
    GridFlag flag;
    TSpecialBlock kind;
};
constexpr std::array OldBirths{
    OldBirth{GridFlag::Birth, TSpecialBlock::Normal},
    OldBirth{GridFlag::WenXiangBirth, TSpecialBlock::WenXiang},
    OldBirth{GridFlag::FruitBirth, TSpecialBlock::Nut},
    OldBirth{GridFlag::TimeBomberBirth, TSpecialBlock::TimeBomb},
    OldBirth{GridFlag::VirusBirth, TSpecialBlock::Virus},
    OldBirth{GridFlag::FissionVirusBirth, TSpecialBlock::FissionVirus},
    OldBirth{GridFlag::SuperVirusBirth, TSpecialBlock::SuperVirus},
    OldBirth{GridFlag::MilkBirth, TSpecialBlock::Bee},
    OldBirth{GridFlag::RandomBoxBirth, TSpecialBlock::RandomBox},
};

}  // namespace

void StageData::CompatibleOldStage() {
    if (version != 0) return;
    ConvertOldDrops();
    ConvertOldBirths();
}

void StageData::ConvertOldDrops() {
    struct OldDrop {
        TSpecialBlock kind;
        int initNum;
        int minCount;
        int maxCount;
        int dropSpace;
        bool wanted = true;
    };
    // Nuts drop only where they are collected: with NutMinCount 2 and both target counts 0, no nut
    // config is made.
    const bool hasNutTarget = Nut1Count > 0 || Nut2Count > 0;
    const std::array drops{
        OldDrop{TSpecialBlock::TimeBomb, TimeBombInitCount, TimeBombMinCount, 0, TimeBombCreateSpace},
        OldDrop{TSpecialBlock::WenXiang, WenXiangCount, WenXiangCount, 0, 0},
        OldDrop{TSpecialBlock::Virus, VirusMinCount, VirusMinCount, 0, 0},
        OldDrop{TSpecialBlock::FissionVirus, FissionVirusMinCount, FissionVirusMinCount, 0, 0},
        OldDrop{TSpecialBlock::SuperVirus, SuperVirusMinCount, SuperVirusMinCount, 0, 0},
        OldDrop{TSpecialBlock::RandomBox, GenRandBoxMinCount, GenRandBoxMinCount, 0, GenRandBoxInterval},
        OldDrop{TSpecialBlock::Bee, MinBeeCount, MinBeeCount, 0, 0},
        OldDrop{TSpecialBlock::Nut, NutInitCount, NutMinCount, NutMaxCount, NutStep, hasNutTarget},
    };
    for (const OldDrop& drop : drops) {
        // A row of zeros adds nothing. WenXiangCount 3 gives initNum 3 and minCount 3, with
        // maxCount and dropSpace left at 0.
        const bool used = drop.initNum > 0 || drop.minCount > 0 || drop.maxCount > 0 || drop.dropSpace > 0;
        if (!used || !drop.wanted || SpecialDrops.Contains(drop.kind)) continue;
        auto config = std::make_shared<SpecialEditorDropConfig>();
        config->initNum = drop.initNum;
        config->minCount = drop.minCount;
        config->maxCount = drop.maxCount;
        config->dropSpace = drop.dropSpace;
        SpecialDrops.Add(drop.kind, std::move(config));
    }
}

void StageData::ConvertOldBirths() {
    for (int x = 0; x < BoardColumns; ++x)
        for (int y = 0; y < BoardRows; ++y)
            for (const OldBirth& birth : OldBirths) {
                if (!CheckFlag(x, y, birth.flag) || CheckBirth(x, y, birth.kind)) continue;
                // The table is indexed by the cell's key, so it must already reach that far.
                auto& births = ExtendBirths[Position::ToInt(x, y)];
                if (!births) births.emplace();
                births->push_back(birth.kind);
            }
}
