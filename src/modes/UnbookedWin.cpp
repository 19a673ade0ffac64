#include "modes/UnbookedWin.h"

#include "core/Stored.h"
#include "core/TextValues.h"
#include "events/EventClock.h"
#include "events/EventsInLevel.h"
#include "play/GameLogic.h"

namespace {

constexpr std::string_view Separator = "|";

// Kind, number, stars, points, what the level has gathered for the events, and what it was to the player.
Stored<std::string> s_win{"UnbookedWin"};

}  // namespace

void UnbookedWin::OnTargetsMet() {
    const LevelKind& kind = LevelKind::Current();
    if (!kind.IsBooked()) return;
    const LevelResult result = GameLogic::Singleton->Result();
    const auto [pieces, streak] = EventsInLevel::Stake();
    const int numbers[] = {kind.Number(), result.Stars, result.Score,
                           pieces,        streak,       static_cast<int>(kind.StandingAtStart())};
    s_win = kind.Name() + std::string(Separator) + Join(numbers, Separator);
    EventClock::Hold();
}

void UnbookedWin::Forget() {
    if (!s_win->empty()) s_win = "";
    EventClock::Release();
}

std::optional<LevelResult> UnbookedWin::Take() {
    const std::string text = s_win;
    if (text.empty()) return std::nullopt;
    // Whatever is wrong with it is wrong at the next start, too.
    s_win = "";
    const size_t end = text.find(Separator);
    const std::vector<int> numbers = ReadInts(std::string_view(text).substr(end + 1), Separator, Pieces::All);
    LevelKind& kind = LevelKind::Of(text.substr(0, end));
    kind.Choose(numbers.at(0));
    // An older version hasn't stored it.
    if (numbers.size() > 5) kind.ReturnStanding(static_cast<LevelKind::Standing>(numbers[5]));
    EventsInLevel::ReturnStake({numbers.at(3), numbers.at(4)});
    return LevelResult{.IsWon = true, .Stars = numbers.at(1), .Score = numbers.at(2)};
}
