#include <atomic>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <thread>

#include <arpa/inet.h>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/base/Errors.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/services/Codec.h"
#include "engine/services/Files.h"
#include "engine/services/Http.h"
#include "engine/services/HttpCache.h"
#include "engine/services/Jobs.h"

using namespace engine;

namespace {

constexpr const char *SilentHost = "silent.example", *SilentAddress = "http://silent.example";
constexpr std::chrono::seconds LongestSilence{5};
std::atomic<bool> s_isNameServerSilent = false;

int ListenOnLoopback(int backlog, int& port) {
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    if (bind(listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(listener, backlog) != 0 ||
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size) != 0)
        throw std::runtime_error("no port on the loopback");
    port = ntohs(address.sin_port);
    return listener;
}

// Answers each connection once, by the path asked for; "/echo" sends the whole request back.
class Server {
public:
    Server() : m_listener(ListenOnLoopback(16, m_port)) {
        m_thread = std::jthread([this](std::stop_token stop) { Run(stop); });
    }
    ~Server() {
        m_thread.request_stop();
        m_thread.join();
        for (const int silent : m_silent) close(silent);
        close(m_listener);
    }

    std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(m_port) + path; }
    int Requests() const { return m_requests; }

private:
    void Run(const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            pollfd waiting{m_listener, POLLIN, 0};
            if (poll(&waiting, 1, 20) <= 0) continue;
            const int connection = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
            const std::string request = Read(connection);
            const std::string path =
                request.substr(request.find(' ') + 1, request.find(" HTTP") - request.find(' ') - 1);
            ++m_requests;
            if (path == "/silent") {
                m_silent.push_back(connection);
                continue;
            }
            const std::string answer = AnswerFor(path, request);
            send(connection, answer.data(), answer.size(), MSG_NOSIGNAL);
            close(connection);
        }
    }

    static std::string Read(int connection) {
        std::string request;
        char bytes[4096];
        size_t whole = std::string::npos;
        while (request.size() < whole) {
            const ssize_t count = recv(connection, bytes, sizeof bytes, 0);
            if (count <= 0) break;
            request.append(bytes, static_cast<size_t>(count));
            const size_t body = request.find("\r\n\r\n");
            if (body == std::string::npos) continue;
            const size_t length = request.find("Content-Length: ");
            whole = body + 4 + (length < body ? std::strtoul(&request[length + 16], nullptr, 10) : 0);
        }
        return request;
    }

    std::string AnswerFor(const std::string& path, const std::string& request) const {
        const auto answer = [](const std::string& status, const std::string& headers, const std::string& body) {
            return "HTTP/1.1 " + status + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) +
                   "\r\n" + headers + "\r\n" + body;
        };
        if (path == "/echo") return answer("200 OK", "X-Test: one\r\nx-test:two\r\n", request);
        if (path == "/picture") return answer("200 OK", "Content-Type: image/gif\r\n", "GIF");
        if (path == "/page") return answer("200 OK", "Content-Type: text/html; charset=utf-8\r\n", "Log in!");
        if (path == "/gzip")
            return answer("200 OK", "Content-Encoding: gzip\r\n", Codec::Gzip(std::string(100000, 'a')));
        if (path == "/cut") return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nshort";
        if (path == "/again") return answer("302 Found", "Location: /again\r\n", "");
        if (path == "/near") return answer("302 Found", "Location: /echo\r\n", "");
        if (path == "/far")
            return answer("302 Found", "Location: http://localhost:" + std::to_string(m_port) + "/echo\r\n", "");
        if (path == "/inside") return answer("302 Found", "Location: file:///etc/hostname\r\n", "");
        return answer("404 Not Here", "", "{\"error\":1}");
    }

    int m_port = 0;
    int m_listener;
    std::atomic<int> m_requests = 0;
    std::vector<int> m_silent;
    std::jthread m_thread;
};

// What the completion was given.
struct Outcome {
    int completions = 0;
    RequestState state = RequestState::Initial;
    std::optional<HttpAnswer> answer;
    std::thread::id thread;
};

HttpRequest::Completion Into(Outcome& outcome) {
    return Free([&outcome](HttpRequest& request, const HttpAnswer* answer) {
        ++outcome.completions;
        outcome.state = request.State();
        outcome.thread = std::this_thread::get_id();
        if (answer != nullptr) outcome.answer = *answer;
    });
}

void PumpUntilDone() {
    ASSERT_TRUE(Http::Wait(20));
    Http::Pump();
}

class HttpTest : public testing::Test {
protected:
    // One that nothing answers: no proxy gets what is meant for this machine.
    static void SetUpTestSuite() {
        setenv("http_proxy", "http://127.0.0.1:1", 1);
        setenv("no_proxy", SilentHost, 1);
    }
    Outcome Fetch(const std::string& path, const std::function<void(HttpRequest&)>& prepare = {}) {
        Outcome outcome;
        const auto request = std::make_shared<HttpRequest>(server.Address(path), HttpMethod::Get, Into(outcome));
        if (prepare) prepare(*request);
        request->Send();
        PumpUntilDone();
        Http::Pump();
        EXPECT_EQ(outcome.completions, 1);
        return outcome;
    }
    Server server;
};

}  // namespace

