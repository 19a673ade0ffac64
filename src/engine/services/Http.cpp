/*
 * Carries requests from the main thread to a curl thread and back. Send makes a transfer from the
 * request and queues it; the thread answers it from the disk or runs it through curl's multi
 * interface, then puts it on the list of ended ones. Pump collects that list on the main thread,
 * holds each transfer back for the line's delay, and completes it. The mutex guards the two lists
 * that the threads share and the count; the set of running transfers belongs to the curl thread
 * alone.
 */
#include "engine/services/Http.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

#include <strings.h>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/services/HttpTransfer.h"

namespace engine {

namespace {

using Transfer = std::shared_ptr<HttpTransfer>;

// The thread that talks to the servers.
class HttpThread {
public:
    HttpThread() : m_multi(curl_multi_init(), curl_multi_cleanup) {
        if (!m_multi) throw Error("no HTTP client");
        // Started last, when all that Run uses exists.
        m_thread = std::jthread([this](std::stop_token stop) { Run(stop); });
    }
    // m_thread is the last member and so is destroyed first. Its destructor joins the thread while
    // the multi handle, the mutex and the lists are still there.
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

    // The one call on the multi handle that curl allows from another thread during a poll. A
    // wake-up before the poll isn't lost: the next poll returns at once.
    void Wake() { curl_multi_wakeup(m_multi.get()); }

    std::vector<Transfer> TakeEnded() {
        std::lock_guard lock(m_mutex);
        return std::exchange(m_ended, {});
    }

    int Count() {
        std::lock_guard lock(m_mutex);
        return m_count;
    }

    // Zero means that the thread has ended all transfers, not that their completions have run;
    // those still need Pump.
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
            // Goes through a copy, because End erases from m_running.
            for (const Transfer& transfer : std::vector(m_running))
                if (transfer->Aborted) End(transfer);
            // Sleeps until a socket is active, Wake is called or a second has passed.
            curl_multi_poll(m_multi.get(), nullptr, 0, 1000, nullptr);
        }
        // curl wants the easy handles out of the multi handle before either is cleaned up.
        for (const Transfer& transfer : m_running) curl_multi_remove_handle(m_multi.get(), transfer->Curl.get());
        // The requests themselves end on the main thread, with this object.
    }

    void StartNew() {
        std::vector<Transfer> started;
        {
            std::lock_guard lock(m_mutex);
            // Takes the whole list at once, so that Add on the main thread doesn't wait for the
            // disk reads below.
            started.swap(m_new);
        }
        for (const Transfer& transfer : started) {
            transfer->Start();
            // Stays true when the disk read throws, so that the transfer ends instead of getting
            // lost.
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
            if (curl_multi_add_handle(m_multi.get(), transfer->Curl.get()) != CURLM_OK) throw Error("no HTTP client");
            m_running.push_back(transfer);
        });
        if (!begun) End(transfer);
    }

    void OnDone(CURL* curl, CURLcode code) {
        const auto found = std::find_if(m_running.begin(), m_running.end(),
                                        [&](const Transfer& transfer) { return transfer->Curl.get() == curl; });
        if (found == m_running.end()) return;
        // A copy, which keeps the transfer alive when its element is erased.
        const Transfer transfer = *found;
        bool over = true;
        Guard("HTTP request", [&] { over = transfer->Finish(code); });
        if (over) {
            End(transfer);
        } else {
            // Finish asked for another round after a redirection. Prepare replaces the easy
            // handle, so the old one has to leave the multi handle first.
            curl_multi_remove_handle(m_multi.get(), curl);
            m_running.erase(found);
            Begin(transfer);
        }
    }

    // Each transfer comes through here once, unless the thread stops before. It need not be in
    // m_running: answers from the disk and failed starts never got there.
    void End(const Transfer& transfer) {
        if (const auto found = std::find(m_running.begin(), m_running.end(), transfer); found != m_running.end()) {
            curl_multi_remove_handle(m_multi.get(), transfer->Curl.get());
            m_running.erase(found);
        }
        transfer->Curl.reset();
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

HttpLine s_line;

// Ended ones whose answers are still on their way.
struct Late {
    Transfer transfer;
    double due;
};
// Used by the main thread only, so it needs no lock.
std::vector<Late> s_late;

void Arrive(const Transfer& transfer) {
    const std::string lost = s_line.Loses;
    if (!lost.empty() && transfer->Address().find(lost) != std::string::npos) {
        // Cleared at the first match, so that just one answer is lost.
        s_line.Loses.clear();
        transfer->LoseAnswer();
    } else if (s_line.IsGarbled) {
        transfer->GarbleAnswer();
    }
    transfer->Complete();
}

// Empty until the first Send and again after Shutdown.
std::unique_ptr<HttpThread>& Thread() {
    static std::unique_ptr<HttpThread> thread;
    return thread;
}

void CheckHeader(std::string_view name, std::string_view value) {
    // The length is given because the text holds a zero character, at which a plain literal would
    // end.
    constexpr std::string_view Breaks("\r\n\0", 3);
    if (name.empty() || name.find_first_of(Breaks) != std::string_view::npos ||
        name.find_first_of(":; ") != std::string_view::npos || value.find_first_of(Breaks) != std::string_view::npos)
        throw Error("not a valid HTTP header");
}

}  // namespace

