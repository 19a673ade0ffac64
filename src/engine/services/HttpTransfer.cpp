/*
 * Runs one request on curl, apart from the object that its owner holds. Of copies the request's
 * settings on the sender's thread; the HTTP thread then calls Start, AnswerFromDisk and, where the
 * disk has no answer, Prepare. curl feeds OnHeader and OnData until Finish sets the state or asks
 * for another Prepare at a redirection's address. Complete moves state and answer back into the
 * request and runs its completion.
 */
#include "engine/services/HttpTransfer.h"

#include <algorithm>

#include <strings.h>

#include "engine/base/Errors.h"
#include "engine/services/Files.h"
#include "engine/services/HttpCache.h"

namespace engine {

namespace {

constexpr std::string_view LocalScheme = "file://";
constexpr int MostRedirections = 10;

std::string AddressPart(CURLU* url, CURLUPart part) {
    char* text = nullptr;
    if (curl_url_get(url, part, &text, CURLU_DEFAULT_PORT) != CURLUE_OK) return {};
    const std::unique_ptr<char, decltype(&curl_free)> release(text, curl_free);
    return text;
}

long Milliseconds(double seconds) {
    // At least 1, because curl takes 0 as its default instead of as no time. 2.5 seconds give
    // 2500; a deadline passed by 0.2 seconds gives 1.
    return std::max(1L, static_cast<long>(seconds * 1000));
}

}  // namespace

HttpAddress::HttpAddress(const std::string& address) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
    // An address that curl can't parse leaves the parts as they were initialized.
    if (curl_url_set(url.get(), CURLUPART_URL, address.c_str(), CURLU_URLENCODE) != CURLUE_OK) return;
    Whole = AddressPart(url.get(), CURLUPART_URL);
    Scheme = AddressPart(url.get(), CURLUPART_SCHEME);
    Host = AddressPart(url.get(), CURLUPART_HOST);
    Port = AddressPart(url.get(), CURLUPART_PORT);
}

// Whether headers meant for this address may go to the other. The host must be the same; the only
// change allowed is from http on port 80 to https on port 443, not back.
bool HttpAddress::Trusts(const HttpAddress& other) const {
    if (Host != other.Host) return false;
    return (Scheme == other.Scheme && Port == other.Port) ||
           (Scheme == "http" && Port == "80" && other.Scheme == "https" && other.Port == "443");
}

const HttpMethodNames& NamesOf(HttpMethod method) {
    // Indexed by the enum's value, so the order must match HttpMethod.
    static constexpr HttpMethodNames Names[] = {{"Get", "GET"},     {"Head", "HEAD"},      {"Post", "POST"},
                                                {"Put", "PUT"},     {"Delete", "DELETE"},  {"Patch", "PATCH"},
                                                {"Merge", "MERGE"}, {"Options", "OPTIONS"}};
    return Names[static_cast<size_t>(method)];
}

bool IsSameHeader(std::string_view one, std::string_view other) {
    // The sizes come first, since the views need not end in a zero that would stop strncasecmp.
    return one.size() == other.size() && strncasecmp(one.data(), other.data(), one.size()) == 0;
}

std::shared_ptr<HttpTransfer> HttpTransfer::Of(HttpRequest& request) {
    auto transfer = std::make_shared<HttpTransfer>();
    transfer->m_address = request.m_address;
    transfer->m_method = request.m_method;
    transfer->m_headers = request.m_headers;
    // A copy, so changes to the request after Send don't touch the running transfer.
    transfer->m_body = request.Body;
    transfer->m_connectTimeout = request.ConnectTimeout;
    transfer->m_timeout = request.Timeout;
    transfer->m_longestAnswer = request.LongestAnswer;
    transfer->m_keepAlive = request.KeepAlive;
    // Headers could change what the server answers, and the entry is found by address alone. The
    // path stays that of the first address, even after a redirection.
    if (request.UseCache && request.m_method == HttpMethod::Get && request.m_headers.empty())
        transfer->m_cacheFile = HttpCache::FileOf(request.m_address);
    // Keeps the request alive until Complete, even if its owner lets go. The way back is a weak
    // pointer, so the two don't hold each other forever.
    transfer->m_request = request.shared_from_this();
    request.m_transfer = transfer;
    return transfer;
}

