/*
 * Keeps a back end program running beside the game and starts it again whenever it ends. The first
 * call of Address creates Runs, which opens the socket, builds the command and starts a thread;
 * each turn of that thread is one child process. The game holds the socket itself, so the port
 * stays the same from one child to the next. Stop ends the child and the thread.
 */
#include "cloud/LocalServer.h"

#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "core/DB.h"
#include "core/LogOut.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Place.h"
#include "engine/services/ChildProcess.h"
#include "engine/services/Files.h"
#include "server/LoopbackSocket.h"

namespace {

const std::string PortKey = LogOut::Keeps("LocalServerPort");

// Tries the port of the last run first; if that fails, port 0 lets the system pick a free one. The
// second attempt has no guard, so its failure reaches the caller. The port in use is stored for
// the next run.
std::unique_ptr<server::LoopbackSocket> OpenSocket() {
    std::unique_ptr<server::LoopbackSocket> socket;
    engine::Guard("the back end's old port",
                  [&] { socket = std::make_unique<server::LoopbackSocket>(DB::GetInt(PortKey)); });
    if (!socket) socket = std::make_unique<server::LoopbackSocket>(0);
    DB::SetInt(PortKey, socket->Port());
    return socket;
}

// One run of the back end after the other, until the game ends.
class Runs {
public:
    Runs() : m_socket(OpenSocket()) {
        // The program is expected in the folder of the game's own executable, whatever the working
        // directory is.
        const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        m_command = {(folder / "backend").string(),
                     "data=" + (engine::Files::ProfileFolder() / "backend.db").string(),
                     "damaged=aside",  // what the player has won, the game itself knows, too
                     "address=" + Address(),
                     "people=" + engine::InProject("assets/people"),
                     "clock=game",
                     "threads=2",
                     "socket=3",
                     "life=4"};
        // Started last, as the thread reads the command and the socket.
        m_thread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
    }

    std::string Address() const { return "http://127.0.0.1:" + std::to_string(m_socket->Port()); }

private:
    void RunOnce(const std::stop_token& stop) const {
        engine::ChildProcess process(m_command, m_socket->Descriptor());
        // Ends the child when a stop is requested, or at once if that has happened already. It is
        // declared after the process and so goes before it, and can't reach a process that is
        // gone.
        const std::stop_callback end(stop, [&] { process.End(); });
        process.Wait();
    }

    void Run(const std::stop_token& stop) {
        using Clock = std::chrono::steady_clock;
        constexpr std::chrono::milliseconds ShortestPause{100}, LongestPause{10'000};
        // After quick ends the pauses are 200, 400, 800 and so on up to 6400 ms, then 10 s. A run
        // of more than 10 s brings the pause back to 100 ms.
        std::chrono::milliseconds pause = ShortestPause;
        while (true) {
            const Clock::time_point start = Clock::now();
            engine::Guard("the back end beside the game", [&] { RunOnce(stop); });
            if (stop.stop_requested()) return;
            engine::Log::Error("the back end beside the game has ended; it starts again");
            // One that keeps dying gets more and more time.
            pause = Clock::now() - start > LongestPause ? ShortestPause : std::min(pause * 2, LongestPause);
            std::unique_lock lock(m_mutex);
            // Nobody notifies this; the condition is constantly false, so the wait ends with the
            // time or with a stop request.
            m_wake.wait_for(lock, stop, pause, [] { return false; });
            if (stop.stop_requested()) return;
        }
    }

    std::unique_ptr<server::LoopbackSocket> m_socket;
    std::vector<std::string> m_command;
    std::mutex m_mutex;
    std::condition_variable_any m_wake;
    // Must stay the last member: it is destroyed first, and its destructor requests the stop and
    // joins while the socket, the command and the mutex still exist.
    std::jthread m_thread;
};

std::unique_ptr<Runs> s_runs;

}  // namespace

std::string LocalServer::Address() {
    if (!s_runs) s_runs = std::make_unique<Runs>();
    return s_runs->Address();
}

// The slash keeps port 4000 from matching an address at port 40001. Asking doesn't start the back
// end; before the first Address the answer is no.
bool LocalServer::IsAt(const std::string& address) {
    return s_runs && address.starts_with(s_runs->Address() + "/");
}

// Returns once the thread has ended. A later call of Address would start a new back end.
void LocalServer::Stop() {
    s_runs.reset();
}
