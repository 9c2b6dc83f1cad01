/*
 * Checks that stream readers give the same values, strings, lines and buffers whether the data
 * lies in memory or comes through a small buffer. ForAllReaders makes four fresh readers over the
 * same bytes and runs one check on each of them. Such a check is a script: its calls have to
 * consume the bytes in the order in which they are laid out. Tests where the kinds of readers
 * differ, or where one kind is enough, build their readers themselves. A failure stays with the
 * reader once it is set, so the order of the expectations matters too.
 */
#include "Core/IO/StreamReader.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/StreamingContext.h"
#include "StreamFixtures.h"

#include <gtest/gtest.h>

#include <chrono>

#include <sys/resource.h>

using namespace Core;
using namespace Core::IO;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Collections::ValBuffer;

namespace {

MemoryStreamReader MakeMemoryReader(const std::string& data) {
    return {data.data(), static_cast<uint32_t>(data.size())};
}

/// Runs the check on a reader over memory and on buffered ones that know their rest or don't.
void ForAllReaders(const std::string& data, const std::function<void(StreamReader&)>& check) {
    MemoryStreamReader memory = MakeMemoryReader(data);
    // The first two get at most eight bytes at a time, and packed answers Unknown when asked for
    // its rest. The buffer of 1000 bytes holds the texts of these tests whole.
    SmallReader buffered(data), packed(data, false), large(data, true, 1000);
    const std::pair<const char*, StreamReader*> readers[] = {
        {"memory", &memory}, {"buffered", &buffered}, {"unknown rest", &packed}, {"one buffer", &large}};
    for (const auto& [name, reader] : readers) {
        SCOPED_TRACE(name);
        check(*reader);
    }
}

using ReadText = String (StreamReader::*)();

std::vector<String> ReadLines(StreamReader& reader, ReadText readLine) {
    std::vector<String> lines;
    // Null ends the loop, while an empty line is a text like others and is kept.
    for (String line = (reader.*readLine)(); !line.IsNull(); line = (reader.*readLine)())
        lines.push_back(line);
    return lines;
}

/// Text of 16-bit units.
std::string Wide(std::u16string_view text) {
    // Each unit gives two bytes in the order of the machine. The size is passed along, so zero
    // bytes don't cut the text short.
    return {reinterpret_cast<const char*>(text.data()), text.size() * 2};
}

} // namespace

TEST(StreamReader, ReadsValuesAndFailsForGood) {
    ForAllReaders(
        Bytes("\1\2\3\4\0\0\x80\x3F\2\x00\x11\x22\x33\x44\x55\x66\x77\x88\x99\xAA\xBB\xCC\xDD\xEE\xFF"
              "\5\6\7"),
        [](StreamReader& reader) {
            EXPECT_EQ(reader.Read<uint32_t>(), 0x04030201);
            EXPECT_EQ(reader.Read<float>(), 1.0f);
            // The byte is 2: a bool needn't be stored as 1 to be true.
            EXPECT_TRUE(reader.Read<bool>());
            EXPECT_EQ(reader.ReadUuid(), Uuid("00112233-4455-6677-8899-aabbccddeeff"));
            EXPECT_FALSE(reader.IsFailed());
            // 25 bytes are consumed by now, and 5, 6 and 7 are left. Four are needed, so the
            // answer is 0 and not a number made of three bytes.
            EXPECT_EQ(reader.Read<uint32_t>(), 0);
            EXPECT_TRUE(reader.IsFailed());
            char byte;
            // From here on nothing is read any more: the answers are a count of 0, a nil id and
            // null strings.
            EXPECT_EQ(reader.ReadSome(&byte, 1), 0);
            EXPECT_TRUE(reader.ReadUuid().IsNil());
            EXPECT_TRUE(reader.ReadString().IsNull());
            EXPECT_TRUE(reader.ReadLine().IsNull());
            EXPECT_TRUE(reader.ReadCString().IsNull());
        });
}

TEST(StreamReader, ReadsStringsWithTheirLength) {
    // The number in front is the count of UTF-8 bytes plus one: 0 is a null string, 1 an empty
    // one, and 4 stands before the three bytes of abc.
    ForAllReaders(Bytes("\0\0\0\0\1\0\0\0\4\0\0\0abc\x0C\0\0\0caf\xC3\xA9 creme\2\0\0\0\xC3\x64\0\0\0abc"),
                  [](StreamReader& reader) {
                      EXPECT_TRUE(reader.ReadString().IsNull());
                      EXPECT_EQ(reader.ReadString(), U"");
                      EXPECT_EQ(reader.ReadString(), U"abc");
                      // Three numbers of four bytes and the three letters.
                      EXPECT_EQ(reader.GetPosition(), 15);
                      // 0x0C announces eleven bytes, which make ten characters, as the accented
                      // one takes two.
                      EXPECT_EQ(reader.ReadString(), U"caf\u00E9 creme");
                      EXPECT_TRUE(reader.ReadString().IsNull()); // Malformed, but the stream is whole.
                      EXPECT_FALSE(reader.IsFailed());
                      // 0x64 promises 99 bytes where three are left.
                      EXPECT_TRUE(reader.ReadString().IsNull()); // Promises more than there is.
                      EXPECT_TRUE(reader.IsFailed());
                  });
}