// The system's own, but for one host whose name server can be silent.
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* wanted, addrinfo** found) {
    if (host == nullptr || std::strcmp(host, SilentHost) != 0) {
        static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
        return real(host, service, wanted, found);
    }
    const auto start = std::chrono::steady_clock::now();
    while (s_isNameServerSilent && std::chrono::steady_clock::now() - start < LongestSilence)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return EAI_AGAIN;
}

TEST_F(HttpTest, SendsHeadersAndBodies) {
    for (const auto& [method, verb] :
         {std::pair(HttpMethod::Post, "POST"), {HttpMethod::Put, "PUT"}, {HttpMethod::Delete, "DELETE"}}) {
        Outcome outcome;
        const auto request = std::make_shared<HttpRequest>(server.Address("/echo"), method, Into(outcome));
        request->SetHeader("X-One", "old");
        request->SetHeader("x-one", "new");
        request->AddHeader("x-one", "further");
        if (method != HttpMethod::Delete) request->Body = std::string("raw\0bytes", 9);
        request->Send();
        EXPECT_THROW(request->Send(), Error);
        EXPECT_EQ(outcome.completions, 0);
        PumpUntilDone();
        ASSERT_TRUE(outcome.answer);
        const std::string& echo = outcome.answer->Data;
        EXPECT_TRUE(echo.starts_with(std::string(verb) + " /echo HTTP/1.1\r\n")) << echo;
        EXPECT_NE(echo.find("x-one: new\r\nx-one: further\r\n"), std::string::npos) << echo;
        EXPECT_EQ(echo.find("old"), std::string::npos);
        EXPECT_EQ(echo.find("Content-Type"), std::string::npos);
        EXPECT_EQ(echo.ends_with(std::string("\r\n\r\nraw\0bytes", 13)), method != HttpMethod::Delete);
        EXPECT_EQ(outcome.answer->HeaderValues("X-TEST"), (std::vector<std::string>{"one", "two"}));
        EXPECT_EQ(outcome.thread, std::this_thread::get_id());
    }
}

TEST_F(HttpTest, AFailureCodeIsAnAnswer) {
    const Outcome outcome = Fetch("/missing");
    EXPECT_EQ(outcome.state, RequestState::Finished);
    ASSERT_TRUE(outcome.answer);
    EXPECT_EQ(outcome.answer->StatusCode, 404);
    EXPECT_EQ(outcome.answer->Message, "Not Here");
    EXPECT_EQ(outcome.answer->Data, "{\"error\":1}");
    EXPECT_FALSE(outcome.answer->Success());
}

TEST_F(HttpTest, EveryWayToFailCompletesOnceWithItsState) {
    int closedPort = 0;
    close(ListenOnLoopback(1, closedPort));
    Outcome refused;
    std::make_shared<HttpRequest>("http://127.0.0.1:" + std::to_string(closedPort), HttpMethod::Get, Into(refused))
        ->Send();
    PumpUntilDone();
    EXPECT_EQ(refused.completions, 1);
    EXPECT_EQ(refused.state, RequestState::Error);
    EXPECT_FALSE(refused.answer);

    EXPECT_EQ(Fetch("/cut").state, RequestState::Error);
    EXPECT_EQ(Fetch("/inside").state, RequestState::Error);
    EXPECT_EQ(Fetch("/silent", [](HttpRequest& request) { request.Timeout = 0.1; }).state, RequestState::TimedOut);
    EXPECT_EQ(Fetch("/gzip").answer->Data.size(), 100000u);
    EXPECT_EQ(Fetch("/gzip", [](HttpRequest& request) { request.LongestAnswer = 99999; }).state, RequestState::Error);
    EXPECT_EQ(Fetch("/again").answer->StatusCode, 302);
}

TEST_F(HttpTest, ConnectionTimeOut) {
    // A listener whose queue is full drops further connections in silence.
    int port = 0;
    const int listener = ListenOnLoopback(0, port);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<uint16_t>(port));
    std::vector<int> fillers;
    for (int i = 0; i < 4; ++i) {
        fillers.push_back(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
        connect(fillers.back(), reinterpret_cast<sockaddr*>(&address), sizeof address);
    }
    Outcome outcome;
    const auto request =
        std::make_shared<HttpRequest>("http://127.0.0.1:" + std::to_string(port), HttpMethod::Get, Into(outcome));
    request->ConnectTimeout = 0.1;
    request->Send();
    PumpUntilDone();
    EXPECT_EQ(outcome.state, RequestState::ConnectionTimedOut);
    for (const int filler : fillers) close(filler);
    close(listener);
}

