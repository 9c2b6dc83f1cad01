/*
 * Drives the log through its open and closed states and compares the text that reaches standard
 * error or a sink. The fixture starts capturing before a test opens the log, and its destructor
 * closes the log, so that no test inherits an open one. A test writes its lines first and takes
 * the captured text last, because taking it ends the capture.
 */
#include "Core/Log.h"

#include "Core/Types/String.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Core;

namespace {

/// The log is open, and what it writes is caught.
class LogTest : public testing::Test {
protected:
    LogTest() { testing::internal::CaptureStderr(); }
    ~LogTest() override { CloseLog(); }

    static std::string GetOutput() { return testing::internal::GetCapturedStderr(); }

    // Moves on by one character after a hit, so overlapping hits count too.
    static size_t Count(const std::string& text, const std::string& part) {
        size_t count = 0;
        for (size_t at = text.find(part); at != std::string::npos; at = text.find(part, at + 1))
            ++count;
        return count;
    }
};

constexpr LogLevel Levels[] = {LogLevel::Information, LogLevel::Detail, LogLevel::Trace, LogLevel::Warning,
                               LogLevel::Error};

struct Sink : LogSink {
    // The level goes in as its number: level 3 with source "a" and message "b" becomes "3ab;".
    void Write(LogLevel level, const Types::String& source, const Types::String& message) override {
        lines += std::to_string(static_cast<int>(level)) + source.ToStdString() + message.ToStdString() + ";";
    }
    std::string lines;
};

} // namespace

TEST_F(LogTest, WritesNothingWhileClosed) {
    for (const LogLevel level : Levels)
        Log(level, U"Test", U"Unseen");
    EXPECT_EQ(GetOutput(), "");
}

TEST_F(LogTest, StampsEachLine) {
    OpenLog();
    Log(LogLevel::Information, U"Net", U"Grüße");
    Log(LogLevel::Warning, U"Net", U"b");
    Log(LogLevel::Detail, U"Net", U"c");
    Log(LogLevel::Error, U"Net", U"d");
    std::string output = GetOutput();
    // The time differs from run to run, so digits become zeros before the comparison. The messages
    // must therefore hold no digits.
    std::replace_if(
        output.begin(), output.end(), [](char c) { return c >= '0' && c <= '9'; }, '0');
    EXPECT_EQ(output, "[i 0000-00-00 00:00:00] Net : Grüße\r\n"
                      "[! 0000-00-00 00:00:00] Net : b\r\n"
                      "[  0000-00-00 00:00:00] Net : c\r\n"
                      "[E 0000-00-00 00:00:00] Net : d\r\n");
}

TEST_F(LogTest, StopsFloods) {
    OpenLog();
    for (int i = 0; i < 40; ++i)
        Log(LogLevel::Information, U"Test", U"flood");
    Log(LogLevel::Detail, U"Test", U"detail"); // a higher level starts a new window
    for (int i = 0; i < 40; ++i)
        Log(LogLevel::Information, U"Test", U"again");
    Log(LogLevel::Detail, U"Test", U"detail");
    Log(LogLevel::Error, U"Test", U"error");
    std::this_thread::sleep_for(std::chrono::milliseconds(2001));
    Log(LogLevel::Information, U"Test", U"later");

    const std::string output = GetOutput();
    EXPECT_EQ(Count(output, "flood\r\n"), 30);
    EXPECT_EQ(Count(output, "again\r\n"), 30);
    EXPECT_EQ(Count(output, "[>-< Log output prevented by flood protection]\r\n"), 2);
    EXPECT_EQ(Count(output, "detail"), 2);
    EXPECT_EQ(Count(output, "error"), 1);
    EXPECT_EQ(Count(output, "later"), 1);
}

TEST_F(LogTest, HandsLinesToASink) {
    Sink sink;
    OpenLog(&sink, true);
    for (const LogLevel level : Levels)
        Log(level, U"a", U"b");
    CloseLog();
    Log(LogLevel::Error, U"a", U"b");
    // Two of the five levels get through, and the line written after CloseLog is missing.
    EXPECT_EQ(sink.lines, "3ab;5ab;");
    EXPECT_EQ(GetOutput(), "");
}
