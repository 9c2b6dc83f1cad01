#pragma once

#include "Core/IO/StreamWriter.h"

#include <memory>

namespace Core::IO {

/// Packs on the worker pool into one ordinary zlib stream (RFC 1950), whose bytes don't depend on the number
/// of workers.
///
/// The data is cut into chunks of 1 MiB. A job packs each of them on its own, with the last 32 KiB before it
/// as dictionary, and the jobs write to the sink one after the other. They wait for their turn: never use
/// this writer on a thread of the pool. Until `Finish` the sink belongs to the jobs.
class MtDeflateStreamWriter : public StreamWriter {
public:
    /// Levels go from 1 (fast) to 9 (small).
    MtDeflateStreamWriter(StreamWriter& sink, int level);
    /// Waits for the jobs. What was not finished is lost.
    ~MtDeflateStreamWriter() override;

    using StreamWriter::Write;

    uint32_t GetPosition() const override;
    bool IsFailed() const override;

    void Write(const void* data, uint32_t size) override;
    void Flush() override {}
    void Finish() override;

private:
    struct Chunk;
    struct State;

    std::unique_ptr<State> state_;
};

} // namespace Core::IO