TEST(StreamReader, ReadsTextsThatEndInZero) {
    ForAllReaders(Bytes("a long text \xE9\0caf\xC3\xA9\0") + Wide(u"wide \u00E9\xD800") + Bytes("\0\0x"),
                  [](StreamReader& reader) {
                      EXPECT_EQ(reader.ReadCString(), U"a long text \u00E9");
                      EXPECT_EQ(reader.ReadUtf8CString(), U"caf\u00E9");
                      // 14 bytes of the first text and 6 of the second, each with its zero.
                      EXPECT_EQ(reader.GetPosition(), 20);
                      // Six characters and half of a surrogate pair. The lone half counts as one
                      // more and doesn't fail the reader.
                      EXPECT_EQ(reader.ReadWideCString().GetLength(), 7);
                      EXPECT_FALSE(reader.IsFailed());
                      // Both bytes of the wide zero have to be consumed, or x would not come next.
                      EXPECT_EQ(reader.Read<char>(), 'x');
                      EXPECT_TRUE(reader.ReadWideCString().IsNull());
                      EXPECT_TRUE(reader.IsFailed());
                  });

    // Without its 0, a text of bytes fails only the reader over memory.
    const std::string open = "no end at all";
    MemoryStreamReader memory = MakeMemoryReader(open);
    EXPECT_TRUE(memory.ReadCString().IsNull() && memory.IsFailed());
    SmallReader buffered(open);
    EXPECT_TRUE(buffered.ReadCString().IsNull() && !buffered.IsFailed());
}

TEST(StreamReader, ReadsLines) {
    const std::vector<String> lines = {U"first", U"", U"second line", U"third", U"last"};
    // CR LF, LF and CR each end a line. The LF right after CR LF makes the empty one, and the last
    // line needs no end.
    const std::u16string text = u"first\r\n\nsecond line\rthird\nlast";
    // The text is plain ASCII, so each unit fits a byte and the result is valid as Latin-1 and as
    // UTF-8.
    const std::string bytes(text.begin(), text.end());
    ForAllReaders(
        bytes, [&](StreamReader& reader) { EXPECT_EQ(ReadLines(reader, &StreamReader::ReadLine), lines); });
    ForAllReaders(bytes, [&](StreamReader& reader) {
        EXPECT_EQ(ReadLines(reader, &StreamReader::ReadUtf8Line), lines);
    });
    ForAllReaders(Wide(text), [&](StreamReader& reader) {
        EXPECT_EQ(ReadLines(reader, &StreamReader::ReadWideLine), lines);
    });
    ForAllReaders(Wide(text), [&](StreamReader& reader) {
        EXPECT_EQ(ReadLines(reader, &StreamReader::ReadUtf16Line), lines);
    });
    // The first character takes two units, D83D and DE00, which have to come back as one.
    ForAllReaders(Wide(u"\U0001F600\r\nx"), [](StreamReader& reader) {
        EXPECT_EQ(reader.ReadUtf16Line(), U"\U0001F600");
        EXPECT_EQ(reader.ReadUtf16Line(), U"x");
    });
}

TEST(StreamReader, TheEndOfTheLastLine) {
    const std::string ending = "a\r";
    SmallReader buffered(ending);
    EXPECT_EQ(buffered.ReadLine(), U"a");
    EXPECT_TRUE(buffered.IsFailed()); // It looked for the LF.

    MemoryStreamReader memory = MakeMemoryReader(ending);
    EXPECT_EQ(memory.ReadLine(), U"a");
    // Null says here that there are no more lines, which isn't a failure.
    EXPECT_TRUE(memory.ReadLine().IsNull());
    EXPECT_TRUE(!memory.IsFailed() && memory.GetRemaining() == 0);

    const std::string odd = Bytes("x\0y\0z");
    MemoryStreamReader wide = MakeMemoryReader(odd);
    // Five bytes make two units. The odd byte gives no character but is consumed.
    EXPECT_EQ(wide.ReadWideLine(), U"xy");
    EXPECT_EQ(wide.GetPosition(), 5);
}

