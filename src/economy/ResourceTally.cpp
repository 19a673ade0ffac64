/*
 * Gathers amounts per source and kind in two maps, one for gains and one for spending, and turns
 * them into analytics events when Submit is called. A counter of additions lets Submit return
 * early when nothing was added.
 */
#include "economy/ResourceTally.h"

void ResourceTally::Add(GA::Flow flow, int amount, const std::string& source, int kind) {
    if (source.empty()) return;
    ++m_analyticsCounter;
    (flow == GA::Flow::Source ? m_get : m_consume)[source][kind] += amount;
}

bool ResourceTally::Submit() {
    if (m_analyticsCounter < 1) return false;
    Submit(GA::Flow::Sink, m_consume);
    Submit(GA::Flow::Source, m_get);
    m_analyticsCounter = 0;
    return true;
}

void ResourceTally::Submit(GA::Flow flow, Sums& sums) const {
    const std::string verb = flow == GA::Flow::Source ? "Get" : "Consume";
    const bool isHeard = GA::IsHeard();
    for (auto& [source, kinds] : sums)
        for (auto& [kind, sum] : kinds) {
            // While analytics isn't listening, the sums are dropped, not saved for later.
            if (!isHeard) sum = 0;
            // A sum below 1 is skipped without being reset, so a negative one carries over: -3 now
            // and +5 later are reported as 2.
            if (sum < 1) continue;
            const Names names = m_names(kind);
            const float amount = static_cast<float>(sum);
            GA::LogResource(flow, names.Currency, amount, source, names.ItemId);
            if (names.DesignEvents) {
                for (const std::string& of : {source, std::string("Total")})
                    GA::LogEvent({"GameResources:", verb, ":", names.Currency, ":", of}, amount);
            }
            if (names.AppType)
                GA::LogEvent({"Resources", verb}, {{"Type", *names.AppType}, {"Source", source}, {"Num", sum}});
            sum = 0;
        }
}
