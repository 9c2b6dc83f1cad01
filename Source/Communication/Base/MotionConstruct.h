#pragma once

#include "Communication/Base/MotionConstructHandler.h"
#include "Core/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

#include <optional>

namespace Communication::Base {

class CommunicationManager;
class Provider;

/// Something that moves on the stage, as a tracker sees it or as motors drive it.
class MotionConstruct : public Core::Destructable {
public:
    using String = Core::Types::String;
    using Matrix4f = Core::Types::Composite::Matrix4f;

    /// Trackers tell an absolute place; motors, how far they have moved from their own.
    MotionConstruct(Provider& provider, bool isAbsolute) : provider_(provider), isAbsolute_(isAbsolute) {}
    MotionConstruct(const MotionConstruct&) = delete;
    MotionConstruct& operator=(const MotionConstruct&) = delete;

    const Core::Types::Uuid& GetIdentity() const { return identity_; } ///< New each time that it appears.
    virtual String GetDisplayName() const = 0;
    virtual String GetShortKey() const = 0;
    virtual String GetPathKey() const = 0; ///< By this, projects find it again.

    /// When it is complete.
    void Register();
    /// Tells the handlers. At the latest in the destructor of the class that gives the names.
    void Unregister();

    /// On the provider's thread. Tells the handlers when it differs.
    void SetTransformation(const Matrix4f& transformation);

private:
    friend CommunicationManager;

    Provider& provider_;
    const bool isAbsolute_;
    const Core::Types::Uuid identity_ = Core::Types::Uuid::Create();
    Core::CriticalSection lock_; ///< Guards what follows, and is held while handlers are called.
    Core::Types::Collections::PtrList<MotionConstructHandler> handlers_;
    std::optional<Matrix4f> transformation_; ///< none before the first
};

} // namespace Communication::Base
