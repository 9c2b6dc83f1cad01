#pragma once

#include "Core/IO/BufferedStreamWriter.h"

struct z_stream_s;

namespace Core::IO {

/// Packs into another writer as a zlib stream (RFC 1950). `Finish` completes that stream and leaves the sink
/// open.
class DeflateStreamWriter : public BufferedStreamWriter {
public:
    /// Levels go from 1 (fast) to 9 (small).
    DeflateStreamWriter(StreamWriter& sink, int level);
    ~DeflateStreamWriter() override;

    using StreamWriter::Write;

    bool IsFailed() const override;
    /// After `Finish` it fails.
    void Write(const void* data, uint32_t size) override;
    void Finish() override;

protected:
    bool WriteToSink(const void* data, uint32_t size) override;

private:
    void Deflate(const void* data, uint32_t size, int flush);

    StreamWriter& sink_;
    std::unique_ptr<z_stream_s> stream_;
    std::unique_ptr<uint8_t[]> packed_;
    bool error_ = false;
    bool ended_ = false;
};

} // namespace Core::IO