void HttpTransfer::Complete() {
    const std::shared_ptr<HttpRequest> ended = std::move(m_request);
    ended->m_state = Aborted ? RequestState::Aborted : m_state;
    ended->m_answer = std::move(m_answer);
    // Comes before the completion, so that State there gives the final state rather than
    // Processing.
    ended->m_transfer.reset();
    // Taken out of the request, so that it runs once and what it captured is freed, even where
    // that is the request itself.
    const HttpRequest::Completion completion = std::exchange(ended->m_completion, {});
    if (completion) Guard("HTTP completion", [&] { completion(*ended, ended->Answer()); });
}

void HttpTransfer::Start() {
    Started = true;
    // Set once, when the thread takes the transfer up; all redirections share it.
    m_deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(Milliseconds(m_timeout));
}

bool HttpTransfer::AnswerFromDisk() {
    std::optional<HttpAnswer> found;
    if (m_address.starts_with(LocalScheme)) {
        const std::filesystem::path file = "/" + m_address.substr(m_address.find_first_not_of('/', LocalScheme.size()));
        if (std::filesystem::is_regular_file(file) && std::filesystem::file_size(file) <= m_longestAnswer)
            found = {200, "OK", {}, Files::ReadExisting(file)};
    } else if (!m_cacheFile.empty()) {
        found = HttpCache::ReadFile(m_cacheFile);
    }
    if (found) {
        m_answer = std::move(*found);
        m_state = RequestState::Finished;
    }
    // A local address is over even when nothing was found, so it never reaches curl.
    return found || m_address.starts_with(LocalScheme);
}

void HttpTransfer::Prepare() {
    // After 45 of 60 seconds, 15 are left for the next round, and a connect timeout of 20 shrinks
    // to 15.
    const double left = std::chrono::duration<double>(m_deadline - std::chrono::steady_clock::now()).count();
    const HttpAddress address(m_address);
    // Drops the headers and body of a redirection's answer.
    m_answer = {};
    Curl.reset(curl_easy_init());
    if (!Curl) throw Error("no HTTP client");
    Set(CURLOPT_URL, address.Whole.c_str());
    // Holds for redirections too, since each goes through here.
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    // Without this, curl may use signals for timeouts, which doesn't suit a program with threads.
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_QUICK_EXIT, 1L);  // nothing waits for a name server that doesn't answer
    Set(CURLOPT_ACCEPT_ENCODING, "");
    Set(CURLOPT_CONNECTTIMEOUT_MS, Milliseconds(std::min(m_connectTimeout, left)));
    Set(CURLOPT_TIMEOUT_MS, Milliseconds(left));
    // A proxy knows another machine under these names.
    if (address.Host == "127.0.0.1" || address.Host == "localhost") Set(CURLOPT_PROXY, "");
    Set(CURLOPT_FORBID_REUSE, m_keepAlive ? 0L : 1L);
    Set(CURLOPT_HEADERFUNCTION, &OnHeader);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_WRITEFUNCTION, &OnData);
    Set(CURLOPT_WRITEDATA, this);
    const bool carries = m_method == HttpMethod::Post || m_method == HttpMethod::Put || m_method == HttpMethod::Patch;
    // Post, Put and Patch state a length even for an empty body.
    if (carries || !m_body.empty()) {
        Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(m_body.size()));
        // curl doesn't copy these bytes; m_body must stay unchanged while the handle is in use.
        Set(CURLOPT_POSTFIELDS, m_body.c_str());
    }
    if (m_method == HttpMethod::Head) Set(CURLOPT_NOBODY, 1L);
    // Replaces the verb that the options above imply, such as POST for a body, and leaves the rest
    // of their effect.
    Set(CURLOPT_CUSTOMREQUEST, NamesOf(m_method).Verb);

    // The handle that used the old list was replaced above, so the list can go.
    m_headerLines.reset();
    AddLine("Expect:");  // no extra round trip before a body
    const bool typed = std::any_of(m_headers.begin(), m_headers.end(),
                                   [](const auto& header) { return IsSameHeader(header.first, "Content-Type"); });
    // A name with a colon and no value removes curl's own header, here the form type that it gives
    // to bodies.
    if (!typed) AddLine("Content-Type:");
    // curl sends an empty header only when it is written with a semicolon: "X-A;" goes out as
    // "X-A:".
    for (const auto& [name, value] : m_headers) AddLine(value.empty() ? name + ";" : name + ": " + value);
    Set(CURLOPT_HTTPHEADER, m_headerLines.get());
}

