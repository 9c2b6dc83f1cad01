#include "Core/EventManager.h"

#include "Core/Log.h"
#include "Core/MainThread.h"
#include "Core/ReferenceCounted.h"
#include "Platform/Clock.h"
#include "Platform/Sockets.h"
#include "Platform/Threads.h"

#include <algorithm>
#include <atomic>
#include <utility>

namespace Core {

using Platform::SocketInput;
using Types::Ref;

namespace {

constexpr uint32_t ShortestPeriod = 10;
constexpr uint32_t LongestPeriod = 0x7FFFFFFF;
constexpr uint64_t NanosecondsPerMillisecond = 1'000'000;

/// Levels come in bursts: a console sends all its universes at once. To wake for each one would take more
/// time than to read it, so the thread lets them gather for a moment.
constexpr uint64_t GatheringTime = NanosecondsPerMillisecond;

/// The record of the first registration of this handler and number.
template <typename Records, typename Handler>
auto FindRecord(Records& records, const Handler* handler, int number) {
    return std::ranges::find_if(
        records, [=](const auto& record) { return record->handler == handler && record->number == number; });
}

} // namespace

/// A pass holds on to the records that it serves; `removed` tells it to call them no more.
struct EventManager::Socket : ReferenceCounted {
    SocketHandler* handler = nullptr;
    int number = Platform::NoSocket;
    uint64_t record = 0;
    Platform::SocketKind kind = Platform::SocketKind::Stream;
    std::atomic<bool> removed = false;
    std::atomic<bool> sendDue = false;

