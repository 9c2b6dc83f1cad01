#pragma once

namespace Communication::Base {

/// Hears when something appears or goes away. The calls come on the thread of whoever brought it, under the
/// lock of the list of handlers: only post work to the main thread.
class CommunicationManagerHandler {
public:
    virtual void HandleUserSessionsChanged() {}
    virtual void HandleUniversesChanged() {}
    virtual void HandleCueRecordersChanged() {}
    virtual void HandleMediaServersChanged() {}
    virtual void HandleMediaStreamsChanged() {}
    virtual void HandleMotionConstructsChanged() {}

protected:
    ~CommunicationManagerHandler() = default;
};

} // namespace Communication::Base
