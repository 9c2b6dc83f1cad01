#pragma once

namespace Communication::Base {

/// Shows what a media stream delivers.
class MediaStreamConsumer {
public:
    explicit MediaStreamConsumer(bool isPreview = false) : isPreview_(isPreview) {}

    /// The stream is going away. The call comes on the stream's thread and under the manager's locks: the
    /// consumer may detach itself, and calls nothing else of the manager.
    virtual void HandleMediaStreamGone() = 0;

    /// A small picture now and then is enough for it.
    bool IsPreview() const { return isPreview_; }

protected:
    ~MediaStreamConsumer() = default;

private:
    const bool isPreview_;
};

} // namespace Communication::Base
