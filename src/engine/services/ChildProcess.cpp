#include "engine/services/ChildProcess.h"

#include <cerrno>
#include <cstring>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Errors.h"

namespace engine {

namespace {

constexpr int GivenNumber = 3, LifeNumber = 4;

// A copy that is out of the way of the child's numbers, and closes itself.
class Copy {
public:
    explicit Copy(int descriptor) : m_number(fcntl(descriptor, F_DUPFD_CLOEXEC, LifeNumber + 1)) {
        if (m_number < 0) throw Error(std::string("no further descriptor: ") + std::strerror(errno));
    }
    ~Copy() { close(m_number); }
    Copy(const Copy&) = delete;
    Copy& operator=(const Copy&) = delete;
    operator int() const { return m_number; }

private:
    int m_number;
};

}  // namespace

ChildProcess::ChildProcess(const std::vector<std::string>& command, int descriptor) {
    std::vector<char*> words;
    for (const std::string& word : command) words.push_back(const_cast<char*>(word.c_str()));
    words.push_back(nullptr);

    int pipe[2];
    if (pipe2(pipe, O_CLOEXEC) != 0) throw Error(std::string("no pipe: ") + std::strerror(errno));
    m_life = pipe[1];
    const Copy given(descriptor), life(pipe[0]);
    close(pipe[0]);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, given, GivenNumber);
    posix_spawn_file_actions_adddup2(&actions, life, LifeNumber);
    const int code = posix_spawn(&m_id, words[0], &actions, nullptr, words.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (code == 0) return;
    End();
    throw Error("can't start " + command[0] + ": " + std::strerror(code));
}

ChildProcess::~ChildProcess() {
    End();
    Wait();
}

void ChildProcess::End() {
    if (const int life = m_life.exchange(-1); life >= 0) close(life);
}

void ChildProcess::Wait() {
    if (m_isOver) return;
    while (waitpid(m_id, nullptr, 0) < 0 && errno == EINTR) {
    }
    m_isOver = true;
}

}  // namespace engine
