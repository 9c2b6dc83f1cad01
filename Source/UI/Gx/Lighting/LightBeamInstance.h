#pragma once

#include "Core/Types/Composite/Cone.h"
#include "Model/Base/Optics/LightBeam.h"
#include "UI/Gx/Device/LightListHandle.h"

#include <array>
#include <cstdint>
#include <vector>

namespace Model::Base {
class LightingFixture;
}

namespace UI::Gx {

class BodyRenderer;
class LightSourceGroup;

/// How the light of a beam leaves its lamp.
enum class LightKind : uint32_t {
    Picture = 0, ///< As a picture of all that stands in the gate.
    Cells = 1,   ///< From several openings around a centre, or from a ring. Each sends the whole cone.
    Bar = 2,     ///< The same from an opening, or several, much longer than wide.
};

/// A beam of a lamp as the renderer draws it: the state that it had when the frame began, and what follows
/// from it. It belongs to the main thread and to the jobs of `LightSources`.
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

    // Once a frame

    /// Copies what the lamp does now, and notes what has to follow.
    void TakeState();
    /// Brings the values below up to date. `haveShadowsChanged` tells that bodies have moved.
    void Update(const BodyRenderer& bodies, bool hides, bool haveShadowsChanged);

    // What it does

    const State& GetState() const { return states_[current_]; }
    /// Whether anybody could see it: the glow of its lens at least.
    bool HasVisibleOutput() const;
    /// Whether it throws light on others, too.
    bool IsEmitting() const { return GetState().throwsLight && HasVisibleOutput(); }
    /// From edge to edge, in degrees.
    float GetCurrentAngle() const;
    /// The mean of its picture when nothing stands in the gate.
    float GetOpenLevel() const;
    const LightBeam* GetBeam() const { return &beam; }
    LightListHandle::BeamLight GetLight() const;

    // What its picture shows

    struct Gate {
        LightBeam::Definition definition;
        State state;
    };
    bool HasSameGate(const Gate& gate) const;
    /// The same for the same gates.
    uint32_t HashGate() const;

    // What the gate does to a beam

    /// The colour of all filters in it.
    static Color ComputeFilterColor(const Parameters& parameters);
    /// How much frost and lack of focus blur it, from 0 to 1.
    static float ComputeDiffusion(const Parameters& parameters);
    /// How much wider a beam is that is blurred so much.
    static constexpr float GetBlurSpread(float diffusion) { return 1 + 0.16f * diffusion; }
    /// How wide the field is in the beam that a prism gets, blurred as it is.
    static float ComputeLensRatio(const Parameters& parameters, bool useCutOff);
    /// How much wider the prism makes it.
    static float ComputeEffectSpread(const Parameters& parameters, bool useCutOff);

    const Model::Base::LightingFixture& fixture;
    const LightBeam& beam;
    const LightKind lightKind;
    const uint32_t pictureSize; ///< In texels of each edge.
    uint32_t shadowMapSize;     ///< The same. It changes with the angle.

    /// Its place in the lists and texture arrays of its group.
    static constexpr uint32_t NoSlot = ~0u;
    LightSourceGroup* group = nullptr;
    uint32_t slot = NoSlot;
    /// The layer that shows its gate. Other lamps may have the same.
    static constexpr uint32_t NoPicture = ~0u;
    uint32_t picture = NoPicture;

    bool isHidden = false;

    /// Where it shines. In the world and in metres; angles from edge to edge, in degrees.
    struct Optics {
        float extentAngle = 0;
        float cutOffAngle = 0;
        float angleFactor = 1; ///< By how much the fixture has widened the one that counts.
        float range = 0;       ///< From the lens on.
        float apexOffset = 0;  ///< From the apex, where all rays meet, to the lens.
        Vector3f apex;
        Vector3f lensCentre;
        Vector3f direction; ///< From the lens to the middle of what it lights, of unit length.

        Matrix4f view;       ///< From the apex, along -z.
        Matrix4f projection; ///< From the lens to the end of the range. The picture lies between -1 and 1.
        Matrix4f shadowProjection;           ///< Of its shadow map, which may be a little wider.
        Core::Types::Composite::Cone bounds; ///< Of all that it lights.
    };
    Optics optics;

    float intensity = 0;               ///< Candela where it is brightest. The colour comes on top.
    Color color;                       ///< The mean when the cells differ.
    std::vector<LightCellColor> cells; ///< Relative to the colour of the beam.
    bool hasProfileInPicture = false;  ///< Blurred or multiplied with it. Lasers have none.

    std::vector<uint32_t> shadowCasters; ///< See `BodyRenderer`. A dark lamp has none, or others.

    // Textures to be drawn anew

    bool needsShadowMap = false;
    bool needsProfile = false;
    bool needsPicture = true; ///< Or it finds one that another lamp has drawn.

    // Records to be written anew

    bool needsRecord = true;
    bool needsCells = true;

    /// After its textures were lost.
    void Invalidate();

private:
    /// What has to be computed again.
    enum Product : uint32_t {
        OpticsProduct = 1,
        ShadowProduct = 2,
        ProfileProduct = 4,
        ColorProduct = 8,
        RecordProduct = 16,
        PictureProduct = 32,
        CastersProduct = 64, ///< Bodies have moved.
        AllProducts = 127,
    };

    uint32_t FindChanges(const State& before, const State& now) const;
    uint32_t ChooseShadowMapSize() const;
    /// How much of its square picture a rectangle fills that all of its light goes through.
    float GetFilledPart() const;
    /// What is left of its intensity where frost and prisms have spread it.
    float GetSpreadLevel() const;
    void UpdateOptics();
    void UpdateShadow(const BodyRenderer& bodies, bool haveShadowsChanged);
    void UpdateColors();
    float ComputeIntensity() const;

    std::array<State, 2> states_;
    uint32_t current_ = 0;
    uint32_t outdated_ = AllProducts;
    uint32_t casterSignature_ = 0;
};

} // namespace UI::Gx
