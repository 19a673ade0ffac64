// A listening socket that only this machine reaches.
#pragma once

namespace server {

class LoopbackSocket {
public:
    // 0 takes any free port. Throws where another program has the port.
    explicit LoopbackSocket(int port);
    // A socket that this program was started with.
    static LoopbackSocket Given(int descriptor);
    ~LoopbackSocket();
    LoopbackSocket(const LoopbackSocket&) = delete;
    LoopbackSocket& operator=(const LoopbackSocket&) = delete;

    int Descriptor() const { return m_descriptor; }
    int Port() const;

private:
    struct Existing {
        int Descriptor;
    };
    explicit LoopbackSocket(Existing existing) : m_descriptor(existing.Descriptor) {}
    int m_descriptor;
};

}  // namespace server
