/*
 * Gathers bytes in block_ and sends them to the sink as length, data and Adler-32. Bytes short of
 * a full block wait for Flush or Finish. Finish must come once, after the last Write, as each call
 * adds an end mark.
 */
#include "Core/IO/CrcStreamWriter.h"

#include <algorithm>
#include <cstring>

#include <zlib.h>

namespace Core::IO {

void CrcStreamWriter::Write(const void* data, uint32_t size) {
    const auto* next = static_cast<const uint8_t*>(data);
    while (size > 0) {
        const uint32_t count = std::min(size, BlockSize - fill_);
        // True only with nothing waiting: whole blocks skip the copy. Of 40000 bytes, two blocks
        // of 16384 go out directly and 7232 stay in block_.
        if (count == BlockSize) {
            WriteBlock(next, BlockSize);
        } else {
            std::memcpy(block_.get() + fill_, next, count);
            fill_ += count;
            if (fill_ == BlockSize)
                Flush();
        }
        next += count;
        size -= count;
        position_ += count;
    }
}

void CrcStreamWriter::Flush() {
    // An empty block would have length 0, which the reader takes for the end mark.
    if (fill_ > 0)
        WriteBlock(block_.get(), fill_);
    fill_ = 0;
}

void CrcStreamWriter::Finish() {
    Flush();
    sink_.Write<uint32_t>(0);
}

void CrcStreamWriter::WriteBlock(const uint8_t* data, uint32_t size) {
    sink_.Write<uint32_t>(size);
    sink_.Write(data, size);
    sink_.Write<uint32_t>(static_cast<uint32_t>(adler32(1, data, size)));
}

} // namespace Core::IO
