/*
 * Checks the exact bytes that stream writers produce, and how writers and Buffer behave at their
 * limits. Written runs a piece of code on a writer over a fresh Buffer and returns the bytes,
 * which are then compared with literals. The later tests work on their targets directly: a sink
 * with a limit, a list that isn't empty, and a Buffer whose capacity is followed step by step.
 */
#include "Core/IO/StreamWriter.h"

#include "Core/IO/MemoryStreamWriter.h"
#include "StreamFixtures.h"

#include <gtest/gtest.h>

using namespace Core::IO;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Collections::ValBuffer;

namespace {

std::string Written(const std::function<void(StreamWriter&)>& write) {
    Buffer buffer;
    MemoryStreamWriter writer(buffer);
    write(writer);
    // The buffer starts empty, so the position has to equal its length.
    EXPECT_EQ(writer.GetPosition(), buffer.GetLength());
    return {reinterpret_cast<const char*>(buffer.GetData()), buffer.GetLength()};
}

} // namespace

TEST(StreamWriter, WritesTheDocumentedBytes) {
    const auto string = [](const String& text) {
        return Written([&](StreamWriter& writer) { writer.WriteString(text); });
    };
    // The length is stored plus one, which keeps null (0) apart from empty (1). The accented
    // letter has two bytes in UTF-8, hence 3.
    EXPECT_EQ(string(nullptr), Bytes("\0\0\0\0"));
    EXPECT_EQ(string(U""), Bytes("\1\0\0\0"));
    EXPECT_EQ(string(U"\u00E9"), Bytes("\3\0\0\0\xC3\xA9"));

    const std::string rest = Written([](StreamWriter& writer) {
        writer.WriteUtf8(U"\u00E9");
        writer.WriteUtf8(nullptr);
        // The second character doesn't fit into a byte and comes out as a space.
        writer.WriteUcs1String(U"\u00E9\u0100");
        writer.WriteUcs1String(nullptr);
        writer.WriteUuid(Uuid("00112233-4455-6677-8899-aabbccddeeff"));
        writer.WriteVector3f({1, 0, -1});
        writer.Write<bool>(true);
        // The length in front is in bytes: two elements of 16 bits give 4.
        writer.WriteBuffer(ValBuffer<uint16_t>{1, 2});
    });
    EXPECT_EQ(rest, Bytes("\xC3\xA9"
                          "\xE9 \0"
                          "\x00\x11\x22\x33\x44\x55\x66\x77\x88\x99\xAA\xBB\xCC\xDD\xEE\xFF"
                          "\0\0\x80\x3F\0\0\0\0\0\0\x80\xBF"
                          "\1"
                          "\4\0\0\0\1\0\2\0"));
}

TEST(StreamWriter, AFailingSinkStopsABufferedWriter) {
    // The writer passes on pieces of eight bytes. Two of them fill the limit, and the third would
    // make 24.
    LimitedWriter writer(16);
    for (uint32_t i = 0; i < 5; ++i)
        writer.Write("abcdef", 6);
    EXPECT_TRUE(writer.IsFailed());
    EXPECT_EQ(writer.GetPosition(), 24); // The third piece of eight was accepted, but reached nobody.
    EXPECT_EQ(writer.GetData(), "abcdefabcdefabcd");
    // Finishing after the failure must not bring anything more to the sink.
    writer.Finish();
    EXPECT_EQ(writer.GetData().size(), 16);
}

TEST(StreamWriter, MemoryTargets) {
    ValBuffer<uint8_t> list{1};
    MemoryStreamWriter writer(list);
    writer.Write<uint16_t>(0x0302);
    EXPECT_EQ(list, (ValBuffer<uint8_t>{1, 2, 3}));
    // The position counts what this writer wrote, not the element that was there before.
    EXPECT_EQ(writer.GetPosition(), 2);
}

TEST(Buffer, GrowsAndGivesUpItsFront) {
    Buffer buffer;
    EXPECT_TRUE(buffer.Reserve(5));
    EXPECT_EQ(buffer.GetCapacity(), 8);
    buffer.Clear();
    EXPECT_TRUE(buffer.Reserve(9));
    EXPECT_EQ(buffer.GetCapacity(), 16);
    EXPECT_TRUE(buffer.Append("0123456789abcdef", 16));
    // Reserve asks for room behind the content: 16 bytes are held, and 20 more make 36.
    EXPECT_TRUE(buffer.Reserve(20));
    EXPECT_EQ(buffer.GetCapacity(), 36);
    buffer.RemoveFront(10);
    EXPECT_EQ(std::string(buffer.GetData(), buffer.GetData() + buffer.GetLength()), "abcdef");
    // Shrinking to two bytes keeps a and b, and growing to 50 has to carry them along.
    EXPECT_TRUE(buffer.Resize(2) && buffer.Resize(50));
    EXPECT_EQ(buffer.GetCapacity(), 50);
    EXPECT_EQ(buffer.GetData()[1], 'b');
}
