#pragma once

#include "Core/IO/StreamReader.h"

#include <memory>

namespace Core::IO {

/// A reader that fetches ahead from a source in pieces of its buffer's size; larger requests bypass the
/// buffer. It seeks forward only, by reading.
class BufferedStreamReader : public StreamReader {
public:
    using StreamReader::Read;

    uint32_t GetPosition() const override { return position_; }
    uint32_t GetRemaining() override;
    bool IsFailed() const override { return failed_; }
    void Fail() override { failed_ = true; }
    void Seek(int32_t offset, bool absolute) override;

    /// Without a destination these two skip the bytes.
    uint32_t Read(void* destination, uint32_t size) override;
    uint32_t ReadSome(void* destination, uint32_t size) override;
    /// Copies the next bytes and leaves them there. Fails the reader when there are fewer.
    bool Peek(void* destination, uint32_t size);
    /// The same without a failure: returns how many there are. At most the size of the buffer.
    uint32_t PeekSome(void* destination, uint32_t size);

    // The data may end before the 0: `ReadCString` and `ReadUtf8CString` then give null without a failure,
    // `ReadWideCString` fails.

    Types::String ReadCString() override;
    Types::String ReadWideCString() override;
    Types::String ReadUtf8CString() override;

    // A line ends at a 0, too. At the end of the data these fail. A CR as the very last character also fails
    // the reader, after its line was read.

    Types::String ReadLine() override;
    Types::String ReadWideLine() override;
    Types::String ReadUtf8Line() override;
    Types::String ReadUtf16Line() override;

protected:
    explicit BufferedStreamReader(uint32_t capacity);

    /// Bytes that the source can still supply, or `Unknown`.
    virtual uint32_t SourceRemaining() = 0;
    /// Fewer than asked only at the end of the data, 0 when nothing is left.
    virtual uint32_t ReadFromSource(void* destination, uint32_t size) = 0;

    const void* Take(uint32_t size) override;
    /// The source goes on from another place.
    void MoveTo(uint32_t position);

private:
    template <typename Unit>
    using Units = Types::Collections::ValBuffer<Unit>;

    uint32_t GetBuffered() const { return fill_ - offset_; }
    template <typename Unit>
    bool ReadUnit(Unit& unit);
    template <typename Unit>
    bool AddUnit(Units<Unit>& units, Unit unit);
    template <typename Unit>
    bool ReadUntilZero(Units<Unit>& units);
    template <typename Unit>
    bool ReadUntilLineEnd(Units<Unit>& units);

    std::unique_ptr<uint8_t[]> buffer_;
    uint32_t capacity_ = 0;
    uint32_t fill_ = 0;
    uint32_t offset_ = 0; ///< of the next byte in the buffer
    uint32_t position_ = 0;
    bool failed_ = false;
};

} // namespace Core::IO
