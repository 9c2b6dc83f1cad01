/*
 * Checks how ILDA files are turned into frames of coloured points. The tests build files from
 * sections, byte by byte, and Load writes the resulting frames as text, so that one string shows
 * positions, colours and where each frame ends. Broken files give "refused" instead.
 */
#include "Interoperability/ILDA/ILDAFile.h"

#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <sstream>
#include <string>

using Core::Types::String;
using Interoperability::ILDA::ILDAFile;

namespace {

// Each number is cut to its low byte, so 256 becomes 0.
std::string Bytes(std::initializer_list<int> bytes) {
    return {bytes.begin(), bytes.end()};
}

// A section is a header of 32 bytes and its records. The header has the format in byte 7, the
// count in bytes 24 and 25 with the high byte first (257 is 1, 1), and the projector in byte 30.
// The rest is filled with "x", which the reader has to ignore.
std::string Section(int format, int count, const std::string& records, int projector = 0) {
    std::string header(32, 'x');
    header.replace(0, 8, "ILDAxxx" + Bytes({format}));
    header.replace(24, 2, Bytes({count >> 8, count}));
    header[30] = static_cast<char>(projector);
    return header + records;
}

/// The points of all frames, "x y red green blue", or "refused".
std::string Load(const std::string& content) {
    const TemporaryFolder folder;
    const auto file = ILDAFile::Load(String::FromUtf8(folder.Write("show.ild", content)));
    if (!file)
        return "refused";
    std::ostringstream text;
    // With the default six digits, 0.50000763 would come out as 0.500008.
    text.precision(8);
    for (const ILDAFile::Frame& frame : file->GetFrames()) {
        for (const auto& point : frame)
            text << point.x << ' ' << point.y << ' ' << int{point.red} << ' ' << int{point.green} << ' '
                 << int{point.blue} << ", ";
        text << "end ";
    }
    return text.str();
}

/// A frame of one point with this colour.
std::string Indexed(int index) {
    return Section(1, 1, Bytes({0x80, 0, 0x7F, 0xFF, 0, index}));
}

} // namespace

TEST(ILDAFile, ReadsPointsOfAllFormats) {
    const std::string end = Section(0, 0, "");
    // Coordinates are signed, with the high byte first, and are mapped to 0..1: 0x8000 is 0,
    // 0x7FFF is 1, and 0 is 32768 / 65535 = 0.50000763. The status 0x40 makes the last point
    // black, whatever its colour index. The section without records adds no frame.
    EXPECT_EQ(Load(Section(1, 3,
                           Bytes({0x80, 0, 0x7F, 0xFF, 0, 63, //
                                  0, 0, 0x80, 0, 0x80, 24,    //
                                  0x7F, 0xFF, 0, 0, 0x40, 0})) +
                   end),
              "0 1 255 32 32, 0.50000763 0 0 255 0, 1 0.50000763 0 0 0, end ");
    EXPECT_EQ(Load(Section(0, 1, Bytes({0x80, 0, 0x80, 0, 9, 9, 0, 40}))), "0 0 0 0 255, end ");
    // Colours are stored as blue, green, red. The status 0xC0 contains 0x40, so the second point
    // is black.
    EXPECT_EQ(Load(Section(4, 2, Bytes({0x80, 0, 0x80, 0, 9, 9, 0,    10, 20, 30, //
                                        0x80, 0, 0x80, 0, 9, 9, 0xC0, 10, 20, 30}))),
              "0 0 30 20 10, 0 0 0 0 0, end ");
    // The section for projector 1 adds no frame.
    EXPECT_EQ(Load(Section(5, 1, Bytes({0x80, 0, 0x80, 0, 0, 10, 20, 30})) +
                   Section(5, 1, Bytes({0x80, 0, 0x80, 0, 0, 10, 20, 30}), 1)),
              "0 0 30 20 10, end ");
}

TEST(ILDAFile, TakesPalettesOfUpTo256Colours) {
    std::string colors;
    for (int i = 0; i < 257; ++i)
        colors += Bytes({i, 1, 2});
    // The palette replaces only the two colours it has. Index 2 lies beyond them and still gets a
    // colour, 255 32 0.
    EXPECT_EQ(Load(Section(2, 2, colors.substr(0, 6)) + Indexed(1) + Indexed(2)),
              "0 1 1 1 2, end 0 1 255 32 0, end ");
    EXPECT_EQ(Load(Section(2, 256, colors.substr(0, 768)) + Indexed(255)), "0 1 255 1 2, end ");
    EXPECT_EQ(Load(Section(2, 257, colors) + Indexed(0)), "refused");
}

TEST(ILDAFile, RefusesWhatIsNoSection) {
    const std::string frame = Indexed(0);
    EXPECT_EQ(Load(""), "");
    EXPECT_EQ(Load(frame + "x"), "refused");
    EXPECT_EQ(Load("ILD"), "refused");
    // A section of format 3 is passed over while it has no records, but refused with one.
    EXPECT_EQ(Load(Section(3, 0, "") + frame), "0 1 255 0 0, end ");
    EXPECT_EQ(Load(Section(3, 1, "12345678") + frame), "refused");
    EXPECT_FALSE(ILDAFile::Load(U"/none/show.ild"));
    // What was cut off is red, at the centre.
    EXPECT_EQ(Load(Section(1, 2, Bytes({0x80}))),
              "0 0.50000763 255 0 0, 0.50000763 0.50000763 255 0 0, end ");
}
