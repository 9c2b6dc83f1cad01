#include "Communication/Providers/Motion/Tracker.h"

namespace Communication::Providers {

namespace {

/// In milliseconds. Some systems send each measurement several times.
constexpr uint32_t TimeToStand = 250;

} // namespace

template <typename T>
void Tracker::Take(T& field, const T& value, uint32_t now) {
    lastSeen = now;
    isChanged_ |= field != value;
    field = value;
}

void Tracker::SetPosition(const Vector3f& position, uint32_t now) {
    if (positionTime_ == 0 || position != position_) {
        positionTime_ = now;
        isStanding_ = false;
        isChanged_ = true;
    } else if (!isStanding_ && now - positionTime_ >= TimeToStand) {
        isStanding_ = true;
        isChanged_ = true;
    }
    Take(position_, position, now);
}

/// Who stops is taken back to the last position, so this is a change, too.
void Tracker::SetVelocity(const Vector3f& velocity, uint32_t now) {
    Take(velocity_, velocity, now);
}

void Tracker::SetRotation(const Matrix4f& rotation, uint32_t now) {
    Take(rotation_, rotation, now);
}

void Tracker::Publish(uint32_t now) {
    const Vector3f velocity = isStanding_ ? Vector3f() : velocity_;
    if (positionTime_ == 0 || (!isChanged_ && velocity == Vector3f()))
        return;
    isChanged_ = false;
    const Vector3f place = position_ + velocity * (static_cast<float>(now - positionTime_) * 0.001f);
    if (IsFinite(place))
        SetTransformation(rotation_ * Matrix4f::CreateTranslation(place));
}

} // namespace Communication::Providers
