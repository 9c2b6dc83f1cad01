/*
 * Writes small pictures with a camera's orientation note and checks that MediaFile shows them
 * upright. Encode turns rows of letters into grey squares, MakeExif and AddExif put the note into
 * the file, and Show loads it and turns the pixels back into letters. A picture that comes out
 * right reads ABCDEF, row by row.
 */
#include "Model/RealTime/MediaFile.h"

#include "Core/Imaging/Pictures.h"
#include "TemporaryFolder.h"
#include "Waiting.h"

#include <gtest/gtest.h>

namespace Model::RealTime {
namespace {

using Core::Types::String;

/// Each letter is a square of one grey, so that a JPEG keeps it.
constexpr uint32_t SquareSize = 16;

// Letters lie 40 steps of grey apart: A is 0, B is 40 and F is 200. The alpha is always full.
std::string Encode(const std::vector<std::string>& rows, const std::string& path) {
    const auto width = static_cast<uint32_t>(rows[0].size()) * SquareSize;
    const auto height = static_cast<uint32_t>(rows.size()) * SquareSize;
    Pixels pixels;
    for (uint32_t y = 0; y < height; ++y)
        for (uint32_t x = 0; x < width; ++x)
            pixels.push_back(0xFF000000 | uint32_t(rows[y / SquareSize][x / SquareSize] - 'A') * 0x282828);
    EXPECT_TRUE(MakeImage(width, height, pixels)->SaveToFile(String::FromUtf8(path)));
    return path;
}

// Keeps the last bytes of the big-endian form and turns them round if needed: 42 in two bytes is
// 00 2A, or 2A 00.
std::string Number(uint32_t value, size_t size, bool isLittleEndian) {
    const std::string bytes = BigEndian(value).substr(4 - size);
    return isLittleEndian ? std::string(bytes.rbegin(), bytes.rend()) : bytes;
}

/// Another entry stands before the orientation.
std::string MakeExif(uint16_t orientation, bool isLittleEndian) {
    const auto number = [&](uint32_t value, size_t size) { return Number(value, size, isLittleEndian); };
    // The header takes 8 bytes and points to the count at 8. The entries of 12 bytes follow at 10
    // and 22, the second being the orientation. The text needs its explicit length, or its closing
    // zero would be lost.
    return (isLittleEndian ? "II" : "MM") + number(42, 2) + number(8, 4) + number(2, 2) + //
           number(0x010F, 2) + number(2, 2) + number(4, 4) + std::string("abc\0", 4) +    //
           number(0x0112, 2) + number(3, 2) + number(1, 4) + number(orientation, 2) + number(0, 2) +
           number(0, 4);
}

/// Where cameras write it: first of all in a JPEG, and behind the header of a PNG.
void AddExif(const TemporaryFolder& folder, const std::string& name, const std::string& exif) {
    std::string file = folder.Read(name);
    const std::string block = std::string("Exif\0\0", 6) + exif;
    // A PNG has 8 bytes of signature and 25 of header chunk, hence 33, and takes the note without
    // the Exif prefix. In a JPEG the block follows the 2 bytes of the start marker; its length is
    // big-endian whatever the note uses, and counts its own two bytes.
    if (name.ends_with("png"))
        file.insert(33, MakeChunk("eXIf" + exif));
    else
        file.insert(2, "\xFF\xE1" + Number(static_cast<uint32_t>(block.size()) + 2, 2, false) + block);
    folder.Write(name, file);
}

/// As it is shown, in letters.
std::string Show(const std::string& path) {
    // At 2 by 3 pixels each square becomes one pixel. Loading goes on in the background, so the
    // content has to be waited for.
    const MediaFile file({String::FromUtf8(path)}, 2, 3);
    EXPECT_TRUE(HappensSoon([&] { return file.GetContent() != nullptr; }));
    std::string letters;
    // Rounds to the nearest letter, since JPEG shifts greys a little: 118 gives 138 / 40 = 3,
    // which is D.
    for (const uint32_t pixel : GetPixels(file.GetContent()->picture))
        letters += static_cast<char>('A' + ((pixel & 0xFF) + 20) / 40);
    return letters;
}

} // namespace

TEST(MediaFile, PhotosAreUprightHoweverTheCameraWasHeld) {
    // The same picture as a camera stores it for orientations 1 to 8; the last four lie on their
    // side, three wide and two high.
    const std::vector<std::string> stored[] = {
        {"AB", "CD", "EF"}, {"BA", "DC", "FE"}, {"FE", "DC", "BA"}, {"EF", "CD", "AB"},
        {"ACE", "BDF"},     {"BDF", "ACE"},     {"FDB", "ECA"},     {"ECA", "FDB"},
    };
    const TemporaryFolder folder;
    for (uint16_t orientation = 1; orientation <= 8; ++orientation) {
        for (const char* const name : {"intel.jpg", "motorola.jpg", "motorola.png"}) {
            Encode(stored[orientation - 1], folder / name);
            AddExif(folder, name, MakeExif(orientation, name[0] == 'i'));
            EXPECT_EQ(Show(folder / name), "ABCDEF") << name << " " << orientation;
        }
    }
}

TEST(MediaFile, BrokenNotesOfACameraDoNoHarm) {
    const TemporaryFolder folder;
    // Orientation 3 would turn the picture to FEDCBA, so reading ABCDEF shows that a broken note
    // was left out.
    const std::string whole = MakeExif(3, true);
    // Valid orientations go from 1 to 8, so 0 and 9 are just outside.
    std::vector<std::string> blocks = {MakeExif(0, true), MakeExif(9, false), whole, whole};
    blocks[2].replace(4, 4, "\xFF\xFF\xFF\xFF");                // there is no such place
    blocks[3].replace(8, 2, "\xFF\xFF").replace(22, 1, "\xFF"); // entries without end
    // Cut off at up to 25 bytes, each note ends before the orientation's value.
    for (size_t size = 0; size < 30; size += 5)
        blocks.push_back(whole.substr(0, size));
    for (const std::string& block : blocks) {
        // Written anew each time, as AddExif would otherwise put one note before another.
        Encode({"AB", "CD", "EF"}, folder / "photo.jpg");
        AddExif(folder, "photo.jpg", block);
        EXPECT_EQ(Show(folder / "photo.jpg"), "ABCDEF") << block.size();
    }
}

} // namespace Model::RealTime
