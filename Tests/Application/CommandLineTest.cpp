/*
 * Checks how a command line is split into arguments and which of them become the application
 * directory, the file and the data flag. Each test parses a line and compares a short description
 * of the result. The first argument is the program and is dropped; of several plain ones, the last
 * becomes the file.
 */
#include "Application/CommandLine.h"

#include <gtest/gtest.h>

using Application::CommandLine;
using Core::Types::String;

namespace {

/// Directory and file, separated by "|"; "-" stands for null.
std::string Describe(const CommandLine& line) {
    const auto text = [](const String& value) { return value.IsNull() ? "-" : value.ToStdString(); };
    return text(line.applicationDirectory) + "|" + text(line.file) + (line.generateData ? "|data" : "");
}

std::string Parse(const char* text) {
    return Describe(CommandLine::Parse(String::FromUtf8(text)));
}

} // namespace

TEST(CommandLineTest, SplitsByItsOwnRules) {
    EXPECT_EQ(Parse("quelmar"), "-|-");
    EXPECT_EQ(Parse("  quelmar \t a  b "), "-|b");
    EXPECT_EQ(Parse("quelmar \"a b\\\""), "-|a b\\"); // a backslash is no escape
    // The closing quote ends the argument, so "def" is one of its own and, as the last, wins.
    EXPECT_EQ(Parse("quelmar \"abc\"def"), "-|def");
    // Within a word a quote is an ordinary character, so the space still splits.
    EXPECT_EQ(Parse("quelmar a\"b c\""), "-|c\"");
    // Empty quotes give an empty file name, which differs from none at all.
    EXPECT_EQ(Parse("quelmar a \"\""), "-|");
    EXPECT_EQ(Parse("quelmar a \"b c"), "-|b c");
    EXPECT_EQ(Parse("\"my programs/quelmar\" a"), "-|a");
}

TEST(CommandLineTest, KnowsItsOptions) {
    EXPECT_EQ(Parse("quelmar -applicationDirectory \"my data\" a"), "my data|a");
    EXPECT_EQ(Parse("quelmar a -applicationDirectory"), "-|a");
    // The option takes whatever follows as its value, even another option.
    EXPECT_EQ(Parse("quelmar -applicationDirectory -mru"), "-mru|-");
    EXPECT_EQ(Parse("quelmar a -mru"), "-|a");
    EXPECT_EQ(Parse("quelmar -MRU"), "-|-MRU");
    EXPECT_EQ(Parse("quelmar a -genDat b"), "-|a|data");
}

TEST(CommandLineTest, ArgumentsStayWhole) {
    std::string program = "my programs/quelmar";
    std::string option = "-applicationDirectory";
    // The byte FC is expected to come back as "ü".
    std::string folder = "B\xFChne"; // not UTF-8
    std::string file = "a\tb";
    char* const arguments[] = {program.data(), option.data(), folder.data(), file.data()};
    EXPECT_EQ(Describe(CommandLine::Parse(CommandLine::Join(arguments))), "Bühne|a\tb");
    std::string nothing;
    char* const empty[] = {program.data(), nothing.data()};
    EXPECT_EQ(Describe(CommandLine::Parse(CommandLine::Join(empty))), "-|");
}
