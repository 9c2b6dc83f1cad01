/*
 * Checks the picture codecs in both directions: what the encoders write is compared byte by byte
 * with the formats or decoded again, and files made here or by OpenEXR are given to Image. Small
 * helpers turn bytes into strings, pick out PNG chunks and make EXR files with a chosen window and
 * compression. CodecTest loads the assets before each test and gives them up afterwards, as colour
 * profiles come from there. The last test cuts and damages a file of several kinds and expects a
 * refusal for each cut, and otherwise just survival.
 */
#include "Assets/Pack.h"
#include "Core/Imaging/Bmp.h"
#include "Core/Imaging/ExifBuilder.h"
#include "Core/Imaging/Exr.h"
#include "Core/Imaging/HalfPixel.h"
#include "Core/Imaging/ImageAVIF.h"
#include "Core/Imaging/Jpeg.h"
#include "Core/Imaging/Png.h"
#include "Core/Imaging/PqCurve.h"
#include "Core/Resource.h"
#include "Core/Types/Color.h"
#include "LogLines.h"
#include "Pictures.h"
#include "TemporaryFolder.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <random>

#include <ImfRgbaFile.h>
#include <ImfStandardAttributes.h>
#include <ImfThreading.h>
#include <ImfTiledRgbaFile.h>
#include <avif/avif.h>

using namespace Core;
using namespace Core::Imaging;
using Types::Color;
using Types::Ref;
using Types::String;
using Types::Uuid;

namespace {

std::string ToText(const ImageData::Bytes& bytes) {
    return {bytes.begin(), bytes.end()};
}

// A failed encoder fails the test but doesn't end it; the caller then gets whatever bytes there
// are.
std::string Encode(bool (*encode)(const Image&, ImageData::Bytes&), const Ref<Image>& image) {
    ImageData::Bytes bytes;
    EXPECT_TRUE(encode(*image, bytes));
    return ToText(bytes);
}

/// The data of the first chunk of this name.
std::string GetChunk(const std::string& png, const std::string& name) {
    const size_t place = png.find(name);
    if (place == png.npos)
        return "(missing)";
    // A chunk is a big-endian length of four bytes, a name of four, the data and a checksum. So
    // the length stands just before the name, and the data just behind it.
    const uint8_t* size = AsBytes(png).data() + place - 4;
    return png.substr(place + 4, static_cast<size_t>(size[0] << 24 | size[1] << 16 | size[2] << 8 | size[3]));
}

/// The greatest difference of a colour component.
int GetDifference(const Ref<Image>& a, const Ref<Image>& b) {
    // Alpha is left out, so pictures with and without it can be compared. The second one needs at
    // least as many pixels as the first.
    int difference = 0;
    for (size_t i = 0; i < a->GetPixels().size(); ++i) {
        const Color x = a->GetPixels()[i];
        const Color y = b->GetPixels()[i];
        difference = std::max({difference, std::abs(x.GetRed() - y.GetRed()),
                               std::abs(x.GetGreen() - y.GetGreen()), std::abs(x.GetBlue() - y.GetBlue())});
    }
    return difference;
}

/// The colour profiles are assets.
class CodecTest : public testing::Test {
protected:
    CodecTest() { Resource::Initialize(Assets::Pack()); }
    ~CodecTest() override { Resource::Shutdown(); }
};

std::string MakeExr(const Imath::Box2i& window, Imf::Compression compression, const TemporaryFolder& folder,
                    Imf::RgbaChannels channels = Imf::WRITE_RGBA) {
    // The borders of a window are both inside it: 10 to 12 are three columns.
    const int width = window.max.x - window.min.x + 1;
    const int height = window.max.y - window.min.y + 1;
    std::vector<Imf::Rgba> pixels;
    for (int i = 0; i < width * height; ++i)
        pixels.emplace_back(static_cast<float>(i), 0.5f, static_cast<float>(i % 7), 0.25f);
    {
        // The display window stays at 100 by 100, whatever the data window is.
        Imf::RgbaOutputFile file((folder / "a.exr").c_str(), Imath::Box2i({0, 0}, {99, 99}), window, channels,
                                 1, {0, 0}, 1, Imf::INCREASING_Y, compression, 0);
        // OpenEXR wants the address that pixel (0, 0) would have. With a window from (10, 20) and
        // a width of 3 that is 70 pixels before the data, so that 10 + 20 * 3 leads back to the
        // first one.
        file.setFrameBuffer(pixels.data() - window.min.x - window.min.y * width, 1,
                            static_cast<size_t>(width));
        file.writePixels(height);
    }
    // The file object is gone by now, so the file is complete. Each call overwrites the last one's
    // file in the same folder.
    return folder.Read("a.exr");
}

std::string MakeTiledExr(const TemporaryFolder& folder) {
    const std::vector<Imf::Rgba> pixels(24 * 20, Imf::Rgba(1, 0.5f, 2));
    {
        Imf::TiledRgbaOutputFile file((folder / "a.exr").c_str(), 24, 20, 16, 16, Imf::ONE_LEVEL);
        file.setFrameBuffer(pixels.data(), 1, 24);
        // Tiles of 16 by 16 cover 24 by 20 pixels in two columns and two rows. The numbers are
        // first and last, both included.
        file.writeTiles(0, 1, 0, 1);
    }
    return folder.Read("a.exr");
}

/// Makes the checksums of a damaged PNG right, so that the damage gets further than to them.
void MendChecksums(std::vector<uint8_t>& png) {
    const auto read = [&png](size_t place) {
        return png[place] << 24 | png[place + 1] << 16 | png[place + 2] << 8 | png[place + 3];
    };
    // The signature takes 8 bytes, and an empty chunk takes 12. This condition also keeps the
    // subtraction below from going under zero.
    for (size_t chunk = 8; chunk + 12 <= png.size();) {
        // The shifts give an int, which a damaged length can make negative.
        const size_t size = static_cast<uint32_t>(read(chunk));
        // A length that points behind the end leaves no way to find the next chunk.
        if (size > png.size() - chunk - 12)
            return;
        // The checksum covers the name and the data, but not the length.
        const std::string sum =
            BigEndian(static_cast<uint32_t>(crc32(0, &png[chunk + 4], static_cast<uInt>(size + 4))));
        std::ranges::copy(sum, png.begin() + static_cast<ptrdiff_t>(chunk + 8 + size));
        // A chunk at 8 with 13 bytes of data has its checksum at 29, and the next one starts at
        // 33.
        chunk += 12 + size;
    }
}

} // namespace

