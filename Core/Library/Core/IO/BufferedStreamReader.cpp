/*
 * Serves small reads from a buffer and refills it through ReadFromSource when it runs dry. The
 * bytes from `offset_` to `fill_` are fetched but not yet read, and `position_` counts what was
 * consumed, not what was fetched. Take is the quick way to bytes that are already there; ReadSome
 * is the general one, which also skips and crosses refills. The text readers collect units up to
 * an end mark and then convert them. Nothing here clears `failed_`, and once it is set, reads give
 * no more bytes.
 */
#include "Core/IO/BufferedStreamReader.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace Core::IO {

using Types::String;

// `buffer_` is declared first, so it is set when the other two look at it. Without memory the
// reader starts out failed.
BufferedStreamReader::BufferedStreamReader(uint32_t capacity)
    : buffer_(new (std::nothrow) uint8_t[capacity]), capacity_(buffer_ ? capacity : 0), failed_(!buffer_) {}

uint32_t BufferedStreamReader::GetRemaining() {
    // An `Unknown` from the source stays `Unknown`, however much is buffered.
    return static_cast<uint32_t>(std::min<uint64_t>(Unknown, uint64_t{SourceRemaining()} + GetBuffered()));
}

void BufferedStreamReader::Seek(int32_t offset, bool absolute) {
    if (failed_)
        return;
    const int64_t distance = absolute ? int64_t{offset} - position_ : offset;
    // At position 100, an absolute 130 skips 30 bytes, while 90 fails even if those bytes are
    // still in the buffer.
    if (distance < 0 || distance > GetRemaining())
        failed_ = true;
    else
        Read(nullptr, static_cast<uint32_t>(distance));
}

uint32_t BufferedStreamReader::Read(void* destination, uint32_t size) {
    // Take gives null when too few bytes are buffered; only then, or for a skip, is the loop in
    // ReadSome needed.
    if (const void* const bytes = destination ? BufferedStreamReader::Take(size) : nullptr) {
        std::memcpy(destination, bytes, size); // Nearly always.
        return size;
    }
    const uint32_t count = ReadSome(destination, size);
    if (count != size)
        failed_ = true;
    return count;
}

uint32_t BufferedStreamReader::ReadSome(void* destination, uint32_t size) {
    if (failed_)
        return 0;
    auto* next = static_cast<uint8_t*>(destination);
    uint32_t total = 0;
    while (total < size) {
        if (GetBuffered() == 0) {
            // With a capacity of 8192, 100 bytes buffered and 10000 asked, 100 are copied and the
            // other 9900 go straight to the destination. A skip has no destination and stays with
            // the buffer.
            if (next && size - total >= capacity_) {
                const uint32_t count = ReadFromSource(next, size - total);
                position_ += count;
                // A short count from the source means the end of the data, so there is no need to
                // loop again.
                return total + count;
            }
            offset_ = 0;
            fill_ = ReadFromSource(buffer_.get(), capacity_);
            if (fill_ == 0)
                return total;
        }
        const uint32_t count = std::min(size - total, GetBuffered());
        if (next) {
            std::memcpy(next, buffer_.get() + offset_, count);
            next += count;
        }
        total += count;
        offset_ += count;
        position_ += count;
    }
    return total;
}

bool BufferedStreamReader::Peek(void* destination, uint32_t size) {
    if (PeekSome(destination, size) == size && !failed_)
        return true;
    failed_ = true;
    return false;
}

uint32_t BufferedStreamReader::PeekSome(void* destination, uint32_t size) {
    if (failed_)
        return 0;
    // Makes room when the space from `offset_` on is too small: with a capacity of 8, offset 6 and
    // fill 8, a peek of 4 moves 2 bytes to the front and leaves room for 6 more.
    if (capacity_ - offset_ < size) {
        std::memmove(buffer_.get(), buffer_.get() + offset_, GetBuffered());
        fill_ -= offset_;
        offset_ = 0;
    }
    if (GetBuffered() < size)
        fill_ += ReadFromSource(buffer_.get() + fill_, capacity_ - fill_);
    const uint32_t count = std::min(size, GetBuffered());
    std::memcpy(destination, buffer_.get() + offset_, count);
    return count;
}

// Never fetches: null may just mean that the buffer runs short, and it doesn't fail the reader.
// The pointer holds only until the buffer is refilled or its bytes are moved.
const void* BufferedStreamReader::Take(uint32_t size) {
    if (failed_ || GetBuffered() < size)
        return nullptr;
    const void* const bytes = buffer_.get() + offset_;
    offset_ += size;
    position_ += size;
    return bytes;
}

