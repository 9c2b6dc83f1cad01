#pragma once

#include "Core/IO/BufferedStreamReader.h"

#include <array>
#include <condition_variable>
#include <mutex>

namespace Core::IO {

/// Reads another reader ahead on a thread of its own, up to 2 MiB, so that unpacking and parsing go side by
/// side. The source belongs to that thread until this reader is gone.
///
/// When the source fails, the data ends with the last whole buffer before that, and this reader fails there.
class AsyncStreamReader : public BufferedStreamReader {
public:
    explicit AsyncStreamReader(StreamReader& source);
    ~AsyncStreamReader() override;

    bool IsFailed() const override { return sourceFailed_ || BufferedStreamReader::IsFailed(); }

protected:
    uint32_t SourceRemaining() override { return ended_ ? 0 : Unknown; }
    uint32_t ReadFromSource(void* destination, uint32_t size) override;

private:
    class Worker;
    struct Buffer {
        std::unique_ptr<uint8_t[]> data;
        uint32_t count = 0; ///< 0 marks the end
        bool hasFailed = false;
    };

    void ReadAhead();
    void Fill(Buffer& buffer);
    bool FetchBuffer();
    void ReturnBuffer();

    StreamReader& source_;
    std::array<Buffer, 8> buffers_; ///< a ring: each belongs to the thread that the counts below give it to

    // Of the consumer.
    Buffer* current_ = nullptr;
    uint32_t offset_ = 0; ///< in the current buffer
    bool ended_ = false;
    bool sourceFailed_ = false;

    std::mutex mutex_; ///< guards the rest
    std::condition_variable changed_;
    uint64_t filled_ = 0;   ///< buffers that the worker has handed over
    uint64_t returned_ = 0; ///< buffers that the consumer has given back
    bool stop_ = false;

    std::unique_ptr<Worker> worker_;
};

} // namespace Core::IO
