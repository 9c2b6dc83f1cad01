/*
 * Appends to whichever target was given and counts the bytes that it took.
 */
#include "Core/IO/MemoryStreamWriter.h"

namespace Core::IO {

void MemoryStreamWriter::Write(const void* data, uint32_t size) {
    if (list_) {
        list_->Append(static_cast<const uint8_t*>(data), size);
    } else if (!buffer_->Append(data, size)) {
        // A refused piece doesn't count in position_.
        failed_ = true;
        return;
    }
    position_ += size;
}

} // namespace Core::IO
