/*
 * Turns what a glowing sphere, tube or batten does into a light record, the bounds of its light
 * and the list of its shadow casters. `TakeState` copies the state and sets flags, and `Update`,
 * which must follow it, works out only what they ask for. Tubes and battens are first put into the
 * parameters of a sphere, so that the rest is shared. The public flags stay set until the caller
 * has written or drawn.
 */
#include "UI/Gx/Lighting/LightSphereInstance.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "UI/Gx/Lighting/CellColors.h"
#include "UI/Gx/Lighting/LightBeamInstance.h"
#include "UI/Gx/Lighting/LightSourceGroup.h"
#include "UI/Gx/Scene/BodyRenderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Parameters = Model::Base::LightSphereRealTimeParameters;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
// Keeps the division by the squared radius finite when a lamp has no size.
constexpr float LeastRadius = 0.001f;
constexpr float LeastIlluminance = 0.1f; ///< in lux; its light ends there

} // namespace

// What the lamp does

void LightSphereInstance::TakeState() {
    const Parameters before = state_.parameters;
    const bool threwLight = state_.throwsLight;
    if (beam)
        TakeBeamState();
    else if (sphere)
        state_ = sphere->CopyRealTimeState();
    const Parameters& now = state_.parameters;
    // A new colour needs only a new record. Bounds and shadows follow from the values below, not
    // from colour.
    needsRecord |= now.color != before.color;
    isOutdated_ |= state_.throwsLight != threwLight || now.transformation != before.transformation ||
                   now.flux != before.flux || now.radius != before.radius ||
                   now.isWideOpening != before.isWideOpening || now.openingSize != before.openingSize ||
                   now.openingAngle != before.openingAngle;
}

void LightSphereInstance::TakeBeamState() {
    beam->CopyRealTimeState(beamState_);
    const auto& source = beamState_.parameters;
    Parameters& parameters = state_.parameters;
    CellColors colors(*beam, source);
    // Has to be compared before the move replaces the old cells.
    needsCells |=
        !std::ranges::equal(cells, colors.relative, {}, &LightCellColor::color, &LightCellColor::color);
    cells = std::move(colors.relative);
    state_.throwsLight = beamState_.throwsLight;
    const Vector3f filter = LightBeamInstance::ComputeFilterColor(source);
    parameters.color = {colors.mean.x * filter.x, colors.mean.y * filter.y, colors.mean.z * filter.z};
    parameters.transformation = source.matrix;
    // The axes stay those of the lamp, but the position becomes that of the opening.
    const Vector3f origin = source.matrix.TransformPoint(beamState_.origin);
    parameters.transformation.m[12] = origin.x;
    parameters.transformation.m[13] = origin.y;
    parameters.transformation.m[14] = origin.z;
    // Zoom 0 gives the wide flux and 1 the narrow one: 1000 and 3000 at zoom 0.25 make 1500,
    // before scaling.
    parameters.flux = std::lerp(source.profiles.wide.flux, source.profiles.narrow.flux, source.zoom) *
                      source.intensityScale;
    parameters.radius = beam->GetExtent();
    parameters.isWideOpening = beamState_.isWideOpening;
    parameters.openingSize = beamState_.openingSize;
    parameters.openingAngle = beamState_.openingAngle;
}

void LightSphereInstance::Invalidate() {
    // A new shadow map follows by itself, as `UpdateOptics` marks the shadow as outdated.
    isOutdated_ = needsRecord = needsCells = true;
}

bool LightSphereInstance::HasVisibleOutput() const {
    const auto& [x, y, z] = bounds.centre;
    // One NaN or infinity spoils the whole sum, so a single test covers all four numbers. Such a
    // lamp counts as dark.
    return !isHidden && state_.parameters.color != Vector3f() && std::isfinite(bounds.radius + x + y + z);
}

// What follows from it

void LightSphereInstance::Update(const BodyRenderer& bodies, bool hides, bool haveShadowsChanged) {
    needsRecord |= std::exchange(isHidden, hides) != hides;
    if (std::exchange(isOutdated_, false))
        UpdateOptics();
    UpdateShadow(bodies, haveShadowsChanged);
}

void LightSphereInstance::UpdateOptics() {
    const Parameters& parameters = state_.parameters;
    radius = std::max(parameters.radius, LeastRadius);
    // The flux spreads over the sphere's surface: 1257 lm at radius 0.1 make about 10,000 lux. The
    // reach is then sqrt(100,000) - 1, about 315 radii, or 31.5. Below 0.1 lux it would be
    // negative and is held at 0.
    illuminance = parameters.flux / (4 * Pi * radius * radius);
    const float reach = std::sqrt(illuminance / LeastIlluminance) - 1;
    bounds = {parameters.transformation.GetTranslation(), std::max(reach, 0.0f) * radius};
    isShadowOutdated_ = needsRecord = true;
}

void LightSphereInstance::UpdateShadow(const BodyRenderer& bodies, bool haveShadowsChanged) {
    haveCastersMoved_ |= haveShadowsChanged;
    // A dark lamp keeps its marks and catches up when lit. In a new group even dark ones look for
    // casters, as one of them gets its map at once.
    if (!(IsEmitting() || group->isNew) || !(isShadowOutdated_ || haveCastersMoved_))
        return;
    const uint32_t signature = bodies.FindShadowCasters(bounds, fixture, shadowCasters);
    // Bodies may have moved elsewhere. With the same signature and unchanged optics the old map
    // stays. The exchange stands first so that it is never skipped.
    needsShadowMap |= std::exchange(casterSignature_, signature) != signature || isShadowOutdated_;
    isShadowOutdated_ = haveCastersMoved_ = false;
}

std::optional<OmniRecord> LightSphereInstance::GetLight() const {
    if (!HasVisibleOutput())
        return {};
    const Parameters& parameters = state_.parameters;
    OmniRecord record;
    record.light = parameters.color * illuminance;
    record.position = bounds.centre;
    // With range 0 the lamp still glows but lights nothing else.
    record.range = state_.throwsLight ? bounds.radius : 0;
    record.radius = radius;
    if (!beam)
        return record;
    record.axis = parameters.transformation.GetAxis(0);
    record.front = parameters.transformation.GetAxis(1) * -1;
    record.tubeLength = parameters.openingSize.x;
    // The light is divided by the arc, hence the lower limit. Half a circle doubles it, a full one
    // leaves it as it is.
    if (parameters.isWideOpening)
        record.arc = std::clamp(parameters.openingAngle, 0.01f, 2 * Pi);
    // What a full sphere would get goes into the arc, or out at the front.
    record.light = record.light * (parameters.isWideOpening ? 2 * Pi / record.arc : 2.4f);
    return record;
}

} // namespace UI::Gx
