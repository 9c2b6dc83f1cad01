#pragma once

#include "Core/IO/BufferedStreamReader.h"

struct z_stream_s;

namespace Core::IO {

/// Unpacks a zlib stream (RFC 1950) out of another reader, and stops where that stream ends.
///
/// `IsFailed` tells of damaged data only, and of texts and buffers that are shorter than announced. A plain
/// `Read` past the end stops further reads and is not shown: compare the count that it returns.
class InflateStreamReader : public BufferedStreamReader {
public:
    explicit InflateStreamReader(StreamReader& source);
    ~InflateStreamReader() override;

    bool IsFailed() const override { return error_; }
    void Fail() override {
        error_ = true;
        BufferedStreamReader::Fail();
    }

protected:
    uint32_t SourceRemaining() override;
    uint32_t ReadFromSource(void* destination, uint32_t size) override;

private:
    static constexpr uint32_t BufferSize = 16 * 1024;

    StreamReader& source_;
    std::unique_ptr<z_stream_s> stream_;
    std::unique_ptr<uint8_t[]> packed_;
    bool error_ = false;
    bool ended_ = false;
};

} // namespace Core::IO
