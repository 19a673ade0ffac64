/*
 * Runs an HTTP server on libmicrohttpd, which calls back several times for one request: first with
 * the headers, then with pieces of the body, and at last with no data, when the handler is asked.
 * A handler that needs something long leaves by an exception; its connection is suspended while a
 * LongTasks queue does the work. On resuming, the library makes the last call again and the
 * handler runs anew, this time finding the result. The HttpCall kept with the connection carries
 * the state across these calls.
 */
#include "server/HttpServer.h"

#include <cstdlib>
#include <optional>

#include <microhttpd.h>
#include <unistd.h>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"

namespace server {

namespace {

// The longest body that a rule allows, a backup, may double in size as a text within a text.
constexpr size_t LargestBody = 1 << 20;
constexpr unsigned SecondsOfSilence = 60;
constexpr unsigned MostConnections = 2000;
// Who waits for somebody elsewhere may do so for seconds. Calculations leave most of the machine to the others.
constexpr size_t WaitingAtOnce = 64, MostToWait = 100, CalculatingAtOnce = 2, MostToCalculate = 500;

// The parts between the slashes. Each is decoded on its own, since a name may hold a slash, too.
std::vector<std::string> PartsOf(std::string_view path) {
    // "/a%2Fb/c" gives "a/b" and "c". MHD_http_unescape decodes in place and returns the new
    // length, to which the part is cut.
    std::vector<std::string> parts;
    if (path.starts_with('/')) path.remove_prefix(1);
    while (!path.empty()) {
        std::string part(engine::TakePart(path, '/'));
        part.resize(MHD_http_unescape(part.data()));
        parts.push_back(std::move(part));
    }
    return parts;
}

}  // namespace

std::string HttpCall::Header(const char* name) const {
    const char* value = MHD_lookup_connection_value(m_connection, MHD_HEADER_KIND, name);
    return value == nullptr ? "" : value;
}

std::string HttpCall::Await(Long kind, std::function<std::string()> task, const std::function<void()>& admit) const {
    // On the second run the result is ready, and get hands it over or throws what the task threw.
    // Later calls in the same request get this same result, whatever task they bring.
    if (m_awaited.valid()) return m_awaited.get();
    admit();
    // Awaited doesn't derive from std::exception. A handler that catches everything around this
    // call would keep it from reaching Answer. What the handler did before this point is done
    // again on the second run.
    throw Awaited{kind, std::move(task)};
}

HttpServer::HttpServer(int socket, int threads, Handler handler)
    : m_handler(std::move(handler)),
      m_waiting(WaitingAtOnce, MostToWait),
      m_calculating(CalculatingAtOnce, MostToCalculate),
      m_daemon(nullptr, MHD_stop_daemon) {
    const auto onCall = [](void* self, MHD_Connection* connection, const char* path, const char* method, const char*,
                           const char* data, size_t* size, void** kept) {
        HttpServer& server = *static_cast<HttpServer*>(self);
        // Returning without a reply makes the library go on to the body. onEnd deletes the call
        // that is released here.
        if (*kept == nullptr) {  // the headers are here, the body follows
            auto call = std::make_unique<HttpCall>();
            call->Method = method;
            call->Path = PartsOf(path);
            call->m_connection = connection;
            *kept = call.release();
            return MHD_YES;
        }
        HttpCall& call = *static_cast<HttpCall*>(*kept);
        // No data means that the body is complete, or that the connection was resumed after a long
        // task.
        const bool goesOn = *size > 0 ? Receive(call, data, *size) : server.Answer(call);
        return goesOn ? MHD_YES : MHD_NO;
    };
    const auto onEnd = [](void*, MHD_Connection*, void** kept, MHD_RequestTerminationCode) {
        std::unique_ptr<HttpCall>(static_cast<HttpCall*>(*kept)).reset();
    };
    // Leaves the path undecoded, since a "%2F" turned into a slash here would split a name in
    // PartsOf.
    const auto keepPath = [](void*, MHD_Connection*, char* text) { return std::char_traits<char>::length(text); };
    const int own = dup(socket);  // the library closes what it is given
    // Await needs MHD_ALLOW_SUSPEND_RESUME. The port is 0 because the listening socket is handed
    // over as an option.
    m_daemon.reset(MHD_start_daemon(
        MHD_USE_EPOLL_INTERNAL_THREAD | MHD_ALLOW_SUSPEND_RESUME | MHD_USE_SUPPRESS_DATE_NO_CLOCK, 0, nullptr, nullptr,
        static_cast<MHD_AccessHandlerCallback>(onCall), this, MHD_OPTION_NOTIFY_COMPLETED,
        static_cast<MHD_RequestCompletedCallback>(onEnd), nullptr, MHD_OPTION_UNESCAPE_CALLBACK,
        static_cast<size_t (*)(void*, MHD_Connection*, char*)>(keepPath), nullptr, MHD_OPTION_LISTEN_SOCKET, own,
        MHD_OPTION_THREAD_POOL_SIZE, static_cast<unsigned>(threads), MHD_OPTION_CONNECTION_LIMIT, MostConnections,
        MHD_OPTION_CONNECTION_TIMEOUT, SecondsOfSilence, MHD_OPTION_END));
    if (!m_daemon) {
        close(own);
        throw engine::Error("the HTTP server can't start");
    }
}

HttpServer::~HttpServer() {
    // The library must not end while a connection waits.
    m_waiting.End();
    m_calculating.End();
}

bool HttpServer::Receive(HttpCall& call, const char* data, size_t& size) {
    // A body of exactly 1048576 bytes passes, one more byte is refused. The rest is still taken
    // and dropped, so that the client gets the code at the end instead of a broken connection.
    if (call.Body.size() + size > LargestBody) call.m_refusal = MHD_HTTP_CONTENT_TOO_LARGE;
    if (call.m_refusal == 0) call.Body.append(data, size);
    // Tells the library that the whole piece was used; otherwise it would offer the remainder
    // again.
    size = 0;
    return true;
}

bool HttpServer::Answer(HttpCall& call) {
    if (call.m_refusal != 0) return Reply(call, {call.m_refusal});
    // This stays the reply where the handler throws anything but Awaited.
    HttpReply reply{MHD_HTTP_INTERNAL_SERVER_ERROR};
    std::optional<HttpCall::Awaited> awaited;
    engine::Guard("request", [&] {
        // Caught inside the guard, since waiting is no error.
        try {
            reply = m_handler(call);
        } catch (HttpCall::Awaited& thrown) {
            awaited = std::move(thrown);
        }
    });
    if (!awaited) return Reply(call, std::move(reply));
    Await(call, std::move(*awaited));
    // No reply is queued yet, which the library allows because the connection is suspended.
    return true;
}

// The library comes back to the call when its connection is resumed.
void HttpServer::Await(HttpCall& call, HttpCall::Awaited awaited) {
    LongTasks::Task task(std::move(awaited.Task));
    call.m_awaited = task.get_future();
    // Must come before Add: the task may finish on another thread at once, and resuming has to
    // follow suspending.
    MHD_suspend_connection(call.m_connection);
    LongTasks& tasks = awaited.Kind == HttpCall::Long::Waiting ? m_waiting : m_calculating;
    tasks.Add(std::move(task), [&call](bool wasRun) {
        // Set before resuming, since Answer may then run at once on another thread. It replies
        // with 503 and doesn't run the handler again.
        if (!wasRun) call.m_refusal = MHD_HTTP_SERVICE_UNAVAILABLE;
        MHD_resume_connection(call.m_connection);
    });
}

bool HttpServer::Reply(const HttpCall& call, HttpReply reply) {
    // The library keeps its own reference to a queued response, so this one can go at the end. The
    // body is copied because it is sent after reply is gone.
    const std::unique_ptr<MHD_Response, decltype(&MHD_destroy_response)> response(
        MHD_create_response_from_buffer(reply.Body.size(), reply.Body.data(), MHD_RESPMEM_MUST_COPY),
        MHD_destroy_response);
    // False makes the library close the connection.
    if (!response) return false;
    for (const auto& [name, value] : reply.Headers)
        MHD_add_response_header(response.get(), name.c_str(), value.c_str());
    return MHD_queue_response(call.m_connection, static_cast<unsigned>(reply.Code), response.get()) == MHD_YES;
}

}  // namespace server
