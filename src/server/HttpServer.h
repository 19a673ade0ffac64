// Takes requests from a listening socket and answers them on a pool of threads.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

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

private:
    friend class HttpServer;
    MHD_Connection* m_connection = nullptr;
    bool m_tooLarge = false;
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
    bool Receive(HttpCall& call, const char* data, size_t& size) const;
    bool Reply(const HttpCall& call) const;

    Handler m_handler;
    std::unique_ptr<MHD_Daemon, void (*)(MHD_Daemon*)> m_daemon;
};

}  // namespace server