TEST_F(CodecTest, ReadsEveryKindOfPng) {
    using namespace std::string_literals;
    // The transparency lists just the first entry; the second one, red, stays opaque. The suffix s
    // keeps the zeros in the literals.
    const std::string palette = MakeChunk("PLTE\x10\x20\x30\xFF\x00\x00"s) + MakeChunk("tRNS\x00"s);
    const struct {
        const char* what;
        // Each row of the raw data starts with a filter byte, here 0 for none. The interlaced
        // picture has three such rows, one for each pass that has pixels.
        std::string png;
        // Colours are 0xAARRGGBB and not multiplied by alpha. 16 bits are rounded: 0x01FF / 257 is
        // 1.99 and gives 2.
        Pixels withAlpha;
        // The same picture laid on white. Red with alpha 0x80 becomes FF7F7F, since white shares
        // in with 127 of 255.
        Pixels onWhite;
        // What the picture answers if alpha is allowed: Opaque when the file has no transparency.
        Alpha alpha;
    } cases[] = {
        {"grey",
         MakePng(2, 1, 8, 0, false, "", "\0\x40\x80"s),
         {0xFF404040, 0xFF808080},
         {0xFF404040, 0xFF808080},
         Alpha::Opaque},
        {"black and white",
         MakePng(3, 1, 1, 0, false, "", "\0\xA0"s),
         {0xFFFFFFFF, 0xFF000000, 0xFFFFFFFF},
         {0xFFFFFFFF, 0xFF000000, 0xFFFFFFFF},
         Alpha::Opaque},
        {"grey with a transparent value",
         MakePng(2, 1, 8, 0, false, MakeChunk("tRNS\0\x40"s), "\0\x40\x80"s),
         {0x00404040, 0xFF808080},
         {0xFFFFFFFF, 0xFF808080},
         Alpha::Present},
        {"grey with alpha",
         MakePng(2, 1, 8, 4, false, "", "\0\x40\x00\x00\x80"s),
         {0x00404040, 0x80000000},
         {0xFFFFFFFF, 0xFF7F7F7F},
         Alpha::Present},
        {"colours",
         MakePng(1, 2, 8, 2, false, "", "\0\x01\x02\x03\0\x04\x05\x06"s),
         {0xFF010203, 0xFF040506},
         {0xFF010203, 0xFF040506},
         Alpha::Opaque},
        {"colours with alpha",
         MakePng(2, 1, 8, 6, false, "", "\0\x01\x02\x03\x04\xFF\x00\x00\x80"s),
         {0x04010203, 0x80FF0000},
         {0xFFFBFBFB, 0xFFFF7F7F},
         Alpha::Present},
        {"16 bits, rounded",
         MakePng(1, 1, 16, 2, false, "", "\0\x01\xFF\x80\x00\xFF\xFF"s),
         {0xFF0280FF},
         {0xFF0280FF},
         Alpha::Opaque},
        {"palette with a transparent entry",
         MakePng(2, 1, 8, 3, false, palette, "\0\x00\x01"s),
         {0x00102030, 0xFFFF0000},
         {0xFFFFFFFF, 0xFFFF0000},
         Alpha::Present},
        {"interlaced",
         MakePng(2, 2, 8, 0, true, "", "\0\x01\0\x02\0\x03\x04"s),
         {0xFF010101, 0xFF020202, 0xFF030303, 0xFF040404},
         {0xFF010101, 0xFF020202, 0xFF030303, 0xFF040404},
         Alpha::Opaque},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        const Ref<Image> image = Image::LoadFromMemory(AsBytes(test.png), Alpha::Present);
        ASSERT_TRUE(image);
        EXPECT_EQ(GetPixels(image), test.withAlpha);
        EXPECT_EQ(image->GetAlpha(), test.alpha);
        // If alpha isn't wanted, the loader has to blend, not just drop it.
        const Ref<Image> opaque = Image::LoadFromMemory(AsBytes(test.png), Alpha::Opaque);
        ASSERT_TRUE(opaque);
        EXPECT_EQ(GetPixels(opaque), test.onWhite);
        EXPECT_EQ(opaque->GetAlpha(), Alpha::Opaque);
        // The same bytes give other pixels here, so the two must not share an id.
        EXPECT_NE(image->GetId(), opaque->GetId());
    }
}

