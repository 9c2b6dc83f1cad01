#pragma once

namespace Core {

namespace Types {
class String;
}

enum class LogLevel { Information = 0, Detail = 1, Trace = 2, Warning = 3, Error = 5 };

/// One line of diagnostics, from any thread. Nothing happens while the log is closed, and the program never
/// opens it.
void Log(LogLevel level, const Types::String& source, const Types::String& message);

/// Takes the lines in place of the error stream, on the threads that log them.
class LogSink {
public:
    virtual void Write(LogLevel level, const Types::String& source, const Types::String& message) = 0;

protected:
    ~LogSink() = default;
};

/// Without a sink the lines go to the error stream. A quiet log takes warnings and errors only.
void OpenLog(LogSink* sink = nullptr, bool quiet = false);
void CloseLog();

} // namespace Core
