/*
 * Plays a script of text commands against a program that runs in a forked child process. Run reads
 * the lines; RunLine keeps start, restart and kill for the Session and sends the others over a
 * socket pair. Serve, in the child, carries each out and answers with one message, marked good or
 * bad. The child lives in virtual time, which moves only when RunFrames runs a frame. The registry
 * is copied by the fork, so commands registered before it are known on both sides, but what the
 * child changes there doesn't come back.
 */
#include "engine/app/Driver.h"

#include <csignal>
#include <iostream>
#include <thread>

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/app/DriverCommands.h"
#include "engine/app/MainLoop.h"
#include "engine/app/PictureWatch.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/base/Time.h"
#include "engine/services/KeyStore.h"

namespace engine {

namespace {

constexpr double LongestWait = 0.1;  // of real time, for what a frame waits for

struct Command {
    std::string usage;
    std::function<std::string(Driver::Words)> run;
};

struct Registry {
    OrderedMap<std::string, Command> commands;
    std::vector<std::function<bool()>> waiting;
    DateTime start;     // of the program
    double clock = 0;   // virtual seconds since then
    TimeSpan setAhead;  // by how much the wall clock is wrong
    Driver::Frame slowest;

    DateTime Now() const { return start + TimeSpan::FromSeconds(clock); }
};

Registry& TheRegistry() {
    static Registry registry;
    return registry;
}

// Looks every 200 microseconds and gives up after 0.1 seconds, so a check that stays busy delays a
// frame but doesn't hold it up for good. It needs the steady clock, as the program's own time
// stands still here.
void WaitForWork() {
    const auto isBusy = [] {
        const auto& waiting = TheRegistry().waiting;
        return std::any_of(waiting.begin(), waiting.end(), [](const auto& busy) { return busy(); });
    };
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(LongestWait);
    while (isBusy() && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::microseconds(200));
}

// The script's process and the program's exchange messages: a length, then the text.
bool TransferBytes(int socket, void* bytes, size_t count, bool write) {
    char* next = static_cast<char*>(bytes);
    while (count > 0) {
        // Either call may move fewer bytes than asked: of 10, perhaps 4, and the loop goes on with
        // the other 6. MSG_NOSIGNAL makes a vanished reader an error here instead of a SIGPIPE,
        // which would end the process.
        const ssize_t done = write ? send(socket, next, count, MSG_NOSIGNAL) : recv(socket, next, count, 0);
        if (done < 0 && errno == EINTR) continue;
        if (done <= 0) return false;
        next += done;
        count -= done;
    }
    return true;
}

// Of this thread, so that it counts only what the frame does itself, however busy the machine is.
double ProcessorTime() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

bool Send(int socket, std::string text) {
    uint32_t length = text.size();
    return TransferBytes(socket, &length, sizeof length, true) && TransferBytes(socket, text.data(), length, true);
}

// Nothing is returned when the other side closes, even in mid-message; an empty text is a valid
// message of length 0.
std::optional<std::string> Receive(int socket) {
    uint32_t length = 0;
    if (!TransferBytes(socket, &length, sizeof length, false)) return {};
    std::string text(length, ' ');
    if (!TransferBytes(socket, text.data(), length, false)) return {};
    return text;
}

constexpr char Good = '+', Bad = '-';
// No line of a script has a line's end in it.
constexpr const char *QuitLine = "\nquit", *TimeLine = "\ntime";

// The program's process: makes the program, then does what each line says.
void Serve(int socket, Launch launch, const Driver::MakeProgram& makeProgram) {
    TheRegistry().start = launch.Now.value_or(DateTime::Parse("2026-01-01T12:00:00"));
    launch.Now.reset();  // the program would take the machine's clock to go on from there
    Time::SetSource({[] { return TheRegistry().Now() + TheRegistry().setAhead; }, [] { return TimeSpan{}; },
                     [] { return TheRegistry().clock; },
                     [] { return (TheRegistry().Now() - DateTime()).TotalSeconds(); }});
    Log::TakeMissing();  // in the process that it comes from
    std::string answer;
    // Puts the sign before the result, so an answer has at least one character. An action that
    // succeeds still counts as bad if the log noted something missing meanwhile.
    const auto attempt = [&](auto&& action) {
        try {
            answer = Good + action();
            if (const std::string missing = Log::TakeMissing(); !missing.empty()) answer = Bad + missing;
        } catch (const std::exception& error) {
            answer = Bad + std::string(error.what());
        }
    };
    std::shared_ptr<void> program;
    attempt([&] {
        program = makeProgram(launch);
        Driver::RunFrames();
        return std::string();
    });
    // The first answer sent is that of making the program, before a line has come; Spawn waits for
    // it. When either transfer fails, the script's side is gone and the loop ends.
    while (Send(socket, answer)) {
        const auto line = Receive(socket);
        if (!line) break;
        if (*line == QuitLine) {
            attempt([&] {
                program.reset();
                return std::string();
            });
            Send(socket, answer);
            break;
        }
        attempt([&] {
            if (*line == TimeLine) {
                // A second of a script passes in an instant, so requests and the disk get the time here that they have
                // on a real clock.
                WaitForWork();
                // Flushed before the answer, so that a restart by kill, which follows it, finds
                // what was kept.
                KeyStore::Current().Flush();
                return Time::Now().ToIso();
            }
            const std::vector<std::string> words = Driver::SplitLine(*line);
            const Command* command = TheRegistry().commands.TryGet(words.at(0));
            if (command == nullptr) throw Error("no such command: " + words[0]);
            // The words are a view into the vector above, so a command must copy what it wants to
            // keep.
            return command->run(Driver::Words(words).subspan(1));
        });
    }
}

// The script's side of a running program.
class Session {
public:
    explicit Session(Driver::MakeProgram makeProgram) : m_makeProgram(std::move(makeProgram)) {}
    ~Session() { Kill(); }