TEST_F(CodecTest, APngComesBackAsItWas) {
    const Ref<Image> image = MakePattern(33, 17);
    ImageData::Bytes withAlpha;
    ImageData::Bytes without;
    ASSERT_TRUE(EncodePng(*image, Alpha::Present, withAlpha));
    ASSERT_TRUE(EncodePng(*image, Alpha::Opaque, without));
    EXPECT_EQ(GetPixels(DecodePng(Uuid(), withAlpha, Alpha::Present)), GetPixels(image));
    const Ref<Image> opaque = DecodePng(Uuid(), without, Alpha::Present);
    ASSERT_TRUE(opaque);
    EXPECT_EQ(opaque->GetAlpha(), Alpha::Opaque);
    // The colours have to come through exactly, even where alpha was dropped.
    EXPECT_EQ(GetDifference(opaque, image), 0);
    EXPECT_EQ(opaque->GetPixels()[0] >> 24, 255u);
}

TEST_F(CodecTest, APngOf16BitsSaysWhatItsColorsAre) {
    // Eight bytes for a pixel: four components of 16 bits.
    PixelBuffer pixels(1, 1, 8);
    const uint16_t pixel[] = {0x1234, 0, 0xFFFF, 0xABCD};
    std::memcpy(pixels.GetBytes().data(), pixel, 8);
    ImageData::Bytes bytes;
    ASSERT_TRUE(EncodePng16(1, 1, pixels, bytes));
    const std::string png = ToText(bytes);

    const std::string packed = GetChunk(png, "IDAT");
    // A filter byte and three components of two bytes. Alpha is not written.
    uint8_t row[7];
    uLongf size = sizeof(row);
    ASSERT_EQ(uncompress(row, &size, AsBytes(packed).data(), packed.size()), Z_OK);
    // PNG stores the high byte first, so 0x1234 has to be turned round on a little-endian machine.
    EXPECT_EQ(std::string(row, row + size), std::string("\0\x12\x34\0\0\xFF\xFF", 7));
    // PNG counts gamma in steps of 1/100000, so this is 0.15.
    EXPECT_EQ(GetChunk(png, "gAMA"), BigEndian(15000));
    // White point, red, green and blue, x before y, in the same steps. They are those of BT.2020,
    // with 0.3127 and 0.3290 for white.
    EXPECT_EQ(GetChunk(png, "cHRM"), BigEndian(31270) + BigEndian(32900) + BigEndian(70800) +
                                         BigEndian(29200) + BigEndian(17000) + BigEndian(79700) +
                                         BigEndian(13100) + BigEndian(4600));
    // The name of the profile, the zero that ends it, and 0 for the compression method.
    EXPECT_TRUE(GetChunk(png, "iCCP").starts_with(std::string("ITUR_2100_PQ_FULL\0\0", 19)));
    // The buffer has one pixel, so a width of 2 must be refused.
    EXPECT_FALSE(EncodePng16(2, 1, pixels, bytes));
}

