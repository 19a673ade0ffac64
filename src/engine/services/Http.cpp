#include "engine/services/Http.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <thread>

#include <curl/curl.h>
#include <strings.h>

#include "engine/base/Errors.h"
#include "engine/services/Codec.h"
#include "engine/services/Files.h"
#include "engine/services/Jobs.h"

namespace engine {

namespace {

constexpr std::string_view LocalScheme = "file://";
constexpr int MostRedirections = 10;

struct MethodNames {
    const char* name;
    const char* verb;
};
constexpr MethodNames Methods[] = {{"Get", "GET"},     {"Head", "HEAD"},      {"Post", "POST"},
                                   {"Put", "PUT"},     {"Delete", "DELETE"},  {"Patch", "PATCH"},
                                   {"Merge", "MERGE"}, {"Options", "OPTIONS"}};

bool SameName(std::string_view one, std::string_view other) {
    return one.size() == other.size() && strncasecmp(one.data(), other.data(), one.size()) == 0;
}

// A web address in its parts; all empty where it isn't one.
struct AddressParts {
    std::string scheme, host, port;

    explicit AddressParts(const std::string& address) {
        const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
        if (curl_url_set(url.get(), CURLUPART_URL, address.c_str(), CURLU_URLENCODE) != CURLUE_OK) return;
        scheme = Part(url.get(), CURLUPART_SCHEME);
        host = Part(url.get(), CURLUPART_HOST);
        port = Part(url.get(), CURLUPART_PORT);
    }

    bool IsWeb() const { return (scheme == "http" || scheme == "https") && !host.empty(); }

    // Whether what was meant for this server may go to the other: the same one, or its encrypted side.
    bool Trusts(const AddressParts& other) const {
        if (host != other.host) return false;
        return (scheme == other.scheme && port == other.port) ||
               (scheme == "http" && port == "80" && other.scheme == "https" && other.port == "443");
    }

private:
    static std::string Part(CURLU* url, CURLUPart part) {
        char* text = nullptr;
        if (curl_url_get(url, part, &text, CURLU_DEFAULT_PORT) != CURLUE_OK) return {};
        const std::unique_ptr<char, decltype(&curl_free)> release(text, curl_free);
        return text;
    }
};

std::filesystem::path CacheFile(std::string_view address) {
    return Files::CacheFolder() / "pictures" / Codec::Md5(address);
}

// An entry is the content type's line, followed by the data.
std::optional<HttpAnswer> ReadCacheFile(const std::filesystem::path& file) {
    const std::optional<std::string> entry = Files::Read(file);
    const size_t line = entry ? entry->find('\n') : std::string::npos;
    if (line == std::string::npos) return std::nullopt;
    return HttpAnswer{200, "OK", {{"Content-Type", entry->substr(0, line)}}, entry->substr(line + 1)};
}

void WriteCacheFile(const std::filesystem::path& file, const HttpAnswer& answer) {
    if (answer.StatusCode != 200 || answer.Header("Cache-Control").find("no-store") != std::string::npos) return;
    Guard("picture cache", [&] { Files::Write(file, answer.Header("Content-Type") + "\n" + answer.Data); });
}

}  // namespace

// One running request as its thread sees it. The request itself stays on the main thread.
struct HttpTransfer {
    std::shared_ptr<HttpRequest> request;  // touched by the main thread only
    std::atomic<bool> started = false;
    std::atomic<bool> aborted = false;

    std::string address;
    HttpMethod method;
    HttpHeaders headers;
    std::string body;
    double connectTimeout, timeout;
    size_t longestAnswer;
    bool keepAlive;
    std::filesystem::path cacheFile;  // empty: no cache
    std::chrono::steady_clock::time_point deadline;

    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl{nullptr, curl_easy_cleanup};
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headerLines{nullptr, curl_slist_free_all};
    int redirections = 0;
    RequestState state = RequestState::Error;
    HttpAnswer answer;

    static std::shared_ptr<HttpTransfer> Of(HttpRequest& request) {
        auto transfer = std::make_shared<HttpTransfer>();
        transfer->address = request.m_address;
        transfer->method = request.m_method;
        transfer->headers = request.m_headers;
        transfer->body = request.Body;
        transfer->connectTimeout = request.ConnectTimeout;
        transfer->timeout = request.Timeout;
        transfer->longestAnswer = request.LongestAnswer;
        transfer->keepAlive = request.KeepAlive;
        if (request.UseCache && request.m_method == HttpMethod::Get && request.m_headers.empty())
            transfer->cacheFile = CacheFile(request.m_address);
        transfer->request = request.shared_from_this();
        request.m_transfer = transfer;
        return transfer;
    }

