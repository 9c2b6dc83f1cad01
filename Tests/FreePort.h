#pragma once

#include "Platform/Sockets.h"

/// A port for datagrams that nobody has.
inline uint16_t FindFreePort() {
    const int socket = Platform::OpenDatagramSocket({});
    const uint16_t port = Platform::GetLocalPort(socket);
    Platform::CloseSocket(socket);
    return port;
}