TEST(PqCurve, PaperIsAsBrightAsItShouldBe) {
    // A value of 1 stands for 203 cd/m², so 100 / 203 gives the code for 100. The curve ends at
    // 10,000, which is about 49.26, and brighter values stay at the top. Negative ones and NaN
    // become 0.
    const std::pair<float, int> codes[] = {
        {-1, 0}, {0, 0}, {100 / 203.0f, 33297}, {1, 38055}, {49.3f, 65535}, {1e9f, 65535}, {NAN, 0}};
    for (const auto& [light, code] : codes) {
        const PixelBuffer pixels(1, 1, sizeof(HalfPixel));
        pixels.GetPixels<HalfPixel>()[0].green = light;
        // The codes take the place of the half floats in the same memory, so the buffer is read as
        // uint16_t from here on.
        EncodePq(pixels);
        const std::span<const uint16_t> coded = pixels.GetPixels<uint16_t>();
        EXPECT_NEAR(coded[1], code, 1) << light; // A half float has but 11 bits.
        // Alpha was never set, yet it comes out as fully opaque.
        EXPECT_TRUE(coded[0] == 0 && coded[3] == 65535);
    }
}

TEST_F(CodecTest, AJpegSaysThatItIsSrgb) {
    // The low alpha must have no influence: the colour comes back as it is, neither darkened nor
    // laid on white.
    const Ref<Image> image = MakeImage(33, 17, Pixels(33 * 17, 0x10C06420));
    const std::string jpeg = Encode(EncodeJpeg, image);
    // The length 0x3E is 62: all 64 bytes but the marker's two. The entry A001 with the value 1 is
    // what says sRGB. The offsets 0x1A and 0x2C count from the II.
    const std::string exif("\xFF\xE1\0\x3E"
                           "Exif\0\0II\x2A\0\x08\0\0\0"
                           "\x01\0\x69\x87\x04\0\x01\0\0\0\x1A\0\0\0\x2C\0\0\0"
                           "\x01\0\x01\xA0\x03\0\x01\0\0\0\x01\0\0\0\0\0\0\0"
                           "\0\0\0\0\0\0\xFF\xD8\xFF\xD9",
                           64);
    EXPECT_TRUE(jpeg.starts_with("\xFF\xD8"));
    const size_t place = jpeg.find(exif);
    ASSERT_NE(place, jpeg.npos);

    const Resource::Item* profile = Resource::Find("Profiles/Srgb.icc");
    // The marker, its length and the name with two counters make 18 bytes before the profile.
    const std::string marker = jpeg.substr(place + exif.size(), 18 + profile->size);
    EXPECT_EQ(marker.substr(0, 2), "\xFF\xE2");
    // The length counts itself and the 14 bytes of the name, hence 16 more than the profile. It
    // has just two bytes, the lower ones.
    EXPECT_EQ(marker.substr(2, 2), BigEndian(profile->size + 16).substr(2));
    // The two last bytes say part 1 of 1.
    EXPECT_EQ(marker.substr(4, 14), std::string("ICC_PROFILE\0\1\1", 14));
    EXPECT_EQ(marker.substr(18), std::string(profile->data, profile->data + profile->size));

    const Ref<Image> decoded = Image::LoadFromMemory(AsBytes(jpeg), Alpha::Present);
    ASSERT_TRUE(decoded);
    EXPECT_EQ(decoded->GetAlpha(), Alpha::Opaque);
    EXPECT_EQ(decoded->GetPixels()[0] >> 24, 255u);
    EXPECT_LE(GetDifference(decoded, image), 2);
    // A file without its end gives no picture at all, not half of one.
    EXPECT_FALSE(Image::LoadFromMemory(AsBytes(jpeg.substr(0, jpeg.size() - 20)), Alpha::Opaque));
}