    // Hands the outcome to the request, on the main thread.
    void Complete() {
        const std::shared_ptr<HttpRequest> ended = std::move(request);
        ended->m_state = aborted ? RequestState::Aborted : state;
        ended->m_answer = std::move(answer);
        ended->m_transfer.reset();
        const HttpRequest::Completion completion = std::exchange(ended->m_completion, {});
        if (completion) Guard("HTTP completion", [&] { completion(*ended, ended->Answer()); });
    }

    // Answers without a server: a local file, or the cache.
    bool AnswerFromDisk() {
        if (address.starts_with(LocalScheme)) {
            const std::filesystem::path file = "/" + address.substr(address.find_first_not_of('/', LocalScheme.size()));
            if (std::filesystem::is_regular_file(file) && std::filesystem::file_size(file) <= longestAnswer) {
                answer = {200, "OK", {}, Files::Read(file).value()};
                state = RequestState::Finished;
            }
            return true;
        }
        if (cacheFile.empty()) return false;
        std::optional<HttpAnswer> cached = ReadCacheFile(cacheFile);
        if (!cached) return false;
        answer = std::move(*cached);
        state = RequestState::Finished;
        return true;
    }

    void Prepare() {
        answer = {};
        const double left = std::chrono::duration<double>(deadline - std::chrono::steady_clock::now()).count();
        curl.reset(curl_easy_init());
        if (!curl) throw Error("no HTTP client");
        Set(CURLOPT_URL, address.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_ACCEPT_ENCODING, "");
        Set(CURLOPT_CONNECTTIMEOUT_MS, Milliseconds(std::min(connectTimeout, left)));
        Set(CURLOPT_TIMEOUT_MS, Milliseconds(left));
        Set(CURLOPT_FORBID_REUSE, keepAlive ? 0L : 1L);
        Set(CURLOPT_PRIVATE, this);
        Set(CURLOPT_HEADERFUNCTION, &OnHeader);
        Set(CURLOPT_HEADERDATA, this);
        Set(CURLOPT_WRITEFUNCTION, &OnData);
        Set(CURLOPT_WRITEDATA, this);
        if (!body.empty() || method == HttpMethod::Post || method == HttpMethod::Put || method == HttpMethod::Patch) {
            Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
            Set(CURLOPT_POSTFIELDS, body.c_str());
        }
        if (method == HttpMethod::Head) Set(CURLOPT_NOBODY, 1L);
        Set(CURLOPT_CUSTOMREQUEST, Methods[static_cast<size_t>(method)].verb);
        headerLines.reset();
        AddLine("Expect:");  // no extra round trip before a body
        const bool typed = std::any_of(headers.begin(), headers.end(),
                                       [](const auto& header) { return SameName(header.first, "Content-Type"); });
        if (!typed) AddLine("Content-Type:");
        for (const auto& [name, value] : headers) AddLine(value.empty() ? name + ";" : name + ": " + value);
        Set(CURLOPT_HTTPHEADER, headerLines.get());
    }

    // Takes the outcome of the library. Answers whether the request is over; else it goes on at another address.
    bool Finish(CURLcode code) {
        if (code == CURLE_OPERATION_TIMEDOUT) {
            curl_off_t connected = 0;
            curl_easy_getinfo(curl.get(), CURLINFO_PRETRANSFER_TIME_T, &connected);
            state = connected > 0 ? RequestState::TimedOut : RequestState::ConnectionTimedOut;
        } else if (code == CURLE_OK) {
            char* redirection = nullptr;
            curl_easy_getinfo(curl.get(), CURLINFO_REDIRECT_URL, &redirection);
            const bool reading = method == HttpMethod::Get || method == HttpMethod::Head;
            if (redirection != nullptr && reading && redirections < MostRedirections) {
                ++redirections;
                const std::string next = redirection;
                if (!AddressParts(address).Trusts(AddressParts(next))) headers.clear();  // they may hold secrets
                address = next;
                return false;
            }
            state = RequestState::Finished;
            if (!cacheFile.empty()) WriteCacheFile(cacheFile, answer);
        }
        return true;
    }

private:
    static long Milliseconds(double seconds) { return std::max(1L, static_cast<long>(seconds * 1000)); }

    template <typename Value>
    void Set(CURLoption option, Value value) {
        if (curl_easy_setopt(curl.get(), option, value) != CURLE_OK) throw Error("the HTTP client refuses an option");
    }

