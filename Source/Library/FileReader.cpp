/*
 * Opens a file, moves to where an item begins and, for a packed item, puts an inflating stream and
 * an asynchronous one on top. GetStream gives the topmost.
 */
#include "Library/FileReader.h"

#include <algorithm>
#include <limits>

namespace Library {

std::unique_ptr<FileReader> FileReader::Open(const Core::Types::String& path, uint32_t offset, uint32_t size,
                                             Packing packing) {
    std::unique_ptr<FileReader> reader(new FileReader(path, size));
    if (!reader->file_.OpenRead())
        return nullptr;
    // Seek takes a signed number, so an offset of 3000000000 needs two steps: 2147483647 and
    // 852516353.
    while (offset > 0) { // A single step reaches half of the largest file.
        const uint32_t step = std::min<uint32_t>(offset, std::numeric_limits<int32_t>::max());
        reader->stored_.Seek(static_cast<int32_t>(step), false);
        offset -= step;
    }
    if (packing == Packing::Deflated) {
        reader->inflated_.emplace(reader->stored_);
        reader->readAhead_.emplace(*reader->inflated_);
    }
    return reader;
}

Core::IO::StreamReader& FileReader::GetStream() {
    return readAhead_ ? static_cast<Core::IO::StreamReader&>(*readAhead_) : stored_;
}

} // namespace Library
