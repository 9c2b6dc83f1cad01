/*
 * Ties a socket of the system to an event manager, with the fields set before the manager can
 * report anything.
 */
#include "Core/Networking/WatchedSocket.h"

namespace Core::Networking {

bool WatchedSocket::Register(EventManager& manager, int socket) {
    if (socket == Platform::NoSocket)
        return false;
    manager_ = &manager;
    socket_ = socket;
    if (manager.AddSocket(this, socket))
        return true;
    Platform::CloseSocket(socket);
    socket_ = Platform::NoSocket;
    return false;
}

void WatchedSocket::Unregister() {
    // Removed before it is closed, because the system may give a closed number to the next socket
    // that is opened.
    manager_->RemoveSocket(this, socket_);
    Platform::CloseSocket(socket_);
    socket_ = Platform::NoSocket;
}

} // namespace Core::Networking
