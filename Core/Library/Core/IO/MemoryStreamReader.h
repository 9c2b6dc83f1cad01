#pragma once

#include "Core/IO/StreamReader.h"

#include <span>
#include <string>

namespace Core::IO {

/// Reads a block of memory that somebody else owns and that doesn't change meanwhile. It seeks in both
/// directions.
///
/// Unlike the buffered readers it copies nothing when fewer bytes remain than `Read` shall give, and takes a
/// 0 inside a line for an ordinary character. The end of the data is no failure for lines; a text without its
/// 0 is.
class MemoryStreamReader : public StreamReader {
public:
    MemoryStreamReader(const void* data, uint32_t size)
        : data_(static_cast<const uint8_t*>(data)), size_(size) {}
    explicit MemoryStreamReader(std::span<const uint8_t> data)
        : MemoryStreamReader(data.data(), static_cast<uint32_t>(data.size())) {}

    using StreamReader::Read;

    uint32_t GetPosition() const override { return position_; }
    uint32_t GetRemaining() override { return size_ - position_; }
    bool IsFailed() const override { return failed_; }
    void Fail() override { failed_ = true; }
    /// Works on a failed reader, too, which stays failed.
    void Seek(int32_t offset, bool absolute) override;

    uint32_t Read(void* destination, uint32_t size) override;
    uint32_t ReadSome(void* destination, uint32_t size) override;

    Types::String ReadCString() override;
    Types::String ReadWideCString() override;
    Types::String ReadUtf8CString() override;
    Types::String ReadLine() override;
    Types::String ReadWideLine() override;
    Types::String ReadUtf8Line() override;
    Types::String ReadUtf16Line() override;

protected:
    const void* Take(uint32_t size) override;

private:
    template <typename Unit>
    bool HasUnit(uint32_t index) const;
    template <typename Unit>
    Unit GetUnit(uint32_t index) const;
    template <typename Unit>
    std::basic_string<Unit> TakeText(uint32_t length);
    template <typename Unit>
    bool TakeUntilZero(std::basic_string<Unit>& text);
    template <typename Unit>
    bool TakeLine(std::basic_string<Unit>& line);

    const uint8_t* data_;
    uint32_t size_;
    uint32_t position_ = 0;
    bool failed_ = false;
};

} // namespace Core::IO
