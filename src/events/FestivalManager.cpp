/*
 * Builds the festivals, hooks them to the map's invitations, to spending and to the side board,
 * and answers questions by passing them to the festival of m_currentType. A second piece of state,
 * isFestivalMode, tells whether the player is in that festival or on the road. Playing needs both,
 * CurrentActivity only the first, and which of the two a method uses decides whether it also
 * answers on the road. ShowFestivalMap sets the mode again on each visit.
 */
#include "events/FestivalManager.h"

#include "core/DB.h"
#include "core/GA.h"
#include "core/GlobalVars.h"
#include "core/ScreenFlow.h"
#include "core/Timer.h"
#include "economy/EconomyEvents.h"
#include "map/MapOffers.h"
#include "profile/LocalUser.h"
#include "ui/MapVisit.h"
#include "ui/SideBoard.h"
#include "ui/UILoading.h"

namespace {

// AnnounceOnceADay asks under this name and NoteAnnounced marks under it, so both have to use the
// same one.
constexpr const char* DayFlag = "Festival";

// A festival without its tables costs only itself.
template <typename Activity>
std::unique_ptr<Activity> Make(const char* name) {
    std::unique_ptr<Activity> activity;
    engine::Guard(name, [&] {
        activity = std::make_unique<Activity>();
        activity->Init();
    });
    return activity;
}

}  // namespace

FestivalManager::FestivalManager() {
    halloweenActivity = Make<HalloweenActivity>("Halloween festival");
    christmasActivity = Make<ChristmasActivity>("Christmas festival");
    FestivalFacts::Take();
    FestivalOffer::Take();
    FillBoards();
    MapVisit::Invites.Add(Tied([this] { AnnounceOnceADay(); }));
    EconomyEvents::CoinsWereSpent.Add(Tied([this](int coins) {
        // Coins spent on the road are not the festival's, though a festival may be current.
        if (isFestivalMode) CoinConsumeAnalytics(coins);
    }));
    EconomyEvents::ItemSpent.Add(Tied([this](PurchasedItem, int count) {
        // One event for each piece: a count of 3 logs three.
        for (int i = 0; isFestivalMode && i < count; ++i) GA::LogEvent("halloweenevents:item_consume");
    }));
}

void FestivalManager::FillBoards() {
    const std::pair<const char*, FestivalActivity*> boards[] = {{"HalloweenBoard", halloweenActivity.get()},
                                                                {"ChristmasBoard", christmasActivity.get()}};
    for (const auto& [board, activity] : boards) {
        // A festival that couldn't be built gets no entry here, so nothing of its board can reach
        // a null pointer.
        if (activity == nullptr) continue;
        // The callbacks outlive the local array that the loop's names refer to, so each takes its
        // own copy of the pointer. A tap leads to the current festival, whichever board it came
        // from.
        SideBoard::Of(board) = {
            .IsShown = activity->Tied([activity = activity] {
                // Refreshed before it is read, so that the board's answer follows the present
                // state and not that of the last look.
                activity->RefreshActive();
                return activity->IsActive();
            }),
            .TimeLeft = activity->Tied([activity = activity] { return activity->GetActivityCountDown(); }),
            .OnTap = Tied([this] { ShowFestivalMap(); }),
        };
    }
}

void FestivalManager::AnnounceOnceADay() {
    // The day is asked first: once the announcement is marked, LoginPush isn't called again.
    // MapOffers hears of it only when the push returned true.
    if (LocalUser::IsNewToday(DayFlag) && LoginPush()) MapOffers::ActivityPopped();
}

void FestivalManager::NoteAnnounced() {
    LocalUser::CheckEveryDayFlag(DayFlag);
}

FestivalActivity* FestivalManager::CurrentActivity() const {
    // Null has two reasons, no current festival or one that couldn't be built, so callers check
    // the pointer and not the type.
    if (m_currentType == FestivalType::Halloween) return halloweenActivity.get();
    if (m_currentType == FestivalType::Christmas) return christmasActivity.get();
    return nullptr;
}

