/*
 * Reads bytes and texts straight from memory, with position_ never moving past size_. The text
 * methods work alike: TakeUntilZero or TakeLine counts units with HasUnit and GetUnit, takes them
 * with TakeText and steps over the end sign, then the caller converts the result. Once failed_ is
 * set it stays, and nothing more is read.
 */
#include "Core/IO/MemoryStreamReader.h"

#include <algorithm>
#include <cstring>

namespace Core::IO {

using Types::String;

void MemoryStreamReader::Seek(int32_t offset, bool absolute) {
    // 64 bits hold any sum: position 10 with offset -20 gives -10, which fails and leaves
    // position_ alone. The very end, size_, is allowed.
    const int64_t target = absolute ? offset : int64_t{position_} + offset;
    if (target < 0 || target > size_)
        failed_ = true;
    else
        position_ = static_cast<uint32_t>(target);
}

uint32_t MemoryStreamReader::Read(void* destination, uint32_t size) {
    // Set before the call, so that ReadSome copies nothing and returns 0.
    if (size > GetRemaining())
        failed_ = true;
    return ReadSome(destination, size);
}

uint32_t MemoryStreamReader::ReadSome(void* destination, uint32_t size) {
    const uint32_t count = std::min(size, GetRemaining());
    if (failed_ || count == 0)
        return 0;
    std::memcpy(destination, data_ + position_, count);
    position_ += count;
    return count;
}

const void* MemoryStreamReader::Take(uint32_t size) {
    // A lack of data gives null without setting failed_. Otherwise the pointer leads into the
    // owner's memory, with no copy.
    if (failed_ || size > GetRemaining())
        return nullptr;
    position_ += size;
    return data_ + position_ - size;
}

// Texts. Units count from the position; 16-bit units may stand at odd addresses.

template <typename Unit>
bool MemoryStreamReader::HasUnit(uint32_t index) const {
    // Whole units only: 5 bytes hold two 16-bit units, and the odd byte counts for none.
    return index < (size_ - position_) / sizeof(Unit);
}

template <typename Unit>
Unit MemoryStreamReader::GetUnit(uint32_t index) const {
    Unit unit;
    std::memcpy(&unit, data_ + position_ + index * sizeof(Unit), sizeof(Unit));
    return unit;
}

template <typename Unit>
std::basic_string<Unit> MemoryStreamReader::TakeText(uint32_t length) {
    // The callers have counted these units as present; with fewer, the text would keep zeros at
    // its end.
    std::basic_string<Unit> text(length, 0);
    ReadSome(text.data(), length * sizeof(Unit));
    return text;
}

template <typename Unit>
bool MemoryStreamReader::TakeUntilZero(std::basic_string<Unit>& text) {
    if (failed_)
        return false;
    uint32_t length = 0;
    while (HasUnit<Unit>(length) && GetUnit<Unit>(length) != 0)
        ++length;
    if (!HasUnit<Unit>(length)) {
        // position_ stays at the start of the text.
        failed_ = true;
        return false;
    }
    text = TakeText<Unit>(length);
    // The zero is passed over but not returned: "ab" in bytes moves position_ by 3.
    position_ += sizeof(Unit);
    return true;
}

template <typename Unit>
bool MemoryStreamReader::TakeLine(std::basic_string<Unit>& line) {
    if (failed_ || !HasUnit<Unit>(0))
        return false;
    uint32_t length = 0;
    while (HasUnit<Unit>(length) && GetUnit<Unit>(length) != '\n' && GetUnit<Unit>(length) != '\r')
        ++length;
    line = TakeText<Unit>(length);
    // TakeText has moved position_, so index 0 is now the sign that ended the line.
    if (!HasUnit<Unit>(0)) {
        position_ = size_; // Also past half a unit.
        return true;
    }
    // CR with LF after it is one line end: "ab", CR, LF in bytes moves position_ by 4 in all. LF
    // followed by CR ends two lines.
    const bool isPair = GetUnit<Unit>(0) == '\r' && HasUnit<Unit>(1) && GetUnit<Unit>(1) == '\n';
    position_ += (isPair ? 2 : 1) * sizeof(Unit);
    return true;
}

// The type of the local text picks the unit: bytes here, 16-bit units with std::u16string.
String MemoryStreamReader::ReadCString() {
    std::string text;
    return TakeUntilZero(text) ? String::FromLatin1(text.c_str()) : String();
}

String MemoryStreamReader::ReadUtf8CString() {
    std::string text;
    return TakeUntilZero(text) ? String::FromUtf8(text) : String();
}

String MemoryStreamReader::ReadWideCString() {
    std::u16string text;
    return TakeUntilZero(text) ? String::FromUcs2(text.c_str()) : String();
}

String MemoryStreamReader::ReadLine() {
    std::string line;
    return TakeLine(line) ? String::FromLatin1(line.c_str()) : String();
}

String MemoryStreamReader::ReadUtf8Line() {
    std::string line;
    return TakeLine(line) ? String::FromUtf8(line) : String();
}

String MemoryStreamReader::ReadWideLine() {
    std::u16string line;
    return TakeLine(line) ? String::FromUcs2(line.c_str()) : String();
}

// Cuts the line just as ReadWideLine does; only the conversion differs.
String MemoryStreamReader::ReadUtf16Line() {
    std::u16string line;
    return TakeLine(line) ? String::FromUtf16(line.c_str()) : String();
}

} // namespace Core::IO
