/*
 * Passes named events and purchases on to the install service and notes them in the event journal.
 * The build settings turn an event's name into a token; without one the service is told nothing.
 */
#include "core/Attribution.h"

#include "core/Analytics.h"
#include "core/EventCatalogue.h"
#include "core/EventJournal.h"
#include "core/GameEnviroment.h"
#include "core/TypeExtend.h"

namespace {

// Null where the title doesn't count the event.
const std::string* TokenOf(const std::string& event) {
    return GameEnviroment::Instance().AttributionTokens.TryGet(event);
}

}  // namespace

bool Attribution::IsOrganic(std::string_view referrer) {
    // The pair may stand anywhere in the text, but only in this order. An empty referrer doesn't
    // count as organic.
    return referrer.find("utm_source=google-play&utm_medium=organic") != referrer.npos;
}

void Attribution::Start() {
    const GameEnviroment& build = GameEnviroment::Instance();
    Analytics::Installs->Start(build.AttributionAppToken, build.AttributionProductionMode);
}

void Attribution::Track(const std::string& event) {
    // The note doesn't depend on a token, so the journal also shows events that this title doesn't
    // count, provided the catalogue lists them for this service.
    if (EventJournal::IsRead() && EventCatalogue::Find(event, Hearer::Installs) != nullptr)
        EventJournal::Note("installs", event);
    if (const std::string* token = TokenOf(event)) Analytics::Installs->TrackEvent(*token);
}

void Attribution::TrackRevenue(const std::string& event, float price) {
    // Unlike Track, this asks neither whether the journal is read nor whether the catalogue has
    // the event.
    EventJournal::Note("installs", event, TypeExtend::ToString(price) + " USD");
    if (const std::string* token = TokenOf(event)) Analytics::Installs->TrackRevenue(*token, price, "USD");
}
