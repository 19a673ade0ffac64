// Takes requests from a listening socket and answers them on a pool of threads.
#pragma once

#include <functional>
#include <future>
#include <memory>
#include <string>
#include <vector>

#include "server/LongTasks.h"

struct MHD_Connection;
struct MHD_Daemon;

namespace server {

// A request as it came over the network.
class HttpCall {
public:
    std::string Method;
    std::vector<std::string> Path;  // its parts, without percent signs
    std::string Body;

    // Empty where there is none.
    std::string Header(const char* name) const;

    // What takes long waits for somebody elsewhere, or calculates much.
    enum class Long { Waiting, Calculating };
    // Does it, once for each request, and answers or throws what comes of it. No other request waits for that: the call
    // ends the handler, which runs anew from its start when it is done. Before the task takes a place in the queue,
    // `admit` may refuse it one.
    std::string Await(Long kind, std::function<std::string()> task, const std::function<void()>& admit) const;

private:
    friend class HttpServer;
    struct Awaited {
        Long Kind;
        std::function<std::string()> Task;
    };
    MHD_Connection* m_connection = nullptr;
    int m_refusal = 0;  // a code, where no handler answers
    std::shared_future<std::string> m_awaited;
};

struct HttpReply {
    int Code = 200;
    std::string Body = {};
    std::vector<std::pair<std::string, std::string>> Headers = {};
};

class HttpServer {
public:
    // Runs on many threads at once.
    using Handler = std::function<HttpReply(const HttpCall& call)>;

    // The socket stays open when this ends.
    HttpServer(int socket, int threads, Handler handler);
    ~HttpServer();
    HttpServer(const HttpServer&) = delete;
    HttpServer& operator=(const HttpServer&) = delete;

private:
    // Whether the library may go on with the connection.
    static bool Receive(HttpCall& call, const char* data, size_t& size);
    bool Answer(HttpCall& call);
    static bool Reply(const HttpCall& call, HttpReply reply);
    void Await(HttpCall& call, HttpCall::Awaited awaited);

    Handler m_handler;
    LongTasks m_waiting, m_calculating;
    std::unique_ptr<MHD_Daemon, void (*)(MHD_Daemon*)> m_daemon;
};

}  // namespace server
