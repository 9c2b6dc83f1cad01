#pragma once

#include "Core/IO/BufferedStreamReader.h"
#include "Core/IO/File.h"

namespace Core::IO {

/// Reads a file, which it opens at the first need and never closes. It seeks in both directions. A file that
/// can't be opened has no data.
class FileStreamReader : public BufferedStreamReader {
public:
    explicit FileStreamReader(File& file) : BufferedStreamReader(BufferSize), file_(file) {}

    void Seek(int32_t offset, bool absolute) override;

protected:
    uint32_t SourceRemaining() override;
    uint32_t ReadFromSource(void* destination, uint32_t size) override;

private:
    static constexpr uint32_t BufferSize = 16 * 1024;

    bool Open();

    File& file_;
    enum { NotTried, Opened, Failed } state_ = NotTried;
    uint64_t filePosition_ = 0; ///< behind the bytes in the buffer
    uint64_t fileSize_ = 0;
};

} // namespace Core::IO