    // For the manager's thread only.
    bool mayRead = false;
    bool closed = false;
};

struct EventManager::Timer : ReferenceCounted {
    TimerHandler* handler = nullptr;
    int number = 0;
    uint64_t period = 0; ///< In nanoseconds, as `due`.
    uint64_t due = 0;
    std::atomic<bool> removed = false;
};

EventManager::EventManager(const Types::String& owner) : Thread(owner + U" EventManager") {}

std::unique_ptr<EventManager> EventManager::Create(const Types::String& owner) {
    std::unique_ptr<EventManager> manager(new EventManager(owner));
    return manager->Start() ? std::move(manager) : nullptr;
}

EventManager::~EventManager() {
    std::unique_lock lock(mutex_);
    if (!sockets_.empty())
        Log(LogLevel::Error, U"Core::EventManager::~EventManager", U"Registered sockets left!");
    for (const Ref<Socket>& socket : sockets_) {
        socket->removed = true;
        events_.Remove(socket->number);
    }
    for (const Ref<Timer>& timer : timers_)
        timer->removed = true;
    sockets_.clear();
    timers_.clear();
    stopping_ = true;
    events_.Wake();
    lock.unlock();
    Join();
}

bool EventManager::AddSocket(SocketHandler* handler, int socket) {
    const auto record = Types::MakeRef<Socket>();
    record->handler = handler;
    record->number = socket;
    record->kind = Platform::GetSocketKind(socket);
    const std::lock_guard lock(mutex_);
    record->record = ++lastRecord_;
    if (!events_.Add(socket, record->record))
        return false;
    sockets_.push_back(record);
    return true;
}

void EventManager::RemoveSocket(SocketHandler* handler, int socket) {
    std::unique_lock lock(mutex_);
    const auto found = FindRecord(sockets_, handler, socket);
    if (found != sockets_.end()) {
        events_.Remove(socket);
        (*found)->removed = true;
        sockets_.erase(found);
    }
    WaitForPass(lock);
}

void EventManager::RequestSend(SocketHandler* handler, int socket) {
    const std::lock_guard lock(mutex_);
    const auto found = FindRecord(sockets_, handler, socket);
    if (found != sockets_.end() && !(*found)->sendDue.exchange(true))
        events_.Wake();
}

void EventManager::AddTimer(TimerHandler* handler, int id, uint32_t milliseconds) {
    const auto timer = Types::MakeRef<Timer>();
    timer->handler = handler;
    timer->number = id;
    timer->period = std::clamp(milliseconds, ShortestPeriod, LongestPeriod) * NanosecondsPerMillisecond;
    timer->due = Platform::Nanoseconds() + timer->period;
    const std::lock_guard lock(mutex_);
    timers_.push_back(timer);
    events_.Wake();
}

void EventManager::RemoveTimer(TimerHandler* handler, int id) {
    std::unique_lock lock(mutex_);
    const auto found = FindRecord(timers_, handler, id);
    if (found != timers_.end()) {
        (*found)->removed = true;
        timers_.erase(found);
    }
    WaitForPass(lock);
}

bool EventManager::Initialise() {
    threadId_ = Platform::ThreadId();
    return events_.IsOpen();
}

void EventManager::Run() {
    std::unique_lock lock(mutex_);
    while (!stopping_)
        ServePass(lock);
}

/// The lock is given back while the thread waits and while handlers run.
void EventManager::ServePass(std::unique_lock<std::mutex>& lock) {
    const uint32_t waitTime = GetWaitTime();
    lock.unlock();
    if (waitTime > 0 && std::exchange(hasRead_, false))
        Platform::SleepUntil(Platform::Nanoseconds() + GatheringTime);
    const auto& reports = events_.Wait(waitTime);
    lock.lock();
    passes_++;

    const std::vector<Ref<Socket>> sockets = TakeSockets(reports);
    lock.unlock();
    for (const Ref<Socket>& socket : sockets)
        ServeSocket(*socket);
    lock.lock();

    const std::vector<Ref<Timer>> timers = TakeDueTimers();
    lock.unlock();
    for (const Ref<Timer>& timer : timers)
        if (!timer->removed)
            timer->handler->OnTimer(timer->number);
    lock.lock();

    passes_++;
    changed_.notify_all();
}

/// In milliseconds, and never so short that the thread wakes before the timer is due.
uint32_t EventManager::GetWaitTime() const {
    for (const Ref<Socket>& socket : sockets_)
        if (socket->mayRead || socket->sendDue)
            return 0;
    uint64_t due = UINT64_MAX;
    for (const Ref<Timer>& timer : timers_)
        due = std::min(due, timer->due);
    const uint64_t now = Platform::Nanoseconds();
    const uint64_t left = due > now ? due - now : 0;
    const uint64_t milliseconds = left / NanosecondsPerMillisecond + (left % NanosecondsPerMillisecond != 0);
    return static_cast<uint32_t>(std::min<uint64_t>(milliseconds, LongestPeriod));
}

/// Those that have something to do, by the reports and by what is left of earlier ones.
std::vector<Ref<EventManager::Socket>>
EventManager::TakeSockets(const std::vector<Platform::SocketEvents::Report>& reports) {
    std::vector<Ref<Socket>> busy;
    for (const Ref<Socket>& socket : sockets_) {
        for (const Platform::SocketEvents::Report& report : reports) {
            if (report.record != socket->record)
                continue;
            socket->mayRead |= report.input && !socket->closed;
            if (report.room)
                socket->sendDue = true;
        }
        if (socket->mayRead || socket->sendDue)
            busy.push_back(socket);
    }
    return busy;
}

/// Their next time counts from now, so a late timer has nothing to catch up with.
std::vector<Ref<EventManager::Timer>> EventManager::TakeDueTimers() {
    std::vector<Ref<Timer>> due;
    const uint64_t now = Platform::Nanoseconds();
    for (const Ref<Timer>& timer : timers_) {
        if (timer->due > now)
            continue;
        timer->due = now + timer->period;
        due.push_back(timer);
    }
    return due;
}

void EventManager::ServeSocket(Socket& socket) {
    if (socket.removed)
        return;
    SocketInput input = SocketInput::None;
    if (socket.mayRead && socket.kind == Platform::SocketKind::Datagrams) {
        hasRead_ = true;
        socket.mayRead = socket.handler->OnDatagrams(socket.number);
    } else if (socket.mayRead) {
        input = Platform::GetSocketInput(socket.number, socket.kind);
        socket.mayRead = input == SocketInput::Connection || input == SocketInput::Data;
    }
    if (input == SocketInput::Connection)
        socket.handler->OnAccept(socket.number);
    if (input == SocketInput::Data) {
        hasRead_ = true;
        socket.handler->OnReceive(socket.number);
    }
    if (!socket.removed && socket.sendDue.exchange(false))
        socket.handler->OnSend(socket.number);
    if (!socket.removed && input == SocketInput::End) {
        socket.closed = true;
        socket.handler->OnClose(socket.number);
    }
}

/// Also when nothing was found to remove: a handler that has removed itself may still run. One that removes
/// doesn't wait for itself.
void EventManager::WaitForPass(std::unique_lock<std::mutex>& lock) {
    const uint64_t pass = passes_;
    if (pass % 2 == 0 || Platform::ThreadId() == threadId_)
        return;
    WaitServing(changed_, lock, [this, pass] { return passes_ != pass; });
}

} // namespace Core
