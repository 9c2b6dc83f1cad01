/*
 * Enters a stream in its manager's list and takes it out again, cutting off its consumers on the
 * way. The handlers are told after the list has changed.
 */
#include "Communication/Base/MediaStream.h"

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Base {

using Core::CriticalSectionGuard;

uint32_t MediaStream::CountConsumers(bool isPreview) const {
    const CriticalSectionGuard guard(lock_);
    uint32_t count = 0;
    for (const MediaStreamConsumer* const consumer : consumers_)
        count += consumer->IsPreview() == isPreview;
    return count;
}

void MediaStream::Register() {
    CommunicationManager& manager = server_.GetManager();
    manager.mediaStreams_.Add(*this);
    manager.Tell(&CommunicationManagerHandler::HandleMediaStreamsChanged);
}

void MediaStream::Unregister() {
    CommunicationManager& manager = server_.GetManager();
    {
        // The list's lock comes first, then the stream's own; the opposite order elsewhere could
        // deadlock. Both are held until the consumers are cleared and the stream is off the list.
        const CriticalSectionGuard registryGuard(manager.mediaStreams_.lock);
        const CriticalSectionGuard guard(lock_);
        for (MediaStreamConsumer* const consumer : consumers_)
            consumer->HandleMediaStreamGone();
        consumers_.Clear();
        manager.mediaStreams_.Remove(*this);
    }
    manager.Tell(&CommunicationManagerHandler::HandleMediaStreamsChanged);
}

} // namespace Communication::Base
