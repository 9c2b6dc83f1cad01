#pragma once

#include "Communication/Base/MotionConstruct.h"

namespace Communication::Providers {

/// What packets tell about a construct, until the next publishing. For the provider's thread, but for the
/// names.
class MovingConstruct : public Base::MotionConstruct {
public:
    using MotionConstruct::MotionConstruct;

    /// Sets the transformation when there is something new, or when it moves by itself.
    virtual void Publish(uint32_t now) = 0;

    /// About x first, then y, then z, in radians.
    static Matrix4f CreateRotation(const Core::Types::Composite::Vector3f& angles) {
        return Matrix4f::CreateRotation({1, 0, 0}, -angles.x) *
               Matrix4f::CreateRotation({0, 1, 0}, -angles.y) *
               Matrix4f::CreateRotation({0, 0, 1}, -angles.z);
    }

    uint32_t lastSeen = 0; ///< when a packet has last told something of use
};

} // namespace Communication::Providers
