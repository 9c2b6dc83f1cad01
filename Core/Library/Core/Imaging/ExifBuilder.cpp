/*
 * Lays out three directories one after the other, computing their offsets before anything is
 * written. GetSize and WriteDirectory must agree on the layout, because the offsets from the one
 * point at the bytes of the other.
 */
#include "Core/Imaging/ExifBuilder.h"

#include "Core/IO/MemoryStreamWriter.h"

namespace Core::Imaging {

namespace {

using Entries = std::vector<ExifBuilder::Entry>;

constexpr uint16_t ExifDirectoryTag = 34665;

// Entry count, 12 bytes an entry, and the link to the next directory; only values longer than 4
// bytes add to that.
uint32_t GetSize(const Entries& entries) {
    auto size = static_cast<uint32_t>(2 + 12 * entries.size() + 4);
    for (const ExifBuilder::Entry& entry : entries)
        size += entry.value.GetCount() > 4 ? entry.value.GetCount() : 0;
    return size;
}

// The offset must be where the writer stands, counted from "II".
void WriteDirectory(IO::StreamWriter& writer, const Entries& entries, uint32_t offset, uint32_t next) {
    uint32_t valueOffset = offset + static_cast<uint32_t>(2 + 12 * entries.size() + 4);
    writer.Write<uint16_t>(static_cast<uint16_t>(entries.size()));
    for (const ExifBuilder::Entry& entry : entries) {
        writer.Write<uint16_t>(entry.tag);
        writer.Write<uint16_t>(entry.type);
        writer.Write<uint32_t>(entry.count);
        const uint32_t size = entry.value.GetCount();
        if (size > 4) {
            writer.Write<uint32_t>(valueOffset);
            valueOffset += size;
        } else {
            writer.Write(entry.value.GetData(), size);
            // The literal holds four zeros with its terminator, enough even for an empty value.
            writer.Write("\0\0\0", 4 - size);
        }
    }
    writer.Write<uint32_t>(next);
    for (const ExifBuilder::Entry& entry : entries)
        if (entry.value.GetCount() > 4)
            writer.Write(entry.value.GetData(), entry.value.GetCount());
}

} // namespace

ExifBuilder::Bytes ExifBuilder::Build() const {
    const auto& [firstEntries, exif, second] = directories_;
    constexpr uint32_t FirstOffset = 8;
    // The 12 is the pointer entry, which is added only below. With two short entries, the Exif
    // directory starts at 8 + 30 + 12 = 50.
    const uint32_t exifOffset = FirstOffset + GetSize(firstEntries) + 12;
    const uint32_t secondOffset = exifOffset + GetSize(exif);

    Entries first = firstEntries;
    Entry& pointer = first.emplace_back(Entry{ExifDirectoryTag, Long, 1, {}});
    pointer.value.Append(reinterpret_cast<const uint8_t*>(&exifOffset), 4);

    Bytes block;
    IO::MemoryStreamWriter writer(block);
    writer.Write("Exif\0\0II\x2A\0", 10);
    writer.Write<uint32_t>(FirstOffset);
    WriteDirectory(writer, first, FirstOffset, secondOffset);
    WriteDirectory(writer, exif, exifOffset, 0);
    WriteDirectory(writer, second, secondOffset, 0);
    writer.Write("\xFF\xD8\xFF\xD9", 4);
    return block;
}

} // namespace Core::Imaging
