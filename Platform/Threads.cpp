/*
 * Wraps the thread services of POSIX and Linux: identity, names, detached threads, processor
 * counts and sleeping until a moment. Both counts start from the affinity mask of the calling
 * thread, so a process bound to a few processors counts only these. The functions share no state;
 * the id is kept per thread.
 */
#include "Platform/Threads.h"

#include <cerrno>
#include <cstdio>
#include <ctime>
#include <set>
#include <system_error>
#include <thread>
#include <utility>
#include <vector>

#include <pthread.h>
#include <sched.h>
#include <unistd.h>

namespace Platform {

namespace {

constexpr size_t LongestThreadName = 15;

std::vector<int> UsableProcessors() {
    // The kernel refuses a mask smaller than its own, so the size doubles from CPU_SETSIZE until
    // the call succeeds. An empty result means that it never did.
    for (int capacity = CPU_SETSIZE; capacity <= (1 << 20); capacity *= 2) {
        cpu_set_t* set = CPU_ALLOC(capacity);
        const size_t size = CPU_ALLOC_SIZE(capacity);
        std::vector<int> processors;
        const bool known = set && sched_getaffinity(0, size, set) == 0;
        for (int processor = 0; known && processor < capacity; processor++)
            if (CPU_ISSET_S(processor, size, set))
                processors.push_back(processor);
        CPU_FREE(set);
        if (known)
            return processors;
    }
    return {};
}

/// A number of the processor's topology, or -1.
int TopologyNumber(int processor, const char* name) {
    const std::string path = "/sys/devices/system/cpu/cpu" + std::to_string(processor) + "/topology/" + name;
    int number = -1;
    if (FILE* file = fopen(path.c_str(), "re")) {
        if (fscanf(file, "%d", &number) != 1)
            number = -1;
        fclose(file);
    }
    return number;
}

} // namespace

uint32_t ThreadId() {
    thread_local const auto id = static_cast<uint32_t>(gettid());
    return id;
}

void SetThreadName(std::string_view utf8) {
    size_t length = utf8.size();
    if (length > LongestThreadName) {
        length = LongestThreadName;
        // utf8[length] is the first byte left out. While it continues a character, the cut moves
        // back: after 14 ASCII letters, a letter of two bytes is dropped whole and 14 bytes stay.
        while (length > 0 && (utf8[length] & 0xC0) == 0x80)
            length--;
    }
    pthread_setname_np(pthread_self(), std::string(utf8.substr(0, length)).c_str());
}

bool RunDetached(std::string name, std::function<void()> function) {
    try {
        std::thread([name = std::move(name), function = std::move(function)] {
            SetThreadName(name);
            function();
        }).detach();
        return true;
    } catch (const std::system_error&) {
        return false;
    }
}

uint32_t LogicalProcessorCount() {
    const auto count = static_cast<uint32_t>(UsableProcessors().size());
    return count > 0 ? count : 1;
}

uint32_t PhysicalCoreCount() {
    std::set<std::pair<int, int>> cores;
    for (const int processor : UsableProcessors()) {
        const int core = TopologyNumber(processor, "core_id");
        if (core < 0)
            return LogicalProcessorCount();
        // Core numbers may repeat in another package, so only the pair identifies a core. Hardware
        // threads of one core give equal pairs and count once.
        cores.emplace(TopologyNumber(processor, "physical_package_id"), core);
    }
    return cores.empty() ? 1 : static_cast<uint32_t>(cores.size());
}

void SleepUntil(uint64_t nanoseconds) {
    const timespec time{static_cast<time_t>(nanoseconds / 1'000'000'000),
                        static_cast<long>(nanoseconds % 1'000'000'000)};
    // The time is absolute, so starting again after a signal doesn't lengthen the sleep.
    while (clock_nanosleep(CLOCK_MONOTONIC, TIMER_ABSTIME, &time, nullptr) == EINTR) {
    }
}

void YieldProcessor() {
    sched_yield();
}

} // namespace Platform
