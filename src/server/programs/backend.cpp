// The back end as a program. It listens on this machine alone.
#include <csignal>
#include <thread>

#include <poll.h>
#include <sys/signalfd.h>
#include <unistd.h>

#include "engine/base/Log.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Place.h"
#include "engine/base/Text.h"
#include "engine/services/Files.h"
#include "engine/services/Sqlite.h"
#include "server/Friends.h"
#include "server/LoopbackSocket.h"
#include "server/Service.h"

namespace {

// The keys here are those that ReadOptions knows; a new one has to be added in both places.
constexpr const char* Usage = R"(backend [KEY=VALUE ...]

data=FILE or postgresql://...   where everything is kept; the file is made
damaged=aside                   a damaged file is put aside, and a new one begins
port=8090                       on this machine
address=https://play.example    how players reach it, when something stands before it
records=FOLDER                  what the operator tells all games
people=FOLDER                   plays the social platform with them, for play and tests
platform=https://...            where the requests of a real one begin
app=ID                          the game's id there
threads=16                      that answer
socket=N                        a listening socket that the program was started with, in place of a port
life=N                          a pipe that the program was started with; it ends when nobody holds the other end
clock=game                      the time is what each request says
delete=10234                    deletes the player with this number and all that is kept of him, and ends
)";

using Options = engine::OrderedMap<std::string, std::string>;

// The defaults are also the list of known keys, so every later At finds its key. An empty value
// means that the option wasn't given.
Options ReadOptions(int count, char** words) {
    Options options{{"data", ""},
                    {"damaged", ""},
                    {"port", "8090"},
                    {"address", ""},
                    {"records", engine::InProject("assets/backend")},
                    {"people", ""},
                    {"platform", ""},
                    {"app", ""},
                    {"threads", "16"},
                    {"socket", ""},
                    {"life", ""},
                    {"clock", ""},
                    {"delete", ""}};
    for (int i = 1; i < count; ++i) {
        std::string_view value = words[i];
        const std::string key(engine::TakePart(value, '='));
        // A misspelt key ends the program here, where it would otherwise leave a default in force
        // unnoticed.
        if (!options.Contains(key)) throw engine::Error("no such option: " + key);
        options.Set(key, std::string(value));
    }
    return options;
}

// Both bounds are allowed: threads=0 is refused with "threads= takes a number from 1 to 500",
// while 1 and 500 pass.
int NumberOf(const Options& options, const std::string& key, int least, int most) {
    const std::optional<int> number = engine::ParseNumber<int>(options.At(key));
    if (!number || *number < least || *number > most)
        throw engine::Error(key + "= takes a number from " + std::to_string(least) + " to " + std::to_string(most));
    return *number;
}

// Never negative, which leaves -1 free to mean "no descriptor" in WaitForEnd.
int DescriptorOf(const Options& options, const std::string& key) {
    return NumberOf(options, key, 0, std::numeric_limits<int>::max());
}

// Without a slash at its end; empty where the option is.
std::string AddressOf(const Options& options, const std::string& key) {
    std::string address = options.At(key);
    if (address.empty()) return "";
    while (address.ends_with('/')) address.pop_back();
    if (!address.starts_with("http://") && !address.starts_with("https://"))
        throw engine::Error(key + "= takes an address such as https://play.example");
    return address;
}

// What can't be read for another reason is left to whoever opens it next.
void SetAsideDamaged(const std::filesystem::path& file) {
    if (!engine::Files::Exists(file)) return;
    try {
        // The connection is a temporary: it is closed before the handler below runs, so it no
        // longer holds the file when that is put aside.
        engine::Sqlite::CheckPages(engine::Sqlite::Open(file).get());
    } catch (const engine::Sqlite::Failure& failure) {
        // Other failures say nothing about the file's content, so it stays in its place.
        if (!failure.Damaged) return;
        engine::Log::Error("A damaged file is put aside, and a new one begins: " + std::string(failure.what()));
        engine::Sqlite::SetAside(file);
    }
}

// Those that end the program. What it was started to ignore, as with nohup, isn't among them.
sigset_t EndSignals() {
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        // With no new action given, sigaction only reads the present one.
        struct sigaction known {};
        sigaction(signal, nullptr, &known);
        // Linux keeps a blocked signal pending even where it is ignored, so one added here would
        // end a program under nohup after all.
        if (known.sa_handler != SIG_IGN) sigaddset(&signals, signal);
    }
    return signals;
}

