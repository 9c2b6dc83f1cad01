/*
 * Gathers what the records tell of one construct and makes a transformation of it when the
 * provider's timer asks. The setters store a value and mark whether it differs from the stored
 * one; `Publish` takes the marks back and, between changes, turns the angles on at the last rate.
 */
#include "Communication/Providers/Motion/KinesysConstruct.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Types::Format;
using Core::Types::String;

String KinesysConstruct::GetDisplayName() const {
    return Format(U"Kinesys Construct {0}", number_);
}

String KinesysConstruct::GetShortKey() const {
    return Core::Types::StringFormatter(U"Kinesys{0}").AppendNumber(number_, 3).ToString();
}

String KinesysConstruct::GetPathKey() const {
    return Format(U"Kinesys/{0}", number_);
}

void KinesysConstruct::SetPosition(Axis axis, float position, uint32_t now) {
    lastSeen = now;
    isMoved_ |= position_.*axis != position;
    position_.*axis = position;
}

/// What stops is taken back to the last angle, so another rate is a change, too.
void KinesysConstruct::SetRotation(Axis axis, float angle, float rate, uint32_t now) {
    lastSeen = now;
    isTurned_ |= rotation_.*axis != angle || rate_.*axis != rate;
    rotation_.*axis = angle;
    rate_.*axis = rate;
}

void KinesysConstruct::Publish(uint32_t now) {
    if (!isMoved_ && !isTurned_ && rate_ == Vector3f())
        return;
    // A changed angle or rate replaces what was added up, so errors don't pile up. Otherwise a
    // rate of 90 adds 0.9 degrees in 10 ms.
    if (isTurned_)
        angles_ = rotation_;
    else
        angles_ += rate_ * (static_cast<float>(now - publishedAt_) * 0.001f);
    isMoved_ = false;
    isTurned_ = false;
    publishedAt_ = now;
    SetTransformation(CreateRotation(angles_ * Core::Types::Composite::StoredDegree) *
                      Matrix4f::CreateTranslation(position_));
}

} // namespace Communication::Providers
