/*
 * Checks the framing that CrcStreamWriter puts around data and CrcStreamReader takes off again. A
 * stream is a row of blocks, each with a four-byte length, the data and a four-byte checksum, and
 * ends with a length of zero. The checksum is Adler-32 in spite of the class names, as the Python
 * script confirms. The tests compare exact bytes, make round trips, damage a block, lie about
 * lengths and finally stack the layer between deflate and a file.
 */
#include "Core/IO/CrcStreamReader.h"
#include "Core/IO/CrcStreamWriter.h"
#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/IO/FileStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "StreamFixtures.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdio>

#include <sys/resource.h>

using namespace Core::IO;
using Core::Types::String;

namespace {

std::string WriteBlocks(const std::vector<std::string>& pieces) {
    LimitedWriter sink;
    CrcStreamWriter writer(sink);
    for (const std::string& piece : pieces)
        writer.Write(piece.data(), static_cast<uint32_t>(piece.size()));
    // The writer has to finish before its sink, because finishing it still writes the last block
    // and the end mark.
    writer.Finish();
    sink.Finish();
    return sink.GetData();
}

uint32_t GetLength(const std::string& stream, size_t offset) {
    uint32_t length = 0;
    // Blocks can begin at odd offsets, so the length is copied and not read through a cast
    // pointer. The caller has to leave four bytes after the offset.
    std::memcpy(&length, stream.data() + offset, 4);
    return length;
}

} // namespace

