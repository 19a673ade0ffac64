/*
 * Opens a TCP socket on the loopback address, or takes over one that is already open, and closes
 * it in the end. Both ways in lead to the same owner of one descriptor.
 */
#include "server/LoopbackSocket.h"

#include <cerrno>
#include <cstring>
#include <string>

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/base/Errors.h"

namespace server {

LoopbackSocket::LoopbackSocket(int port) : m_descriptor(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    const int reuse = 1;  // right after a run that had the port
    setsockopt(m_descriptor, SOL_SOCKET, SO_REUSEADDR, &reuse, sizeof reuse);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const bool listens = bind(m_descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
                         listen(m_descriptor, SOMAXCONN) == 0;
    if (listens) return;
    // The reason is read before close, which may change errno.
    const std::string reason = std::strerror(errno);
    // A destructor doesn't run for an object whose constructor throws, so the descriptor is closed
    // here.
    close(m_descriptor);
    throw engine::Error("can't listen on port " + std::to_string(port) + ": " + reason);
}

LoopbackSocket LoopbackSocket::Given(int descriptor) {
    // Existing tells a descriptor from a port, as both are an int. The new object closes the
    // descriptor too.
    return LoopbackSocket(Existing{descriptor});
}

LoopbackSocket::~LoopbackSocket() {
    close(m_descriptor);
}

int LoopbackSocket::Port() const {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    // The system is asked, because with port 0 it has chosen the number itself.
    if (getsockname(m_descriptor, reinterpret_cast<sockaddr*>(&address), &size) != 0)
        throw engine::Error("not a listening socket");
    return ntohs(address.sin_port);
}

}  // namespace server
