/*
 * Reads a laser show section by section into frames of points with coordinates from 0 to 1 and
 * direct colours. Load opens the file and lets Read loop over the sections: each header decides
 * whether a palette or points follow. The palette lives as long as the loop, so one read from the
 * file colours the indexed frames behind it, until another replaces it.
 */
#include "Interoperability/ILDA/ILDAFile.h"

#include "Core/IO/FileStreamReader.h"
#include "Core/Types/Color.h"

#include <array>
#include <cstring>

namespace Interoperability::ILDA {

using Core::IO::StreamReader;
using Core::Types::Color;
using Core::Types::MakeRef;
using Core::Types::Ref;
using Core::Types::String;
using SourcePoint = Communication::Base::LaserImage::SourcePoint;

namespace {

using Palette = std::array<Color, 256>;

/// The colours of files without a palette, as 0xRRGGBB. The other places are black.
constexpr Palette DefaultPalette = {
    0xFF0000, 0xFF1000, 0xFF2000, 0xFF3000, 0xFF4000, 0xFF5000, 0xFF6000, 0xFF7000, 0xFF8000, 0xFF9000,
    0xFFA000, 0xFFB000, 0xFFC000, 0xFFD000, 0xFFE000, 0xFFF000, 0xFFFF00, 0xE0FF00, 0xC0FF00, 0xA0FF00,
    0x80FF00, 0x60FF00, 0x40FF00, 0x20FF00, 0x00FF00, 0x00FF24, 0x00FF49, 0x00FF6D, 0x00FF92, 0x00FFB6,
    0x00FFDB, 0x00FFFF, 0x00E3FF, 0x00C6FF, 0x00AAFF, 0x008EFF, 0x0071FF, 0x0055FF, 0x0038FF, 0x001CFF,
    0x0000FF, 0x2000FF, 0x4000FF, 0x6000FF, 0x8000FF, 0xA000FF, 0xC000FF, 0xE000FF, 0xFF00FF, 0xFF20FF,
    0xFF40FF, 0xFF60FF, 0xFF80FF, 0xFFA0FF, 0xFFC0FF, 0xFFE0FF, 0xFFFFFF, 0xFFE0E0, 0xFFC0C0, 0xFFA0A0,
    0xFF8080, 0xFF6060, 0xFF4040, 0xFF2020,
};

// Big-endian: the bytes 0x01 0x2C give 300.
uint16_t GetNumber(const uint8_t* bytes) {
    return static_cast<uint16_t>(bytes[0] << 8 | bytes[1]);
}

struct Header {
    bool isSection = false;
    uint8_t format = 0;
    uint16_t count = 0;
    uint8_t projector = 0;
};

// Where a file ends early, zeros stand for what is missing.

Header ReadHeader(StreamReader& reader) {
    uint8_t bytes[32] = {};
    reader.ReadSome(bytes, sizeof(bytes));
    // When fewer than four bytes are left, the zeros make the comparison fail, and it is no
    // section.
    return {std::memcmp(bytes, "ILDA", 4) == 0, bytes[7], GetNumber(bytes + 24), bytes[30]};
}

// The count must not exceed 256, which Read checks. Places from the count on keep their earlier
// colours.
void ReadPalette(StreamReader& reader, uint16_t count, Palette& palette) {
    for (uint16_t i = 0; i < count; ++i) {
        uint8_t bytes[3] = {};
        reader.ReadSome(bytes, sizeof(bytes));
        palette[i] = Color::FromBytes(bytes[0], bytes[1], bytes[2]);
    }
}

struct PointFormat {
    uint32_t size;         ///< Of a record.
    uint32_t statusOffset; ///< The colour follows it.
    bool hasIndex;
};

constexpr uint8_t PaletteFormat = 2;
/// By the code of the section. Those without a size hold no points.
constexpr PointFormat PointFormats[] = {{8, 6, true}, {6, 4, true}, {}, {}, {10, 6, false}, {8, 4, false}};

// The bits are taken as signed, then shifted up: 0x8000 is -32768 and gives 0, 0x7FFF is 32767 and
// gives 1, and 0 lands just above the middle.
float ToUnit(uint16_t coordinate) {
    return static_cast<float>(static_cast<int16_t>(coordinate) + 32768) * (1 / 65535.0f);
}

SourcePoint ReadPoint(StreamReader& reader, const PointFormat& format, const Palette& palette) {
    constexpr uint8_t Blanked = 0x40;
    // Holds the largest record of PointFormats; a longer form needs a larger buffer here.
    uint8_t bytes[10] = {};
    reader.ReadSome(bytes, format.size);
    const uint8_t* const status = bytes + format.statusOffset;
    Color color;
    // A blanked point ignores its colour bytes. An index is one byte, so it can't leave the 256
    // places of the palette; direct colours are stored blue first, hence the reversed order.
    if (!(*status & Blanked))
        color = format.hasIndex ? palette[status[1]] : Color::FromBytes(status[3], status[2], status[1]);
    return {ToUnit(GetNumber(bytes)), ToUnit(GetNumber(bytes + 2)), color.GetRed(), color.GetGreen(),
            color.GetBlue()};
}

} // namespace

Ref<ILDAFile> ILDAFile::Load(const String& path) {
    Core::IO::File file(path);
    if (!file.OpenRead())
        return nullptr;
    Core::IO::FileStreamReader reader(file);
    const auto show = MakeRef<ILDAFile>();
    // A failure in a later section also drops the frames read before it.
    return show->Read(reader) ? show : nullptr;
}

bool ILDAFile::Read(StreamReader& reader) {
    Palette palette = DefaultPalette;
    while (reader.GetRemaining() > 0) {
        const Header header = ReadHeader(reader);
        if (!header.isSection)
            return false;
        if (header.format == PaletteFormat) {
            if (header.count > palette.size())
                return false;
            // Tested before the point formats, where this code has no size.
            ReadPalette(reader, header.count, palette);
        } else if (header.format < std::size(PointFormats) && PointFormats[header.format].size > 0) {
            // Points for other projectors are read as well and then dropped, as the next header
            // stands behind them. A section without points adds no frame.
            Frame frame;
            for (uint16_t i = 0; i < header.count; ++i)
                frame.push_back(ReadPoint(reader, PointFormats[header.format], palette));
            if (header.projector == 0 && header.count > 0)
                frames_.push_back(std::move(frame));
        }
    }
    return true;
}

} // namespace Interoperability::ILDA
