/*
 * Joins an edge-triggered epoll instance with an eventfd, so that one thread can wait for its
 * sockets and still be woken by others. A socket is registered with a number that comes back in
 * its reports; the signal has the number 0 and is filtered out. The free functions tell what kind
 * a socket is and what waits there, without taking anything from it.
 */
#include "Platform/SocketEvents.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <climits>

#include <fcntl.h>
#include <poll.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Platform {

namespace {

constexpr uint64_t SignalRecord = 0;

// When the system refuses, the value stays 0, so GetSocketKind falls back to a stream.
int GetOption(int socket, int option) {
    int value = 0;
    socklen_t size = sizeof value;
    getsockopt(socket, SOL_SOCKET, option, &value, &size);
    return value;
}

SocketInput GetStreamInput(int socket) {
    char byte = 0;
    // The byte is only peeked at and stays for the real read. A count of 0 means that the peer has
    // closed; errors other than EAGAIN count as the end too.
    const ssize_t count = TEMP_FAILURE_RETRY(recv(socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT));
    if (count > 0)
        return SocketInput::Data;
    return count < 0 && errno == EAGAIN ? SocketInput::None : SocketInput::End;
}

} // namespace

SocketKind GetSocketKind(int socket) {
    if (GetOption(socket, SO_TYPE) == SOCK_DGRAM)
        return SocketKind::Datagrams;
    return GetOption(socket, SO_ACCEPTCONN) ? SocketKind::Listener : SocketKind::Stream;
}

SocketInput GetSocketInput(int socket, SocketKind kind) {
    if (kind == SocketKind::Stream)
        return GetStreamInput(socket);
    pollfd state{socket, POLLIN, 0};
    return poll(&state, 1, 0) > 0 && state.revents & (POLLIN | POLLERR) ? SocketInput::Connection
                                                                        : SocketInput::None;
}

SocketEvents::SocketEvents()
    : epoll_(epoll_create1(EPOLL_CLOEXEC)), signal_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    // Reported once for each write, so nobody has to read the count back.
    epoll_event event{EPOLLIN | EPOLLET, {.u64 = SignalRecord}};
    if (IsOpen())
        epoll_ctl(epoll_, EPOLL_CTL_ADD, signal_, &event);
}

SocketEvents::~SocketEvents() {
    if (signal_ >= 0)
        close(signal_);
    if (epoll_ >= 0)
        close(epoll_);
}

bool SocketEvents::Add(int socket, uint64_t record) {
    const int flags = fcntl(socket, F_GETFL);
    // With edge-triggered reports a reader goes on until nothing is left, and on a blocking socket
    // that last read would hang.
    if (flags < 0 || fcntl(socket, F_SETFL, flags | O_NONBLOCK) < 0)
        return false;
    epoll_event event{EPOLLIN | EPOLLOUT | EPOLLRDHUP | EPOLLET, {.u64 = record}};
    return epoll_ctl(epoll_, EPOLL_CTL_ADD, socket, &event) == 0;
}

void SocketEvents::Remove(int socket) {
    epoll_ctl(epoll_, EPOLL_CTL_DEL, socket, nullptr);
}

void SocketEvents::Wake() {
    eventfd_write(signal_, 1);
}

const std::vector<SocketEvents::Report>& SocketEvents::Wait(uint32_t milliseconds) {
    std::array<epoll_event, 64> events;
    // A larger number would turn negative, which epoll_wait takes as no limit at all.
    const int timeout = static_cast<int>(std::min<uint32_t>(milliseconds, INT_MAX));
    const int count = epoll_wait(epoll_, events.data(), events.size(), timeout);
    reports_.clear();
    // The count is -1 when a system signal interrupts the wait; the reports are then empty, as
    // after a timeout.
    for (int i = 0; i < count; i++) {
        const epoll_event& event = events[i];
        // Errors and hang-ups count as input, so that the next read meets them.
        if (event.data.u64 != SignalRecord)
            reports_.push_back(
                {event.data.u64, (event.events & ~EPOLLOUT) != 0, (event.events & EPOLLOUT) != 0});
    }
    return reports_;
}

} // namespace Platform
