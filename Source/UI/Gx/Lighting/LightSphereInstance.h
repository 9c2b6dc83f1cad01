#pragma once

#include "Core/Types/Composite/Sphere.h"
#include "Model/Base/Optics/LightBeam.h"
#include "Model/Base/Optics/LightSphere.h"
#include "UI/Gx/Device/LightListHandle.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Model::Base {
class Fixture;
}

namespace UI::Gx {

class BodyRenderer;
class LightSourceGroup;

/// A light that shines to all sides, as the renderer draws it: a glowing sphere, or a tube or batten of a
/// lamp. See `LightBeamInstance`.
class LightSphereInstance {
public:
    using LightBeam = Model::Base::LightBeam;
    using LightSphere = Model::Base::LightSphere;
    using Sphere = Core::Types::Composite::Sphere;
    using State = LightSphere::RealTimeState;

    LightSphereInstance(const Model::Base::Fixture& node, Core::Types::Ref<const LightSphere> source)
        : fixture(node), sphere(std::move(source)) {}
    /// The beam must outlive the instance.
    LightSphereInstance(const Model::Base::Fixture& node, const LightBeam& source)
        : fixture(node), beam(&source), cells(source.GetDefinition().apertures.GetCount()) {}

    // Once a frame

    /// Copies what the lamp does now, and notes what has to follow.
    void TakeState();
    /// Brings the values below up to date. `haveShadowsChanged` tells that bodies have moved.
    void Update(const BodyRenderer& bodies, bool hides, bool haveShadowsChanged);

    // What it does

    /// Also of tubes and battens.
    const State& GetState() const { return state_; }
    bool HasVisibleOutput() const;
    /// Whether it throws light on others, too.
    bool IsEmitting() const { return state_.throwsLight && HasVisibleOutput(); }
    const LightBeam* GetBeam() const { return beam; }
    /// None when it is dark.
    std::optional<OmniRecord> GetLight() const;

    const Model::Base::Fixture& fixture;
    const Core::Types::Ref<const LightSphere> sphere; ///< Null for tubes and battens.
    const LightBeam* const beam = nullptr;            ///< Null for spheres.

    /// Its place in the lists and texture arrays of its group.
    static constexpr uint32_t NoSlot = ~0u;
    LightSourceGroup* group = nullptr;
    uint32_t slot = NoSlot;

    bool isHidden = false;

    // Where it shines, in the world

    Sphere bounds;                     ///< Of all that it lights.
    float radius = 0;                  ///< Of itself.
    float illuminance = 0;             ///< At its own surface, in lux. The colour comes on top.
    std::vector<LightCellColor> cells; ///< Relative to the colour of the light.

    std::vector<uint32_t> shadowCasters; ///< See `BodyRenderer`. A dark lamp has none, or others.

    // What has to be drawn and written anew

    bool needsShadowMap = false;
    bool needsRecord = true;
    bool needsCells = true;

    /// After its textures were lost.
    void Invalidate();

private:
    void TakeBeamState();
    void UpdateOptics();
    void UpdateShadow(const BodyRenderer& bodies, bool haveShadowsChanged);

    State state_;
    LightBeam::RealTimeState beamState_; ///< Of tubes and battens.
    bool isOutdated_ = true;
    bool isShadowOutdated_ = true;
    bool haveCastersMoved_ = false;
    uint32_t casterSignature_ = 0;
};

} // namespace UI::Gx