bool HttpTransfer::Finish(CURLcode code) {
    if (code == CURLE_OPERATION_TIMEDOUT) {
        curl_off_t connected = 0;
        curl_easy_getinfo(Curl.get(), CURLINFO_PRETRANSFER_TIME_T, &connected);
        // The time is above 0 once the connection stood and the transfer could begin.
        m_state = connected > 0 ? RequestState::TimedOut : RequestState::ConnectionTimedOut;
    }
    if (code != CURLE_OK) return true;

    char* redirection = nullptr;
    curl_easy_getinfo(Curl.get(), CURLINFO_REDIRECT_URL, &redirection);
    const bool reads = m_method == HttpMethod::Get || m_method == HttpMethod::Head;
    // Only reading requests are followed. For others, or after ten redirections, the redirecting
    // answer itself is the result.
    if (redirection != nullptr && reads && m_redirections < MostRedirections) {
        ++m_redirections;
        // Copied, because the text belongs to the handle that the next Prepare replaces.
        const std::string next = redirection;
        if (!HttpAddress(m_address).Trusts(HttpAddress(next))) m_headers.clear();  // they may hold secrets
        m_address = next;
        return false;
    }
    m_state = RequestState::Finished;
    if (!m_cacheFile.empty()) HttpCache::WriteFile(m_cacheFile, m_answer);
    return true;
}

template <typename Value>
void HttpTransfer::Set(CURLoption option, Value value) {
    if (curl_easy_setopt(Curl.get(), option, value) != CURLE_OK) throw Error("the HTTP client refuses an option");
}

void HttpTransfer::AddLine(const std::string& line) {
    curl_slist* longer = curl_slist_append(m_headerLines.get(), line.c_str());
    if (longer == nullptr) throw std::bad_alloc();
    // The longer list begins with the same node, so the old pointer is released first; a plain
    // reset would free the list just extended. When appending fails, the old list stays owned.
    m_headerLines.release();
    m_headerLines.reset(longer);
}

// curl calls it once for each header line; a result other than the size would end the transfer.
size_t HttpTransfer::OnHeader(char* bytes, size_t, size_t size, void* self) {
    HttpAnswer& answer = static_cast<HttpTransfer*>(self)->m_answer;
    std::string_view line(bytes, size);
    while (!line.empty() && (line.back() == '\r' || line.back() == '\n')) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) {  // interim answers come before the real one
        answer.Headers.clear();
        // In "HTTP/1.1 404 Not Found" the space is at 8, atoi reads 404 after it, and the message
        // starts behind the space at 12.
        const size_t code = std::min(line.find(' '), line.size());
        answer.StatusCode = std::atoi(std::string(line.substr(code)).c_str());
        const size_t message = line.find(' ', code + 1);
        answer.Message = message == std::string_view::npos ? "" : line.substr(message + 1);
    } else if (const size_t colon = line.find(':'); colon != std::string_view::npos) {
        const size_t value = std::min(line.find_first_not_of(" \t", colon + 1), line.size());
        answer.Headers.emplace_back(line.substr(0, colon), line.substr(value));
    }
    return size;
}

size_t HttpTransfer::OnData(char* bytes, size_t, size_t size, void* self) {
    HttpTransfer& transfer = *static_cast<HttpTransfer*>(self);
    if (transfer.m_answer.Data.size() + size > transfer.m_longestAnswer) return 0;  // ends it with an error
    transfer.m_answer.Data.append(bytes, size);
    curl_off_t length = 0, arrived = 0;
    curl_easy_getinfo(transfer.Curl.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    curl_easy_getinfo(transfer.Curl.get(), CURLINFO_SIZE_DOWNLOAD_T, &arrived);
    // 250 of 1000 bytes give 0.25. Without a known length the progress stays as it is.
    if (length > 0) transfer.Progress = std::min(static_cast<float>(arrived) / static_cast<float>(length), 1.0f);
    return size;
}

}  // namespace engine