TEST_F(CodecTest, ColorProfilesAreTheSameInEveryBuild) {
    // The braces make a string of two bytes, not four characters of the code 0x30.
    const std::pair<const char*, std::string> profiles[] = {{"Profiles/Srgb.icc", {4, 0x30}},
                                                            {"Profiles/Bt2020Pq.icc", {4, 0x20}}};
    for (const auto& [name, version] : profiles) {
        const Resource::Item* item = Resource::Find(name);
        ASSERT_TRUE(item) << name;
        const std::string profile(item->data, item->data + item->size);
        // An ICC profile starts with its own size, high byte first.
        EXPECT_EQ(profile.substr(0, 4), BigEndian(item->size));
        EXPECT_EQ(profile.substr(8, 2), version);
        EXPECT_EQ(profile.substr(12, 12), "mntrRGB XYZ ");
        // A real date would make the bytes differ from build to build.
        EXPECT_EQ(profile.substr(24, 12), std::string(12, 0)); // the date
    }
}

TEST_F(CodecTest, LongExifValuesStandBehindTheirDirectory) {
    ExifBuilder exif;
    EXPECT_EQ(exif.Build().GetCount(), 48u);
    // A value of up to four bytes fits into the entry itself. These six don't, so the entry holds
    // an offset instead.
    exif.AddEntry(ExifBuilder::Directory::Exif, {0x1234, 7, 6, {'l', 'o', 'n', 'g', 'e', 'r'}});
    exif.AddEntry(ExifBuilder::Directory::Second, {0x5678, 7, 4, {'t', 'i', 'n', 'y'}});
    const std::string block = ToText(exif.Build()).substr(6);     // offsets count from here
    // The first directory starts at 8 with a count of two bytes and an entry of twelve, so its
    // link to the next one is at 22. The Exif directory goes from 26 to 44, the long value to 50,
    // which is 0x32.
    EXPECT_EQ(block.substr(22, 4), std::string("\x32\0\0\0", 4)); // the second directory
    // 0x2C is 44, where the long text stands right behind its directory. The short one lies in its
    // entry.
    EXPECT_EQ(block.substr(26), std::string("\1\0\x34\x12\7\0\6\0\0\0\x2C\0\0\0\0\0\0\0longer"
                                            "\1\0\x78\x56\7\0\4\0\0\0tiny\0\0\0\0\xFF\xD8\xFF\xD9",
                                            46));
}

TEST_F(CodecTest, ABmpHasPaddedRowsFromTheBottomUp) {
    const std::string white = Encode(EncodeBmp, MakeImage(1, 1, {0xFFFFFFFF}));
    // 0x3A is the whole size of 58, and 0x36 is 54, where the pixels begin. The three bytes of the
    // pixel get one more, as rows fill multiples of four.
    EXPECT_EQ(white, std::string("BM\x3A\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\1\0\0\0\1\0\0\0\1\0\x18\0"
                                 "\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\xFF\xFF\xFF\0",
                                 58));
    const std::string bmp = Encode(EncodeBmp, MakeImage(2, 2, {0x010203, 0x040506, 0x070809, 0x0A0B0C}));
    // Two pixels take six bytes and two of padding. The lower row comes first, and blue comes
    // first within a pixel.
    EXPECT_EQ(bmp.substr(54), std::string("\x09\x08\x07\x0C\x0B\x0A\0\0\x03\x02\x01\x06\x05\x04\0\0", 16));
}