FestivalActivity* FestivalManager::Playing() {
    // The check of Instance lets this be asked before the manager exists. A festival that is
    // current while the player is on the road gives null too.
    return Instance != nullptr && Instance->isFestivalMode ? Instance->CurrentActivity() : nullptr;
}

// From a level the way leads over the road's map, which has its own cover and takes it away again.
void FestivalManager::ShowFestivalMap() {
    constexpr double CoverTime = 0.2;
    FestivalActivity* const festival = CurrentActivity();
    if (festival == nullptr) return;
    // Set before the way to the map, so that whoever asks during the change gets the new answer.
    // For an ended festival this also clears the mode.
    isFestivalMode = !festival->HasEnded();
    // Kept from before GotoMap, because the callback below needs to know where the player came
    // from.
    const bool isOnMap = GlobalVars::CurAppFlow() == TAppFlow::Map;
    if (!isOnMap) ScreenFlow::Current().GotoMap();
    // An ended festival stops here: from a level the map has been called, on the map nothing more
    // happens.
    if (!isFestivalMode) return;
    UILoading::ShowLoading(festival->Tied([festival, isOnMap] {
        festival->ShowFestivalMap();
        // The delay starts after the festival's window was asked to show, so the cover stays over
        // its first moments.
        if (isOnMap) Timer::AddDelayFunc(CoverTime, [] { UILoading::HideLoading(); });
    }));
}

void FestivalManager::CloseFestivalMap() const {
    if (FestivalActivity* festival = CurrentActivity()) festival->CloseFestivalMap();
}

int FestivalManager::StageId() const {
    const FestivalActivity* festival = CurrentActivity();
    // Stages count from 1, so -1 can't be taken for one; in LevelPassAnalytics it matches neither
    // 5 nor 10.
    return festival == nullptr ? -1 : festival->currentStageId;
}

std::string FestivalManager::StageFile(int stage) const {
    const FestivalActivity* festival = CurrentActivity();
    // The list counts from 0 here. A number outside it throws, and so does a negative one, which
    // the cast turns into a huge index.
    return festival == nullptr ? "" : festival->tables.stages.at(static_cast<size_t>(stage));
}

std::string FestivalManager::Background() const {
    const FestivalActivity* festival = Playing();
    // The base class is named outright, since a plain call would be virtual and come back here
    // without end.
    return festival == nullptr ? FestivalFacts::Background() : festival->Background();
}

const char* FestivalManager::MapMusic() const {
    const FestivalActivity* festival = Playing();
    return festival == nullptr ? FestivalFacts::MapMusic() : festival->MapMusic();
}

bool FestivalManager::LoginPush() {
    FestivalActivity* const festival = CurrentActivity();
    // ActivityPush comes last, so an ended festival is never announced.
    return festival != nullptr && !festival->HasEnded() && festival->ActivityPush();
}

// Once in the life of an installation, and only at the first level.
void FestivalManager::FirstEnterAnalytics() const {
    const FestivalActivity* festival = CurrentActivity();
    if (festival == nullptr || festival->currentStageId != 1) return;
    // The festival's name is part of the key, so a festival under another name is reported anew.
    const std::string key = "Key_First_Enter_Festival" + festival->tables.festivalName;
    if (DB::HasKey(key)) return;
    GA::LogEvent(m_currentType == FestivalType::Christmas ? "christmas:christmas_joinin"
                                                          : "halloweenevents:halloween_player");
    // Written after the event: if the game stops between the two, the event comes twice rather
    // than not at all.
    DB::SetInt(key, 1);
}

void FestivalManager::LevelPassAnalytics() const {
    for (const int level : {5, 10})
        if (StageId() == level) GA::LogEvent({"halloweenevents:", std::to_string(level), "levelpass"});
}

void FestivalManager::CoinConsumeAnalytics(int coin) const {
    GA::LogEvent(
        m_currentType == FestivalType::Christmas ? "christmas:christmas_coins:" : "halloweenevents:coin_consume:",
        coin);
}