std::vector<std::string> HttpAnswer::HeaderValues(std::string_view name) const {
    std::vector<std::string> values;
    for (const auto& header : Headers)
        if (IsSameHeader(header.first, name)) values.push_back(header.second);
    return values;
}

std::string HttpAnswer::Header(std::string_view name) const {
    const std::vector<std::string> values = HeaderValues(name);
    return values.empty() ? std::string() : values.front();
}

bool HttpAnswer::IsPage() const {
    constexpr std::string_view Page = "text/html";
    // Compares the beginning only, so "text/html; charset=utf-8" counts too.
    return strncasecmp(Header("Content-Type").c_str(), Page.data(), Page.size()) == 0;
}

HttpRequest::HttpRequest(std::string address, HttpMethod method, Completion completion)
    : m_address(std::move(address)), m_method(method), m_completion(std::move(completion)) {
    const bool local = m_address.starts_with("file:///") && m_method == HttpMethod::Get && !m_completion;
    if (!local && !HttpAddress(m_address).IsWeb()) throw Error("not a web address");
}

HttpRequest::~HttpRequest() = default;

void HttpRequest::SetHeader(std::string_view name, std::string_view value) {
    // Checked before the old values go, so a refused value leaves them in place.
    CheckHeader(name, value);
    std::erase_if(m_headers, [&](const auto& header) { return IsSameHeader(header.first, name); });
    m_headers.emplace_back(name, value);
}

void HttpRequest::AddHeader(std::string_view name, std::string_view value) {
    CheckHeader(name, value);
    m_headers.emplace_back(name, value);
}

void HttpRequest::Send() {
    if (m_state != RequestState::Initial) throw Error("the request was sent already");
    // Needed on a cut line as well, since Pump does nothing without a thread.
    if (!Thread()) Thread() = std::make_unique<HttpThread>();
    // The request must be owned by a shared_ptr, because the transfer takes a share of it.
    Transfer transfer = HttpTransfer::Of(*this);
    m_state = RequestState::Queued;
    if (s_line.IsCut)
        s_late.push_back({std::move(transfer), 0});
    else
        Thread()->Add(std::move(transfer));
}

void HttpRequest::Abort() {
    const std::shared_ptr<HttpTransfer> transfer = m_transfer.lock();
    // Nothing is left to abort before Send or after the completion has started. In between, the
    // flag wins even over an answer that is waiting for Pump.
    if (!transfer) return;
    transfer->Aborted = true;
    if (Thread()) Thread()->Wake();
}

const char* HttpRequest::MethodName() const {
    return NamesOf(m_method).Name;
}

RequestState HttpRequest::State() const {
    const std::shared_ptr<HttpTransfer> transfer = m_transfer.lock();
    // m_state stays Queued until the transfer completes, so the transfer's own flag tells whether
    // the thread has taken it up. An answer that waits for Pump still counts as Processing.
    return transfer && transfer->Started ? RequestState::Processing : m_state;
}

float HttpRequest::Progress() const {
    const std::shared_ptr<HttpTransfer> transfer = m_transfer.lock();
    return transfer ? transfer->Progress.load() : Ended() ? 1.0f : 0.0f;
}

void Http::Pump() {
    if (!Thread()) return;
    const double now = Time::SinceStart();
    // With a delay of 0.5, an answer collected at 10 is due at 10.5. Without delay it arrives in
    // this same call.
    for (Transfer& transfer : Thread()->TakeEnded()) s_late.push_back({std::move(transfer), now + s_line.Delay});
    // What an answer sets off comes in a later call.
    std::vector<Late> due;
    // The due ones move to a list of their own first, because a completion may call Send, which
    // can add to s_late.
    std::erase_if(s_late, [&](Late& late) {
        if (late.due > now) return false;
        due.push_back(std::move(late));
        return true;
    });
    for (const Late& late : due) Arrive(late.transfer);
}

int Http::Running() {
    return Thread() ? Thread()->Count() : 0;
}

bool Http::Wait(double seconds) {
    return !Thread() || Thread()->Wait(seconds);
}

void Http::SetLine(HttpLine line) {
    s_line = std::move(line);
}

void Http::Shutdown() {
    s_late.clear();
    // Joins the thread, then drops its transfers and their shares of the requests.
    Thread().reset();
}

}  // namespace engine
