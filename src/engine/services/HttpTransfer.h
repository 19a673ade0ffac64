// One running request as the network's thread sees it; Http.cpp alone uses it.
#pragma once

#include <atomic>
#include <chrono>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include <curl/curl.h>

#include "engine/services/Http.h"

namespace engine {

// A web address in its parts; all empty where it isn't one.
struct HttpAddress {
    std::string Whole, Scheme, Host, Port;  // the whole one has its blanks and foreign letters encoded

    explicit HttpAddress(const std::string& address);
    bool IsWeb() const { return (Scheme == "http" || Scheme == "https") && !Host.empty(); }
    // Whether what was meant for this server may go to the other: the same one, or its encrypted side.
    bool Trusts(const HttpAddress& other) const;
};

struct HttpMethodNames {
    const char* Name;
    const char* Verb;
};
const HttpMethodNames& NamesOf(HttpMethod method);

// Header names ignore letter case.
bool IsSameHeader(std::string_view one, std::string_view other);

struct HttpTransfer {
    // On the main thread.
    static std::shared_ptr<HttpTransfer> Of(HttpRequest& request);
    void Complete();  // hands the outcome to the request
    const std::string& Address() const { return m_address; }
    void LoseAnswer() { m_state = RequestState::Error; }
    void GarbleAnswer() { m_answer.Data = "<html>Please log in to this network.</html>"; }

    // On the network's thread.
    void Start();           // its time begins to count
    bool AnswerFromDisk();  // answers whether it is over: it was a local file, or in the cache
    void Prepare();         // makes Curl ready to run
    // Takes the outcome of Curl. Answers whether the request is over; else it goes on at another address.
    bool Finish(CURLcode code);

    std::atomic<bool> Started = false;
    std::atomic<bool> Aborted = false;
    std::atomic<float> Progress = 0;
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> Curl{nullptr, curl_easy_cleanup};

private:
    template <typename Value>
    void Set(CURLoption option, Value value);
    void AddLine(const std::string& line);
    static size_t OnHeader(char* bytes, size_t, size_t size, void* self);
    static size_t OnData(char* bytes, size_t, size_t size, void* self);

    std::shared_ptr<HttpRequest> m_request;  // touched by the main thread only
    std::string m_address;
    HttpMethod m_method = HttpMethod::Get;
    HttpHeaders m_headers;
    std::string m_body;
    double m_connectTimeout = 0;
    double m_timeout = 0;
    size_t m_longestAnswer = 0;
    bool m_keepAlive = true;
    std::filesystem::path m_cacheFile;  // empty: no cache

    std::chrono::steady_clock::time_point m_deadline;
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> m_headerLines{nullptr, curl_slist_free_all};
    int m_redirections = 0;
    RequestState m_state = RequestState::Error;
    HttpAnswer m_answer;
};

}  // namespace engine