TEST_F(CodecTest, AnExrKeepsLinearLight) {
    const TemporaryFolder folder;
    PixelBuffer pixels(3, 2, 8);
    // The middle of the lower row. The values are above 1 and below 0, so any clamping would show.
    pixels.GetPixels<HalfPixel>()[4] = {12.5f, 0.25f, -1.0f, 0.5f};
    const String path = String::FromUtf8(folder / "B\xC3\xBChne.exr");
    ASSERT_TRUE(EncodeExr(path, 3, 2, pixels));
    const Ref<Image> image = Image::LoadFromFile(path, Alpha::Present, KeepData::No);
    ASSERT_TRUE(image);
    ASSERT_EQ(image->GetFormat(), PixelFormat::RgbaHalf);
    // From ACEScg to Rec. 709, by the matrix that is in common use.
    const HalfPixel& pixel = image->GetHalfPixels()[4];
    // Red is 1.70505 * 12.5 - 0.62179 * 0.25 + 0.08326, the last with a plus since blue is -1.
    EXPECT_NEAR(pixel.red, 21.241f, 0.02f);
    EXPECT_NEAR(pixel.green, -1.3325f, 0.002f);
    EXPECT_NEAR(pixel.blue, -1.4852f, 0.002f);
    // The 0.5 that was passed in doesn't come back, even though alpha is asked for.
    EXPECT_EQ(pixel.alpha, 1);
    // Neither writing nor reading may start the library's shared threads.
    EXPECT_EQ(Imf::globalThreadCount(), 0);

    ASSERT_TRUE(EncodeExr(path, 3, 2, pixels, 240.0f));
    EXPECT_EQ(Imf::whiteLuminance(Imf::RgbaInputFile((folder / "B\xC3\xBChne.exr").c_str()).header()), 240);

    // First a size that doesn't fit the buffer, then a folder that doesn't exist.
    EXPECT_FALSE(EncodeExr(path, 2, 2, pixels));
    EXPECT_FALSE(EncodeExr(String::FromUtf8(folder / "missing/a.exr"), 3, 2, pixels));
    // This device can be opened, but writing to it fails for lack of space, so errors after
    // opening must be noticed too.
    EXPECT_FALSE(EncodeExr(U"/dev/full", 3, 2, pixels));
}

TEST_F(CodecTest, AnExrGivesItsDataWindow) {
    const TemporaryFolder folder;
    std::string exr = MakeExr({{10, 20}, {12, 21}}, Imf::ZIP_COMPRESSION, folder);
    const Ref<Image> image = Image::LoadFromMemory(AsBytes(exr), Alpha::Opaque);
    ASSERT_TRUE(image);
    // The picture is as large as the data window, not as the display window of 100 by 100.
    EXPECT_EQ(image->GetWidth(), 3u);
    EXPECT_EQ(image->GetHeight(), 2u);
    for (int i = 0; i < 6; ++i)
        EXPECT_EQ(image->GetHalfPixels()[i].red, static_cast<float>(i));

    // Behind the type name come its zero and a size of four bytes: 5 + 1 + 4. Then follow left,
    // top, right and bottom with four bytes each, so the right border is at 8.
    const size_t window = exr.find("box2i", exr.find("dataWindow")) + 10;
    exr[window + 8] = 8; // the right border, now left of the left one
    EXPECT_FALSE(Image::LoadFromMemory(AsBytes(exr), Alpha::Opaque));
}

TEST_F(CodecTest, ManyThreadsReadExrsAtOnce) {
    const TemporaryFolder folder;
    const std::string exr = MakeExr({{0, 0}, {40, 50}}, Imf::ZIP_COMPRESSION, folder);
    const std::string cut = exr.substr(0, exr.size() / 2);
    std::atomic<int> count = 0;
    {
        // The threads are joined at the end of this block, before the count is looked at.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([&] {
                for (int round = 0; round < 5; ++round) {
                    count += Image::LoadFromMemory(AsBytes(exr), Alpha::Opaque) ? 1 : 0;
                    // One cut file that loads would add 100 and can't be mistaken for good ones,
                    // which make 4 * 5 = 20.
                    count += Image::LoadFromMemory(AsBytes(cut), Alpha::Opaque) ? 100 : 0;
                }
            });
    }
    EXPECT_EQ(count, 20);
    EXPECT_EQ(Imf::globalThreadCount(), 0);
}

