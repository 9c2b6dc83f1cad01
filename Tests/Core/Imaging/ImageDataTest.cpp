/*
 * Tests how pictures are stored in projects and files and read back, including the blocks of older
 * projects. Helpers turn an image into a record string and back, so that a test can check single
 * bytes or damage them, and build old blocks field by field. A failed read shows as a null
 * reference, with the reason, if there is one, in the message of the streaming context.
 */
#include "Core/Imaging/LegacyPixels.h"
#include "MakeBlock.h"
#include "Pictures.h"
#include "TemporaryFolder.h"

using namespace Core;
using namespace Core::Imaging;
using IO::StreamingContext;
using Types::Ref;
using Types::String;
using Types::Uuid;

namespace {

std::string Serialize(const Image& image) {
    ImageData::Bytes bytes;
    IO::MemoryStreamWriter writer(bytes);
    EXPECT_TRUE(image.Serialize(writer));
    return {bytes.begin(), bytes.end()};
}

Ref<ImageData> Deserialize(const std::string& record, std::string* message = nullptr) {
    StreamingContext context;
    IO::MemoryStreamReader reader(AsBytes(record));
    const Ref<ImageData> data = ImageData::Deserialize(context, reader);
    if (message)
        *message = context.GetMessage().ToStdString();
    return data;
}

/// What older projects hold.
Ref<Image> ReadBlock(const BlockTreeWriter& block, std::string* message = nullptr,
                     const String& name = U"Image") {
    StreamingContext context;
    const Ref<Image> image = Image::Deserialize(context, *MakeBlock(block), name);
    if (message)
        *message = context.GetMessage().ToStdString();
    return image;
}

BlockTreeWriter StartImage(uint32_t width, uint32_t height) {
    BlockTreeWriter block("Image");
    block.Add<uint32_t>("W", width);
    block.Add<uint32_t>("H", height);
    return block;
}

// An empty result stands for a refusal. A run stream that ends early isn't refused; its missing
// pixels stay 0.
Pixels DecodeLegacy(uint32_t method, const std::vector<uint8_t>& bytes, size_t count) {
    Pixels pixels(count);
    return DecodeLegacyCompressed(method, bytes, pixels) ? pixels : Pixels();
}

} // namespace

TEST(ImageData, TheIdentityDependsOnBytesAndFlag) {
    // Computed apart from this code, from the definitions of the hash and of name-based identifiers.
    EXPECT_EQ(CreateContentId(AsBytes("picture"), Alpha::Opaque),
              Uuid("9754455b-23b1-5302-b69b-da9a39563974"));
    EXPECT_EQ(CreateContentId(AsBytes("picture"), Alpha::Present),
              Uuid("6f2ed48e-a73e-5e01-a51f-28456c15b788"));
}

TEST(ImageData, AProjectKeepsThePictureAsItWas) {
    const Ref<Image> image = MakePattern(5, 3);
    const std::string record = Serialize(*image);
    // The length is given because a literal would otherwise end at its first zero byte. The record
    // holds a 4-byte schema with the low byte first, 16 bytes of identity, 1 for the alpha flag
    // and 4 for the size, so the picture starts at 25.
    EXPECT_EQ(record.substr(0, 4), std::string("\1\0\0\0", 4));
    EXPECT_EQ(record.substr(4, 16), std::string(image->GetId().bytes.begin(), image->GetId().bytes.end()));
    EXPECT_EQ(record[20], 1);

    const Ref<ImageData> data = Deserialize(record);
    ASSERT_TRUE(data);
    EXPECT_EQ(data->GetId(), image->GetId());
    EXPECT_EQ(data->GetAlpha(), Alpha::Present);
    EXPECT_EQ(record.substr(25), std::string(data->GetBytes().begin(), data->GetBytes().end()));
    const Ref<Image> decoded = Image::FromImageData(data, KeepData::Yes);
    EXPECT_EQ(decoded->GetId(), image->GetId());
    EXPECT_EQ(GetPixels(decoded), GetPixels(image));
    EXPECT_EQ(decoded->GetImageData(), data);
    EXPECT_EQ(Serialize(*decoded), record);

    // Without kept data, two calls of GetImageData give two different objects, and a half-float
    // image gives none.
    EXPECT_FALSE(Image::FromImageData(data, KeepData::No)->GetImageData() == data);
    EXPECT_FALSE(image->GetImageData() == image->GetImageData());
    EXPECT_FALSE(Image::Create(Uuid(), 1, 1, Alpha::Opaque, PixelFormat::RgbaHalf)->GetImageData());
}

