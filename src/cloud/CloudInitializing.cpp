#include "cloud/CloudInitializing.h"

#include <algorithm>

#include "cloud/CloudLog.h"
#include "cloud/CloudRequestState.h"
#include "cloud/LocalServer.h"
#include "core/GameEnviroment.h"
#include "engine/base/Time.h"

namespace {

// The names under which a title has the sites' addresses. Some sites share one.
struct Address {
    std::string_view Site;
    const char* OfKii;
    const char* OfHestor;
};
constexpr Address Addresses[] = {
    {"us", "Kii us", "Hestor international"},    {"jp", "Kii jp", "Hestor international"},
    {"sg", "Kii sg", "Hestor international"},    {"cn", "Kii cn", "Hestor china"},
    {"cn3", "Kii cn3", "Hestor china"},          {"bj", nullptr, "Hestor beijing"},
    {"us_tundrel", nullptr, "Hestor publisher"},
};

std::string ToLower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return text;
}

std::string Join(std::initializer_list<std::string_view> parts) {
    std::string line = "[Cloud] " + engine::Time::UtcNow().Format("MM/dd/yyyy HH:mm:ss") + "  ";
    for (const std::string_view part : parts) line += part;
    return line;
}

}  // namespace

void CloudInitializing::OnCreate() {
    const GameEnviroment& build = GameEnviroment::Instance();
    Instance = engine::Ref<CloudInitializing>(this);
    AppID = build.CloudAppID;
    AppKey = build.CloudAppKey;
    Site = build.CloudSite;
    IsDebug = build.CloudIsDebug;
    ServerType = build.CloudServerType;
    if (!build.OffLineMode && ServerType != CloudServerType::None) Url = GetUrlByServerType(ServerType);
}

std::string CloudInitializing::KeyHere(std::string_view key) const {
    return std::string(key) + " " + (LocalServer::IsAt(Url + "/") ? "local" : Url);
}

std::string CloudInitializing::GetUrlByServerType(CloudServerType type) const {
    if (const std::string& server = GameEnviroment::Instance().CloudServer; !server.empty()) return server;
    const auto site = std::ranges::find(Addresses, ToLower(Site), &Address::Site);
    if (site == std::end(Addresses)) return "";
    const char* name = type == CloudServerType::Kii ? site->OfKii : site->OfHestor;
    if (name == nullptr) return "";
    const std::string address = GameEnviroment::Instance().CloudAddresses.GetOr(name);
    return address.empty() ? LocalServer::Address() : address;
}

void CloudInitializing::Log(const CloudRequestState& state) const {
    using State = engine::RequestState;
    const std::string code = std::to_string(state.ResponseCode);
    // The two texts may hold secrets.
    const std::string request = state.IsSecret ? "" : state.RequestData, answer = state.IsSecret ? "" : state.DataText;
    const auto warn = [&](const char* words) {
        CloudLog::LogWarning(Join({state.Message, "  ", state.Method, " code:", code, "  ", state.Url, words}));
    };
    switch (state.State) {
        case State::Finished:
            if (state.ResponseSuccess)
                CloudLog::Log(
                    Join({state.Method, " code:", code, "  ", state.Url, "\r\n", request, "\r\nResponse\r\n", answer}));
            else if (state.ResponseCode != CloudRequestState::Missing && state.ResponseCode != CloudRequestState::Taken)
                CloudLog::Log(
                    Join({state.Message, " code:", code, "  ", state.Method, " ", state.Url,
                          "\r\n server response faile! server code:", code, "\r\n", answer, "\r\n", request}));
            break;
        case State::Error:
            return warn("\r\n request error!");
        case State::Aborted:
            return warn("\r\n request cancel!");
        case State::ConnectionTimedOut:
            return warn("\r\n connect to server timeout!");
        case State::TimedOut:
            return CloudLog::LogWarning(
                Join({state.Message, " code:", code, "  ", state.Method, " ", state.Url, "\r\n request timeout!"}));
        default:
            break;
    }
}
