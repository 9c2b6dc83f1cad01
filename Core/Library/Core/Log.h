#pragma once

namespace Core {

namespace Types {
class String;
}

/// One line of diagnostics, from any thread: level 0 is information, 1 and 2 are details, 3 is a warning and
/// 5 an error. Nothing happens while the log is closed, and the program never opens it.
void Log(int level, const Types::String& source, const Types::String& message);

/// Takes the lines in place of the error stream, on the threads that log them.
class LogSink {
public:
    virtual ~LogSink() = default;

    virtual void Write(int level, const Types::String& source, const Types::String& message) = 0;
};

/// Without a sink the lines go to the error stream. A quiet log drops the levels up to 2.
void OpenLog(LogSink* sink = nullptr, bool quiet = false);
void CloseLog();

} // namespace Core
