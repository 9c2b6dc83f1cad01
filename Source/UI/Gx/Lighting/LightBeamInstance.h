#pragma once

#include "Core/Types/Composite/Frustum.h"
#include "Model/Base/Fixtures/LightBeam.h"

#include <cstdint>
#include <vector>

namespace Model::Base {
class LightingFixture;
}

namespace UI::Gx {

class LightSourceGroup;

/// How the light of a beam leaves its lamp.
enum class LightKind : uint32_t {
    Picture = 0, ///< As a picture of all that stands in the gate.
    Cells = 1,   ///< From several openings around a centre, or from a ring. Each sends the whole cone.
    Bar = 2,     ///< The same from an opening, or several, much longer than wide.
};

/// A beam of a lamp as the renderer draws it: the state that it had when the frame began, and what follows
/// from it. Only the main thread has any business with it, and the jobs of `LightSources`.
class LightBeamInstance {
public:
    using Color = Core::Types::Composite::Vector3f; ///< Linear in the primaries AP1.
    using LightBeam = Model::Base::LightBeam;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Parameters = Model::Base::LightBeamRealTimeParameters;
    using State = LightBeam::RealTimeState;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// Both must outlive the instance.
    LightBeamInstance(const Model::Base::LightingFixture& lamp, const LightBeam& source);

    /// Whether anybody could see it: the glow of its lens at least.
    bool HasVisibleOutput() const;
    /// Whether it throws light on others, too.
    bool IsEmitting() const { return state.throwsLight && HasVisibleOutput(); }
    /// From edge to edge, in degrees.
    float GetCurrentAngle() const { return state.spillLighting ? optics.cutOffAngle : optics.extentAngle; }
    /// Of one of the beam's openings.
    const Color& GetCellColor(const LightBeam::Aperture& aperture) const;

    // How the gate changes a beam

    /// Of all filters in it.
    static Color ComputeFilterColor(const Parameters& parameters);
    /// By frost and lack of focus, from 0 to 1.
    static float ComputeDiffusion(const Parameters& parameters);
    /// How much wider a prism makes it.
    static float ComputeEffectSpread(const Parameters& parameters, bool useCutOff);

    const Model::Base::LightingFixture& fixture;
    const LightBeam& beam;
    const LightKind lightKind;
    const uint32_t pictureSize; ///< In texels of each edge.
    uint32_t shadowMapSize;     ///< The same. It changes with the angle.

    // Where it is found in the lists and texture arrays of its group. Without a slot, in none.

    static constexpr uint32_t NoSlot = ~0u;
    LightSourceGroup* group = nullptr;
    uint32_t slot = NoSlot;

    State state;
    bool isHidden = false;

    /// Where it shines. In the world and in metres; angles from edge to edge, in degrees.
    struct Optics {
        float extentAngle = 0;
        float extentAngleFactor = 1; ///< By how much the fixture changes it: of beams that spin.
        float cutOffAngle = 0;
        float cutOffAngleFactor = 1;
        float range = 500;    ///< From the lens on.
        float apexOffset = 0; ///< From the apex, where all rays meet, to the lens.

        Matrix4f matrix; ///< From the fixture into the world.
        Vector3f apex;
        Vector3f lensCentre;
        Vector3f target;    ///< At the end of the range.
        Vector3f direction; ///< From the lens to the target, of unit length.

        Matrix4f view;             ///< From the apex, along -z.
        Matrix4f projection;       ///< Of the beam, from lens to target: its picture lies between -1 and 1.
        Matrix4f shadowProjection; ///< Of its shadow map, which may be a little wider.
        Core::Types::Composite::Frustum frustum; ///< Of the beam in the world.
    };
    Optics optics;

    /// Candela at the brightest point of the profile; the colour comes on top.
    float intensity = 0;
    Color color; ///< The mean when the cells differ.
    bool hasUniformColor = true;
    std::vector<Color> cellColors; ///< Of each opening; white when all are alike.
    std::vector<float> cellPhases; ///< Of each opening, when the beam spins.
    bool hasPhases = false;
    bool isAnimated = false; ///< Its picture has a profile for each copy: that of a prism.

    // What has to be brought up to date

    enum Change : uint32_t {
        OpticsChanged = 1,
        ShadowChanged = 2,
        VisibilityChanged = 4, ///< Its colour was black, or its profile is another one.
        ColorChanged = 8,
        ShapeChanged = 16, ///< Barn doors.
        PictureChanged = 32,
        RecordChanged = 64,
        CellsChanged = 128,
        AllChanged = 255,
    };
    uint32_t changes = AllChanged;
    uint32_t casterSignature = 0; ///< Of what casts shadows into it; 0 before anybody has looked.

    // Textures to be drawn anew

    bool needsShadowMap = false;
    bool needsProfile = false;
    bool needsPicture = false;
};

} // namespace UI::Gx
