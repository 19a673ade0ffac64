#include "core/TitleTraits.h"

#include <array>

#include "core/GameEnviroment.h"

namespace {

using AllTitles = std::array<TitleTraits, static_cast<size_t>(SkinName::Max)>;

AllTitles MakeRows() {
    AllTitles rows;
    const auto row = [&](SkinName title) -> TitleTraits& { return rows[static_cast<size_t>(title)]; };
    row(SkinName::Ambertide) = {.SparksWhereRaysEnd = true,
                                .TargetsSwing = true,
                                .TargetsSwingInChallenge = true,
                                .ShowsRaceInChallenge = true};
    row(SkinName::Corallume) = {.TargetsSwing = true};
    row(SkinName::Dunmarra) = {.MachinesSpit = true, .Targets = TargetLayout::Row};
    row(SkinName::Elmshade) = {.Targets = TargetLayout::Square, .HardBoard = "BoardMain", .AimedBoosterX = -210};
    row(SkinName::Fernhollow) = {.MachinesSpit = true,
                                 .FlyBombDrawnAt = 45,
                                 .Targets = TargetLayout::Fernhollow,
                                 .BarEmpty = 0.3f,
                                 .BarFull = 0.7f,
                                 .BarFrom = -40,
                                 .BarTurn = 80,
                                 .UseButton = "BtnMid1"};
    row(SkinName::Glimmerby) = {.Targets = TargetLayout::Square};
    row(SkinName::Hazelmoor) = {.Targets = TargetLayout::Hazelmoor};
    row(SkinName::Ivoryn) = {.Targets = TargetLayout::Square, .AimedBoosterX = -200};
    row(SkinName::Juniperel) = {.RemembersWheelVideo = false, .Targets = TargetLayout::Square, .AimedBoosterX = -188};
    row(SkinName::Kestrelle) = {.Targets = TargetLayout::BoardMoves};
    row(SkinName::Lumenvale) = {.TriesNewChallenge = true,
                                .HasOwnTaskBoxes = true,
                                .ChocolateEffect = "SelfGrownEatEffect",
                                .Targets = TargetLayout::Stored,
                                .AimedBoosterX = -172,
                                .HeadStep = {130, 100}};
    row(SkinName::Marisquo) = {.ShortensAdInterval = false,
                               .TracksSpending = true,
                               .Targets = TargetLayout::Marisquo,
                               .AimedBoosterX = -186,
                               .HasNarrowBanner = true,
                               .BannerFillsScreen = false,
                               .HasOldStreakDial = true,
                               .BagCard = {120, 180},
                               .HeadStep = {120, 90}};
    row(SkinName::Nimbrel) = {
        .HasChineseLogo = true, .Targets = TargetLayout::Stored, .WritesOutRank = true, .AimedBoosterX = -172};
    row(SkinName::Opaliss) = {.Targets = TargetLayout::Stored, .AimedBoosterX = -170};
    row(SkinName::Pennarow) = {.OperatorOpensLogin = true,
                               .HasBanners = true,
                               .HasOneEatEffect = true,
                               .Targets = TargetLayout::Stored,
                               .AimedBoosterX = -172};
    row(SkinName::Quillane) = {
        .Targets = TargetLayout::Stored, .AimedBoosterX = -172, .ScalesBackground = false, .WritesTasksInBlack = true};
    row(SkinName::Rosmarel) = {.HasOneEatEffect = true,
                               .Targets = TargetLayout::Stored,
                               .BarEmpty = 0.25f,
                               .BarFull = 0.9f,
                               .BarTurn = 160,
                               .AimedBoosterX = -172,
                               .BagCard = {135, 190}};
    row(SkinName::Saffrel) = {
        .Targets = TargetLayout::Stored, .BarEmpty = 0.33f, .BarFull = 0.91f, .BarTurn = 145, .AimedBoosterX = -170};
    row(SkinName::Tamberlo) = {
        .Targets = TargetLayout::Stored, .BarEmpty = 0.1f, .BarFull = 0.9f, .BarTurn = 230, .AimedBoosterX = -172};
    row(SkinName::Umbrisk) = {.Targets = TargetLayout::Stored, .BarTurn = 230};
    row(SkinName::Velloran) = {.HasFirstPackBonus = true,
                               .Targets = TargetLayout::Stored,
                               .BarEmpty = 0.125f,
                               .BarFull = 0.875f,
                               .BarTurn = 270,
                               .AimedBoosterX = -172,
                               .HasChinesePiggy = true};
    row(SkinName::Dunmarra2) = {.Targets = TargetLayout::Dunmarra2,
                                .AimedBoosterX = -181,
                                .HasNarrowBanner = true,
                                .BannerTargetsY = -60,
                                .HidesFinishedTimeStage = true,
                                .LowersHardNumbers = true};
    return rows;
}

}  // namespace

const TitleTraits& TitleTraits::Current() {
    static const AllTitles Rows = MakeRows();
    return Rows.at(static_cast<size_t>(GameEnviroment::Instance().CurSkin));
}
