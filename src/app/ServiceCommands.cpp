#include "app/ServiceCommands.h"

#include <mutex>

#include "app/OutcomeWord.h"
#include "core/GameEnviroment.h"
#include "engine/app/Driver.h"
#include "engine/base/Errors.h"
#include "engine/services/Codec.h"
#include "engine/services/Json.h"
#include "notices/GDPRManager.h"
#include "notices/InstallTracker.h"
#include "server/HttpServer.h"
#include "server/LoopbackSocket.h"

namespace {

constexpr const char *User = "writer", *Password = "secret";

// One web server plays them all.
class Services {
public:
    enum class Desk { Takes, Refuses };

    static Services& Instance() {
        static Services services;
        return services;
    }

    std::string Address() const { return "http://127.0.0.1:" + std::to_string(m_socket.Port()); }
    void SetDesk(Desk desk) {
        const std::lock_guard lock(m_mutex);
        m_desk = desk;
    }
    void SetCountry(const std::string& country) {
        const std::lock_guard lock(m_mutex);
        m_country = country;
    }
    std::vector<std::string> TakeTickets() {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_tickets, {});
    }

private:
    server::HttpReply Answer(const server::HttpCall& call) {
        const std::lock_guard lock(m_mutex);
        const std::string& page = call.Path.empty() ? "" : call.Path.back();
        if (page == "address") return {.Body = "203.0.113.7\n"};
        if (page == "getIpInfo.php")
            return {.Body = engine::PrintJson({{"code", 0}, {"data", {{"country_id", m_country}}}})};
        const std::string account = engine::Codec::ToBase64(std::string(User) + ":" + Password);
        if (page != "tickets.json" || call.Method != "POST") return {.Code = 404};
        if (call.Header("Authorization") != "Basic " + account) return {.Code = 401};
        if (m_desk == Desk::Refuses) return {.Code = 422};
        m_tickets.push_back(Describe(engine::ParseJson(call.Body).at("ticket")));
        return {.Code = 201};
    }

    static std::string Describe(const engine::Json& ticket) {
        return ticket.at("subject").get<std::string>() + "\n" + engine::PrintJson(ticket.at("collaborators")) + "\n" +
               ticket.at("comment").at("html_body").get<std::string>();
    }

    std::mutex m_mutex;
    Desk m_desk = Desk::Takes;
    std::string m_country;
    std::vector<std::string> m_tickets;
    server::LoopbackSocket m_socket{0};
    server::HttpServer m_server{m_socket.Descriptor(), 1,
                                [this](const server::HttpCall& call) { return Answer(call); }};
};

std::string OpenDesk(engine::Driver::Words words) {
    constexpr std::pair<std::string_view, Services::Desk> Outcomes[] = {{"takes", Services::Desk::Takes},
                                                                        {"refuses", Services::Desk::Refuses}};
    Services::Instance().SetDesk(ReadOutcome(words, Outcomes));
    GameEnviroment& build = GameEnviroment::Instance();
    build.HelpDesk = Services::Instance().Address();
    build.HelpDeskTitle = "Dunmarra";
    build.HelpDeskUser = User;
    build.HelpDeskPassword = Password;
    return {};
}

std::string TellTicket(engine::Driver::Words words) {
    const std::vector<std::string> tickets = Services::Instance().TakeTickets();
    std::string text;
    for (const std::string& ticket : tickets) text += "\n" + ticket;
    if (!words.empty() && tickets.size() != 1)
        throw engine::Error("there are " + std::to_string(tickets.size()) + " tickets" + text);
    for (const std::string& part : words)
        if (text.find(part) == text.npos) throw engine::Error(part + " isn't in the ticket" + text);
    return text;
}

std::string LiveIn(engine::Driver::Words words) {
    if (words.size() != 1) throw engine::Error("expected a country, such as FRA");
    Services::Instance().SetCountry(words[0]);
    GameEnviroment& build = GameEnviroment::Instance();
    build.AddressLookup = Services::Instance().Address() + "/address";
    build.CountryLookup = Services::Instance().Address();
    GDPRManager::CheckUserIsEuropn();
    return {};
}

class ScriptedReferrer : public InstallReferrer {
public:
    void StartTrackUser(Answer answer) override { answer(Text); }
    std::string Text;
};

std::string ComeFrom(engine::Driver::Words words) {
    if (words.size() != 1) throw engine::Error("expected a text, such as utm_source=friend&utm_campaign=spring");
    static ScriptedReferrer store;
    store.Text = words[0];
    store.Take();
    InstallTracker::Init();
    return {};
}

}  // namespace

void RegisterServiceCommands() {
    engine::Driver::Register(
        "desk",
        "desk OUTCOME                    of letters to the help desk, which the title has from now "
        "on: takes, refuses",
        OpenDesk);
    engine::Driver::Register("ticket",
                             "ticket [TEXT …]                 the letters that came there since the last time; fails "
                             "unless it is one, with these texts",
                             TellTicket);
    engine::Driver::Register(
        "country", "country CODE                    where the player's address is found to be, such as FRA", LiveIn);
    engine::Driver::Register("referrer",
                             "referrer TEXT                   what the store tells of this install: "
                             "utm_source=…&utm_campaign=…",
                             ComeFrom);
}