TEST(StreamReader, Seeks) {
    const std::string data = "0123456789abcdefghij";
    SmallReader buffered(data);
    // With true the offset counts from the start, with false from the position. Reading at 13
    // leads to 14, two further is 16, the g, and reading that leads to 17.
    buffered.Seek(13, true);
    EXPECT_EQ(buffered.Read<char>(), 'd');
    buffered.Seek(2, false);
    EXPECT_EQ(buffered.Read<char>(), 'g');
    buffered.Seek(-1, false);
    EXPECT_TRUE(buffered.IsFailed());
    // The refused step back leaves the position alone.
    EXPECT_EQ(buffered.GetPosition(), 17);

    MemoryStreamReader memory = MakeMemoryReader(data);
    // The place right behind the last byte can still be sought; one further can't.
    memory.Seek(20, true);
    EXPECT_FALSE(memory.IsFailed());
    memory.Seek(1, false);
    EXPECT_TRUE(memory.IsFailed());
    // The refused step left the position at 20, so this one ends at 10. The failure stays all the
    // same, and the read gives 0 although an a stands there.
    memory.Seek(-10, false);
    EXPECT_EQ(memory.GetPosition(), 10);
    EXPECT_EQ(memory.Read<char>(), 0);
}

TEST(StreamReader, PeeksAcrossTheBuffer) {
    SmallReader reader("0123456789");
    reader.Seek(6, true);
    char text[5] = {};
    // Two bytes are left of the first eight, so the other two must come from the source without
    // losing these.
    EXPECT_TRUE(reader.Peek(text, 4));
    EXPECT_STREQ(text, "6789");
    EXPECT_EQ(reader.GetPosition(), 6);
    EXPECT_EQ(reader.PeekSome(text, 5), 4);
    EXPECT_FALSE(reader.IsFailed());
    // PeekSome is content with the four bytes that are there, but Peek wants all or fails.
    EXPECT_FALSE(reader.Peek(text, 5));
    EXPECT_TRUE(reader.IsFailed());
}

TEST(StreamReader, ReadsBuffersOfElements) {
    ForAllReaders(
        Bytes("\6\0\0\0\1\0\2\0\3\0\0\0\0\0\7\0\0\0\1\0\0\0\2\0\0!\4\0\0\0\1"), [](StreamReader& reader) {
            StreamingContext context;
            ValBuffer<uint16_t> numbers{9};
            // The number in front counts bytes, not elements: 6 for three elements of 16 bits.
            // They replace the 9.
            context.ReadBuffer(reader, numbers);
            EXPECT_EQ(numbers, (ValBuffer<uint16_t>{1, 2, 3}));
            context.ReadBuffer(reader, numbers);
            EXPECT_TRUE(numbers.IsEmpty());
            ValBuffer<uint32_t> whole;
            context.ReadBuffer(reader, whole); // Seven bytes: one whole element, and a rest that is dropped.
            EXPECT_EQ(whole, (ValBuffer<uint32_t>{1}));
            EXPECT_EQ(reader.Read<char>(), '!');
            // Four bytes are promised and one is there. That empties the buffer and fails the
            // reader, but not the context.
            context.ReadBuffer(reader, whole);
            EXPECT_TRUE(whole.IsEmpty() && reader.IsFailed() && !context.IsFailed());
            numbers = {5};
            // With a reader that has failed before, the buffer keeps its one element.
            context.ReadBuffer(reader, numbers);
            EXPECT_EQ(numbers.GetCount(), 1);
        });
}

// Sizes that a file only claims must cost neither time nor memory.
TEST(StreamReader, DoesNotTrustAnnouncedSizes) {
    const auto begin = std::chrono::steady_clock::now();
    rusage before{}, after{};
    // On Linux ru_maxrss is the peak of the process in KiB, so memory that was freed again still
    // counts.
    getrusage(RUSAGE_SELF, &before);
    ForAllReaders(Bytes("\xFF\xFF\xFF\xFF") + std::string(16, 'x'), [](StreamReader& reader) {
        EXPECT_TRUE(reader.ReadString().IsNull());
        EXPECT_TRUE(reader.IsFailed());
    });
    // 0x3FFFFFFF bytes are one less than a GiB, far above the 50 MiB allowed below.
    ForAllReaders(Bytes("\xFF\xFF\xFF\x3F") + std::string(16, 'x'), [](StreamReader& reader) {
        StreamingContext context;
        ValBuffer<float> buffer;
        context.ReadBuffer(reader, buffer);
        EXPECT_TRUE(buffer.IsEmpty() && reader.IsFailed());
    });
    getrusage(RUSAGE_SELF, &after);
    EXPECT_LT(after.ru_maxrss - before.ru_maxrss, 50 * 1024);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(1));
}

TEST(StreamingContext, KeepsTheFirstFailure) {
    StreamingContext context;
    EXPECT_FALSE(context.IsFailed());
    context.SetFailure(U"first");
    context.SetFailure(U"second");
    EXPECT_TRUE(context.IsFailed());
    EXPECT_EQ(context.GetMessage(), U"first");
}
