#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"

#include <array>
#include <cstdint>
#include <span>

namespace Model::Base {
class Scene;
class Smoke;
} // namespace Model::Base

namespace UI::Gx {

/// The haze that a view shows: the first volumes of a project that are dense.
class AtmosphericLight {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t MaximumVolumes = 4;

    /// As shaders read them: Haze.glsl has the same fields.
    struct Volumes {
        struct Look {
            float density = 0;
            float steadiness = 1; ///< 1: no swirls
            float edge = 0;       ///< the share of each half over which the density fades
            float unused = 0;
        };

        std::array<Matrix4f, MaximumVolumes>
            toBox; ///< from the world to where the volume reaches from -1 to 1
        std::array<Look, MaximumVolumes> looks;
        std::array<Matrix4f, MaximumVolumes> toObject; ///< from the world, in metres
        std::array<std::array<float, 4>, MaximumVolumes> halfExtents{};
    };

    /// Before each frame.
    void Synchronize(std::span<const Model::Base::Smoke* const> smokes, const Model::Base::Scene* scene);

    /// How many are dense now.
    uint32_t GetCount() const { return count_; }
    /// There are others that can't be shown.
    bool HasTooMany() const { return hasTooMany_; }
    const Volumes& GetVolumes() const { return volumes_; }
    /// How far the eye can see haze: to the farthest corner before it, or 0.
    float GetFarthestDistance(const Vector3f& eye, const Vector3f& direction) const;

private:
    uint32_t count_ = 0;
    bool hasTooMany_ = false;
    Volumes volumes_;
    std::array<Matrix4f, MaximumVolumes> toWorld_; ///< from where it reaches from -1 to 1
};

} // namespace UI::Gx
