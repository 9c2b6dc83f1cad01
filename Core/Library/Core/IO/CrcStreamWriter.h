#pragma once

#include "Core/IO/StreamWriter.h"

#include <memory>

namespace Core::IO {

/// Cuts what it gets into blocks with a checksum each, as `CrcStreamReader` reads them. `Finish` writes the
/// end mark and leaves the sink open.
class CrcStreamWriter : public StreamWriter {
public:
    explicit CrcStreamWriter(StreamWriter& sink) : sink_(sink), block_(new uint8_t[BlockSize]) {}

    using StreamWriter::Write;

    uint32_t GetPosition() const override { return position_; }
    bool IsFailed() const override { return sink_.IsFailed(); }

    void Write(const void* data, uint32_t size) override;
    /// Ends the present block.
    void Flush() override;
    void Finish() override;

private:
    static constexpr uint32_t BlockSize = 16 * 1024;

    void WriteBlock(const uint8_t* data, uint32_t size);

    StreamWriter& sink_;
    std::unique_ptr<uint8_t[]> block_;
    uint32_t fill_ = 0;
    uint32_t position_ = 0;
};

} // namespace Core::IO
