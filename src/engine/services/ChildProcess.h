// A program that runs beside this one and ends with it, even where this one is killed.
#pragma once

#include <atomic>
#include <string>
#include <vector>

#include <sys/types.h>

namespace engine {

class ChildProcess {
public:
    // The program's path and its words. It gets the descriptor as its number 3. Its number 4 is a pipe that it must
    // watch: when nobody holds the other end any more, it ends.
    ChildProcess(const std::vector<std::string>& command, int descriptor);
    ~ChildProcess();  // waits for its end
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;

    pid_t Id() const { return m_id; }
    // Lets go of the pipe. Callable from any thread.
    void End();
    void Wait();

private:
    pid_t m_id = 0;
    std::atomic<int> m_life = -1;
    bool m_isOver = false;
};

}  // namespace engine
