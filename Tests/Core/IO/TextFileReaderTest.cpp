/*
 * Checks which encoding a text file is taken for and that its lines come out right. ExpectLines
 * writes the content to a real file in a temporary folder, reads it to the end and compares lines
 * and encoding.
 */
#include "Core/IO/TextFileReader.h"

#include "StreamFixtures.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Core::IO;
using Core::Types::String;

namespace {

using Encoding = TextFileReader::Encoding;
using Lines = std::vector<String>;

void ExpectLines(const std::string& content, Encoding encoding, const Lines& lines) {
    // Declared before the file, so the folder goes after the file is closed.
    const TemporaryFolder folder;
    File file(String::FromUtf8(folder.Write("file", content)));
    TextFileReader reader(file);
    Lines read;
    for (String line = reader.ReadTextLine(); !line.IsNull(); line = reader.ReadTextLine())
        read.push_back(line);
    EXPECT_EQ(read, lines);
    // Asked after the last line, so the answer must not depend on the position.
    EXPECT_EQ(reader.DetectEncoding(), encoding);
}

} // namespace

TEST(TextFileReader, ReadsTheSameLinesInEveryEncoding) {
    const Lines lines = {U"Gr\u00F6\u00DFe,1", U"", U"Caf\u00E9"};
    const std::u16string_view wide = u"\uFEFFGr\u00F6\u00DFe,1\r\n\r\nCaf\u00E9";
    // The literal is split because the e would otherwise be taken as a hex digit of the escape
    // before it.
    const std::string utf8 = "Gr\xC3\xB6\xC3\x9F"
                             "e,1\r\n\r\nCaf\xC3\xA9";
    ExpectLines("Gr\xF6\xDF"
                "e,1\r\n\r\nCaf\xE9",
                Encoding::Latin1, lines);
    ExpectLines(utf8, Encoding::Utf8, lines);
    // The mark at the start must not become part of the first line.
    ExpectLines("\xEF\xBB\xBF" + utf8, Encoding::Utf8, lines);
    ExpectLines({reinterpret_cast<const char*>(wide.data()), wide.size() * 2}, Encoding::Utf16, lines);
}

TEST(TextFileReader, ReadsFilesOfAnyLength) {
    ExpectLines("", Encoding::Utf8, {});
    ExpectLines("x", Encoding::Utf8, {U"x"});
    ExpectLines("\xC3\xA9", Encoding::Utf8, {U"\u00E9"});
    // The byte promises a second one in UTF-8 that never comes, so it is read as Latin-1.
    ExpectLines("\xC3", Encoding::Latin1, {U"\u00C3"});
    ExpectLines("\xEF\xBB\xBF", Encoding::Utf8, {});
    ExpectLines("\xFE\xFF\0", Encoding::Unsupported, {});
    // 00 00 FE FF is the mark of big-endian UTF-32.
    ExpectLines(Bytes("\0\0\xFE\xFF\0\0\0x"), Encoding::Unsupported, {});

    // What decides stands far behind the first buffer.
    const std::string ascii(50'000, 'a');
    ExpectLines(ascii + "\xE9", Encoding::Latin1, {String::FromLatin1((ascii + "\xE9").c_str())});
}