    void Start(Driver::Words words) {
        // The old program has to end before its profile folder is given up in the next line.
        if (m_process > 0) Quit();
        m_ownProfile.reset();
        m_launch = Launch::Read(words);
        if (m_launch.Width == 0) m_launch.Width = 640, m_launch.Height = 1136;
        if (!m_launch.Seed) m_launch.Seed = 1;
        if (m_launch.Profile.empty()) {
            m_ownProfile.emplace();
            m_launch.Profile = m_ownProfile->Path();
        }
        Spawn();
    }

    void Restart(bool properly) {
        if (m_process <= 0) throw Error("nothing runs; start comes first");
        m_launch.Now = DateTime::Parse(Ask(TimeLine));  // the next run goes on from there
        if (properly)
            Quit();
        else
            Kill();
        Spawn();
    }

    // A failed Send isn't looked at, because Answer then finds the connection closed and reports
    // how the program ended.
    std::string Ask(const std::string& line) {
        if (m_process <= 0) throw Error("nothing runs; start comes first");
        Send(m_socket, line);
        return Answer();
    }

    void Quit() {
        if (m_process <= 0) return;
        Ask(QuitLine);
        // The program has answered by now, but its static objects go only at the exit; a crash
        // there shows in the status alone.
        const int status = Collect();
        if (!WIFEXITED(status) || WEXITSTATUS(status) != 0) throw Error("the program failed while it quit");
    }

private:
    void Spawn() {
        int sockets[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, sockets) != 0) throw Error("no socket");
        // Text still in the buffer would be copied by the fork and printed twice.
        std::cout.flush();
        m_process = fork();
        if (m_process < 0) throw Error("no process");
        if (m_process == 0) {
            // Each process closes the end that it doesn't use; with a spare copy open, it wouldn't
            // notice that the other one had gone.
            close(sockets[0]);
            // The script may come from there: at its end the program would turn the file back.
            const int nothing = open("/dev/null", O_RDONLY | O_CLOEXEC);
            dup2(nothing, STDIN_FILENO);
            close(nothing);
            Serve(sockets[1], m_launch, m_makeProgram);
            std::cout.flush();
            // The child must not return into the script's loop. std::exit destroys static objects
            // but not those on the stack, so the child's copy of the Session doesn't remove the
            // temporary profile, which the script's side still owns.
            std::exit(0);
        }
        close(sockets[1]);
        m_socket = sockets[0];
        Answer();
    }

    std::string Answer() {
        const auto answer = Receive(m_socket);
        if (!answer) {
            const int status = Collect();
            throw Error(WIFSIGNALED(status) ? std::string("the program crashed: ") + strsignal(WTERMSIG(status))
                                            : "the program ended");
        }
        if (answer->front() == Bad) throw Error(answer->substr(1));
        return answer->substr(1);
    }

    int Collect() {
        int status = 0;
        close(m_socket);
        // The process number is forgotten as the child is reaped, so that neither Kill nor the
        // destructor signals a number that may have a new owner.
        waitpid(std::exchange(m_process, 0), &status, 0);
        return status;
    }

    void Kill() {
        if (m_process <= 0) return;
        kill(m_process, SIGKILL);
        Collect();
    }

    Driver::MakeProgram m_makeProgram;
    Launch m_launch;
    std::optional<TemporaryFolder> m_ownProfile;
    pid_t m_process = 0;
    int m_socket = -1;
};

// Answers what the program has said.
std::string RunLine(Session& session, const std::string& line, const std::vector<std::string>& words) {
    const std::string& name = words[0];
    std::string answer;
    if (name == "start")
        session.Start(Driver::Words(words).subspan(1));
    else if (name == "restart" || name == "kill")
        session.Restart(name == "restart");
    else
        answer = session.Ask(line);
    std::cout << line
              << (answer.empty()                     ? ""
                  : answer.find('\n') == answer.npos ? "  -> "
                                                     : "\n")
              << answer << std::endl;
    return answer;
}

}  // namespace

