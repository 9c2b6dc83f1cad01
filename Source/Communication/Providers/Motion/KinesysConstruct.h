#pragma once

#include "Communication/Providers/Motion/MovingConstruct.h"

namespace Communication::Providers {

/// One axis or piece of machinery. Between packets it turns on at its last rate.
class KinesysConstruct : public MovingConstruct {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    KinesysConstruct(Base::Provider& provider, uint16_t number)
        : MovingConstruct(provider, false), number_(number) {}
    ~KinesysConstruct() override { Unregister(); }

    uint16_t GetKey() const { return number_; }
    String GetDisplayName() const override;
    String GetShortKey() const override;
    String GetPathKey() const override;

    using Axis = float Vector3f::*;

    void SetPosition(Axis axis, float position, uint32_t now);
    void SetRotation(Axis axis, float angle, float rate, uint32_t now); ///< in degrees, and per second

    void Publish(uint32_t now) override;

private:
    const uint16_t number_;

    Vector3f position_;
    Vector3f rotation_; ///< as the last packet told it
    Vector3f rate_;
    bool isMoved_ = false; ///< Since the last publishing, as the next one.
    bool isTurned_ = false;

    Vector3f angles_; ///< as published
    uint32_t publishedAt_ = 0;
};

} // namespace Communication::Providers
