#pragma once

#include "Core/IO/Buffer.h"
#include "Core/IO/StreamWriter.h"

namespace Core::IO {

/// Appends to a block of bytes that somebody else owns.
class MemoryStreamWriter : public StreamWriter {
public:
    explicit MemoryStreamWriter(Buffer& target) : buffer_(&target) {}
    explicit MemoryStreamWriter(Types::Collections::ValBuffer<uint8_t>& target) : list_(&target) {}

    using StreamWriter::Write;

    uint32_t GetPosition() const override { return position_; }
    bool IsFailed() const override { return failed_; }

    /// After a failure, later data that fits is still taken.
    void Write(const void* data, uint32_t size) override;
    void Flush() override {}
    void Finish() override {}

private:
    Buffer* buffer_ = nullptr; ///< exactly one of the two is set
    Types::Collections::ValBuffer<uint8_t>* list_ = nullptr;
    uint32_t position_ = 0;
    bool failed_ = false;
};

} // namespace Core::IO
