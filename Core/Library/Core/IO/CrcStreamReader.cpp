/*
 * Unpacks checked blocks for the buffered base class, which gets its data through ReadFromSource.
 * That copies out of block_ and has ReadBlock load the next block once this one is used up. The
 * length of the following block is read ahead, so the end mark is known as soon as the last block
 * is loaded.
 */
#include "Core/IO/CrcStreamReader.h"

#include "Core/Types/StringFormatter.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include <zlib.h>

namespace Core::IO {

namespace {
constexpr uint32_t MaxBlockSize = 0x3FFFFFFF;
}

CrcStreamReader::CrcStreamReader(StreamReader& source)
    : BufferedStreamReader(8 * 1024), source_(source), nextLength_(source.Read<uint32_t>()) {}

uint32_t CrcStreamReader::SourceRemaining() {
    return nextLength_ ? Unknown : block_.GetCount() - offset_;
}

uint32_t CrcStreamReader::ReadFromSource(void* destination, uint32_t size) {
    auto* next = static_cast<uint8_t*>(destination);
    uint32_t total = 0;
    // One request may span blocks: with 4 bytes left and 10 wanted, it copies 4, loads the next
    // block and copies 6 from it.
    while (total < size && (offset_ < block_.GetCount() || ReadBlock())) {
        const uint32_t count = std::min(size - total, block_.GetCount() - offset_);
        std::memcpy(next + total, block_.GetData() + offset_, count);
        offset_ += count;
        total += count;
    }
    return total;
}

/// False at the end, and when the block can't be used: then nothing follows.
bool CrcStreamReader::ReadBlock() {
    // Cleared first, so that after a return of false no later call finds a block to read.
    const uint32_t length = std::exchange(nextLength_, 0);
    if (length == 0 || IsFailed())
        return false;
    if (length > MaxBlockSize) {
        errorMessage_ = Types::Format(U"Unsupported block size ({0})", length);
        return false;
    }
    offset_ = 0;
    if (source_.ReadBuffer(block_, length) != Result::Complete)
        return false;
    const auto stored = source_.Read<uint32_t>();
    const auto computed = static_cast<uint32_t>(adler32(1, block_.GetData(), length));
    if (computed != stored) {
        // Empties the block, so that ReadFromSource finds nothing of it to hand out.
        block_.Clear();
        errorMessage_ = Types::Format(U"CRC mismatch ({0} vs {1} near {2})", computed, stored, GetPosition());
        return false;
    }
    nextLength_ = source_.Read<uint32_t>();
    return true;
}

} // namespace Core::IO
