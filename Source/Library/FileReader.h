#pragma once

#include "Core/IO/AsyncStreamReader.h"
#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/IO/InflateStreamReader.h"

#include <memory>
#include <optional>

namespace Library {

/// Reads one item of a library.
class FileReader {
public:
    enum class Packing {
        Stored,
        Deflated, ///< It is unpacked on a thread of its own.
    };

    /// Null when there is no such file. The size is what the library says of the item.
    static std::unique_ptr<FileReader> Open(const Core::Types::String& path, uint32_t offset, uint32_t size,
                                            Packing packing);

    uint32_t GetSize() const { return size_; }
    Core::IO::StreamReader& GetStream();

private:
    FileReader(const Core::Types::String& path, uint32_t size) : size_(size), file_(path) {}

    const uint32_t size_;
    Core::IO::File file_;
    Core::IO::FileStreamReader stored_{file_};
    std::optional<Core::IO::InflateStreamReader> inflated_;
    std::optional<Core::IO::AsyncStreamReader> readAhead_;
};

} // namespace Library
