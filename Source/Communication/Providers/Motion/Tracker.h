#pragma once

#include "Communication/Providers/Motion/MovingConstruct.h"

#include <cmath>

namespace Communication::Providers {

/// Somebody or something that a tracking system sees. Between packets it goes on at its last velocity; but
/// when the same position keeps arriving, it stands still, whatever velocity is reported.
class Tracker : public MovingConstruct {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    explicit Tracker(Base::Provider& provider) : MovingConstruct(provider, true) {}

    // What packets tell. Give finite numbers only.

    void SetPosition(const Vector3f& position, uint32_t now);
    void SetVelocity(const Vector3f& velocity, uint32_t now); ///< per second
    void SetRotation(const Matrix4f& rotation, uint32_t now);

    void Publish(uint32_t now) override;

    static bool IsFinite(const Vector3f& vector) {
        return std::isfinite(vector.x) && std::isfinite(vector.y) && std::isfinite(vector.z);
    }

private:
    template <typename T>
    void Take(T& field, const T& value, uint32_t now);

    Vector3f position_;
    Vector3f velocity_;
    Matrix4f rotation_;
    uint32_t positionTime_ = 0; ///< when the position last changed
    bool isStanding_ = false;
    bool isChanged_ = false; ///< since the last publishing
};

} // namespace Communication::Providers
