/*
 * Turns the game's reports into calls of the services, and notes them in the journal on the way.
 * The LogEvent overloads wrap their value into one variant for Report, which looks the name up in
 * the catalogue and serves the hearers found there. The app's analytics gets its events through
 * the queue of FireBaseDimension, the others directly. LogToEngine goes past the catalogue;
 * resources, stages and purchases have calls of their own and go to Analytics::Events alone.
 */
#include "core/GA.h"

#include <algorithm>
#include <optional>
#include <variant>

#include "core/Analytics.h"
#include "core/EventCatalogue.h"
#include "core/EventJournal.h"
#include "core/FireBaseDimension.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"

namespace {

// The upper bound, included, and the name to report for it.
struct CoinRange {
    int most;
    const char* name;
};

// The names are those that the reports have always used, the second and third one too.
constexpr CoinRange CoinRanges[] = {
    {0, "Coins0"},
    {90, "Coins1-89"},
    {150, "Coins90-150"},
    {200, "Coins151-200"},
    {250, "Coins201-250"},
    {300, "Coins251-300"},
    {350, "Coins301-350"},
    {400, "Coins351-400"},
    {450, "Coins401-450"},
    {500, "Coins451-500"},
    {550, "Coins501-550"},
    {600, "Coins551-600"},
    {650, "Coins601-650"},
    {700, "Coins651-700"},
    {750, "Coins701-750"},
    {800, "Coins751-800"},
    {850, "Coins801-850"},
    {900, "Coins851-900"},
    {1000, "Coins901-1000"},
    {1500, "Coins1001-1500"},
    {2000, "Coins1501-2000"},
    {2500, "Coins2001-2500"},
    {3000, "Coins2501-3000"},
};

// Takes the first range whose bound isn't below the number, so the table must stay in rising
// order: 0 gives "Coins0", 151 gives "Coins151-200". What is above 3000, or negative, gets the
// last name.
std::string CoinDimension(int coins) {
    if (coins >= 0)
        for (const CoinRange& range : CoinRanges)
            if (coins <= range.most) return range.name;
    return "Coins3001-99999";
}

// Empty for a stage that has no range.
std::string StageDimension(int stage) {
    constexpr int LastStage = 1320, Width = 40;
    if (stage < 1 || stage > LastStage) return "";
    if (stage <= 20) return "Stage1-20";
    if (stage <= 40) return "Stage21-40";
    // Two ranges of the reports overlap.
    if (stage > 640 && stage <= 680) return "Stage641-720";
    if (stage > 680 && stage <= 760) return "Stage721-760";
    // Whole division finds the start of a range: for stage 100, 99 / 40 is 2, so first is 81 and
    // the name "Stage81-120". The last stage, 1320, ends a full range, 1281 to 1320.
    const int first = (stage - 1) / Width * Width + 1;
    return "Stage" + std::to_string(first) + "-" + std::to_string(first + Width - 1);
}

using Value = std::variant<std::monostate, int, float, GA::Parameters>;

// Gives one text for the journal and the engine: a number as it is, parameters as "a=1 b=2", and
// nothing for an event without a value.
std::string TextOf(const Value& value) {
    std::string text;
    if (const int* whole = std::get_if<int>(&value)) return std::to_string(*whole);
    if (const float* number = std::get_if<float>(&value)) return TypeExtend::ToString(*number);
    if (const GA::Parameters* parameters = std::get_if<GA::Parameters>(&value))
        for (const AppAnalytics::Parameter& parameter : *parameters)
            text += (text.empty() ? "" : " ") + parameter.Name + "=" + parameter.Text();
    return text;
}

// Nothing for an event without a value or with parameters, which lets Report tell that from a real
// 0.
std::optional<float> NumberOf(const Value& value) {
    if (const int* whole = std::get_if<int>(&value)) return static_cast<float>(*whole);
    if (const float* number = std::get_if<float>(&value)) return *number;
    return std::nullopt;
}

// An empty row is allowed: the event then keeps its own name and carries no value. The journal
// gets the name and value that the engine gets, not those of the caller.
void TellEngine(const EventRow& row, const std::string& name, const Value& value) {
    const std::string known = row.EngineName.empty() ? name : std::string(row.EngineName);
    EngineAnalytics::Parameters parameters;
    if (!row.EngineValue.empty()) parameters.emplace_back(row.EngineValue, TextOf(value));
    EventJournal::Note("engine", known, parameters.empty() ? "" : parameters[0].first + "=" + parameters[0].second);
    Analytics::Engine->CustomEvent(known, parameters);
}

void Report(const EventName& event, const Value& value) {
    // Comes before Text(), so that a name in parts isn't put together for nobody.
    if (!GA::IsHeard()) return;
    const std::string name = event.Text();
    // Installs isn't among the services asked for, as nothing below would serve it.
    const EventRow* row = EventCatalogue::Find(name, Hearer::Events | Hearer::Engine | Hearer::App | Hearer::Social);
    if (row == nullptr) return;
    // May be fewer than the row lists, even none, since it depends on the settings of the moment.
    const unsigned hearers = row->Hearers();
    const std::optional<float> number = NumberOf(value);
    if ((hearers & Hearer::Events) != 0) {
        EventJournal::Note("events", name, TextOf(value));
        // This service takes a number at most: of an event with parameters it gets the name alone,
        // while the journal shows them.
        number ? Analytics::Events->DesignEvent(name, *number) : Analytics::Events->DesignEvent(name);
    }
    if ((hearers & Hearer::Engine) != 0) TellEngine(*row, name, value);
    const GA::Parameters* parameters = std::get_if<GA::Parameters>(&value);
    if ((hearers & Hearer::App) != 0) {
        // A plain number doesn't reach the app's analytics, so the journal leaves it out here too.
        EventJournal::Note("app", name, parameters == nullptr ? "" : TextOf(value));
        FireBaseDimension::LogEvent(name, parameters == nullptr ? GA::Parameters() : *parameters);
    }
    if ((hearers & Hearer::Social) != 0) {
        EventJournal::Note("social", name, TextOf(value));
        // Here both a number and parameters get through; an event without either goes out with an
        // empty list.
        number ? Analytics::Social->LogEvent(name, *number)
               : Analytics::Social->LogEvent(name, parameters == nullptr ? GA::Parameters() : *parameters);
    }
}

}  // namespace