TEST(ImageData, ARecordThatCantBeReadSaysWhy) {
    const std::string record = Serialize(*MakePattern(5, 3));
    std::string message;
    EXPECT_FALSE(Deserialize("\2" + record.substr(1), &message));
    EXPECT_EQ(message, "Unexpected image data schema 2.");
    // The first 21 bytes end just before the size, which is replaced by 0xFFFFFFFF with three
    // bytes after it.
    EXPECT_FALSE(Deserialize(record.substr(0, 21) + std::string("\xFF\xFF\xFF\xFF", 4) + "few", &message));
    EXPECT_EQ(message, "Image data 4294967295 byte allocation.");
    // Cut inside the size field, the record fails without a message.
    EXPECT_FALSE(Deserialize(record.substr(0, 22), &message));
    EXPECT_EQ(message, "");
}

TEST(ImageData, FilesAreSavedByTheirEnding) {
    const TemporaryFolder folder;
    const Ref<Image> image = MakePattern(8, 8);
    // The ending counts without regard to case, and "ajpg" shows that no dot is needed before it.
    const struct {
        const char* name;
        const char* start;
    } cases[] = {{"a.JPEG", "\xFF\xD8"}, {"ajpg", "\xFF\xD8"}, {"a.Png", "\x89PNG"}, {"a.bmp", "BM"}};
    for (const auto& test : cases) {
        EXPECT_TRUE(image->SaveToFile(String::FromUtf8(folder / test.name))) << test.name;
        EXPECT_TRUE(folder.Read(test.name).starts_with(test.start)) << test.name;
    }
    EXPECT_FALSE(image->SaveToFile(String::FromUtf8(folder / "a.tif")));
    EXPECT_EQ(folder.Read("a.tif"), "(missing)");
    EXPECT_FALSE(image->SaveToFile(String::FromUtf8(folder / "missing/a.png")));
    // /dev/full can be opened, but writing to it fails for lack of space, so this covers errors
    // that come after opening.
    std::filesystem::create_symlink("/dev/full", folder / "full.png");
    EXPECT_FALSE(image->SaveToFile(String::FromUtf8(folder / "full.png")));

    const String path = String::FromUtf8(folder / "a.Png");
    const Ref<Image> loaded = Image::LoadFromFile(path, Alpha::Present, KeepData::Yes);
    EXPECT_EQ(GetPixels(loaded), GetPixels(image));
    EXPECT_EQ(loaded->GetImageData()->GetId(), loaded->GetId());
    EXPECT_EQ(loaded->GetId(), CreateContentId(AsBytes(folder.Read("a.Png")), Alpha::Present));
    folder.Write("empty.png", "");
    EXPECT_FALSE(Image::LoadFromFile(String::FromUtf8(folder / "empty.png"), Alpha::Present, KeepData::No));
    EXPECT_FALSE(Image::LoadFromFile(String::FromUtf8(folder / "missing"), Alpha::Present, KeepData::No));
}

TEST(LegacyImage, DecodesPalettesAndRuns) {
    // One colour takes 1 bit, three take 2, and 256 take 9. The fourth byte of a colour says nothing.
    EXPECT_EQ(DecodeLegacy(1, {1, 1, 2, 3, 9, 0x00}, 2), (Pixels{0xFF010203, 0xFF010203}));
    // Indices are read from the highest bit: 00, 01, 10, 11, 10. There is no fourth colour, so 11
    // yields the first one.
    EXPECT_EQ(DecodeLegacy(1, {3, 1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 0b00011011, 0b10000000}, 5),
              (Pixels{0xFF010000, 0xFF020000, 0xFF030000, 0xFF010000, 0xFF030000}));
    // A first byte of 0 means 256 colours. Two indices of 9 bits take 18 bits, hence three bytes;
    // with the last one removed, decoding is refused.
    std::vector<uint8_t> large(1 + 256 * 4);
    large[1 + 255 * 4] = 7;
    large.insert(large.end(), {0b01111111, 0b10000000, 0b00000000}); // 255 and 0
    EXPECT_EQ(DecodeLegacy(1, large, 2), (Pixels{0xFF070000, 0xFF000000}));
    large.pop_back();
    EXPECT_EQ(DecodeLegacy(1, large, 2), Pixels());
    EXPECT_EQ(DecodeLegacy(1, {}, 1), Pixels());

    // In method 100, a 0 followed by a count repeats the last colour, which is black at the start.
    // Here three pixels are filled and the fourth gets nothing.
    EXPECT_EQ(DecodeLegacy(100, {0, 3}, 4), (Pixels{0xFF000000, 0xFF000000, 0xFF000000, 0}));
    // A count of 0 announces a colour that itself starts with 0, here 0, 255, 0.
    EXPECT_EQ(DecodeLegacy(100, {0, 0, 0, 255, 0}, 1), Pixels{0xFF00FF00});
    // One pixel is given and a run of 200 follows; it stops at the end of the picture, after two
    // more.
    EXPECT_EQ(DecodeLegacy(100, {5, 6, 7, 0, 200}, 3), (Pixels{0xFF050607, 0xFF050607, 0xFF050607}));
    EXPECT_EQ(DecodeLegacy(100, {5, 6, 7, 8, 9}, 3), (Pixels{0xFF050607, 0, 0}));
    EXPECT_EQ(DecodeLegacy(2, {0, 3}, 1), Pixels());
}

