/*
 * Finds the name of a starter step in a table that must follow the order of the enum.
 */
#include "core/AppFlow.h"

#include "core/EnumHelper.h"

std::string_view NameOf(StarterStep step) {
    // SawMap is 9 in the enum and stands at index 9 here; a new step needs the same place in both.
    static constexpr std::array<std::string_view, 17> Names{
        "GameInited",          "ShowLogin",      "ClickPlayBtn",    "FinishComic",   "Stage1Started", "Stage1UseStep1",
        "Stage1UseStep2",      "Stage1UseStep3", "Stage1Win",       "SawMap",        "Stage2Clicked", "Stage2Started",
        "ShowChallengeNotice", "ClickNoticeBtn", "ShowChallengeUI", "ClickStartBtn", "StartChallenge"};
    return EnumHelper::NameIn(Names, step);
}
