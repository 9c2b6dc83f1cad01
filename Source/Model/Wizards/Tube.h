#pragma once

#include "Model/Base/Bodies/BodyModelBuilder.h"

#include <cstdint>
#include <vector>

namespace Model::Wizards {

/// Cloth around a limb, in millimetres. The limb begins at a point and leads upwards, downwards or to a side.
///
///     Tube(knee, {0, -1, 0}, 16).Add(builder, Tube::End::Ball, {{0, {60, 60}}, {385, {50, 66}}},
///     Tube::End::Flat);
class Tube {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr float Unit = 0.001f; ///< in metres, for textures

    /// A cross-section, at right angles to the limb.
    struct Ring {
        float place;          ///< along the limb
        float radii[2];       ///< to the side and forwards
        float forwards = 0;   ///< where its middle is
        float exponent = 2;   ///< 2 is an ellipse, and higher ones come closer to the rectangle around it
        bool isDrawn = false; ///< on plans
        float rise = 0;       ///< Its front lies further along the limb.
    };

    /// Where two limbs meet, each ends in half a ball, and one of them is drawn.
    enum class End { Flat, Ball, HiddenBall };

    Tube(const Vector3f& origin, const Vector3f& direction, uint32_t cornerCount);

    /// Plans show the lines in front, behind and on both sides, for they are the contour there.
    void Add(Base::BodyModelBuilder& builder, End start, std::vector<Ring> rings, End end);

private:
    Vector3f GetPoint(uint32_t ring, uint32_t corner) const;
    Vector3f GetNormal(uint32_t ring, uint32_t corner) const;
    Base::BodyModel::Vector2f GetTexturePoint(uint32_t ring, uint32_t corner) const;
    void AddCell(Base::BodyModelBuilder& builder, uint32_t ring, uint32_t corner) const;
    void AddCap(Base::BodyModelBuilder& builder, uint32_t ring, float way) const;

    const Vector3f origin_;
    const Vector3f along_;
    const Vector3f side_;
    const uint32_t cornerCount_;
    std::vector<Ring> rings_; ///< with those of the balls

    // Of the limb itself, and of what plans show:

    uint32_t firstOfLimb_ = 0;
    uint32_t lastOfLimb_ = 0;
    uint32_t firstDrawn_ = 0;
    uint32_t lastDrawn_ = 0;
};

} // namespace Model::Wizards
