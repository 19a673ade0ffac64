#include "notices/GDPRManager.h"

#include <algorithm>
#include <functional>

#include "core/GameEnviroment.h"
#include "core/LogOut.h"
#include "engine/base/Text.h"
#include "engine/services/Http.h"
#include "engine/services/Json.h"

namespace {

Stored<bool> s_isInUnion{LogOut::Keeps("GDPRUser")};

// As the service of the countries writes them.
constexpr std::string_view Union[] = {"AT",  "BE",  "BG",  "CY",  "CRO", "CZE", "DEN", "EST", "FIN", "FRA",
                                      "GER", "GRE", "HUN", "IRL", "ITA", "LAT", "LTU", "LUX", "MLT", "NED",
                                      "POL", "POR", "ROM", "SVK", "SLO", "ESP", "SWE", "GBR"};

void Ask(const std::string& address, std::function<void(const std::string& answer)> take) {
    const auto answered = [take = std::move(take)](engine::HttpRequest&, const engine::HttpAnswer* answer) {
        if (answer != nullptr && answer->Success()) take(answer->Data);
    };
    std::make_shared<engine::HttpRequest>(address, engine::HttpMethod::Get, engine::Free(answered))->Send();
}

// "203.0.113.7", or one of the longer kind.
bool IsNetAddress(std::string_view text) {
    constexpr size_t Longest = 45;
    return !text.empty() && text.size() <= Longest && text.find_first_not_of("0123456789abcdefABCDEF.:") == text.npos;
}

void TakeCountry(const std::string& answer) {
    const engine::Json document = engine::ParseJson(answer);
    const engine::Json* data = engine::FindMember(document, "data");
    if (data == nullptr) return;
    const auto country = engine::GetMember<std::string>(*data, "country_id");
    if (std::ranges::find(Union, country) != std::end(Union)) s_isInUnion = true;
}

}  // namespace

bool GDPRManager::IsEuropn() {
    return s_isInUnion;
}

void GDPRManager::CheckUserIsEuropn() {
    const GameEnviroment& build = GameEnviroment::Instance();
    if (IsEuropn() || build.AddressLookup.empty() || build.CountryLookup.empty()) return;
    Ask(build.AddressLookup, [countries = build.CountryLookup](const std::string& answer) {
        const std::string address(engine::Trim(answer));
        if (IsNetAddress(address)) Ask(countries + "/service/getIpInfo.php?ip=" + address, TakeCountry);
    });
}
