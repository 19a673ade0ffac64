/*
 * Lets a script choose how ads end. The driver hands the words after the command to Ads, which
 * looks the outcome up in its table and leaves it in LocalAds::Next.
 */
#include "app/AdsCommand.h"

#include "ads/LocalAds.h"
#include "app/OutcomeWord.h"
#include "engine/app/Driver.h"

namespace {

std::string Ads(engine::Driver::Words words) {
    using Outcome = LocalAds::Outcome;
    constexpr std::pair<std::string_view, Outcome> Outcomes[] = {
        {"watched", Outcome::Watched}, {"left", Outcome::Left},         {"late", Outcome::Late},
        {"silent", Outcome::Silent},   {"unclosed", Outcome::Unclosed}, {"none", Outcome::None}};
    // Tested before the word is read, so without local ads the script fails and Next stays
    // unchanged.
    if (GameEnviroment::Instance().ads.empty()) throw engine::Error("start with ads=local");
    LocalAds::Next = ReadOutcome(words, Outcomes);
    return {};
}

}  // namespace

void RegisterAdsCommand() {
    engine::Driver::Register("ads",
                             "ads OUTCOME                     of each ad, after start ads=local: watched, left, late "
                             "(begins after 12 s), silent (never begins), unclosed (its end is never told), none",
                             Ads);
}