    void AddLine(const std::string& line) {
        curl_slist* longer = curl_slist_append(headerLines.get(), line.c_str());
        if (longer == nullptr) throw std::bad_alloc();
        headerLines.release();
        headerLines.reset(longer);
    }

    static size_t OnHeader(char* bytes, size_t, size_t size, void* self) {
        HttpAnswer& answer = static_cast<HttpTransfer*>(self)->answer;
        std::string_view line(bytes, size);
        while (!line.empty() && (line.back() == '\r' || line.back() == '\n')) line.remove_suffix(1);
        if (line.starts_with("HTTP/")) {  // interim answers come before the real one
            answer.Headers.clear();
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

    static size_t OnData(char* bytes, size_t, size_t size, void* self) {
        HttpTransfer& transfer = *static_cast<HttpTransfer*>(self);
        if (transfer.answer.Data.size() + size > transfer.longestAnswer) return 0;  // ends it with an error
        transfer.answer.Data.append(bytes, size);
        return size;
    }
};

namespace {

using Transfer = std::shared_ptr<HttpTransfer>;

// The thread that talks to the servers.
class HttpThread {
public:
    HttpThread() : m_multi(curl_multi_init(), curl_multi_cleanup) {
        if (!m_multi) throw Error("no HTTP client");
        m_thread = std::jthread([this](std::stop_token stop) { Run(stop); });
    }
    ~HttpThread() {
        m_thread.request_stop();
        Wake();
    }

    void Add(Transfer transfer) {
        std::lock_guard lock(m_mutex);
        m_new.push_back(std::move(transfer));
        ++m_count;
        Wake();
    }

    void Wake() { curl_multi_wakeup(m_multi.get()); }

    std::vector<Transfer> TakeEnded() {
        std::lock_guard lock(m_mutex);
        return std::exchange(m_ended, {});
    }

    int Count() {
        std::lock_guard lock(m_mutex);
        return m_count;
    }

    bool Wait(double seconds) {
        std::unique_lock lock(m_mutex);
        return m_change.wait_for(lock, std::chrono::duration<double>(seconds), [&] { return m_count == 0; });
    }

private:
    void Run(const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            StartNew();
            int running = 0, messages = 0;
            curl_multi_perform(m_multi.get(), &running);
            while (const CURLMsg* message = curl_multi_info_read(m_multi.get(), &messages))
                if (message->msg == CURLMSG_DONE) OnDone(message->easy_handle, message->data.result);
            for (const Transfer& transfer : std::vector(m_running))
                if (transfer->aborted) End(transfer);
            curl_multi_poll(m_multi.get(), nullptr, 0, 1000, nullptr);
        }
        for (const Transfer& transfer : m_running) curl_multi_remove_handle(m_multi.get(), transfer->curl.get());
        // The requests themselves end on the main thread, with this object.
    }

    void StartNew() {
        std::vector<Transfer> started;
        {
            std::lock_guard lock(m_mutex);
            started.swap(m_new);
        }
        for (const Transfer& transfer : started) {
            transfer->started = true;
            transfer->deadline = std::chrono::steady_clock::now() +
                                 std::chrono::milliseconds(static_cast<int64_t>(transfer->timeout * 1000));
            bool over = true;
            Guard("HTTP request", [&] { over = transfer->AnswerFromDisk(); });
            if (over)
                End(transfer);
            else
                Begin(transfer);
        }
    }

    void Begin(const Transfer& transfer) {
        const bool begun = Guard("HTTP request", [&] {
            transfer->Prepare();
            if (curl_multi_add_handle(m_multi.get(), transfer->curl.get()) != CURLM_OK) throw Error("no HTTP client");
            m_running.push_back(transfer);
        });
        if (!begun) End(transfer);
    }

    void OnDone(CURL* curl, CURLcode code) {
        const auto found = std::find_if(m_running.begin(), m_running.end(),
                                        [&](const Transfer& transfer) { return transfer->curl.get() == curl; });
        if (found == m_running.end()) return;
        const Transfer transfer = *found;
        bool over = true;
        Guard("HTTP request", [&] { over = transfer->Finish(code); });
        if (over) {
            End(transfer);
        } else {
            curl_multi_remove_handle(m_multi.get(), curl);
            m_running.erase(found);
            Begin(transfer);
        }
    }

    void End(const Transfer& transfer) {
        if (const auto found = std::find(m_running.begin(), m_running.end(), transfer); found != m_running.end()) {
            curl_multi_remove_handle(m_multi.get(), transfer->curl.get());
            m_running.erase(found);
        }
        transfer->curl.reset();
        std::lock_guard lock(m_mutex);
        m_ended.push_back(transfer);
        --m_count;
        m_change.notify_all();
    }

    std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)> m_multi;
    std::vector<Transfer> m_running;  // the thread's own
    std::mutex m_mutex;
    std::condition_variable m_change;
    std::vector<Transfer> m_new, m_ended;
    int m_count = 0;
    std::jthread m_thread;
};

std::unique_ptr<HttpThread>& Thread() {
    static std::unique_ptr<HttpThread> thread;
    return thread;
}

void CheckHeader(std::string_view name, std::string_view value) {
    constexpr std::string_view Breaks("\r\n\0", 3);
    if (name.empty() || name.find_first_of(Breaks) != std::string_view::npos ||
        name.find_first_of(":; ") != std::string_view::npos || value.find_first_of(Breaks) != std::string_view::npos)
        throw Error("not a valid HTTP header");
}

}  // namespace

std::vector<std::string> HttpAnswer::HeaderValues(std::string_view name) const {
    std::vector<std::string> values;
    for (const auto& header : Headers)
        if (SameName(header.first, name)) values.push_back(header.second);
    return values;
}

std::string HttpAnswer::Header(std::string_view name) const {
    const std::vector<std::string> values = HeaderValues(name);
    return values.empty() ? std::string() : values.front();
}

HttpRequest::HttpRequest(std::string address, HttpMethod method, Completion completion)
    : m_address(std::move(address)), m_method(method), m_completion(std::move(completion)) {
    const bool local = m_address.starts_with("file:///") && m_method == HttpMethod::Get && !m_completion;
    if (!local && !AddressParts(m_address).IsWeb()) throw Error("not a web address");
}

HttpRequest::~HttpRequest() = default;

void HttpRequest::SetHeader(std::string_view name, std::string_view value) {
    CheckHeader(name, value);
    std::erase_if(m_headers, [&](const auto& header) { return SameName(header.first, name); });
    m_headers.emplace_back(name, value);
}

void HttpRequest::AddHeader(std::string_view name, std::string_view value) {
    CheckHeader(name, value);
    m_headers.emplace_back(name, value);
}

void HttpRequest::Send() {
    if (m_state != RequestState::Initial) throw Error("the request was sent already");
    if (!Thread()) Thread() = std::make_unique<HttpThread>();
    Thread()->Add(HttpTransfer::Of(*this));
    m_state = RequestState::Queued;
}

void HttpRequest::Abort() {
    const std::shared_ptr<HttpTransfer> transfer = m_transfer.lock();
    if (!transfer) return;
    transfer->aborted = true;
    if (Thread()) Thread()->Wake();
}

const char* HttpRequest::MethodName() const {
    return Methods[static_cast<size_t>(m_method)].name;
}

RequestState HttpRequest::State() const {
    const std::shared_ptr<HttpTransfer> transfer = m_transfer.lock();
    return transfer && transfer->started ? RequestState::Processing : m_state;
}

void Http::Pump() {
    if (!Thread()) return;
    for (const Transfer& transfer : Thread()->TakeEnded()) transfer->Complete();
}

int Http::Running() {
    return Thread() ? Thread()->Count() : 0;
}

bool Http::Wait(double seconds) {
    return !Thread() || Thread()->Wait(seconds);
}

void Http::Shutdown() {
    Thread().reset();
}

bool Http::IsCached(std::string_view address) {
    return Files::Exists(CacheFile(address));
}

std::optional<std::string> Http::ReadCached(std::string_view address) {
    std::optional<HttpAnswer> answer = ReadCacheFile(CacheFile(address));
    return answer ? std::optional(std::move(answer->Data)) : std::nullopt;
}

void Http::MaintainCache(double oldestDays, uint64_t mostBytes) {
    namespace fs = std::filesystem;
    const fs::path folder = CacheFile("").parent_path();
    Jobs::Run([=] {
        struct Entry {
            fs::path file;
            fs::file_time_type written;
            uint64_t size;
        };
        std::vector<Entry> entries;
        std::error_code missing;
        for (const fs::directory_entry& entry : fs::directory_iterator(folder, missing))
            if (entry.is_regular_file()) entries.push_back({entry.path(), entry.last_write_time(), entry.file_size()});
        std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.written > b.written; });
        const auto oldest =
            fs::file_time_type::clock::now() - std::chrono::duration_cast<fs::file_time_type::duration>(
                                                   std::chrono::duration<double, std::ratio<86400>>(oldestDays));
        uint64_t kept = 0;
        for (const Entry& entry : entries) {
            kept += entry.size;
            if (entry.written < oldest || kept > mostBytes) Files::Delete(entry.file);
        }
    });
}

}  // namespace engine