using AvifDecoder = std::unique_ptr<avifDecoder, void (*)(avifDecoder*)>;

/// Null when it can't be read.
AvifDecoder DecodeAvif(const ImageData::Bytes& bytes) {
    // The decoder reads from the caller's bytes and owns the image, so the bytes have to stay
    // until it is done, and the decoder as long as the image is used.
    AvifDecoder decoder(avifDecoderCreate(), avifDecoderDestroy);
    const bool isGood =
        avifDecoderSetIOMemory(decoder.get(), bytes.GetData(), bytes.GetCount()) == AVIF_RESULT_OK &&
        avifDecoderParse(decoder.get()) == AVIF_RESULT_OK &&
        avifDecoderNextImage(decoder.get()) == AVIF_RESULT_OK;
    if (!isGood)
        decoder.reset();
    return decoder;
}

TEST_F(CodecTest, AnAvifIsMadeForHdrDisplays) {
    PixelBuffer pixels(64, 66, 8);
    for (size_t i = 0; i < 64 * 66; ++i)
        pixels.GetPixels<uint16_t>()[i * 4] = 0x8000; // red
    // Old content has to be replaced, or the decoder would stumble over it.
    ImageData::Bytes bytes = {1, 2, 3};
    ASSERT_TRUE(ImageAVIF::Encode(64, 66, std::move(pixels), bytes));

    const AvifDecoder decoder = DecodeAvif(bytes);
    ASSERT_TRUE(decoder);
    const avifImage& image = *decoder->image;
    EXPECT_EQ(image.width, 64u);
    EXPECT_EQ(image.height, 66u);
    EXPECT_EQ(image.depth, 10u);
    EXPECT_EQ(image.yuvFormat, AVIF_PIXEL_FORMAT_YUV420);
    EXPECT_EQ(image.yuvRange, AVIF_RANGE_FULL);
    // Codes of the video standards: 9 is BT.2020, for the primaries and the matrix, and 16 is the
    // PQ curve.
    EXPECT_EQ(image.colorPrimaries, 9);
    EXPECT_EQ(image.transferCharacteristics, 16);
    EXPECT_EQ(image.matrixCoefficients, 9);
    // Half of red: its share of the brightness is 0.2627.
    const auto* row = reinterpret_cast<const uint16_t*>(image.yuvPlanes[0] + image.yuvRowBytes[0] * 33);
    // About 134 of 1023.
    EXPECT_NEAR(row[31], 0.5 * 0.2627 * 1023, 3);
}

/// As beams in haze: bright in the middle, and hardly brighter than what is behind them at their sides.
TEST_F(CodecTest, AnAvifKeepsFaintBeams) {
    constexpr uint32_t Size = 256;
    // The waves go 0.02 up and down, about 20 steps of 1023, over a ramp that rises by less than
    // half a step a row. Coarse compression would flatten both.
    const auto getLight = [](uint32_t x, uint32_t y) {
        return 0.2f + 0.02f * std::sin(static_cast<float>(x) * 0.5f + static_cast<float>(y) * 0.3f) +
               0.0004f * static_cast<float>(y);
    };
    PixelBuffer pixels(Size, Size, 8);
    // Red, green and blue are equal, so the brightness in the file should be that same value,
    // whatever the weights are.
    for (uint32_t i = 0; i < Size * Size; ++i)
        std::ranges::fill(pixels.GetPixels<uint16_t>().subspan(i * 4, 3),
                          static_cast<uint16_t>(getLight(i % Size, i / Size) * 65535));
    ImageData::Bytes bytes;
    ASSERT_TRUE(ImageAVIF::Encode(Size, Size, std::move(pixels), bytes));
    const AvifDecoder decoder = DecodeAvif(bytes);
    ASSERT_TRUE(decoder);
    const avifImage& image = *decoder->image;
    double error = 0;
    for (uint32_t y = 0; y < Size; ++y) {
        const auto* row = reinterpret_cast<const uint16_t*>(image.yuvPlanes[0] + image.yuvRowBytes[0] * y);
        for (uint32_t x = 0; x < Size; ++x)
            error += std::pow(row[x] - getLight(x, y) * 1023, 2);
    }
    // The root of the mean square: on average less than one step off.
    EXPECT_LT(std::sqrt(error / (Size * Size)), 1) << "of 1023";
}

