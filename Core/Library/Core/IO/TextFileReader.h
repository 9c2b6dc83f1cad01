#pragma once

#include "Core/IO/FileStreamReader.h"

namespace Core::IO {

/// Reads the lines of a text file in whatever encoding it has.
class TextFileReader : public FileStreamReader {
public:
    using FileStreamReader::FileStreamReader;

    enum class Encoding {
        Unsupported, ///< UTF-16 or UTF-32 with the high byte first: the file counts as empty
        Latin1,
        Utf8,
        Utf16,
    };

    /// By the mark at the beginning, which is skipped; without one, by whether all of the file is valid
    /// UTF-8.
    Encoding DetectEncoding();

    /// The next line; null when none is left.
    Types::String ReadTextLine();

private:
    bool IsUtf8();

    bool isDetected_ = false;
    Encoding encoding_ = Encoding::Unsupported;
};

} // namespace Core::IO
