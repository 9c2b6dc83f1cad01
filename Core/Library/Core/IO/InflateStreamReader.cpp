/*
 * Unpacks through zlib for the buffered base class. ReadFromSource refills packed_ and inflates
 * until the request is filled, the zlib stream ends or the source runs dry. As packed_ takes up to
 * 16 KiB at once, the source may afterwards stand behind the end of the zlib stream.
 */
#include "Core/IO/InflateStreamReader.h"

#include <zlib.h>

namespace Core::IO {

InflateStreamReader::InflateStreamReader(StreamReader& source)
    : BufferedStreamReader(BufferSize), source_(source), stream_(new z_stream{}),
      packed_(new uint8_t[BufferSize]), error_(inflateInit(stream_.get()) != Z_OK) {}

InflateStreamReader::~InflateStreamReader() {
    inflateEnd(stream_.get());
}

uint32_t InflateStreamReader::SourceRemaining() {
    return error_ || ended_ ? 0 : Unknown;
}

uint32_t InflateStreamReader::ReadFromSource(void* destination, uint32_t size) {
    if (error_ || ended_)
        return 0;
    stream_->next_out = static_cast<uint8_t*>(destination);
    stream_->avail_out = size;
    while (stream_->avail_out > 0 && !ended_) {
        if (stream_->avail_in == 0) {
            stream_->next_in = packed_.get();
            stream_->avail_in = source_.ReadSome(packed_.get(), BufferSize);
            if (stream_->avail_in == 0)
                break;
        }
        const int result = inflate(stream_.get(), Z_NO_FLUSH);
        ended_ = result == Z_STREAM_END;
        if (result != Z_OK && !ended_) {
            // What this call unpacked before the damage is given up too.
            error_ = true;
            return 0;
        }
    }
    const uint32_t count = size - stream_->avail_out;
    // Bytes unpacked before the source ran dry are still delivered; the next call gets none and
    // sets error_.
    if (count == 0 && !ended_)
        error_ = true; // The source ends before the stream does.
    return count;
}

} // namespace Core::IO
