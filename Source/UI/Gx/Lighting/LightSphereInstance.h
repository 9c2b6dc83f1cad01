#pragma once

#include "Core/Types/Composite/Sphere.h"
#include "Model/Base/Fixtures/LightBeam.h"
#include "Model/Base/Fixtures/LightSphere.h"

#include <cstdint>

namespace Model::Base {
class Fixture;
}

namespace UI::Gx {

class LightSourceGroup;

/// A light that shines to all sides, as the renderer draws it: a glowing sphere, or a tube or batten of a
/// lamp. See `LightBeamInstance`.
class LightSphereInstance {
public:
    using LightBeam = Model::Base::LightBeam;
    using LightSphere = Model::Base::LightSphere;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    LightSphereInstance(const Model::Base::Fixture& node, Core::Types::Ref<const LightSphere> source);
    /// The beam must outlive the instance.
    LightSphereInstance(const Model::Base::Fixture& node, const LightBeam& source);

    /// Whether it throws light.
    bool IsEmitting() const;
    /// Whether anybody could see it.
    bool HasVisibleOutput() const;

    const Model::Base::Fixture& fixture;
    const Core::Types::Ref<const LightSphere> sphere; ///< Null for tubes and battens.
    const LightBeam* const beam;                      ///< Null for spheres.

    static constexpr uint32_t NoSlot = ~0u;
    LightSourceGroup* group = nullptr;
    uint32_t slot = NoSlot; ///< In the lists and texture arrays of its group.

    LightSphere::RealTimeState state;
    LightBeam::RealTimeState beamState; ///< Only with a beam.
    bool isHidden = false;

    /// Where it shines, in the world.
    struct Optics {
        Core::Types::Composite::Sphere bounds; ///< All that it lights.
        float radius = 0;                      ///< Of itself.
        float intensity = 0;                   ///< Flux by 4 pi r^2. The colour comes on top.
        Vector3f xAxis;
        Vector3f yAxis;
    };
    static constexpr float Near = 0.1f; ///< Where its shadow map begins.
    Optics optics;

    // What has to be brought up to date

    enum Change : uint32_t {
        OpticsChanged = 1,
        ShadowChanged = 2,
        RecordChanged = 4,
        CellsChanged = 8,
        AllChanged = 15,
    };
    uint32_t changes = AllChanged;
    uint32_t casterSignature = 0; ///< Of what casts shadows around it; 0 before anybody has looked.
    bool needsShadowMap = false;
};

} // namespace UI::Gx