void Driver::Register(const std::string& name, const std::string& usage, std::function<std::string(Words)> run) {
    TheRegistry().commands.Add(name, {usage, std::move(run)});
}

void Driver::AddWaiting(std::function<bool()> isBusy) {
    TheRegistry().waiting.push_back(std::move(isBusy));
}

void Driver::SetNow(DateTime now) {
    // Solves start + clock + setAhead = now. For 10:00:00, with 30 seconds run and 5 minutes
    // ahead, start becomes 09:54:30.
    TheRegistry().start = now - TimeSpan::FromSeconds(TheRegistry().clock) - TheRegistry().setAhead;
}
void Driver::SetClockAhead(TimeSpan ahead) {
    TheRegistry().setAhead = ahead;
}

Driver::Frame Driver::TakeSlowestFrame() {
    return std::exchange(TheRegistry().slowest, {});
}

void Driver::RunFrames(double seconds) {
    if (MainLoop::QuitRequested()) throw Error("the program has quit");
    // Rounding must not add a frame.
    for (double left = seconds; left > FrameLength / 1000 && !MainLoop::QuitRequested(); left -= FrameLength) {
        WaitForWork();
        // The clock moves before the frame, so the program sees the time at the frame's end. The
        // cost is measured from after the wait, which it leaves out.
        TheRegistry().clock += FrameLength;
        const double begin = ProcessorTime();
        MainLoop::RunFrame(FrameLength);
        PictureWatch::Look();
        const Frame frame{ProcessorTime() - begin, Time::SinceStart()};
        if (frame.cost > TheRegistry().slowest.cost) TheRegistry().slowest = frame;
    }
}

// The line tap "Play now" # go gives the words tap and Play now. Quotes may stand inside a word,
// and "" alone makes an empty one; # opens a comment only where a word would begin, so a#b stays
// whole.
std::vector<std::string> Driver::SplitLine(const std::string& line) {
    std::vector<std::string> words;
    bool inWord = false, quoted = false;
    for (size_t i = 0; i < line.size(); ++i) {
        const char c = line[i];
        if (!quoted && (c == ' ' || c == '\t' || c == '\r')) {
            inWord = false;
            continue;
        }
        if (!quoted && !inWord && c == '#') break;
        if (!std::exchange(inWord, true)) words.emplace_back();
        if (c == '"') {
            quoted = !quoted;
        } else if (quoted && c == '\\' && i + 1 < line.size()) {
            // A backslash counts only within quotes: \n gives a line's end, and before another
            // character it drops out, as in \" for a quotation mark.
            words.back() += line[++i] == 'n' ? '\n' : line[i];
        } else {
            words.back() += c;
        }
    }
    if (quoted) throw Error("a quotation mark is missing");
    return words;
}

bool Driver::Run(std::istream& script, const std::string& scriptName, const MakeProgram& makeProgram) {
    RegisterDriverCommands();
    Session session(makeProgram);
    const bool isTyped = scriptName == Typed;
    int number = 0;
    std::string caughtTap;
    const auto attempt = [&](const std::string& line, auto&& action) {
        try {
            action();
            return true;
        } catch (const std::exception& error) {
            std::cout << scriptName << ":" << number << ": " << line << "\n    " << error.what() << std::endl;
            if (!caughtTap.empty()) std::cout << "    Before that, " << caughtTap << std::endl;
            return false;
        }
    };
    for (std::string line; std::getline(script, line);) {
        ++number;
        const bool isDone = attempt(line, [&] {
            const std::vector<std::string> words = SplitLine(line);
            if (words.empty()) return;
            const std::string answer = RunLine(session, line, words);
            // Only taps touch the note for the next error's message: one whose answer has CaughtBy
            // in it may explain why a later line fails, and the next tap without it clears the
            // note.
            if (words[0] != "tap") return;
            const size_t by = answer.find(CaughtBy);
            caughtTap = by == answer.npos ? "" : "line " + std::to_string(number) + ", " + line + answer.substr(by);
        });
        if (!isDone && !isTyped) return false;
    }
    return attempt("end of the script", [&] { session.Quit(); });
}

// The first three are written out here because RunLine deals with them itself, so they need no
// entry in the registry.
std::string Driver::Usage() {
    RegisterDriverCommands();
    std::string text =
        "start [profile=DIR] [size=640x1136] [now=2026-12-22T10:00:00] [seed=N] [textures=on] [SETTING=VALUE …]\n"
        "restart            quit properly, and start again on the same profile\n"
        "kill               the same without a proper quit\n";
    for (const auto& [name, command] : TheRegistry().commands) text += command.usage + "\n";
    return text;
}

}  // namespace engine
