#pragma once

#include "Core/Thread.h"
#include "Core/Types/Ref.h"
#include "Platform/SocketEvents.h"

#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

namespace Core {

/// A thread that waits on sockets and timers and calls their handlers, one at a time. It works in passes:
/// first the sockets that have something to report, then the timers that are due, each in the order of
/// registration.
///
/// Every operation may be called from any thread, also from a handler. Only the two that remove wait: when
/// they return, no handler of that registration runs any more. So whoever removes holds no lock that a
/// handler of this manager may want.
class EventManager : public Thread {
public:
    /// Each operation gets the number of the socket. A handler may remove and close it; it then gets no
    /// further call.
    class SocketHandler {
    public:
        /// A connection waits. It is reported as long as it does.
        virtual void OnAccept(int /*socket*/) {}
        /// Bytes of a stream wait to be read; one read is enough, the rest is reported again.
        virtual void OnReceive(int /*socket*/) {}
        /// Datagrams have arrived. True: some may be left, and are reported again.
        virtual bool OnDatagrams(int /*socket*/) { return false; }
        /// There is room, for the first time or again after a send that found none, or a send was requested.
        virtual void OnSend(int /*socket*/) {}
        /// The peer is gone, and all that it sent was read. Reported once.
        virtual void OnClose(int /*socket*/) {}

    protected:
        ~SocketHandler() = default;
    };

    class TimerHandler {
    public:
        virtual void OnTimer(int id) = 0;

    protected:
        ~TimerHandler() = default;
    };

    /// Starts the thread "(owner) EventManager"; null when that fails. Delete the manager to stop it, after
    /// the sockets and timers were removed.
    static std::unique_ptr<EventManager> Create(const Types::String& owner);
    ~EventManager() override;

    /// The socket stays the caller's, who removes it before closing it. It no longer blocks.
    bool AddSocket(SocketHandler* handler, int socket);
    void RemoveSocket(SocketHandler* handler, int socket);
    /// Has `OnSend` called soon. Several requests may make one call.
    void RequestSend(SocketHandler* handler, int socket);

    /// The period is at least 10 ms. The first call comes one period from now; a late timer catches up with
    /// nothing.
    void AddTimer(TimerHandler* handler, int id, uint32_t milliseconds);
    void RemoveTimer(TimerHandler* handler, int id);

protected:
    bool Initialise() override;
    void Run() override;

private:
    struct Socket;
    struct Timer;

    explicit EventManager(const Types::String& owner);

    uint32_t GetWaitTime() const;
    void ServePass(std::unique_lock<std::mutex>& lock);
    std::vector<Types::Ref<Socket>> TakeSockets(const std::vector<Platform::SocketEvents::Report>& reports);
    std::vector<Types::Ref<Timer>> TakeDueTimers();
    void ServeSocket(Socket& socket);
    void WaitForPass(std::unique_lock<std::mutex>& lock);

    Platform::SocketEvents events_;
    uint32_t threadId_ = 0;
    bool hasRead_ = false; ///< Since it last waited. For the manager's thread only.

    /// Guards all that follows, but is never held while a handler runs.
    std::mutex mutex_;
    std::condition_variable changed_; ///< A pass or the thread has ended.
    std::vector<Types::Ref<Socket>> sockets_;
    std::vector<Types::Ref<Timer>> timers_;
    uint64_t lastRecord_ = 0;
    uint64_t passes_ = 0; ///< Counts beginnings and ends: odd while one runs.
    bool stopping_ = false;
};

} // namespace Core
