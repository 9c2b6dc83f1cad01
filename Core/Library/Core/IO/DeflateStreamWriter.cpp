/*
 * Compresses through zlib into the sink. The base class collects the written bytes, WriteToSink
 * passes them to Deflate, and Finish drains zlib and ends the stream. IsFailed joins error_ with
 * the failures of the base class and the sink.
 */
#include "Core/IO/DeflateStreamWriter.h"

#define ZLIB_CONST
#include <zlib.h>

namespace Core::IO {

namespace {
constexpr uint32_t PackedSize = 16 * 1024;
}

// stream_ must be set before error_, as deflateInit works on it; its zeroed fields choose zlib's
// own allocator.
DeflateStreamWriter::DeflateStreamWriter(StreamWriter& sink, int level)
    : sink_(sink), stream_(new z_stream{}), packed_(new uint8_t[PackedSize]),
      error_(deflateInit(stream_.get(), level) != Z_OK) {}

DeflateStreamWriter::~DeflateStreamWriter() {
    deflateEnd(stream_.get());
}

bool DeflateStreamWriter::IsFailed() const {
    return error_ || BufferedStreamWriter::IsFailed() || sink_.IsFailed();
}

void DeflateStreamWriter::Write(const void* data, uint32_t size) {
    if (ended_)
        error_ = true;
    else
        BufferedStreamWriter::Write(data, size);
}

bool DeflateStreamWriter::WriteToSink(const void* data, uint32_t size) {
    if (IsFailed())
        return false;
    // zlib may keep this input to itself until Finish.
    Deflate(data, size, Z_NO_FLUSH);
    return !IsFailed();
}

void DeflateStreamWriter::Finish() {
    if (ended_ || IsFailed())
        return;
    Flush();
    Deflate(nullptr, 0, Z_FINISH);
    ended_ = true;
    sink_.Flush();
}

void DeflateStreamWriter::Deflate(const void* data, uint32_t size, int flush) {
    stream_->next_in = static_cast<const uint8_t*>(data);
    stream_->avail_in = size;
    // A full output buffer means that zlib may hold more, so it is called again until room is
    // left.
    do {
        stream_->next_out = packed_.get();
        stream_->avail_out = PackedSize;
        deflate(stream_.get(), flush);
        sink_.Write(packed_.get(), PackedSize - stream_->avail_out);
    } while (stream_->avail_out == 0);
}

} // namespace Core::IO
