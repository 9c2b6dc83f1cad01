#pragma once

namespace Communication::Base {

/// Shows what a media stream delivers.
class MediaStreamConsumer {
public:
    /// The stream is going away. The call comes on the stream's thread and under the manager's locks, so
    /// don't call the manager back.
    virtual void HandleMediaStreamGone() = 0;

protected:
    ~MediaStreamConsumer() = default;
};

} // namespace Communication::Base