// Until somebody ends the program, or whoever started it is gone.
void WaitForEnd(const sigset_t& signals, int life) {
    // The signals must be blocked already, or they would act in their usual way instead of
    // reaching the descriptor. For the pipe no event is asked for: poll reports a hang-up
    // regardless, and data written to it wakes nobody. With life at -1 only the first entry is
    // watched.
    pollfd ends[] = {{signalfd(-1, &signals, SFD_CLOEXEC), POLLIN, 0}, {life, 0, 0}};
    // A signal handled elsewhere may interrupt the wait, which then begins again.
    while (poll(ends, life < 0 ? 1 : 2, -1) < 0 && errno == EINTR) {
    }
}

// Serve and DeletePlayer both ask here, so the same data= leads them to the same place.
std::string PlaceOf(const Options& options) {
    const std::string& data = options.At("data");
    return data.empty() ? (engine::Files::UserFolder("dunmarra-server") / "backend.db").string() : data;
}

// A server may be at work with the same data.
void DeletePlayer(const Options& options) {
    // Opens the database without a socket or a Service, so port= and the like play no part. A
    // number that nobody has ends in an error rather than passing for a deletion.
    const int number = NumberOf(options, "delete", 1, std::numeric_limits<int>::max());
    server::Database database(PlaceOf(options));
    if (!server::Friends::RemovePlayer(database, number))
        throw engine::Error("there is no player " + std::to_string(number));
    engine::Log::Info("Player " + std::to_string(number) + " is deleted");
}

// The order matters: signals are blocked before threads start, the socket is there before its port
// is asked for, and a damaged file is out of the way before Service opens the database. WaitForEnd
// then holds this thread, and on return the server, the service and the socket go in reverse
// order.
void Serve(const Options& options) {
    const sigset_t signals = EndSignals();
    // Threads inherit the mask. One that started earlier could still take a SIGTERM and end the
    // process at once, past WaitForEnd.
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);  // for all threads to come

    const int port = NumberOf(options, "port", 0, 65535), threads = NumberOf(options, "threads", 1, 500);
    std::string address = AddressOf(options, "address"), platform = AddressOf(options, "platform");
    // True where just one of the two is empty.
    if (platform.empty() != options.At("app").empty()) throw engine::Error("platform= and app= go together");
    // AddressOf took the slash away, but DistantPlatform puts "me?fields=id" straight behind the
    // address.
    if (!platform.empty()) platform += '/';

    const bool isGiven = !options.At("socket").empty();
    // A given socket takes precedence over port=, which must still be a valid number.
    const server::LoopbackSocket socket =
        isGiven ? server::LoopbackSocket::Given(DescriptorOf(options, "socket")) : server::LoopbackSocket(port);
    const std::string data = PlaceOf(options);
    if (options.At("damaged") == "aside") SetAsideDamaged(data);
    // Asks the socket rather than the option: with port=0 the system picks the port, and only the
    // socket knows which.
    if (address.empty()) address = "http://127.0.0.1:" + std::to_string(socket.Port());

    // The values go by position and must keep the order of Service::Settings; several are texts,
    // so a swap would compile.
    server::Service service({data, address, options.At("records"), options.At("clock") == "game", options.At("people"),
                             platform, options.At("app")});
    // The handler refers to `service`, so the server is declared after it and is gone before it.
    // Up to `threads` calls may be in Handle at once.
    const server::HttpServer http(socket.Descriptor(), threads,
                                  [&](const server::HttpCall& call) { return service.Handle(call); });
    engine::Log::Info("The back end answers at " + address);
    WaitForEnd(signals, options.At("life").empty() ? -1 : DescriptorOf(options, "life"));
}

// Any text in delete= chooses the deletion, and nothing is served then.
void Run(const Options& options) {
    (options.At("delete").empty() ? Serve : DeletePlayer)(options);
}

}  // namespace

int main(int count, char** words) {
    // Only as the sole word. Beside others, --help reaches ReadOptions and is refused as an
    // unknown option.
    if (count == 2 && std::string_view(words[1]) == "--help") {
        std::fputs(Usage, stdout);
        return 0;
    }
    // Guard tells whether the work went through, which becomes the exit status: 0 if so, else 1.
    return engine::Guard("backend", [&] { Run(ReadOptions(count, words)); }) ? 0 : 1;
}
