/*
 * Chooses one encoding for a whole text file and then sends each line request to the matching line
 * reader. Detection happens on the first call, moves the reader to where the text begins, and is
 * remembered.
 */
#include "Core/IO/TextFileReader.h"

#include <bit>
#include <string_view>

namespace Core::IO {

using namespace std::string_view_literals;

TextFileReader::Encoding TextFileReader::DetectEncoding() {
    // Detecting again would seek back to the start and repeat lines already read.
    if (isDetected_)
        return encoding_;
    isDetected_ = true;
    char bytes[4];
    const std::string_view start(bytes, PeekSome(bytes, 4));
    if (start == "\0\0\xFE\xFF"sv || start.starts_with("\xFE\xFF")) {
        encoding_ = Encoding::Unsupported;
    } else if (start.starts_with("\xEF\xBB\xBF")) {
        encoding_ = Encoding::Utf8;
        Seek(3, true);
    } else if (start.starts_with("\xFF\xFE")) {
        encoding_ = Encoding::Utf16;
        Seek(2, true);
    } else {
        encoding_ = IsUtf8() ? Encoding::Utf8 : Encoding::Latin1;
        // IsUtf8 has consumed bytes up to its decision.
        Seek(0, true);
    }
    return encoding_;
}

/// Reads on until that is decided.
bool TextFileReader::IsUtf8() {
    uint8_t byte;
    while (ReadSome(&byte, 1) == 1) {
        // Counts the leading one bits: 0 for ASCII, 1 for a continuation byte, and 2 for 0xC3,
        // which needs one continuation byte after it.
        const int length = std::countl_one(byte);
        if (length == 1)
            return false;
        if (length > 6)
            continue; // 0xFE and 0xFF stand alone.
        for (int i = 1; i < length; ++i) {
            if (ReadSome(&byte, 1) != 1 || std::countl_one(byte) != 1)
                return false;
        }
    }
    return true;
}

Types::String TextFileReader::ReadTextLine() {
    switch (DetectEncoding()) {
    case Encoding::Latin1:
        return ReadLine();
    case Encoding::Utf8:
        return ReadUtf8Line();
    case Encoding::Utf16:
        return ReadUtf16Line();
    default:
        return {};
    }
}

} // namespace Core::IO
