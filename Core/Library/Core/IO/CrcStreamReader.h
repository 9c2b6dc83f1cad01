#pragma once

#include "Core/IO/BufferedStreamReader.h"

namespace Core::IO {

/// A stream of blocks, each with its own checksum; a length of 0 ends it.
///
///   u32 length | data ... | u32 Adler-32 of the data
///
/// Nothing of a damaged block reaches the caller. A missing end mark counts as the end.
class CrcStreamReader : public BufferedStreamReader {
public:
    explicit CrcStreamReader(StreamReader& source);

    bool IsFailed() const override { return BufferedStreamReader::IsFailed() || !errorMessage_.IsNull(); }
    /// What is damaged; null while nothing is, and also when the source ends inside a block.
    const Types::String& GetErrorMessage() const { return errorMessage_; }

protected:
    uint32_t SourceRemaining() override;
    uint32_t ReadFromSource(void* destination, uint32_t size) override;

private:
    bool ReadBlock();

    StreamReader& source_;
    uint32_t nextLength_ = 0; ///< of the block after the present one
    Types::Collections::ValBuffer<uint8_t> block_;
    uint32_t offset_ = 0; ///< in the block
    Types::String errorMessage_;
};

} // namespace Core::IO
