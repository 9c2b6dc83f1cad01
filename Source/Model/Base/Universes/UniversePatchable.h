#pragma once

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/ChangeFlags.h"
#include "Model/Base/Document/DocumentNodePointer.h"

#include <cstdint>
#include <vector>

namespace Model::Base {

class DmxUniverse;
class UniversePatchProperty;

/// Whatever reads levels from a universe: fixtures, cameras, smoke machines, texture generators.
class UniversePatchable {
public:
    /// What one channel does.
    struct Channel {
        enum class Resolution : uint32_t { Single, Coarse, Fine };

        Core::Types::String name;
        Resolution resolution = Resolution::Single;
        int32_t partner = -1; ///< The other channel of a pair, counted from the first one.
        uint32_t feature = 0;
    };

    /// By which consoles and patch lists know it.
    virtual const Core::Types::Uuid& GetIdentifier() const = 0;
    virtual UniversePatchProperty& GetPatchProperty() = 0;
    virtual Core::Types::String GetMake() const = 0;
    virtual Core::Types::String GetModel() const = 0;
    /// Nil when it has no mode; then it has no channels either.
    virtual Core::Types::Uuid GetModeIdentifier() const = 0;
    virtual uint16_t GetChannelCount() const = 0;
    virtual std::vector<Channel> GetChannels() const = 0;

    /// Universes tell the views when something is patched to them. Call this with the present universe, or
    /// null, when the object is attached or detached and when its patch changes.
    void SetRegisteredUniverse(DmxUniverse* universe, ChangeFlags flags);

protected:
    ~UniversePatchable() = default;

private:
    DocumentNodePointer registeredUniverse_;
};

} // namespace Model::Base
