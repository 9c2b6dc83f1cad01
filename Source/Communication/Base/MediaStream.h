#pragma once

#include "Communication/Base/MediaConduit.h"
#include "Communication/Base/MediaServer.h"
#include "Communication/Base/MediaStreamConsumer.h"
#include "Core/CriticalSection.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/PtrList.h"

namespace Communication::Base {

/// One output of a media server. What it shows is in its conduit, which outlives it while somebody watches.
class MediaStream : public Core::ReferenceCounted {
public:
    using String = Core::Types::String;

    enum class Kind : uint32_t {
        Player, ///< in this program
        Video,
        Laser,
    };

    /// A row in a list of streams.
    struct Entry {
        Core::Types::Uuid server;
        Kind kind = Kind::Player;
        Core::Types::Uuid identity;
        String serverName;
        String displayName;
        String pathKey;
        uint8_t number = 0; ///< as its kind counts
        uint32_t width = 0; ///< 0 when it has none
        uint32_t height = 0;
    };

    MediaStream(MediaServer& server, Kind kind,
                const Core::Types::Uuid& identity = Core::Types::Uuid::Create())
        : server_(server), kind_(kind), identity_(identity) {}
    MediaStream(const MediaStream&) = delete;
    MediaStream& operator=(const MediaStream&) = delete;

    MediaServer& GetServer() const { return server_; }
    Kind GetKind() const { return kind_; }
    const Core::Types::Uuid& GetIdentity() const { return identity_; }
    virtual String GetDisplayName() const = 0;
    virtual String GetPathKey() const = 0; ///< By this, projects find it again.
    virtual Entry CreateEntry() const = 0;

    MediaConduit& GetConduit() const { return *conduit_; }
    /// Those that are content with a preview, or the others.
    uint32_t CountConsumers(bool isPreview) const;

    /// When it is complete.
    void Register();
    /// Tells the consumers. At the latest in the destructor of the class that gives the names.
    void Unregister();

private:
    friend CommunicationManager;

    MediaServer& server_;
    const Kind kind_;
    const Core::Types::Uuid identity_; ///< Mostly new each time that it appears.
    const Core::Types::Ref<MediaConduit> conduit_ = Core::Types::MakeRef<MediaConduit>();
    mutable Core::CriticalSection lock_; ///< Guards the consumers, and is held while they are called.
    Core::Types::Collections::PtrList<MediaStreamConsumer> consumers_;
};

} // namespace Communication::Base
