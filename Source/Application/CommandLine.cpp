/*
 * Puts the arguments into one line and takes that line apart again. Join sets the quotes that
 * Split later removes, so a file name with blanks stays one word, and Parse then reads the words
 * from left to right.
 */
#include "Application/CommandLine.h"

#include "Core/Types/StringFormatter.h"

#include <algorithm>
#include <vector>

namespace Application {

using Core::Types::String;

namespace {

constexpr std::u32string_view Separators = U" \t";

std::vector<String> Split(std::u32string_view text) {
    std::vector<String> words;
    while (true) {
        const size_t start = text.find_first_not_of(Separators);
        if (start == text.npos)
            return words;
        const bool isQuoted = text[start] == U'"';
        text.remove_prefix(start + isQuoted);
        // Without an end, find gives npos, and the minimum makes it the rest of the text: an open
        // quote reaches to the end.
        const size_t end = std::min(isQuoted ? text.find(U'"') : text.find_first_of(Separators), text.size());
        words.push_back(String::FromUtf32(text.data(), static_cast<int32_t>(end)));
        // Takes the closing quote along, if there is one. From `"a b" c` the word has length 3, 4
        // characters go, and ` c` remains.
        text.remove_prefix(std::min(end + isQuoted, text.size()));
    }
}

} // namespace

String CommandLine::Join(std::span<char* const> arguments) {
    String line(U"");
    for (const char* const argument : arguments) {
        const std::string_view text = argument;
        const bool needsQuotes = text.empty() || text.find_first_of(" \t") != text.npos;
        String word = String::FromUtf8(text);
        if (word.IsNull())
            word = String::FromLatin1(argument); // the name of a file may be any bytes
        // Compares pointers, not texts, so a later argument that equals the first still gets its
        // blank.
        if (argument != arguments.front())
            line.Append(U" ");
        line.Append(needsQuotes ? Core::Types::Format(U"\"{0}\"", word) : word);
    }
    return line;
}

CommandLine CommandLine::Parse(const String& text) {
    CommandLine line;
    const std::vector<String> words = Split(text.GetView());
    // Word 0 is the program's path. Of several files the last one counts.
    for (size_t i = 1; i < words.size(); ++i) {
        const String& word = words[i];
        if (word == String(U"-genDat")) {
            line.generateData = true;
            return line;
        }
        if (word == String(U"-applicationDirectory")) {
            if (i + 1 < words.size())
                line.applicationDirectory = words[++i];
        } else if (word != String(U"-mru")) { // asks for the most recent project, and no list of them is kept
            line.file = word;
        }
    }
    return line;
}

} // namespace Application
