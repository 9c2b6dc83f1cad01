#pragma once

#include "Platform/Video/FrameReader.h"

#include <memory>

namespace Platform::Video {

/// The thread of a source. Callers leave their orders and go; it carries them out. It owns what it needs, and
/// ends by itself: whoever closes a source only cuts the link, and doesn't wait for a disk or a server.
class SourceThread : public VideoSource {
public:
    SourceThread(std::unique_ptr<FrameReader> reader, Receiver& receiver);
    SourceThread(const SourceThread&) = delete;
    SourceThread& operator=(const SourceThread&) = delete;
    ~SourceThread() override;

    void Request() override;
    void Flush() override;
    void Seek(int64_t time) override;
    bool HasFailed() const override;

private:
    class Work;

    const std::shared_ptr<Work> work_;
};

} // namespace Platform::Video