EventName::EventName(std::initializer_list<std::string_view> parts) {
    // Checked before the copy, which would otherwise write past the six places of the array.
    if (parts.size() > m_parts.size()) throw engine::Error("the name of an event has too many parts");
    std::ranges::copy(parts, m_parts.begin());
}

std::string EventName::Text() const {
    std::string text;
    // Unused places are empty views and add nothing, so {"HardScore:", reason} needs no count of
    // its parts.
    for (const std::string_view part : m_parts) text += part;
    return text;
}

bool GA::IsHeard() {
    return Analytics::IsHeard() || EventJournal::IsRead();
}
void GA::Init() {
    Analytics::Events->Start();
}
void GA::LogEvent(const EventName& name) {
    Report(name, std::monostate());
}
void GA::LogEvent(const EventName& name, int value) {
    Report(name, value);
}
void GA::LogEvent(const EventName& name, float value) {
    Report(name, value);
}
void GA::LogEvent(const EventName& name, const Parameters& parameters) {
    Report(name, parameters);
}
void GA::LogToEngine(const EventName& name) {
    // With the empty row neither the catalogue nor Hearers() is asked, so the name needs no entry.
    if (IsHeard()) TellEngine({}, name.Text(), std::monostate());
}

void GA::LogResource(Flow flow, const std::string& currency, float amount, const std::string& itemType,
                     const std::string& itemId) {
    // Spares putting the text together where nobody reads it; the service is told either way.
    if (EventJournal::IsRead())
        EventJournal::Note("resources", flow == Flow::Source ? "gain" : "spend",
                           currency + " " + TypeExtend::ToString(amount) + " " + itemType + " " + itemId);
    Analytics::Events->ResourceEvent(static_cast<int>(flow), currency, amount, itemType, itemId);
}

void GA::LogStage(Status status, const std::string& progression01, const std::string& progression02,
                  const std::string& progression03) {
    // With the setting off, not even the journal hears of it.
    if (!GameEnviroment::Instance().EnableGA) return;
    // Indexed by Status, which begins at 1, hence the empty first name. A new status needs a name
    // here, or at() throws.
    static constexpr std::array<const char*, 4> Names{"", "start", "complete", "fail"};
    if (EventJournal::IsRead())
        EventJournal::Note("progress", Names.at(static_cast<size_t>(status)),
                           progression01 + " " + progression02 + " " + progression03);
    Analytics::Events->ProgressionEvent(static_cast<int>(status), progression01, progression02, progression03);
}

void GA::LogPurchase(const EventAnalytics::Purchase& purchase) {
    if (!GameEnviroment::Instance().EnableGA) return;
    if (EventJournal::IsRead())
        EventJournal::Note("purchases", purchase.ItemId,
                           purchase.Currency + " " + std::to_string(purchase.Amount) + " " + purchase.ItemType + " " +
                               purchase.CartType);
    Analytics::Events->BusinessEvent(purchase);
}

void GA::ResetCustomDimensions() {
    if (!Analytics::IsHeard()) return;
    // The numbers are the places of the dimensions: 1 for the group, 2 for coins, 3 for stages.
    // They must not be swapped.
    Analytics::Events->SetCustomDimension(1, GlobalVars::ABTest != 0 ? "UserB" : "UserA");
    Analytics::Events->SetCustomDimension(2, CoinDimension(PlayerFacts::Current().Coins()));
    const std::string stage = StageDimension(PlayerFacts::Current().StageAvailableCount());
    // Outside stages 1 to 1320 there is no text, and the third dimension isn't touched.
    if (!stage.empty()) Analytics::Events->SetCustomDimension(3, stage);
}
