#pragma once

#include "Core/Destructable.h"
#include "Core/EventManager.h"
#include "Platform/Sockets.h"

namespace Core::Networking {

/// What the sockets on the thread of an event manager have in common. A subclass closes itself in its own
/// destructor, before its fields go.
class WatchedSocket : public Destructable, protected EventManager::SocketHandler {
public:
    WatchedSocket() = default;
    WatchedSocket(const WatchedSocket&) = delete;
    WatchedSocket& operator=(const WatchedSocket&) = delete;

    bool IsOpen() const { return socket_ != Platform::NoSocket; }

protected:
    /// Takes over a fresh socket of the platform; false when it is none or can't be watched. Its events may
    /// come before this returns.
    bool Register(EventManager& manager, int socket);
    /// Closes it. No event comes any more.
    void Unregister();

    EventManager* manager_ = nullptr;
    int socket_ = Platform::NoSocket;
};

} // namespace Core::Networking
