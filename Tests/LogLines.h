/*
 * Collects what is logged as lines of text that a test can compare, with the level as a number;
 * the sink opens the log on itself and closes it when destroyed.
 */
#pragma once

#include "Core/Log.h"
#include "Core/Types/String.h"

#include <string>
#include <vector>

/// What is logged while it lives, as "level source: message".
class LogLines : public Core::LogSink {
public:
    LogLines() { Core::OpenLog(this); }
    ~LogLines() { Core::CloseLog(); }

    void Write(Core::LogLevel level, const Core::Types::String& source,
               const Core::Types::String& message) override {
        lines.push_back(std::to_string(static_cast<int>(level)) + " " + source.ToStdString() + ": " +
                        message.ToStdString());
    }

    std::vector<std::string> lines;
};
