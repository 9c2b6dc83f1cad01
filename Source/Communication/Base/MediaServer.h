#pragma once

#include "Core/Destructable.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Communication::Base {

class CommunicationManager;

/// Somebody who delivers pictures or laser frames, in one or more streams.
class MediaServer : public Core::Destructable {
public:
    using String = Core::Types::String;

    /// A row in a list of servers.
    struct Entry {
        Core::Types::Uuid identity;
        String name;
        String address;
    };

    explicit MediaServer(CommunicationManager& manager) : manager_(manager) {}
    MediaServer(const MediaServer&) = delete;
    MediaServer& operator=(const MediaServer&) = delete;

    CommunicationManager& GetManager() const { return manager_; }
    const Core::Types::Uuid& GetIdentity() const { return identity_; }
    virtual String GetName() const = 0;
    virtual Entry CreateEntry() const = 0;

    /// When it is complete.
    void Register();
    /// After its streams, and at the latest in the destructor of the class that gives the names.
    void Unregister();

private:
    CommunicationManager& manager_;
    const Core::Types::Uuid identity_ = Core::Types::Uuid::Create();
};

} // namespace Communication::Base