TEST(CrcStreams, WriteTheDocumentedBytes) {
    // The checksum of "abc" is 0x024D0127: the low half is 1 + 97 + 98 + 99 = 295, the high half
    // is the sum of the steps, 98 + 196 + 295 = 589.
    EXPECT_EQ(WriteBlocks({"abc"}), Bytes("\3\0\0\0abc\x27\1\x4D\2\0\0\0\0"));
    EXPECT_EQ(WriteBlocks({}), Bytes("\0\0\0\0"));

    const std::string two = WriteBlocks({std::string(10'000, 'a'), std::string(10'000, 'b')});
    // Small writes are gathered into blocks of 16'384 bytes. With 8 bytes of frame the second
    // block begins at 16'392 and holds the other 3'616; two frames and the end mark make 20'000 +
    // 16 + 4 bytes.
    EXPECT_EQ(GetLength(two, 0), 16'384);
    EXPECT_EQ(GetLength(two, 16'392), 3'616);
    EXPECT_EQ(two.size(), 20'020);
    const std::string large = WriteBlocks({std::string(16'385, 'a')});
    EXPECT_EQ(GetLength(large, 16'392), 1);
}

TEST(CrcStreams, GiveBackWhatWasWritten) {
    const std::string data = MakeData(200'000);
    const std::string stream =
        WriteBlocks({data.substr(0, 5), data.substr(5, 100'000), data.substr(100'005)});
    SmallReader source(stream);
    CrcStreamReader reader(source);
    EXPECT_EQ(ReadAll(reader), data);
    EXPECT_FALSE(reader.IsFailed());

    SmallReader unended(stream.substr(0, stream.size() - 4)); // The end mark is missing.
    CrcStreamReader other(unended);
    EXPECT_EQ(ReadAll(other), data);
    EXPECT_FALSE(other.IsFailed());
}

TEST(CrcStreams, NothingOfADamagedBlockArrives) {
    const std::string data = MakeData(10'000'000);
    std::string stream = WriteBlocks({data});
    stream[5'000'000] ^= 1;
    // 305 whole blocks of 16'392 bytes end at 4'999'560, so the changed byte is in the data of the
    // next one. 305 * 16'384 = 4'997'120 bytes have to arrive, and the message gives the same
    // position.
    const size_t whole = 5'000'000 / 16'392 * 16'384; // What stands before that block.
    SmallReader source(stream, true, 16'384);
    CrcStreamReader reader(source);
    const std::string start = ReadAll(reader, 4096);
    EXPECT_EQ(start.size(), whole);
    EXPECT_TRUE(data.starts_with(start));
    EXPECT_TRUE(reader.IsFailed());
    const std::string message = reader.GetErrorMessage().ToStdString();
    EXPECT_TRUE(message.starts_with("CRC mismatch (")) << message;
    EXPECT_TRUE(message.ends_with(" near " + std::to_string(whole) + ")")) << message;
}

TEST(CrcStreams, RefuseImpossibleLengths) {
    // These bytes are the length 0x40000000, one more than the greatest that is accepted below.
    SmallReader source(Bytes("\0\0\0\x40") + std::string(16, 'x'));
    CrcStreamReader reader(source);
    EXPECT_EQ(ReadAll(reader), "");
    EXPECT_EQ(reader.GetErrorMessage(), U"Unsupported block size (1073741824)");

    // The greatest length that is allowed, in twenty bytes: no memory for it, and no message.
    rusage before{}, after{};
    getrusage(RUSAGE_SELF, &before);
    for (const bool isRestKnown : {true, false}) {
        SmallReader lying(Bytes("\xFF\xFF\xFF\x3F") + std::string(16, 'x'), isRestKnown);
        CrcStreamReader cut(lying);
        EXPECT_EQ(cut.Read<uint32_t>(), 0);
        EXPECT_TRUE(cut.IsFailed() && cut.GetErrorMessage().IsNull());
    }
    getrusage(RUSAGE_SELF, &after);
    // On Linux ru_maxrss is the peak in KiB, so the limit is 50 MiB, far below the gigabyte that
    // the length claims.
    EXPECT_LT(after.ru_maxrss - before.ru_maxrss, 50 * 1024);
}

// The same layers written and read by somebody else.
TEST(CrcStreams, AgreeWithPython) {
    const TemporaryFolder folder;
    const std::string data = MakeData(3'000'000);
    folder.Write("data", data);
    File packed(String::FromUtf8(folder / "packed"));
    FileStreamWriter fileWriter(packed);
    CrcStreamWriter blockWriter(fileWriter);
    DeflateStreamWriter writer(blockWriter, 6);
    writer.Write(data.data(), static_cast<uint32_t>(data.size()));
    // Finishing goes from the outermost layer to the file, since each layer still hands its rest
    // to the next.
    writer.Finish();
    blockWriter.Finish();
    fileWriter.Finish();
    EXPECT_FALSE(fileWriter.IsFailed());
    EXPECT_TRUE(packed.Close());

    // The script checks each block and the end mark, unpacks the data, and then frames the same
    // packed bytes anew in blocks of 50'000. The reader thus also meets blocks larger than those
    // CrcStreamWriter makes.
    folder.Write("script.py", R"(import struct, zlib
stream, data, at = open('packed', 'rb').read(), b'', 0
while size := struct.unpack_from('<I', stream, at)[0]:
    block = stream[at + 4:at + 4 + size]
    assert struct.unpack_from('<I', stream, at + 4 + size)[0] == zlib.adler32(block)
    data, at = data + block, at + 8 + size
assert at + 4 == len(stream) and zlib.decompress(data) == open('data', 'rb').read()
blocks = [data[i:i + 50000] for i in range(0, len(data), 50000)]
framed = [struct.pack('<I', len(b)) + b + struct.pack('<I', zlib.adler32(b)) for b in blocks]
open('answer', 'wb').write(b''.join(framed) + bytes(4))
)");
    // The script uses relative names and so has to run in the folder. Without its success there is
    // no answer to read.
    ASSERT_EQ(std::system(("cd " + folder.GetPath() + " && python3 script.py").c_str()), 0);

    File answer(String::FromUtf8(folder / "answer"));
    FileStreamReader fileReader(answer);
    CrcStreamReader blockReader(fileReader);
    InflateStreamReader reader(blockReader);
    EXPECT_EQ(ReadAll(reader), data);
    EXPECT_FALSE(reader.IsFailed() || blockReader.IsFailed());
}