// Drops what was fetched from the old place. Moving the source itself is up to the caller, and an
// earlier failure stays.
void BufferedStreamReader::MoveTo(uint32_t position) {
    fill_ = 0;
    offset_ = 0;
    position_ = position;
}

// Texts

namespace {

String FromBytes(const Types::Collections::ValBuffer<char>& text) {
    return String::FromLatin1(text.GetData(), static_cast<int32_t>(text.GetCount()));
}

String FromUtf8(const Types::Collections::ValBuffer<char>& text) {
    return String::FromUtf8({text.GetData(), text.GetCount()});
}

} // namespace

/// False at the end of the data.
template <typename Unit>
bool BufferedStreamReader::ReadUnit(Unit& unit) {
    if (const void* const next = BufferedStreamReader::Take(sizeof(Unit))) {
        std::memcpy(&unit, next, sizeof(Unit));
        return true;
    }
    // Puts together a unit that lies across a refill. A single byte left for a 16-bit unit is used
    // up and counts as the end.
    return ReadSome(&unit, sizeof(Unit)) == sizeof(Unit);
}

/// The memory grows with the text; a text that outgrows it fails the reader.
template <typename Unit>
bool BufferedStreamReader::AddUnit(Units<Unit>& units, Unit unit) {
    constexpr uint32_t MaxLength = INT32_MAX;
    const uint32_t count = units.GetCount();
    // Starts with 32 bytes and then doubles. The count is at most INT32_MAX, so twice that still
    // fits into 32 bits.
    const uint32_t capacity = std::max<uint32_t>(32 / sizeof(Unit), std::min(MaxLength, count * 2));
    if (count == units.GetCapacity() && (count == MaxLength || !units.TryReserve(capacity))) {
        failed_ = true;
        return false;
    }
    units.Add(unit);
    return true;
}

template <typename Unit>
bool BufferedStreamReader::ReadUntilZero(Units<Unit>& units) {
    Unit unit;
    while (ReadUnit(unit)) {
        if (!AddUnit(units, unit))
            return false;
        if (unit == 0) {
            // The 0 was added like any other unit and comes off again.
            units.SetCount(units.GetCount() - 1);
            return true;
        }
    }
    return false;
}

template <typename Unit>
bool BufferedStreamReader::ReadUntilLineEnd(Units<Unit>& units) {
    Unit unit;
    while (ReadUnit(unit)) {
        if (!AddUnit(units, unit))
            return false;
        if (unit != 0 && unit != '\n' && unit != '\r')
            continue;
        units.SetCount(units.GetCount() - 1);
        // Takes CR LF as one end; otherwise the LF would give an empty line on the next call. Peek
        // leaves any other character for the next line.
        if (unit == '\r' && Peek(&unit, sizeof(unit)) && unit == '\n')
            Seek(sizeof(unit), false);
        return true;
    }
    // A last line without an end mark still counts: "a\ncd" gives "a", then "cd", then a failure.
    if (units.IsEmpty())
        failed_ = true;
    return !failed_;
}

String BufferedStreamReader::ReadCString() {
    Units<char> text;
    return ReadUntilZero(text) ? FromBytes(text) : String();
}

String BufferedStreamReader::ReadUtf8CString() {
    Units<char> text;
    return ReadUntilZero(text) ? FromUtf8(text) : String();
}

String BufferedStreamReader::ReadWideCString() {
    Units<char16_t> text;
    if (ReadUntilZero(text))
        return String::FromUcs2(text.GetData(), static_cast<int32_t>(text.GetCount()));
    // ReadUntilZero doesn't fail the reader when the data ends before the 0, so that is done here.
    failed_ = true;
    return {};
}

String BufferedStreamReader::ReadLine() {
    Units<char> text;
    return ReadUntilLineEnd(text) ? FromBytes(text) : String();
}

String BufferedStreamReader::ReadUtf8Line() {
    Units<char> text;
    return ReadUntilLineEnd(text) ? FromUtf8(text) : String();
}

String BufferedStreamReader::ReadWideLine() {
    Units<char16_t> text;
    return ReadUntilLineEnd(text) ? String::FromUcs2(text.GetData(), static_cast<int32_t>(text.GetCount()))
                                  : String();
}

String BufferedStreamReader::ReadUtf16Line() {
    Units<char16_t> text;
    return ReadUntilLineEnd(text) ? String::FromUtf16(text.GetData(), static_cast<int32_t>(text.GetCount()))
                                  : String();
}

} // namespace Core::IO
