#pragma once

#include "Communication/Base/LiveBinding.h"
#include "Communication/Base/MediaConduit.h"
#include "Communication/Base/MediaStreamConsumer.h"
#include "Communication/Base/MotionConstructHandler.h"
#include "Core/Destructable.h"
#include "Core/Types/Ref.h"

namespace Communication::Base {

/// The owner of all live links, as the project sees it: here it finds the sources that it names.
///
/// A source is found by its identity, or else by its path key, and the binding then takes over the identity
/// and the name that the source has now. Attach and detach on the main thread. Once an operation that
/// detaches has returned, no call to the consumer or handler is under way any more; it may be called for a
/// source that is gone.
class CommunicationManager : public Core::Destructable {
public:
    /// Null when there is no such stream.
    virtual Core::Types::Ref<MediaConduit> AttachMediaStreamConsumer(LiveBinding& binding,
                                                                     MediaStreamConsumer& consumer) = 0;
    virtual void DetachMediaStreamConsumer(const Core::Types::Uuid& stream,
                                           MediaStreamConsumer& consumer) = 0;

    /// False when there is no such construct.
    virtual bool AttachMotionConstructHandler(LiveBinding& binding, MotionConstructHandler& handler) = 0;
    virtual void DetachMotionConstructHandler(const Core::Types::Uuid& construct,
                                              MotionConstructHandler& handler) = 0;
};

} // namespace Communication::Base