TEST_F(HttpTest, ASilentNameServerHoldsUpNobody) {
    const auto start = std::chrono::steady_clock::now();
    s_isNameServerSilent = true;
    Outcome lost, near;
    const auto send = [](const std::string& address, Outcome& outcome) {
        const auto request = std::make_shared<HttpRequest>(address, HttpMethod::Get, Into(outcome));
        request->Send();
        return request;
    };
    const auto pumpUntilDone = [](const Outcome& outcome) {
        while (outcome.completions == 0) {
            Http::Wait(0.01);
            Http::Pump();
        }
    };
    const auto request = send(SilentAddress, lost);
    send(server.Address("/picture"), near);
    pumpUntilDone(near);
    EXPECT_EQ(lost.completions, 0);
    request->Abort();
    pumpUntilDone(lost);
    EXPECT_EQ(lost.state, RequestState::Aborted);
    send(SilentAddress, lost);
    Http::Shutdown();
    EXPECT_LT(std::chrono::steady_clock::now() - start, LongestSilence);
    s_isNameServerSilent = false;
}

TEST_F(HttpTest, AbortCompletesOnce) {
    Outcome outcome;
    const auto request = std::make_shared<HttpRequest>(server.Address("/silent"), HttpMethod::Get, Into(outcome));
    request->Send();
    while (request->State() == RequestState::Queued) EXPECT_FALSE(Http::Wait(0.01));
    EXPECT_EQ(request->State(), RequestState::Processing);
    request->Abort();
    EXPECT_EQ(outcome.completions, 0);
    PumpUntilDone();
    request->Abort();
    Http::Pump();
    EXPECT_EQ(outcome.completions, 1);
    EXPECT_EQ(outcome.state, RequestState::Aborted);
}

TEST_F(HttpTest, SecretsDoNotFollowToAnotherServer) {
    const auto withToken = [](HttpRequest& request) { request.SetHeader("token", "secret"); };
    EXPECT_NE(Fetch("/near", withToken).answer->Data.find("secret"), std::string::npos);
    const Outcome far = Fetch("/far", withToken);
    EXPECT_EQ(far.answer->StatusCode, 200);
    EXPECT_EQ(far.answer->Data.find("secret"), std::string::npos);
}

TEST_F(HttpTest, RefusesWhatIsNoRequest) {
    for (const char* address : {"", "/api/apps", "ftp://host/file", "file:///etc/hostname", "http://", "javascript:1"})
        EXPECT_THROW(HttpRequest(address, HttpMethod::Get, [](HttpRequest&, const HttpAnswer*) {}), Error) << address;
    EXPECT_THROW(HttpRequest("file:///etc/hostname", HttpMethod::Put), Error);
    HttpRequest request("http://host");
    EXPECT_THROW(request.SetHeader("token", "a\r\nother: b"), Error);
    EXPECT_THROW(request.AddHeader("token: b", "a"), Error);
}

TEST_F(HttpTest, PollsServersAndLocalFiles) {
    const TemporaryFolder folder;
    Files::Write(folder / "a file#1.bin", "content");
    for (const auto& [address, expected] : {std::pair("file:///" + (folder / "a file#1.bin").string(), "content"),
                                            {server.Address("/picture"), "GIF"},
                                            {server.Address("/a name"), "{\"error\":1}"}}) {
        const auto request = std::make_shared<HttpRequest>(address);
        EXPECT_EQ(request->State(), RequestState::Initial);
        request->Send();
        PumpUntilDone();
        ASSERT_TRUE(request->Ended());
        ASSERT_NE(request->Answer(), nullptr);
        EXPECT_EQ(request->Answer()->Data, expected);
    }
    const auto missing = std::make_shared<HttpRequest>("file:///" + (folder / "missing").string());
    missing->Send();
    PumpUntilDone();
    EXPECT_EQ(missing->State(), RequestState::Error);
}

TEST_F(HttpTest, KeepsPicturesOnTheDisk) {
    const TemporaryFolder folder;
    Files::SetProfile(folder.Path());
    const auto cached = [](HttpRequest& request) { request.UseCache = true; };
    const std::string address = server.Address("/picture");
    EXPECT_FALSE(HttpCache::Has(address));
    Fetch("/picture", cached);
    const Outcome second = Fetch("/picture", cached);
    EXPECT_EQ(server.Requests(), 1);
    EXPECT_EQ(second.answer->Data, "GIF");
    EXPECT_EQ(second.answer->Header("content-type"), "image/gif");
    EXPECT_EQ(HttpCache::Read(address), "GIF");
    Fetch("/missing", cached);
    EXPECT_FALSE(HttpCache::Has(server.Address("/missing")));
    Fetch("/page", cached);  // of the network that one has yet to log in to
    EXPECT_FALSE(HttpCache::Has(server.Address("/page")));

    Fetch("/gzip", cached);
    std::filesystem::last_write_time(*std::filesystem::directory_iterator(Files::CacheFolder() / "pictures"),
                                     std::filesystem::file_time_type::clock::now());
    HttpCache::Maintain(7, 1 << 20);
    ASSERT_TRUE(Jobs::Wait(10));
    EXPECT_TRUE(HttpCache::Has(address));
    HttpCache::Maintain(7, 50000);
    ASSERT_TRUE(Jobs::Wait(10));
    EXPECT_FALSE(HttpCache::Has(server.Address("/gzip")));
    HttpCache::Maintain(0, 1 << 20);
    ASSERT_TRUE(Jobs::Wait(10));
    EXPECT_FALSE(HttpCache::Has(address));
}
