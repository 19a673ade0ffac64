#include "app/ServerCommands.h"

#include "app/OutcomeWord.h"
#include "engine/app/Driver.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/services/Files.h"
#include "engine/services/Http.h"
#include "social/LocalPlatform.h"

namespace {

constexpr const char* ServerFile = "server.txt";

engine::HttpLine ReadLine(const std::vector<std::string>& words) {
    const std::string what = words.empty() ? "" : words[0], more = words.size() < 2 ? "" : words[1];
    engine::HttpLine line;
    if (what == "away")
        line.IsCut = true;
    else if (what == "slow")
        line.Delay = engine::ParseNumber<double>(more).value_or(5);
    else if (what == "babbles")
        line.IsGarbled = true;
    else if (what == "loses")
        line.Loses = more.empty() ? "/" : more;
    else if (what != "there")
        throw engine::Error("expected away, slow, babbles, loses or there");
    return line;
}

std::string Server(engine::Driver::Words words) {
    engine::Http::SetLine(ReadLine({words.begin(), words.end()}));
    std::string text;
    for (const std::string& word : words) text += word + " ";
    engine::Files::Write(engine::Files::ProfileFolder() / ServerFile, text);
    return {};
}

std::string Platform(engine::Driver::Words words) {
    using Outcome = LocalPlatform::Outcome;
    constexpr std::pair<std::string_view, Outcome> Outcomes[] = {{"succeeds", Outcome::Succeeds},
                                                                 {"cancelled", Outcome::Cancelled},
                                                                 {"fails", Outcome::Fails},
                                                                 {"silent", Outcome::Silent}};
    LocalPlatform::Next = ReadOutcome(words, Outcomes);
    return {};
}

}  // namespace

void RegisterServerCommands() {
    engine::Driver::Register("platform",
                             "platform OUTCOME                of a log-in to the social platform: succeeds, cancelled, "
                             "fails, silent",
                             Platform);
    engine::Driver::Register("server",
                             "server away                     as is the network; \"slow SECONDS\": answers come late; "
                             "\"babbles\": with nonsense; \"loses PART\": the next answer of an address with that part "
                             "is lost; \"there\": all is well again",
                             Server);
}

void RestoreServer(const std::filesystem::path& profile) {
    const std::optional<std::string> text = engine::Files::Read(profile / ServerFile);
    engine::Http::SetLine(text ? ReadLine(engine::Driver::SplitLine(*text)) : engine::HttpLine());
}
