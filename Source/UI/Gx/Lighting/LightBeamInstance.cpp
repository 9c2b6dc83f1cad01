/*
 * Turns the real-time state of one beam into what the renderer needs: optics, colour, intensity,
 * shadow casters and the record that shaders read. TakeState copies a new state beside the old
 * one, and FindChanges translates their differences into bits of `outdated_`, one for each
 * product. Update then recomputes just those products, optics and colours before shadows, and
 * raises `needs...` flags for what has to be rendered or uploaded again. GetLight packs the
 * results, so it should follow Update. Work for a dark lamp stays noted in `outdated_` until it
 * shines.
 */
#include "UI/Gx/Lighting/LightBeamInstance.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/Composite/Frustum.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "UI/Gx/Lighting/ApertureLaser.h"
#include "UI/Gx/Lighting/CellColors.h"
#include "UI/Gx/Lighting/LightSourceGroup.h"
#include "UI/Gx/Lighting/ShadowMapRenderer.h"
#include "UI/Gx/Scene/BodyRenderer.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <functional>
#include <numbers>
#include <utility>

namespace UI::Gx {

using Core::Types::Composite::Cone;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::ApertureType;
using Model::Base::LightBeam;
using Model::Base::LightingFixture;
using Model::Base::LuminosityImage;
using Parameters = Model::Base::LightBeamRealTimeParameters;
using BeamProfile = Model::Base::LightingFixtureOptics::BeamProfile;
using OpeningShape = LightBeam::OpeningShape;
using Slot = Parameters::Slot;

namespace {

constexpr float LeastAngle = 0.01f; ///< in degrees; of optics without data
constexpr auto& Widen = Model::Base::LightingFixtureOptics::Widen;

// What a lamp is built for

bool TakesGobos(const LightingFixture& fixture) {
    return fixture.definition.hasGoboSlot || !fixture.wheels.IsEmpty();
}

/// Whether an oblong opening isn't just a row of light.
bool ShowsPictures(const LightingFixture& fixture, const LightBeam::Definition& beam) {
    using Model::Base::LightingFixtureDefinition;
    // Only a single opening of kind Light has to be looked at closely: it needs a picture when
    // gobos or shutters can give the light a shape.
    switch (beam.kind) {
    case LightBeam::Kind::Glow:
        return false;
    case LightBeam::Kind::Light: // The oldest profiles have the same opening as LED strips.
        return beam.apertureType == ApertureType::EvenRectangle &&
               (TakesGobos(fixture) ||
                fixture.definition.framingShutters != LightingFixtureDefinition::NoShutters);
    default:
        return true;
    }
}

// Decided once, from the definition alone. The choice matters later: a Picture holds its filters
// and the loss by blur in its texture, while for the other kinds UpdateColors and GetLight
// multiply them into the light.
LightKind ChooseLightKind(const LightingFixture& fixture, const LightBeam& beam) {
    const LightBeam::Definition& definition = beam.GetDefinition();
    if (definition.apertures.GetCount() > 1)
        return !beam.IsSquare() && definition.lampTechnology != 0 ? LightKind::Bar : LightKind::Cells;
    switch (ApertureType::Get(definition.apertureType).shape) {
    case OpeningShape::Rectangle:
        // A square opening has no long side, so it can't be treated as a bar.
        return beam.IsSquare() || ShowsPictures(fixture, definition) ? LightKind::Picture : LightKind::Bar;
    case OpeningShape::RingSector:
        return LightKind::Cells;
    default:
        return LightKind::Picture;
    }
}

// GetLight counts the trailing zeros of this size to get the number of levels, so it has to be a
// power of two.
uint32_t ChoosePictureSize(const LightingFixture& fixture, const LightBeam::Definition& beam) {
    switch (beam.kind) {
    case LightBeam::Kind::Glow:
        return 128;
    case LightBeam::Kind::Video:
    case LightBeam::Kind::Laser:
        return 1024;
    case LightBeam::Kind::Panel:
        return 512;
    case LightBeam::Kind::Light:
        break;
    }
    if (beam.apertures.GetCount() != 1)
        return 128;
    const ApertureType::Picture& picture = ApertureType::Get(beam.apertureType).picture;
    return TakesGobos(fixture) ? picture.sizeWithGobos : picture.size;
}

bool IsOneDisc(const LightBeam::Definition& beam) {
    return beam.apertures.GetCount() == 1 &&
           ApertureType::Get(beam.apertureType).shape == OpeningShape::Round;
}

// States

/// Whether any of these members is another one.
template <typename Record, typename... Members>
bool Differ(const Record& a, const Record& b, Members... members) {
    // Written as "not equal" rather than "unequal", so a value that is no number counts as changed
    // each time.
    return (!(a.*members == b.*members) || ...);
}

/// Of either end of the zoom.
template <typename... Members>
bool DifferInProfiles(const Parameters& a, const Parameters& b, Members... members) {
    // Both ends are compared whatever the zoom is, so a change at the end that isn't in use also
    // causes work, but none is missed.
    return Differ(a.profiles.wide, b.profiles.wide, members...) ||
           Differ(a.profiles.narrow, b.profiles.narrow, members...);
}

bool DifferInWheels(const Parameters& a, const Parameters& b) {
    using Wheel = Parameters::Wheel;
    // Wheels that were added or removed count too, since ranges of different length aren't equal.
    return !std::ranges::equal(a.wheels, b.wheels, [](const Wheel& x, const Wheel& y) {
        return !Differ(x, y, &Wheel::blend, &Wheel::rotation, &Wheel::insertion, &Wheel::orientation,
                       &Wheel::current, &Wheel::next);
    });
}

bool HasGobo(const Parameters& parameters) {
    const auto isGobo = [](const Slot& slot) { return slot.kind == Slot::Kind::Gobo; };
    // The next slot of a wheel counts even while `blend` is 0, so the answer doesn't flip when the
    // wheel begins to turn.
    return std::ranges::any_of(parameters.slotFrames, isGobo) ||
           std::ranges::any_of(parameters.wheels, [&](const Parameters::Wheel& wheel) {
               return isGobo(wheel.current) || isGobo(wheel.next);
           });
}

/// What stands in the gate is as large as the field, so it changes with the angle. An open gate doesn't.
bool IsMeasuredInField(const Parameters& parameters) {
    const auto isIn = [](float insertion) { return insertion > 0; };
    return parameters.iris > 0 || std::ranges::any_of(parameters.bladeInsertions, isIn) ||
           HasGobo(parameters);
}

// In degrees, as the profiles give it: without blur and without `rotationFactor`, which
// UpdateOptics adds. The lower bound keeps the tangents and sines that others divide by above
// zero.
float GetAngle(const Parameters& parameters, bool useCutOff) {
    return std::max(parameters.Interpolate(useCutOff ? &BeamProfile::cutOffAngle : &BeamProfile::extentAngle),
                    LeastAngle);
}

/// A value of the images that show how the beam falls off, at the present zoom; 0 without them.
template <typename Function>
float MixProfiles(const LightBeam::RealTimeState& state, Function getValue) {
    const auto& [narrow, wide] = state.parameters.profiles;
    const auto image = state.spillLighting ? &BeamProfile::cutOffImage : &BeamProfile::image;
    // Callers have to test for 0 and then do without the images.
    if (!(narrow.*image) || !(wide.*image))
        return 0;
    const float value = std::invoke(getValue, *(narrow.*image));
    // Zoom 1 is the narrow end: with 8 there, 4 at the wide end and a zoom of 0.25 the result is
    // 5. When both ends share an image, it is evaluated once.
    return narrow.*image == wide.*image
               ? value
               : std::lerp(std::invoke(getValue, *(wide.*image)), value, state.parameters.zoom);
}

constexpr Vector3f Multiply(const Vector3f& a, const Vector3f& b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}

/// At right angles to the view; any such one for an up vector along it.
Vector3f MakeUpright(const Vector3f& up, const Vector3f& view) {
    const Vector3f forward = view.GetNormalized();
    for (const Vector3f& candidate : {up.GetNormalized(), Vector3f{0, 0, 1}, Vector3f{1, 0, 0}}) {
        // Takes away the part that lies along the view. If next to nothing is left, the candidate
        // was parallel to it and the following one is tried. The z and x axes can't both be
        // parallel to one direction, so the last return is reached only with a view that has no
        // proper direction.
        const Vector3f upright = candidate - forward * candidate.Dot(forward);
        if (upright.GetLength() > 0.01f)
            return upright.GetNormalized();
    }
    return up;
}

/// Square, from `near` to `far`. The shift is in widths of the picture.
Matrix4f CreateProjection(float angle, float near, float far, const Vector2f& shift) {
    Matrix4f projection;
    projection.m[0] = projection.m[5] = 1 / std::tan(angle / 2 * StoredDegree);
    // The view looks along negative z and w is -z, so after the division this moves the picture by
    // twice the shift. A point that is 2 * shift * slope * distance off the axis lands in the
    // middle, and UpdateOptics relies on that for `middle`.
    projection.m[8] = 2 * shift.x;
    projection.m[9] = 2 * shift.y;
    // Together with element 14 this gives a depth of 0 at `near` and 1 at `far`.
    projection.m[10] = far / (near - far);
    projection.m[11] = -1;
    projection.m[14] = near * far / (near - far);
    projection.m[15] = 0;
    return projection;
}

/// Shaders ask for many points, so all that is the same for each is done here. The edge of a leaf is soft on
/// both sides, by this part of half the picture.
void PlaceBarnDoors(BeamRecord& record, const Parameters& parameters, float softness) {
    // The bound keeps the division below finite: a softness of 0 becomes 0.005, and the steepness
    // 100.
    softness = std::max(softness, 0.005f);
    const float turn = parameters.framingRotation * StoredDegree;
    const float steepness = 1 / (2 * softness);
    record.framingTurn = {std::cos(turn) * steepness, std::sin(turn) * steepness};
    // The places are scaled by the steepness, as the turn is. With a softness of 0.1 the steepness
    // is 5: a leaf that is out gets (1.1 + 0.1) * 5 = 6, one halfway in 3.25, and one fully in
    // 0.5.
    for (size_t i = 0; i < record.blades.size(); ++i)
        record.blades[i] = ((1 + softness) * (1 - parameters.bladeInsertions[i]) + softness) * steepness;
}

} // namespace

LightBeamInstance::LightBeamInstance(const LightingFixture& lamp, const LightBeam& source)
    : fixture(lamp), beam(source), lightKind(ChooseLightKind(lamp, source)),
      pictureSize(ChoosePictureSize(lamp, source.GetDefinition())),
      cells(source.GetDefinition().apertures.GetCount()) {
    // The state has to be there first, because the size of the shadow map depends on its angle.
    beam.CopyRealTimeState(states_[current_]);
    shadowMapSize = ChooseShadowMapSize();
}

uint32_t LightBeamInstance::ChooseShadowMapSize() const {
    const LightBeam::Definition& definition = beam.GetDefinition();
    switch (definition.kind) {
    case LightBeam::Kind::Light:
        break;
    case LightBeam::Kind::Video:
        return 256;
    case LightBeam::Kind::Laser:
        return 512;
    default:
        return 128;
    }
    // Taken from the parameters and not from `optics`, which still belongs to the state before
    // when TakeState calls this.
    const float angle = GetAngle(GetState().parameters, GetState().spillLighting);
    // A wider beam spreads its texels over more of the scene. A round one at 60 degrees gets 256,
    // while another shape stays at 128 until 145.
    if (IsOneDisc(definition))
        return angle > 110 ? 512 : angle > 55 ? 256 : 128;
    return angle >= 160 ? 512 : angle >= 145 ? 256 : 128;
}

// What the lamp does

void LightBeamInstance::TakeState() {
    // The two states take turns, so the one before stays whole for the comparison.
    const uint32_t next = 1 - current_;
    beam.CopyRealTimeState(states_[next]);
    // Bits are added and not replaced: several states may be taken before Update runs, and a dark
    // lamp keeps some bits for longer.
    outdated_ |= FindChanges(states_[current_], states_[next]);
    current_ = next;
    shadowMapSize = ChooseShadowMapSize();
}

void LightBeamInstance::Invalidate() {
    // The flags for profile and picture aren't raised here. Update does so from the bits, once the
    // lamp has a colour.
    outdated_ = AllProducts;
    needsRecord = needsCells = true;
}

// Serves two purposes: TakeState compares successive states of this lamp, and HasSameGate the
// state of a gate with the present one. A new parameter that any product depends on has to be
// listed here, or that product goes stale without notice.
uint32_t LightBeamInstance::FindChanges(const State& before, const State& now) const {
    const Parameters& a = before.parameters;
    const Parameters& b = now.parameters;
    uint32_t changes = 0;
    const auto note = [&changes](bool hasChanged, uint32_t products) {
        if (hasChanged)
            changes |= products;
    };

    // Where it shines
    const bool hasAngleChanged = Differ(before, now, &State::spillLighting) ||
                                 Differ(a, b, &Parameters::zoom, &Parameters::rotationFactor) ||
                                 DifferInProfiles(a, b, &BeamProfile::fieldAngle, &BeamProfile::extentAngle,
                                                  &BeamProfile::cutOffAngle);
    // A picture is laid out relative to the beam, so by itself a wider angle only stretches it.
    note(hasAngleChanged, AllProducts & ~PictureProduct);
    // The exceptions: a fall-off that is drawn into the picture, and things in the gate whose size
    // follows the field.
    note(hasAngleChanged && (hasProfileInPicture || IsMeasuredInField(b)), PictureProduct);
    note(Differ(before, now, &State::throwsLight, &State::origin, &State::direction, &State::normal) ||
             Differ(a, b, &Parameters::matrix, &Parameters::shift),
         OpticsProduct);

    // How bright it is, and where
    note(DifferInProfiles(a, b, &BeamProfile::image, &BeamProfile::cutOffImage) ||
             Differ(a, b, &Parameters::filamentAngle),
         ProfileProduct | ColorProduct | (hasProfileInPicture ? uint32_t{PictureProduct} : 0));
    // These only change how much light there is, so optics, shadows and textures stay as they are.
    note(DifferInProfiles(a, b, &BeamProfile::flux) ||
             Differ(a, b, &Parameters::intensityScale, &Parameters::cellColors, &Parameters::phases),
         ColorProduct);
    note(Differ(a, b, &Parameters::pictureScale), ColorProduct); // A laser is brighter when it draws less.
    // Nothing is computed from these in advance: GetLight reads the flag for barn doors and the
    // size of the opening from the state, so a new record will do.
    note(Differ(before, now, &State::clipsAtBarnDoors, &State::isWideOpening, &State::openingSize) ||
             DifferInProfiles(a, b, &BeamProfile::extentThreshold, &BeamProfile::cutOffLevel),
         RecordProduct);

    // What stands in the gate
    const bool hasGateChanged =
        Differ(a, b, &Parameters::focus, &Parameters::frost, &Parameters::slotFrames) || DifferInWheels(a, b);
    // In a picture the filters are drawn. The other kinds have none and take them as a tint in
    // UpdateColors.
    note(hasGateChanged, lightKind == LightKind::Picture ? PictureProduct : ColorProduct);
    // Blur and effects also widen the beam. Comparing their results, not their inputs, spares a
    // lamp new optics and shadows when a gobo merely turns.
    note(hasGateChanged &&
             (ComputeDiffusion(a) != ComputeDiffusion(b) ||
              ComputeEffectSpread(a, now.spillLighting) != ComputeEffectSpread(b, now.spillLighting)),
         OpticsProduct);
    // The record holds the places of the leaves, as PlaceBarnDoors computes them.
    note(Differ(a, b, &Parameters::bladeInsertions, &Parameters::framingRotation),
         RecordProduct | PictureProduct);
    note(Differ(a, b, &Parameters::iris, &Parameters::bladeAngles, &Parameters::slotFramesAngle,
                &Parameters::pictureOffset, &Parameters::pictureScale, &Parameters::keystone) ||
             Differ(before, now, &State::videoFrame, &State::videoFrameNumber),
         PictureProduct);
    // ComputeIntensity divides by the length and weight of the figure, so each new frame changes
    // the brightness as well as the picture.
    note(Differ(before, now, &State::laserFrame, &State::laserFrameNumber), ColorProduct | PictureProduct);
    return changes;
}

bool LightBeamInstance::HasSameGate(const Gate& gate) const {
    // Only the bit for the picture counts, so a gate still matches if its lamp hangs elsewhere or
    // is dimmed differently. HashGate has to agree with this: gates that are the same here must
    // have equal hashes.
    return gate.definition == beam.GetDefinition() &&
           (FindChanges(gate.state, GetState()) & PictureProduct) == 0;
}

/// Out of some of the values that `FindChanges` compares: those in which lamps of one kind differ most.
uint32_t LightBeamInstance::HashGate() const {
    const State& state = GetState();
    const Parameters& parameters = state.parameters;
    uint32_t hash = state.videoFrameNumber + state.laserFrameNumber;
    const auto add = [&hash](auto... values) {
        // Both zeros are equal.
        ((hash = std::rotl(hash, 5) ^ (std::bit_cast<uint32_t>(values + 0.0f) * 0x9E3779B1u)), ...);
    };
    // Gobos add nothing, so gates with different gobos can share a hash, and only HasSameGate
    // tells them apart.
    const auto addSlot = [&add](const Slot& slot) {
        if (slot.kind == Slot::Kind::Filter)
            add(slot.color.x, slot.color.y, slot.color.z);
    };
    // The same condition as in FindChanges. If the zoom were always added, gates with equal
    // pictures would get different hashes.
    if (hasProfileInPicture || IsMeasuredInField(parameters))
        add(parameters.zoom);
    add(parameters.iris, parameters.focus, parameters.frost, parameters.slotFramesAngle,
        parameters.framingRotation);
    for (const float insertion : parameters.bladeInsertions)
        add(insertion);
    for (const Slot& slot : parameters.slotFrames)
        addSlot(slot);
    for (const Parameters::Wheel& wheel : parameters.wheels) {
        add(wheel.blend, wheel.rotation, wheel.insertion);
        addSlot(wheel.current);
        addSlot(wheel.next);
    }
    return hash;
}

bool LightBeamInstance::HasVisibleOutput() const {
    // What is no number, as in damaged projects, would put out all other lights where it shines.
    const auto& [x, y, z] = optics.apex;
    // One test serves four numbers: if any of them is infinite or no number, so is the sum.
    return !isHidden && color != Color() && std::isfinite(intensity + x + y + z);
}

float LightBeamInstance::GetCurrentAngle() const {
    // In degrees, and with blur and rotation, unlike GetAngle. It is as old as the last
    // UpdateOptics.
    return GetState().spillLighting ? optics.cutOffAngle : optics.extentAngle;
}

// What follows from it

void LightBeamInstance::Update(const BodyRenderer& bodies, bool hides, bool haveShadowsChanged) {
    // Hiding a lamp only changes its record. Optics, colours and textures stay valid for when it
    // is shown again.
    if (std::exchange(isHidden, hides) != hides)
        outdated_ |= RecordProduct;
    // Comes before UpdateShadow, which uses the new bounds and the bit for shadows that this sets.
    if (outdated_ & OpticsProduct)
        UpdateOptics();
    if (outdated_ & ColorProduct)
        UpdateColors();
    UpdateShadow(bodies, haveShadowsChanged);
    // Has to be read before the next line clears the bits.
    needsRecord |= (outdated_ & (OpticsProduct | ColorProduct | RecordProduct)) != 0;
    outdated_ &= ~(OpticsProduct | ColorProduct | RecordProduct);
    // The bits for profile and picture are left standing, so this work is done in the first Update
    // after the lamp gets a colour.
    if (color == Color())
        return; // Nobody sees its textures before it shines.
    needsProfile |= (outdated_ & ProfileProduct) != 0;
    if (outdated_ & PictureProduct) {
        needsPicture = true;
        // Animated, diffuse and laser light have their fall-off in the picture. FindChanges and
        // HashGate use the answer from then on to decide whether the zoom matters to the picture.
        const bool hasProfiles = GetState().IsAnimated() || ComputeDiffusion(GetState().parameters) > 0 ||
                                 beam.GetDefinition().kind == LightBeam::Kind::Laser;
        // `isUneven` and `openLevel` in the record depend on this, so a switch needs a new record
        // besides the new picture.
        needsRecord |= std::exchange(hasProfileInPicture, hasProfiles) != hasProfiles;
    }
    outdated_ &= ~(ProfileProduct | PictureProduct);
}

void LightBeamInstance::UpdateOptics() {
    const State& state = GetState();
    const Parameters& parameters = state.parameters;
    const LightBeam::Definition& definition = beam.GetDefinition();

    const float spread =
        GetBlurSpread(ComputeDiffusion(parameters)) * ComputeEffectSpread(parameters, state.spillLighting);
    const auto widen = [&](bool useCutOff, float factor) {
        const float angle = Widen(GetAngle(parameters, useCutOff), spread);
        // At 178 degrees the tangent of half the angle is still finite, about 57; at 180 the
        // projection would break down.
        return std::clamp(angle * factor, LeastAngle, 178.0f);
    };
    optics.extentAngle = widen(false, parameters.rotationFactor);
    optics.cutOffAngle = widen(true, parameters.rotationFactor);
    const float angle = GetCurrentAngle();
    // What is really left of `rotationFactor` after clamping: 100 degrees with a factor of 2 end
    // at 178, so this is 1.78.
    optics.angleFactor = angle / widen(state.spillLighting, 1);

    const bool isLaser = definition.kind == LightBeam::Kind::Laser;
    const float slope = std::tan(angle / 2 * StoredDegree);
    optics.range = isLaser ? 2000 : 500;
    // The apex lies behind the lens, just so far that the beam is as wide as the opening when it
    // leaves it. With a slope of 0.5 and an extent of 0.2 that is 0.2, where the beam is 2 * 0.5 *
    // 0.2 wide. It is also the near plane, so it must not be zero.
    optics.apexOffset = 0.5f / slope * std::max(beam.GetExtent(), 0.01f);
    optics.apex = parameters.matrix.TransformPoint(state.origin - state.direction * optics.apexOffset);
    optics.lensCentre = parameters.matrix.TransformPoint(state.origin);
    const Vector3f target = parameters.matrix.TransformPoint(state.origin + state.direction * optics.range);
    // The normal may lie along the beam, and a view can't be made from an up vector like that.
    Vector3f up = MakeUpright(parameters.matrix.TransformDirection(state.normal), target - optics.apex);
    optics.view = Matrix4f::CreateLookAt(optics.apex, target, up);

    // The projection takes both shifts in widths, so the vertical one is converted: 0.5 with an
    // aspect of 2 becomes 0.25.
    const Vector2f shift{parameters.shift.x, parameters.shift.y / definition.aspect};
    const float far = optics.apexOffset + optics.range;
    optics.projection = CreateProjection(angle, optics.apexOffset, far, shift);
    // A laser's shadow map covers half a degree more than its picture, so that rays at the rim of
    // the picture don't fall on the rim of the map.
    optics.shadowProjection =
        isLaser ? CreateProjection(angle + 0.5f, optics.apexOffset, far, shift) : optics.projection;

    const Matrix4f& view = optics.view;
    // The axes of the view stand in the columns of its matrix, hence the steps of four.
    const Vector3f right{view.m[0], view.m[4], view.m[8]};
    const Vector3f top{view.m[1], view.m[5], view.m[9]};
    // The centre of the shifted picture at full range. The bracket is the picture's width there:
    // with a slope of 0.1 and a distance of 500 it is 100, so a shift of 0.5 moves the centre by
    // 50.
    const Vector3f middle = target + (right * shift.x + top * shift.y) * (2 * slope * far);
    optics.direction = (middle - optics.lensCentre).GetNormalized();
    // A beam that isn't round reaches into the corners of its square, which lie farther out by the
    // root of 2: at 90 degrees the half cone is 54.7 and not 45.
    const float halfCone =
        beam.IsWithinCircle() ? angle / 2 * StoredDegree : std::atan(std::numbers::sqrt2_v<float> * slope);
    optics.bounds = {.apex = optics.apex,
                     .axis = (middle - optics.apex).GetNormalized(),
                     .sine = std::sin(halfCone),
                     .cosine = std::cos(halfCone)};
    // Bounds and projection are new, so the shadow map no longer fits, even if the same bodies
    // cast shadows.
    outdated_ |= ShadowProduct;
}

/// A dark lamp casts no shadows, and looks for them when it shines again.
void LightBeamInstance::UpdateShadow(const BodyRenderer& bodies, bool haveShadowsChanged) {
    if (haveShadowsChanged)
        outdated_ |= CastersProduct;
    // The bits stay set when this returns, so nothing is lost while the lamp is dark. A dark lamp
    // looks into `group`, which therefore has to be set before Update. In a new group dark lamps
    // are prepared as well.
    if (beam.GetDefinition().kind == LightBeam::Kind::Glow || !(IsEmitting() || group->isNew) ||
        !(outdated_ & (ShadowProduct | CastersProduct)))
        return;
    // What stands beside the beam softens the shadows at its rim.
    Cone light = optics.bounds;
    // Widens a copy of the cone, not `optics.bounds`, which GetLight hands on. The tangent is
    // scaled, then turned back into sine and cosine: a tangent of 0.75 gives a cosine of 0.8 and a
    // sine of 0.6.
    const float slope = light.sine / light.cosine * (1 + 2 * ShadowMapRenderer::LargestBlur);
    light.cosine = 1 / std::sqrt(1 + slope * slope);
    light.sine = slope * light.cosine;
    // Fills `shadowCasters` anew. The signature tells whether they differ from those of the last
    // search, so bodies that change outside the beam cost no new map.
    const uint32_t signature = bodies.FindShadowCasters(light, fixture, shadowCasters);
    needsShadowMap |=
        std::exchange(casterSignature_, signature) != signature || (outdated_ & ShadowProduct) != 0;
    outdated_ &= ~(ShadowProduct | CastersProduct);
}

void LightBeamInstance::UpdateColors() {
    const Parameters& parameters = GetState().parameters;
    CellColors found(beam, parameters);
    // Each cell is kept relative to the mean, which goes into `color`: so a change of the lamp's
    // colour as a whole needs only one factor.
    cells = std::move(found.relative);
    // Filters are part of a picture.
    color =
        lightKind == LightKind::Picture ? found.mean : Multiply(found.mean, ComputeFilterColor(parameters));
    intensity = ComputeIntensity();
    needsCells = true;
}

namespace {

/// Follows from no formula: shows were lit with it.
constexpr float LaserIntensity = 8 * 250.00774f;

} // namespace

// Flux divided by the solid angle it fills, at the angle before blur. What blur takes away is left
// to GetSpreadLevel, so it isn't counted twice.
float LightBeamInstance::ComputeIntensity() const {
    const State& state = GetState();
    const Parameters& parameters = state.parameters;
    // An opening that fills half of its square picture must be twice as bright there to send the
    // same flux. The part is never zero.
    const float flux =
        parameters.Interpolate(&BeamProfile::flux) * parameters.intensityScale / GetFilledPart();
    if (state.laserFrame) {
        const float angle = GetAngle(parameters, false) * StoredDegree;
        const Communication::Base::LaserImage& frame = *state.laserFrame;
        // The length and the weight have to come from the same figure, so the frame stays locked
        // until both are read.
        const Core::CriticalSectionGuard guard(frame.GetLock());
        const auto size = static_cast<float>(pictureSize);
        const float length = GetDrawnLength(frame, parameters.pictureScale) * size / 2;
        // The light is shared out along the figure: one that is twice as long gets half the
        // intensity. `angle / size` is the angle of one texel.
        return LaserIntensity / std::sin(angle / size / 4) * flux / (length * frame.GetAverageWeight());
    }
    const float angle = GetAngle(parameters, state.spillLighting) * StoredDegree;
    const float slope = std::tan(angle / 2);
    const auto getSolidAngle = [slope](const LuminosityImage& image) { return image.GetSolidAngle(slope); };
    // With images, the measured fall-off decides how much solid angle counts. Without them the
    // result is 0, and the even cone below is used.
    if (const float solidAngle = MixProfiles(state, getSolidAngle); solidAngle > 0)
        return flux * MixProfiles(state, &LuminosityImage::GetShare) / solidAngle;
    const float sine = std::sin(angle / 4);
    // The solid angle of a cone with this full angle: 60 degrees give 4 * pi * sin²(15°), about
    // 0.84.
    return flux / (4 * std::numbers::pi_v<float> * sine * sine);
}

float LightBeamInstance::GetFilledPart() const {
    const LightBeam::Definition& definition = beam.GetDefinition();
    // The part of the square picture that light comes through. Only oblong openings in a picture
    // leave some of it dark by their shape; all else counts as full.
    if (lightKind != LightKind::Picture || definition.apertureType != ApertureType::EvenRectangle)
        return 1;
    switch (definition.kind) {
    case LightBeam::Kind::Video:
        // The longer side fills the picture: 16 to 9 covers 0.5625 of it, and so does 9 to 16.
        return definition.aspect > 0 ? std::min(definition.aspect, 1 / definition.aspect) : 1;
    case LightBeam::Kind::Light: {
        const float part = beam.GetArea() / (beam.GetExtent() * beam.GetExtent());
        return part > 0 ? part : 1; // Some openings have no size.
    }
    default:
        return 1;
    }
}

float LightBeamInstance::GetSpreadLevel() const {
    const auto getSlope = [](float angle) { return std::tan(std::min(angle, 178.0f) / 2 * StoredDegree); };
    // Dividing by `angleFactor` takes the rotation out again, so that just the widening by blur
    // and effects remains.
    const float ratio = getSlope(GetAngle(GetState().parameters, GetState().spillLighting)) /
                        getSlope(GetCurrentAngle() / optics.angleFactor);
    // The light spreads over an area, hence the square: a slope that grows from 0.2 to 0.4 leaves
    // a quarter of the level. Rounding must not make a beam brighter than it was.
    return std::min(ratio * ratio, 1.0f);
}

float LightBeamInstance::GetOpenLevel() const {
    constexpr float Disc = std::numbers::pi_v<float> / 4; // of the square around it
    const LightBeam::Definition& definition = beam.GetDefinition();
    const float open = IsOneDisc(definition) ? Disc : GetFilledPart();
    // Without a fall-off in the picture its mean is simply the part that is open. For lasers that
    // holds in any case, though Update always marks their pictures as having one.
    if (!hasProfileInPicture || definition.kind == LightBeam::Kind::Laser)
        return open;
    const float meanLevel = MixProfiles(GetState(), &LuminosityImage::GetMeanLevel);
    // A mean level of 0.4 in a full picture, with a spread level of 0.25, gives 0.1. Without
    // images the open part takes the place of the mean.
    return (meanLevel > 0 ? meanLevel * GetFilledPart() : open) * GetSpreadLevel();
}

// Only reads what Update has left, so it can be called again for the same state. For a lamp
// without visible output just `isVisible` is set, and the record keeps its defaults.
LightListHandle::BeamLight LightBeamInstance::GetLight() const {
    LightListHandle::BeamLight light;
    light.isVisible = HasVisibleOutput();
    if (!light.isVisible)
        return light;
    const State& state = GetState();
    const Parameters& parameters = state.parameters;
    const LightBeam::Definition& definition = beam.GetDefinition();
    const Matrix4f& view = optics.view;
    // From -1 and 1 to texels, whose rows count from the top.
    const Matrix4f toTexels{{0.5f, 0, 0, 0, 0, -0.5f, 0, 0, 0, 0, 1, 0, 0.5f, 0.5f, 0, 1}};
    const float angle = GetCurrentAngle() * StoredDegree;

    light.isEmitting = IsEmitting();
    light.bounds = optics.bounds;
    BeamRecord& record = light.record;
    record.light = color * intensity;
    if (lightKind != LightKind::Picture) // Others have it in their picture.
        record.light = record.light * GetSpreadLevel();
    record.apex = optics.apex;
    record.range = optics.range;
    record.lensCentre = optics.lensCentre;
    record.direction = optics.direction;
    // Measured from the apex, while `range` is measured from the lens.
    record.farDistance = optics.apexOffset + optics.range;
    record.side = {view.m[0], view.m[4], view.m[8]};
    record.up = {-view.m[1], -view.m[5], -view.m[9]}; // Cells are counted from the top, as texels are.
    record.openingSize = state.openingSize;
    record.extent = std::max(beam.GetExtent(), 0.01f);
    record.halfAngle = angle / 2;
    record.halfAngleCosine = std::cos(angle / 2);
    record.angleFactor = optics.angleFactor;
    // Without barn doors the fields for the leaves keep their defaults.
    if (state.clipsAtBarnDoors)
        PlaceBarnDoors(record, parameters,
                       LightBeam::GetTypeScale(definition.apertureType, GetCurrentAngle()));
    // 1024 texels give 10.
    record.pictureLevels = static_cast<uint32_t>(std::countr_zero(pictureSize));
    record.hasPicture = lightKind == LightKind::Picture;
    record.openLevel = GetOpenLevel();
    record.picture = picture;
    record.isPanel = definition.kind == LightBeam::Kind::Panel;
    record.hasProfile = definition.kind != LightBeam::Kind::Glow && definition.kind != LightBeam::Kind::Laser;
    record.isCone = beam.IsWithinCircle();
    // A picture is uneven by its fall-off, the other kinds by having several cells.
    record.isUneven =
        lightKind == LightKind::Picture ? hasProfileInPicture : cells.size() > 1 && !beam.IsSquare();
    // Leads from the world to the picture, from 0 to 1 once divided by w. The left edge at -1
    // becomes 0, and the top at 1 becomes row 0.
    record.toPicture = view * optics.projection * toTexels;
    // Uses the projection that the shadow map is meant for, which is wider than the picture's for
    // a laser. Mixing up the two would shift its shadows.
    record.toShadowMap = view * optics.shadowProjection * toTexels;
    std::ranges::copy(Core::Types::Composite::Frustum::FromMatrix(view * optics.projection).planes,
                      record.planes.begin());
    return light;
}

// What the gate does to a beam

LightBeamInstance::Color LightBeamInstance::ComputeFilterColor(const Parameters& parameters) {
    Color color{1, 1, 1};
    const auto filter = [&color](const Slot& slot, float part) {
        // A filter that covers part of the beam lets the rest through as white. Filters multiply,
        // so a wheel halfway between {1, 0, 0} and {0, 0, 1} gives {1, 0.5, 0.5} times {0.5, 0.5,
        // 1}, which is {0.5, 0.25, 0.5}.
        if (slot.kind == Slot::Kind::Filter)
            color = Multiply(color, slot.color * part + Color{1, 1, 1} * (1 - part));
    };
    for (const Slot& slot : parameters.slotFrames)
        filter(slot, 1);
    for (const Parameters::Wheel& wheel : parameters.wheels) {
        filter(wheel.current, 1 - wheel.blend);
        filter(wheel.next, wheel.blend);
    }
    return color;
}

float LightBeamInstance::ComputeDiffusion(const Parameters& parameters) {
    // Frosts are multiplied as factors above 1, so none of them can undo another. A lamp without
    // frost starts at 1, which counts as no diffusion.
    float factor = 1 + parameters.frost;
    const auto spread = [&factor](const Slot& slot, float part) {
        if (slot.kind == Slot::Kind::Filter)
            factor *= 1 + (slot.horizontalFrost + slot.verticalFrost) / 2 * part;
    };
    for (const Slot& slot : parameters.slotFrames)
        spread(slot, 1);
    for (const Parameters::Wheel& wheel : parameters.wheels) {
        spread(wheel.current, 1 - wheel.blend);
        spread(wheel.next, wheel.blend);
    }
    // Frost alone can reach 1, and lost focus adds up to 0.75. A frost of 0.2 and a filter that
    // averages 0.5 make 1.2 * 1.5 - 1 = 0.8; a focus of 0.8 adds 0.15, which gives 0.95.
    return std::clamp(std::clamp(factor - 1, 0.0f, 1.0f) + 0.75f * (1 - parameters.focus), 0.0f, 1.0f);
}

float LightBeamInstance::ComputeLensRatio(const Parameters& parameters, bool useCutOff) {
    // The spread by blur is divided out here because UpdateOptics multiplies the spread of the
    // effect by it afterwards.
    return parameters.GetFieldAngleRatio(useCutOff) / GetBlurSpread(ComputeDiffusion(parameters));
}

float LightBeamInstance::ComputeEffectSpread(const Parameters& parameters, bool useCutOff) {
    const float ratio = ComputeLensRatio(parameters, useCutOff);
    const auto effect = std::ranges::find_if(parameters.slotFrames, &Slot::IsAnimated);
    // Only the first animated slot frame is asked. If there is none, or it doesn't widen the beam,
    // the wheels get their turn.
    float spread = effect != parameters.slotFrames.end() ? effect->EvaluateProfile(ratio) : 1;
    for (const Parameters::Wheel& wheel : parameters.wheels) {
        // The first effect that changes the angle wins, so those of several wheels don't multiply.
        // Only the two slots of one wheel do, while it moves from one to the other.
        if (spread != 1)
            break;
        // Weighted by how far the slot is in the beam: a spread of 1.4 at a blend of 0.25 counts
        // as 1.3.
        if (wheel.current.IsAnimated())
            spread *= std::lerp(1.0f, wheel.current.EvaluateProfile(ratio), 1 - wheel.blend);
        if (wheel.next.IsAnimated())
            spread *= std::lerp(1.0f, wheel.next.EvaluateProfile(ratio), wheel.blend);
    }
    return spread;
}

} // namespace UI::Gx