TEST(LegacyImage, ReadsTheBlocksOfOlderProjects) {
    const uint8_t pixel[] = {1, 2, 3, 4};
    BlockTreeWriter raw = StartImage(1, 1);
    raw.Add<uint8_t>("A", 1);
    raw.Add("RGBA", pixel, 4);
    const Ref<Image> image = ReadBlock(raw);
    // The bytes are red, green, blue, alpha. Without an "I", the identity is computed from the raw
    // pixel bytes, with the flag for alpha even though the image is opaque.
    EXPECT_EQ(GetPixels(image), Pixels{0x04010203});
    EXPECT_EQ(image->GetAlpha(), Alpha::Opaque);
    EXPECT_EQ(image->GetId(), CreateContentId(pixel, Alpha::Present));
    EXPECT_FALSE(ReadBlock(raw, nullptr, U"Other"));

    BlockTreeWriter packed = StartImage(3, 1);
    packed.Add("I", Uuid("07c94369-22b2-449f-aa4f-97ad56aed71b").bytes.data(), 16);
    packed.Add("CD", "\0\3", 2);
    packed.Add<uint32_t>("CT", 100);
    EXPECT_EQ(GetPixels(ReadBlock(packed)), Pixels(3, 0xFF000000));
    EXPECT_EQ(ReadBlock(packed)->GetId(), Uuid("07c94369-22b2-449f-aa4f-97ad56aed71b"));

    const Ref<ImageData> data = MakePattern(2, 2)->GetImageData();
    BlockTreeWriter file = StartImage(2, 2);
    file.Add("SD", data->GetBytes().GetData(), data->GetBytes().GetCount());
    EXPECT_FALSE(ReadBlock(file)); // without an identity
    file.Add("I", data->GetId().bytes.data(), 16);
    file.Add<uint8_t>("A", 1);
    EXPECT_EQ(GetPixels(ReadBlock(file)), GetPixels(MakePattern(2, 2)));
    EXPECT_EQ(ReadBlock(file)->GetImageData()->GetBytes(), data->GetBytes());
}

TEST(LegacyImage, SaysWhatCantBeRead) {
    const auto getMessage = [](uint32_t size, const char* name, const std::string& bytes) {
        BlockTreeWriter block = StartImage(size, size);
        // An identity is given so that its absence can't be what makes the read fail.
        block.Add("I", Uuid().bytes.data(), 16);
        block.Add(name, bytes.data(), bytes.size());
        block.Add<uint32_t>("CT", 100);
        std::string message;
        EXPECT_FALSE(ReadBlock(block, &message)) << name;
        return message;
    };
    EXPECT_EQ(getMessage(1, "RGBA", "abc"), "Legacy raw ABGR image data deserialisation.");
    // 65,536 squared is 2^32, which is 0 in 32 bits; the empty data would then seem to have the
    // right size.
    EXPECT_EQ(getMessage(1 << 16, "RGBA", ""), "Legacy raw ABGR image data deserialisation.");
    EXPECT_EQ(getMessage(1 << 16, "CD", "abc"), "Legacy compressed image data deserialisation.");
    EXPECT_EQ(getMessage(1, "SD", "no picture"), "Image deserialisation.");
    // An unknown field leaves no picture, and no message either.
    EXPECT_EQ(getMessage(1, "XY", "abc"), "");
}
