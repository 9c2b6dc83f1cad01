#pragma once

#include "Core/IO/StreamWriter.h"

#include <memory>

namespace Core::IO {

/// A writer that collects small pieces before they go to their sink. Flush or finish it before it is
/// destroyed.
class BufferedStreamWriter : public StreamWriter {
public:
    using StreamWriter::Write;

    uint32_t GetPosition() const override { return position_; }
    bool IsFailed() const override { return failed_; }

    void Write(const void* data, uint32_t size) override;
    void Flush() override;
    void Finish() override { Flush(); }

protected:
    explicit BufferedStreamWriter(uint32_t capacity = 16 * 1024);

    virtual bool WriteToSink(const void* data, uint32_t size) = 0;

private:
    std::unique_ptr<uint8_t[]> buffer_;
    uint32_t capacity_ = 0;
    uint32_t fill_ = 0;
    uint32_t position_ = 0;
    bool failed_ = false;
};

} // namespace Core::IO
