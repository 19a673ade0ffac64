/*
 * Asks a social platform over HTTP whose token it is. OwnerOf goes through IdFrom twice: first for
 * the game that the token was given to, then, only where that is m_app, for the person. A refused
 * token gives an empty id, while a platform that is silent, broken or makes no sense throws a
 * Refusal, so callers can tell a bad token from an outage.
 */
#include "server/SocialPlatform.h"

#include <memory>

#include <curl/curl.h>

#include "engine/services/Json.h"
#include "server/Request.h"

namespace server {

namespace {

// For one request as a whole. OwnerOf makes up to two, so it may take about six seconds.
constexpr long MostSeconds = 3;
constexpr size_t LongestAnswer = 64 << 10;

[[noreturn]] void RefuseWithout() {
    throw Refusal(Refusal::Reason::Away, "the social platform doesn't answer");
}

// libcurl calls this for each piece that arrives. Taking fewer bytes than it was given makes the
// transfer fail, so an answer over 64 KiB ends in RefuseWithout.
size_t Collect(const char* bytes, size_t, size_t size, void* answer) {
    std::string& text = *static_cast<std::string*>(answer);
    if (text.size() + size > LongestAnswer) return 0;
    text.append(bytes, size);
    return size;
}

}  // namespace

DistantPlatform::DistantPlatform(std::string address, std::string app)
    : m_address(std::move(address)), m_app(std::move(app)) {
    curl_global_init(CURL_GLOBAL_DEFAULT);
}

std::string DistantPlatform::OwnerOf(const std::string& token) const {
    return IdFrom("app?fields=id", token) == m_app ? IdFrom("me?fields=id", token) : "";
}

std::string DistantPlatform::IdFrom(const std::string& path, const std::string& token) const {
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> request(curl_easy_init(), curl_easy_cleanup);
    std::string answer;
    const std::string address = m_address + path;
    curl_easy_setopt(request.get(), CURLOPT_URL, address.c_str());
    curl_easy_setopt(request.get(), CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(request.get(), CURLOPT_HTTPAUTH, CURLAUTH_BEARER);
    curl_easy_setopt(request.get(), CURLOPT_XOAUTH2_BEARER, token.c_str());
    curl_easy_setopt(request.get(), CURLOPT_TIMEOUT, MostSeconds);
    // Without it, libcurl may use signals for its timeouts, which doesn't go with several threads.
    curl_easy_setopt(request.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request.get(), CURLOPT_WRITEFUNCTION, Collect);
    curl_easy_setopt(request.get(), CURLOPT_WRITEDATA, &answer);
    long code = 0;
    if (curl_easy_perform(request.get()) != CURLE_OK) RefuseWithout();
    curl_easy_getinfo(request.get(), CURLINFO_RESPONSE_CODE, &code);
    if (code >= 500) RefuseWithout();
    // Redirects aren't followed, so a 302 counts as a refusal, just like a 401.
    if (code != 200) return "";
    try {
        return engine::GetMember<std::string>(engine::ParseJson(answer), "id");
    } catch (const engine::JsonError&) {  // somebody else answers in its place
        RefuseWithout();
    }
}

}  // namespace server
