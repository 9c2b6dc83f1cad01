/*
 * Passes lines to a sink or writes them to the error stream with a time stamp. Log first tests
 * atomic flags without the lock, which keeps a closed log cheap. A sink gets its lines unlocked
 * and unlimited; only the error stream has the lock and the flood protection. OpenLog opens last,
 * so that whoever finds the log open also finds its sink and quiet flag set.
 */
#include "Core/Log.h"

#include "Core/Clock.h"
#include "Core/Types/DateTime.h"
#include "Core/Types/String.h"

#include <atomic>
#include <cstdio>
#include <mutex>

namespace Core {

namespace {

using Types::String;

constexpr uint32_t FloodWindow = 2000; ///< milliseconds
constexpr uint32_t FloodLimit = 30;    ///< lines in a window

struct LogState {
    std::atomic<bool> open = false;
    std::atomic<bool> quiet = false;
    std::atomic<LogSink*> sink = nullptr;

    std::mutex lock; ///< for what follows, and for the error stream
    uint32_t windowStart = 0;
    LogLevel windowLevel = {}; ///< the highest since the window started
    uint32_t lineCount = 0;
};

LogState& GetState() {
    // Made at the first use, so that static objects elsewhere can log while they are constructed.
    static LogState state;
    return state;
}

String GetPrefix(LogLevel level) {
    switch (level) {
    case LogLevel::Error:
        return U"[E ";
    case LogLevel::Warning:
        return U"[! ";
    case LogLevel::Information:
        return U"[i ";
    default:
        return U"[  ";
    }
}

void Write(const String& line, bool flush) {
    const std::string text = line.ToStdString();
    std::fwrite(text.data(), 1, text.size(), stderr);
    if (flush)
        std::fflush(stderr);
}

} // namespace

void Log(LogLevel level, const String& source, const String& message) {
    LogState& state = GetState();
    if (!state.open || (state.quiet && level < LogLevel::Warning))
        return;
    // Read once, since CloseLog may clear it between the test and the call. The sink must outlive
    // calls that are still running.
    if (LogSink* const sink = state.sink) {
        sink->Write(level, source, message);
        return;
    }

    const std::lock_guard guard(state.lock);
    const uint32_t now = GetMilliseconds();
    // The unsigned difference stays right when the clock wraps round. A higher level starts a new
    // window, so an error still gets through after a flood of warnings.
    if (now - state.windowStart >= FloodWindow || level > state.windowLevel) {
        state.windowStart = now;
        state.windowLevel = level;
        state.lineCount = 0;
    }
    // Detail lines pass uncounted, while trace lines pass but use up the limit for the others.
    if (level == LogLevel::Detail || level == LogLevel::Trace || state.lineCount < FloodLimit) {
        Write(GetPrefix(level) + Types::DateTime::Now().ToTimestampString() + U"] " + source + U" : " +
                  message + U"\r\n",
              level != LogLevel::Trace);
        if (level != LogLevel::Detail)
            ++state.lineCount;
    } else if (state.lineCount == FloodLimit) {
        // The count goes to 31 here, so this notice comes once and later lines vanish until a new
        // window starts.
        Write(U"[>-< Log output prevented by flood protection]\r\n", true);
        ++state.lineCount;
    }
}

void OpenLog(LogSink* sink, bool quiet) {
    LogState& state = GetState();
    const std::lock_guard guard(state.lock);
    state.windowLevel = {};
    state.lineCount = 0;
    state.sink = sink;
    state.quiet = quiet;
    state.open = true;
}

void CloseLog() {
    LogState& state = GetState();
    // Closing comes first: if the sink went first, a line logged in between would land in the
    // error stream.
    state.open = false;
    state.sink = nullptr;
}

} // namespace Core
