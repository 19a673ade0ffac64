/*
 * Shows the level of the winning streak on a dial and turns the arrow from the level shown before
 * to the present one. OnShow sets the lights and the text, while the turn waits until the opening
 * effect is over. WinningStreak owns the level; the window just remembers in lastLevel where its
 * arrow stood.
 */
#include "events/UIWinningStreak.h"

#include <algorithm>
#include <array>

#include "core/TitleTraits.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Tween.h"
#include "events/WinningStreak.h"
#include "leveldata/CapsConfig.h"
#include "map/MapController.h"
#include "profile/LocalUser.h"
#include "ui/CountDownLabel.h"

namespace {

constexpr int Levels = 3;

float AngleOf(int level) {
    constexpr std::array<float, Levels + 1> Dial{0, -60, -120, -180}, OldDial{0, -36, -88, -142};
    // Keeps the level inside the tables. Level 2 gives -120, or -88 on the old dial.
    const auto place = static_cast<size_t>(std::clamp(level, 0, Levels));
    return (TitleTraits::Current().HasOldStreakDial ? OldDial : Dial)[place];
}

std::string PartOfLevel(const char* part, int level) {
    return part + std::to_string(level);
}

}  // namespace

void UIWinningStreak::OnCreate() {
    UIWindow::OnCreate();
    arrow = mUIObject.Find("Arrow");
    GetChildComponent<CountDownLabel>("LabelCountDown")->Show([] {
        return WinningStreak::Instance->GetActiveCountDown();
    });
    AddButtonClick("ButtonClose", [this] { Close(); });
    AddButtonClick("ButtonContinue", [this] { OnClickContinue(); });
    // The starting point for the first turn, so a new window doesn't count the level it finds as a
    // rise.
    lastLevel = WinningStreak::Instance->CurrentLevel;
    arrow.SetLocalAngleZ(AngleOf(lastLevel));
}

void UIWinningStreak::OnOpen() {
    UIWindow::OnOpen();
    WinningStreak::Instance->NoteSeen();
}

void UIWinningStreak::OnShow() {
    UIWindow::OnShow();
    // One light at most is on, and none at level 0.
    for (int level = 1; level <= Levels; ++level)
        mUIObject.Find(PartOfLevel("Light", level)).SetActive(level == WinningStreak::Instance->CurrentLevel);
    const bool isLast = LocalUser::Current.StageAvailableCount >= CapsConfig::TotalStageCount;
    GetChildComponent<engine::Label>("LabelText")
        ->SetText(engine::Localization::Get(isLast ? "WinningTextEnd" : "WinningText"));
}

void UIWinningStreak::OnShowEffectPlayOver() {
    UIWindow::OnShowEffectPlayOver();
    // Takes the old level and stores the new one in one go. From 1 to 2 the second reward bounces
    // and the arrow turns from -60 to -120; from 2 to 0 it turns back without a bounce.
    int before = std::exchange(lastLevel, WinningStreak::Instance->CurrentLevel);
    if (before < lastLevel && lastLevel <= Levels)
        GetChildComponent<engine::TweenScale>(PartOfLevel("SpriteReward", lastLevel))->Restart();
    // There, the arrow always takes a single step up.
    if (TitleTraits::Current().HasOldStreakDial && before != lastLevel && lastLevel > 0) before = lastLevel - 1;
    const auto turn = arrow.Get<engine::TweenRotation>();
    turn->From.z = AngleOf(before);
    turn->To.z = AngleOf(lastLevel);
    turn->Restart();
}

bool UIWinningStreak::IsOver() {
    // A streak that is in use on a stage, or that has gained nothing new, is no longer raised and
    // needs no window.
    return HasEnded() || !WinningStreak::Instance->IsRaised();
}
bool UIWinningStreak::HasEnded() {
    return !WinningStreak::Instance->IsActive();
}

void UIWinningStreak::OnClickContinue() {
    Close();
    MapController::OfferNext();
}
