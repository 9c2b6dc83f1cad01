/*
 * Measures what one UDPSocket costs and loses when 200 universes arrive 44 times a second over
 * loopback. The benchmark's thread sends at a fixed pace, while Receiver counts the datagrams and
 * notes the processor time of the thread that delivers them. One second's worth is sent per run,
 * and the counters are worked out from the totals afterwards.
 */
#include "Core/Networking/UDPSocket.h"

#include "Platform/Clock.h"
#include "Platform/Threads.h"
#include "Stopwatch.h"

#include <benchmark/benchmark.h>

#include <atomic>

using namespace Core;

namespace {

constexpr uint32_t Loopback = 0x7F000001;
constexpr uint32_t Universes = 200;
constexpr uint32_t Rate = 44;

/// Knows what the thread that calls it has used.
struct Receiver : Networking::UDPSocket::Handler {
    void OnDatagram(Networking::UDPSocket&, uint32_t, uint16_t, const uint8_t*, uint32_t) override {
        // This clock gives the calling thread's total so far, so the value from the last datagram
        // is the one that counts.
        seconds = GetSeconds(CLOCK_THREAD_CPUTIME_ID);
        count++;
    }

    std::atomic<double> seconds = 0;
    std::atomic<uint32_t> count = 0;
};

/// The universes of a large show at their full rate, once in bursts and once evenly spread. "processors" is
/// what receiving them takes.
void ReceiveUniverses(benchmark::State& state) {
    const auto datagramsAtOnce = static_cast<uint32_t>(state.range(0));
    const int sender = Platform::OpenDatagramSocket({Loopback, 0});
    // The neighbour of the sender's port, so the two differ: 40000 gives 40001, and 40001 gives
    // 40000.
    const uint16_t port = Platform::GetLocalPort(sender) ^ 1;
    const auto manager = EventManager::Create(U"Benchmark");
    Receiver receiver;
    Networking::UDPSocket socket;
    if (!socket.Open(*manager, &receiver, port))
        return state.SkipWithError("The port is in use.");

    const uint8_t data[638] = {};
    // Nanoseconds between bursts: 22727272 for 200 at once, 113636 for single datagrams.
    const uint64_t period = uint64_t{1'000'000'000} * datagramsAtOnce / (Universes * Rate);
    uint64_t next = Platform::Nanoseconds();
    const uint64_t begin = next;
    uint32_t sent = 0;
    for ([[maybe_unused]] auto _ : state) {
        // Ends after 200 * 44 = 8800 datagrams. At that total a further iteration would send
        // nothing, hence the single one asked for below.
        for (; sent % (Universes * Rate) != 0 || sent == 0; sent += datagramsAtOnce) {
            for (uint32_t i = 0; i < datagramsAtOnce; i++)
                Platform::SendDatagram(sender, {Loopback, port}, data, sizeof data);
            // Adds to the planned time, not to the present one, so delays don't add up.
            Platform::SleepUntil(next += period);
        }
    }
    const double elapsed = static_cast<double>(Platform::Nanoseconds() - begin) * 1e-9;
    state.counters["processors"] = receiver.seconds / elapsed;
    state.counters["perSecond"] = receiver.count / elapsed;
    state.counters["lost"] = sent - receiver.count;
    Platform::CloseSocket(sender);
}
BENCHMARK(ReceiveUniverses)->Arg(Universes)->Arg(1)->Iterations(1);

} // namespace