TEST_F(CodecTest, TheLogSaysWhyThereIsNoAvif) {
    // Made before encoding, so that it sees the lines.
    LogLines log;
    ImageData::Bytes bytes = {1};
    EXPECT_FALSE(ImageAVIF::Encode(65, 64, PixelBuffer(65, 64, 8), bytes));
    // The old byte is gone, so a failure can't be taken for a picture.
    EXPECT_TRUE(bytes.IsEmpty());
    ASSERT_FALSE(log.lines.empty());
    const std::string& line = log.lines.back();
    EXPECT_TRUE(line.starts_with("1 Core::Imaging::ImageAVIF::IsAvifOk: AVIF: Got ")) << line;
    EXPECT_TRUE(line.ends_with(" from avifEncoderAddImage")) << line;
}

/// For the sanitizers, most of all.
TEST_F(CodecTest, DamagedFilesDoNoHarm) {
    using namespace std::string_literals;
    const TemporaryFolder folder;
    const Ref<Image> pattern = MakePattern(24, 20);
    ImageData::Bytes png;
    ASSERT_TRUE(EncodePng(*pattern, Alpha::Present, png));
    // The left border is negative, and the size is 24 by 20 like that of the pattern.
    const Imath::Box2i window({-4, 6}, {19, 25});
    std::vector<std::string> files = {
        ToText(png),
        MakePng(2, 2, 8, 3, true, MakeChunk("PLTE\x10\x20\x30\xFF\x00\x00"s) + MakeChunk("tRNS\x00"s),
                "\0\x01\0\x01\0\x00\x01"s),
        Encode(EncodeJpeg, pattern),
        MakeTiledExr(folder),
        MakeExr(window, Imf::ZIP_COMPRESSION, folder, Imf::WRITE_YC),
    };
    // Goes through the numbers of the library's methods, so a new one is tried without a change
    // here.
    for (int compression = 0; compression < Imf::NUM_COMPRESSION_METHODS; ++compression)
        files.push_back(MakeExr(window, static_cast<Imf::Compression>(compression), folder));
    const char* const wanted = std::getenv("ROUNDS"); // For long runs by hand, which also cut at every byte.
    const int rounds = wanted ? std::atoi(wanted) : 20;
    // The fixed seed makes the same damage on each run, so a finding can be repeated.
    std::mt19937 random(1);
    for (const std::string& file : files) {
        // If the whole file didn't load, the refusals below would prove nothing.
        ASSERT_TRUE(Image::LoadFromMemory(AsBytes(file), Alpha::Present));
        // About ten cuts for a file: with 1000 bytes the step is 101. The 1 keeps the step from
        // being zero.
        for (size_t size = 0; size < file.size(); size += wanted ? 1 : 1 + file.size() / 10) {
            // On the heap and without room to spare, so that the sanitizer sees every byte too many.
            const std::vector<uint8_t> cut(file.begin(), file.begin() + static_cast<ptrdiff_t>(size));
            EXPECT_FALSE(Image::LoadFromMemory(cut, Alpha::Present)) << size << " of " << file.size();
        }
        for (int i = 0; i < rounds; ++i) {
            std::vector<uint8_t> damaged(file.begin(), file.end());
            // One to four bytes are overwritten. A place can be hit twice or get the value it had.
            for (uint32_t count = 1 + random() % 4; count > 0; --count)
                damaged[random() % damaged.size()] = static_cast<uint8_t>(random());
            // The damage may have hit the signature, and then there are no chunks to follow.
            if (IsPng(damaged))
                MendChecksums(damaged);
            // The result is not looked at, since a damaged file may still give a picture. Odd
            // rounds keep alpha, even ones blend it.
            Image::LoadFromMemory(damaged, i % 2 ? Alpha::Present : Alpha::Opaque);
        }
    }
}
