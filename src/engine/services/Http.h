// Requests to web servers. They run on a thread of their own and end on the main thread:
//
//     auto request = std::make_shared<HttpRequest>(address, HttpMethod::Post,
//                                                  [](HttpRequest& request, const HttpAnswer* answer) { ... });
//     request->SetHeader("Content-Type", "application/json");
//     request->Body = PrintJson(document);
//     request->Send();
//
// Certificates are always verified. Nothing here writes addresses, headers or bodies to the log.
#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Life.h"

namespace engine {

enum class RequestState { Initial, Queued, Processing, Finished, Error, Aborted, ConnectionTimedOut, TimedOut };
enum class HttpMethod { Get, Head, Post, Put, Delete, Patch, Merge, Options };

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;

// What a server answered, whether it was content or not.
struct HttpAnswer {
    int StatusCode = 0;
    std::string Message;  // the words after the code, such as "Not Found"; newer servers send none
    HttpHeaders Headers;
    std::string Data;  // bytes or text

    bool Success() const { return (StatusCode >= 200 && StatusCode < 300) || StatusCode == 304; }
    // The header's values in their order; letter case is ignored.
    std::vector<std::string> HeaderValues(std::string_view name) const;
    // The first of them, or an empty text.
    std::string Header(std::string_view name) const;
    // A network answers with its own page until its user has logged in there, and so does a proxy that has no answer.
    bool IsPage() const;
};

struct HttpTransfer;

class HttpRequest : public std::enable_shared_from_this<HttpRequest> {
public:
    // The answer is null unless the state is Finished.
    using Completion = Callback<void(HttpRequest& request, const HttpAnswer* answer)>;

    // Throws unless the address is a whole http or https one. A request without completion is polled; it can also read
    // a local file, at "file:///" and the file's path as it is.
    explicit HttpRequest(std::string address, HttpMethod method = HttpMethod::Get, Completion completion = {});
    ~HttpRequest();

    // Replaces all earlier values, or adds a further one. A text that would break out of its header line throws.
    void SetHeader(std::string_view name, std::string_view value);
    void AddHeader(std::string_view name, std::string_view value);

    std::string Body;
    double ConnectTimeout = 20;  // seconds of real time
    double Timeout = 60;         // for the whole request
    size_t LongestAnswer = size_t{64} << 20;
    bool KeepAlive = true;
    // For pictures: a GET without headers of its own is answered from the disk when it was answered before, until
    // HttpCache::Maintain removes it.
    bool UseCache = false;

    // Starts the request, once. The completion runs exactly once, in a later Http::Pump, whatever happens.
    void Send();
    // Ends it soon, with the state Aborted; the completion still comes.
    void Abort();

    const std::string& Address() const { return m_address; }
    HttpMethod Method() const { return m_method; }
    const char* MethodName() const;  // "Get", "Post" and so on
    RequestState State() const;
    bool Ended() const { return State() >= RequestState::Finished; }
    // The part of the answer that has arrived, from 0 to 1; 0 where its length isn't known.
    float Progress() const;
    const HttpAnswer* Answer() const { return m_state == RequestState::Finished ? &m_answer : nullptr; }

private:
    friend struct HttpTransfer;
    std::string m_address;
    HttpMethod m_method;
    Completion m_completion;
    HttpHeaders m_headers;
    RequestState m_state = RequestState::Initial;
    HttpAnswer m_answer;
    std::weak_ptr<HttpTransfer> m_transfer;  // while it runs
};

// The way to all servers. Tests make it worse.
struct HttpLine {
    bool IsCut = false;      // no request gets there
    double Delay = 0;        // seconds of engine time for which an answer is on its way
    bool IsGarbled = false;  // answers arrive as nonsense
    std::string Loses;       // the next answer of an address with this in it doesn't arrive
};

namespace Http {

void SetLine(HttpLine line);

// Ends the requests that have been answered, and runs their completions. The main loop calls it once a frame.
void Pump();
// Requests that still wait for their server.
int Running();
// Waits, at most so many seconds of real time, until there is none. Answers whether there is none.
bool Wait(double seconds);
// The end of the program: drops all requests without their completions.
void Shutdown();

}  // namespace Http

}  // namespace engine
