#pragma once

#include "Platform/Video/VideoSource.h"

#include <atomic>

namespace Platform::Video {

/// Reads a file or device, for a `SourceThread`. Everything may take its time, unless it is interrupted.
class FrameReader {
public:
    enum class Progress { Sample, Nothing, Failed };

    virtual ~FrameReader() = default;

    /// Again, too: then it starts anew.
    virtual bool Open() = 0;
    virtual Progress Read(Sample& sample) = 0; ///< a frame is good until the next call
    /// Times count from the first frame, so that one is read before any but the start is sought. False:
    /// nothing can be read any more.
    virtual bool Seek(int64_t /*time*/) { return true; }

    /// A descriptor that shows when there is something to capture; -1 for what is read on request only.
    virtual int GetInput() const { return -1; }
    /// Takes what has arrived, so that the next `Read` finds it. False: the device is gone.
    virtual bool Capture() { return true; }

    /// From any thread: what runs now shall end, whatever its result.
    void Interrupt() { isInterrupted_ = true; }

protected:
    bool IsInterrupted() const { return isInterrupted_; }

private:
    std::atomic<bool> isInterrupted_ = false;
};

} // namespace Platform::Video
