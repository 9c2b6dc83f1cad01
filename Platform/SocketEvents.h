#pragma once

#include <cstdint>
#include <vector>

namespace Platform {

enum class SocketKind { Datagrams, Stream, Listener };

/// What a stream or a listener has to read.
enum class SocketInput {
    None,
    Data,
    Connection,
    End, ///< Everything received was read, and the peer is gone.
};

SocketKind GetSocketKind(int socket);
SocketInput GetSocketInput(int socket, SocketKind kind);

/// What one thread waits on: its sockets, and a signal from other threads. Only that thread calls `Wait`.
class SocketEvents {
public:
    /// What is new on a socket. It is reported once: until everything was read, and until a send finds no
    /// room, no further report may come.
    struct Report {
        uint64_t record = 0;
        bool input = false;
        bool room = false;
    };

    SocketEvents();
    SocketEvents(const SocketEvents&) = delete;
    SocketEvents& operator=(const SocketEvents&) = delete;
    ~SocketEvents();

    /// False when the system had no room for it.
    bool IsOpen() const { return epoll_ >= 0 && signal_ >= 0; }

    /// The reports name the socket by this number. Never use one twice (0 is taken): the system gives the
    /// number of a closed socket to the next one, and a late report would meet the wrong socket. It no longer
    /// blocks.
    bool Add(int socket, uint64_t record);
    void Remove(int socket);

    /// Ends the wait that runs, or else the next one.
    void Wake();

    /// Returns with the first reports, after a signal, or when the time is up.
    const std::vector<Report>& Wait(uint32_t milliseconds);

private:
    int epoll_ = -1;
    int signal_ = -1;
    std::vector<Report> reports_;
};

} // namespace Platform
