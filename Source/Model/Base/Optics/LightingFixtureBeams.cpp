/*
 * Turns what a fixture's mechanics put out into the state of its beams, which stand in the order
 * of its light sources. Rebuild replaces the beams when their definitions differ and ends in
 * UpdateLightSources, which writes switches, openings and places of emission; UpdateFrames
 * prepares the slots of the wheels. After either, the next Update also computes movement and beam
 * profiles anew. Update takes the outputs, merged with those of front mount and yoke, and writes
 * colours, zoom and matrix under each beam's lock. Iris, frost, picture, blades and wheels go to
 * the first beam alone.
 */
#include "Model/Base/Optics/LightingFixtureBeams.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureMovement.h"

#include <algorithm>
#include <bitset>
#include <cmath>
#include <numbers>
#include <utility>

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using LightSource = LightingFixtureLightSource;
using Optics = LightingFixtureOptics;
using Slot = LightBeamRealTimeParameters::Slot;
using AccessoryTypes = LightingFixture::AccessoryTypes;
using RealTime::MechanicalDefinition;
using RealTime::MechanicalState;

namespace {

/// Of a cell that openings name, from 0 on.
uint32_t GetCellIndex(const LightSource::Aperture& aperture) {
    // Cells count from 1, and 0 means the first one as well; without the maximum, 0 - 1 would wrap
    // to a huge index.
    return std::max(aperture.cell, 1u) - 1;
}

bool HasSize(const LightSource::Aperture& aperture, ApertureType::OpeningShape shape) {
    const Vector2f extent = aperture.GetExtent(shape);
    return extent.x != 0 && extent.y != 0;
}

/// Where the beam begins, from the middle of its part's face. Several openings share a beam, and tubes shine
/// as a whole.
Vector2f FindLens(const LightSource& source) {
    const ApertureType::OpeningShape shape = ApertureType::Get(source.apertureType).shape;
    if (shape == ApertureType::OpeningShape::Tube)
        return {};
    const LightSource::Aperture* only = nullptr;
    for (const LightSource::Aperture& aperture : source.apertures) {
        if (!HasSize(aperture, shape))
            continue;
        // With a second opening that has a size, the beam begins in the middle of the face.
        if (only)
            return {};
        only = &aperture;
    }
    return only ? only->centre : Vector2f();
}

// Whatever goes in here decides in Rebuild whether the beams are replaced, so values that change
// often belong in the state instead.
LightBeam::Definition Describe(const LightingFixture& fixture, const LightSource& source) {
    LightBeam::Definition beam{
        .kind = source.kind, .apertureType = source.apertureType, .lampTechnology = source.lampTechnology};
    const ApertureType::OpeningShape shape = ApertureType::Get(source.apertureType).shape;
    const Vector2f lens = FindLens(source);
    for (LightSource::Aperture aperture : source.apertures) {
        if (!HasSize(aperture, shape))
            continue;
        // The centres become relative to the lens, so a single opening lies at 0. UpdateEmission
        // adds the same lens to the origin; both must use FindLens, or the openings would be
        // shifted twice or not at all.
        aperture.centre = aperture.centre - lens;
        beam.apertures.Add(aperture);
    }
    // A part that pans on the part of the light source spins the beam. Without one, the axis index
    // stays -1, which UpdateZoom relies on.
    const LightingFixturePart* const spinner = fixture.parts.FindIf([&](const LightingFixturePart& part) {
        return part.joint.parentIndex == source.partIndex &&
               part.joint.axis == LightingFixturePart::AxisKind::Pan;
    });
    if (spinner) {
        beam.axisIndex = static_cast<int32_t>(spinner->joint.axisIndex);
        beam.axisRange = spinner->joint.range;
    }
    // A height of 0 keeps the aspect of 1. 1920 by 1080 gives 1.78.
    if (source.videoHeight != 0)
        beam.aspect = static_cast<float>(source.videoWidth) / static_cast<float>(source.videoHeight);
    return beam;
}

/// What two filters make of a beam together when each covers a part of it. Nothing counts as a clear one.
Slot Mix(const Slot& a, const Slot& b, float partOfB) {
    // An empty slot counts as white and has no frost: red (1, 0, 0) with a quarter of an open slot
    // gives (1, 0.25, 0.25).
    const auto getColor = [](const Slot& slot) {
        return slot.kind == Slot::Kind::Filter ? slot.color : Vector3f{1, 1, 1};
    };
    Slot mixed;
    mixed.kind = Slot::Kind::Filter;
    mixed.color = getColor(a) * (1 - partOfB) + getColor(b) * partOfB;
    mixed.horizontalFrost = std::lerp(a.horizontalFrost, b.horizontalFrost, partOfB);
    mixed.verticalFrost = std::lerp(a.verticalFrost, b.verticalFrost, partOfB);
    return mixed;
}

/// With the iris and the flags as they stand in the beam.
void ComputeOutputs(const LightingFixture& fixture, MechanicalState& outputs) {
    // The inversion of the colour mix counts for patched fixtures alone.
    fixture.ComputeCellOutputs(fixture.invertColorMix.Get() && fixture.IsPatched(), outputs);
    outputs.iris = fixture.Orient(Fixture::IrisFeature, 0, 0, outputs.iris);
    // The features of the flags must follow one another from CyanFlagFeature on, in the order of
    // the outputs.
    for (uint32_t i = 0; i < outputs.colorFlags.size(); ++i)
        outputs.colorFlags[i] = fixture.Orient(Fixture::CyanFlagFeature + i, 0, 0, outputs.colorFlags[i]);
}

/// Whether an accessory in front of a lens turns the beam.
bool HasMirror(const LightingFixture& fixture) {
    return fixture.definition.panRange != 0 || fixture.definition.tiltRange != 0;
}

Vector3f Multiply(const Vector3f& light, const Vector3f& filter) {
    return {light.x * filter.x, light.y * filter.y, light.z * filter.z};
}

} // namespace

// Takes the lock of the first beam, which is not recursive, so this must not be called from within
// an update of that beam. Without beams the result is a default vector.
Vector3f LightingFixtureBeams::GetMainOrigin() const {
    Vector3f origin;
    if (!beams_.empty())
        beams_[0]->UpdateState([&origin](const LightBeam::RealTimeState& state) { origin = state.origin; });
    return origin;
}

// What the beams are made of

void LightingFixtureBeams::Rebuild() {
    std::vector<LightBeam::Definition> definitions;
    for (const LightSource* const source : fixture_.lightSources)
        definitions.push_back(Describe(fixture_, *source));
    // Equal definitions in the same order keep the beams, and with them their state and the
    // pointers to them.
    if (!std::ranges::equal(
            definitions, beams_, {}, {},
            [](const auto& beam) -> const auto& { return beam->GetDefinition(); })) {
        // The extensions are released while the old beams still exist. New beams start with a
        // default state that lacks the slot frames, so UpdateFrames has to run after a
        // replacement.
        fixture_.ReleaseExtensions(DocumentNodeExtension::Kind::LightSources);
        beams_.clear();
        for (LightBeam::Definition& definition : definitions)
            beams_.push_back(std::make_unique<LightBeam>(std::move(definition), &broker_));
    }
    FindCells();
    // Needed for kept beams, too, as the definition covers neither the switches of the fixture nor
    // the place of a light source.
    UpdateLightSources();
}

void LightingFixtureBeams::FindCells() {
    // The first light source that lists a cell has it, so all of the main one are its own.
    std::bitset<Parameters::MaxCells> ofMain;
    cells_.assign(beams_.size(), {});
    for (size_t i = 0; i < beams_.size(); ++i) {
        std::bitset<Parameters::MaxCells> isListed;
        for (const LightSource::Aperture& aperture : beams_[i]->GetDefinition().apertures) {
            // Cells beyond MaxCells are skipped, and so are repeated ones.
            const uint32_t index = aperture.cell - 1; // Of cell 0, far too large.
            if (index >= isListed.size() || isListed[index])
                continue;
            isListed.set(index);
            // The flag says whether the colour passes the filter flags. If the main beam lists the
            // cells 1 and 2 and another one 2 and 3, the other one gets index 1 filtered and index
            // 2 unfiltered.
            cells_[i].push_back({index, i == 0 || ofMain[index]});
        }
        if (i == 0)
            ofMain = isListed;
    }
}

template <typename Function>
void LightingFixtureBeams::ForEachBeam(Function function) {
    // The light sources may already have changed while the beams wait for Rebuild; the smaller
    // count keeps both indices in range.
    const size_t count = std::min<size_t>(beams_.size(), fixture_.lightSources.GetCount());
    for (size_t i = 0; i < count; ++i)
        function(i, *fixture_.lightSources.At(static_cast<uint32_t>(i)));
}

void LightingFixtureBeams::UpdateLightSources() {
    Invalidate();
    float openingAngle = 0; // Where a light source has none of its own, that of the one before counts.
    ForEachBeam([&](size_t index, const LightSource& source) {
        const LightBeam& beam = *beams_[index];
        beams_[index]->UpdateState([&](LightBeam::RealTimeState& state) {
            state.spillLighting = fixture_.spillLighting.Get();
            // Panels show their picture but throw no light.
            state.throwsLight = fixture_.throwsLight.Get() && source.kind != LightSource::Kind::Panel;
            state.clipsAtBarnDoors =
                fixture_.externalAccessory.Get() == AccessoryTypes::BarnDoors &&
                ApertureType::Get(source.apertureType).shape != ApertureType::OpeningShape::RingSector;
            state.showsTestCard = fixture_.displayTestCard.Get();
            // UpdateOpening writes the angle for wide openings alone, so the inherited one must be
            // in place before the call and is read back after it.
            state.openingAngle = openingAngle;
            UpdateOpening(state, source, beam.GetExtent());
            openingAngle = state.openingAngle;
            UpdateEmission(state, source);
        });
    });
}

void LightingFixtureBeams::UpdateOpening(LightBeam::RealTimeState& state, const LightSource& source,
                                         float extent) const {
    using Kind = LightingFixtureBody::Kind;
    const LightingFixturePart* const part = fixture_.parts.At(source.partIndex);
    const LightingFixtureBody::Shape form = part ? part->body->GetShape() : LightingFixtureBody::Shape();
    const Optics* const optics = source.GetActiveOptics();
    const float angle = optics ? optics->minimumField.horizontalAngle * StoredDegree : 0;
    const bool isTube = form.kind == Kind::Tube;
    // Bodies other than tubes and battens have an opening as large as what lies around the centre,
    // in both directions.
    if (!isTube && form.kind != Kind::Batten && form.kind != Kind::FlatBatten) {
        state.isWideOpening = false;
        state.openingSize = {extent, extent};
    } else if (isTube || angle != 0) {
        state.isWideOpening = true;
        state.openingSize = {form.apertureWidth, form.height / 2};
        // A tube with a field angle shines within that angle. Tubes without one, and battens that
        // have one, get half a turn.
        state.openingAngle = isTube && angle != 0 ? angle : std::numbers::pi_v<float>;
    } else {
        state.isWideOpening = false;
        // A batten without a field angle is a plain rectangle with the proportions of its body: a
        // body of 1 by 0.1 with an aperture width of 0.9 gives 0.9 by 0.09.
        state.openingSize = {form.apertureWidth,
                             form.width != 0 ? form.height / form.width * form.apertureWidth : 0};
    }
}

void LightingFixtureBeams::UpdateEmission(LightBeam::RealTimeState& state, const LightSource& source) const {
    const Vector2f lens = FindLens(source);
    const auto emit = [&](const Vector3f& origin, const Vector3f& direction, const Vector3f& normal) {
        // Moves the origin from the middle of the face to the lens. With the direction (0, -1, 0)
        // and the normal (0, 0, -1), the lens (0.1, 0.2) adds 0.1 along x and 0.2 along z.
        state.origin = origin + direction.Cross(normal) * lens.x - normal * lens.y;
        state.direction = direction;
        state.normal = normal;
    };
    // Goes first, since a custom place needs no part.
    if (source.location == LightSource::Location::Custom)
        return emit(source.customCentre, source.customDirection, source.customNormal);
    const LightingFixturePart* const part = fixture_.parts.At(source.partIndex);
    // Here and in the other plain returns, origin and direction keep their former values.
    if (!part)
        return;
    if (source.location == LightSource::Location::Rear)
        return emit(part->body->GetRearPoint(), {0, 1, 0}, {0, 0, -1});
    if (source.location != LightSource::Location::Front)
        return;
    const LightingFixture* const mount = fixture_.frontMount.Get();
    const Vector3f aperture = part->body->GetAperturePoint();
    if (!mount)
        return emit(aperture, {0, -1, 0}, {0, 0, -1});
    if (mount->parts.IsEmpty())
        return;
    const float length = mount->parts.At(0)->body->GetShape().length;
    // A mirror sends the light across the fixture from the middle of the mount; other mounts let
    // it out at their far end. For a length of 0.3, the beam begins 0.15 or 0.3 below the
    // aperture.
    if (HasMirror(*mount))
        emit(aperture - Vector3f{0, length / 2, 0}, {0, 0, 1}, {0, -1, 0});
    else
        emit(aperture - Vector3f{0, length, 0}, {0, -1, 0}, {0, 0, -1});
}

void LightingFixtureBeams::UpdateFrames() {
    Invalidate();
    std::ranges::transform(fixture_.definition.flagColors, flagColors_.begin(),
                           &FilterColor::GetColorForWhite);
    // Each wheel gets a list, even without frames, so the indices match those of the fixture.
    // UpdateWheels takes an empty list for an open wheel.
    wheels_.assign(fixture_.wheels.GetCount(), {});
    for (size_t i = 0; i < wheels_.size(); ++i) {
        const FrameList* const list = fixture_.wheels.At(static_cast<uint32_t>(i))->frameList.Get();
        const uint32_t count = list ? std::min(list->frames.GetCount(), MechanicalDefinition::MostSlots) : 0;
        wheels_[i].reserve(count);
        for (uint32_t frame = 0; frame < count; ++frame)
            wheels_[i].emplace_back(list->frames.At(frame));
    }
    // The wheels above are kept even without beams, because a fixture that carries this one as its
    // front mount reads them.
    if (beams_.empty())
        return;
    const FrameList* const slot = fixture_.slotFrames.Get();
    beams_[0]->UpdateState([&](LightBeam::RealTimeState& state) {
        for (uint32_t i = 0; i < Parameters::SlotFrameCount; ++i)
            state.parameters.slotFrames[i] = Parameters::Slot(slot ? slot->frames.At(i) : nullptr);
        state.parameters.slotFramesAngle = fixture_.features.slotFramesAngle;
    });
}

// Each frame

void LightingFixtureBeams::Update() {
    // Has to come first: it moves the last outputs to previousOutputs_, with which the heads are
    // compared below.
    TakeOutputs();
    const bool isNew = !std::exchange(isValid_, true);
    // Comes before the loop, which reads the moving transformations of the parts. Heads that stand
    // still cost nothing.
    if (isNew || outputs_.heads != previousOutputs_.heads)
        LightingFixtureMovement::Apply(fixture_, outputs_);
    const Vector3f filterColor = outputs_.GetFilteredColor(flagColors_);
    ForEachBeam([&](size_t index, const LightSource& source) {
        beams_[index]->UpdateState([&](LightBeam::RealTimeState& state) {
            Parameters& parameters = state.parameters;
            const Optics* const optics = source.GetActiveOptics();
            // The profiles do not depend on the zoom, so they are computed just once after a
            // change. UpdateBlades interpolates between them and must find them ready.
            if (isNew && optics)
                parameters.profiles = optics->ComputeBeamProfiles(source.apertureType);
            parameters.intensityScale = fixture_.intensityScale.Get();
            UpdateColors(parameters, cells_[index], filterColor);
            // Has to precede UpdateFeatures, whose blades depend on the zoom written here.
            UpdateZoom(parameters, beams_[index]->GetDefinition(), optics);
            if (index == 0)
                UpdateFeatures(parameters);
            // The factors apply from left to right: the mirror turns the beam within the fixture,
            // then the part moves, and then the fixture takes its place in the world. The origin
            // comes from the state at hand, as GetMainOrigin would lock the beam again.
            if (const LightingFixturePart* const part = fixture_.parts.At(source.partIndex))
                parameters.matrix = GetMirrorTurn(state.origin) * part->movingTransformation.Get() *
                                    fixture_.GetTransformation() * fixture_.GetRelativeTransformation();
        });
    });
}

void LightingFixtureBeams::TakeOutputs() {
    // The swap reuses the memory of the outputs before last, which are then written anew.
    std::swap(outputs_, previousOutputs_);
    ComputeOutputs(fixture_, outputs_);
    for (LightingFixture* const accessory : {fixture_.frontMount.Get(), fixture_.yoke.Get()}) {
        if (!accessory)
            continue;
        // The accessory's own outputs are refreshed in place, without a swap. UpdateFeatures later
        // reads the wheels of the front mount from them, so this has to happen earlier in the same
        // frame.
        MechanicalState& outputs = accessory->GetBeams().outputs_;
        ComputeOutputs(*accessory, outputs);
        outputs_.Merge(outputs);
    }
}

void LightingFixtureBeams::UpdateColors(Parameters& parameters, const std::vector<Cell>& cells,
                                        const Vector3f& filterColor) const {
    const size_t count = std::min<size_t>(fixture_.definition.cellCount, outputs_.cells.size());
    for (const Cell& cell : cells) {
        // The openings may name cells that the definition or the outputs do not have; their
        // colours stay as they were.
        if (cell.index >= count)
            continue;
        const Vector3f& color = outputs_.cells[cell.index].color;
        parameters.cellColors[cell.index] = cell.isFiltered ? Multiply(color, filterColor) : color;
        // Writing a value does not move the count. If a beam lists just the index 4, the count
        // becomes 5, and the indices 0 to 3 stay white. The count never shrinks here.
        parameters.cellColors.count = std::max(parameters.cellColors.count, cell.index + 1);
    }
}

void LightingFixtureBeams::UpdateZoom(Parameters& parameters, const LightBeam::Definition& beam,
                                      const Optics* optics) const {
    // The cell of the first opening sets the zoom for the whole beam.
    const uint32_t cell = beam.apertures.IsEmpty() ? 0 : GetCellIndex(beam.apertures[0]);
    const float zoom = cell < outputs_.cells.size() ? outputs_.cells[cell].zoom : 0;
    parameters.zoom = fixture_.Orient(Fixture::ZoomFeature, 0, 0, zoom);

    // Some turn their beam with what would otherwise be the pan axis, when they are narrow.
    parameters.rotationFactor = 1;
    // Cleared first, so that a beam that widens or stops loses its phases through the early
    // returns.
    parameters.phases.count = 0;
    // Axes count from 1. Without an axis, -1 becomes -2 and, as an unsigned number, lies far
    // beyond the heads, so the check below returns.
    const auto head = static_cast<uint32_t>(beam.axisIndex - 1);
    if (parameters.zoom != 1 || !optics || head >= outputs_.heads.size())
        return;
    const MechanicalState::Head& axis = outputs_.heads[head];
    // The fraction of a turn since pan -1, where pan 1 stands for the full range: with 540
    // degrees, pan 0 gives 0.75, and pan 1 gives 1.5 and thus 0.5.
    const float turn = std::fmod((axis.pan + 1) / 720 * beam.axisRange, 1.0f);
    // A standing axis at a whole number of turns leaves the beam as it is; a spinning one passes
    // even there.
    if (!axis.isSpinning && !(turn > 0))
        return;
    parameters.rotationFactor = optics->rotationFactor;
    parameters.phases.count = std::min(beam.apertures.GetCount(), Parameters::MaxPhases);
    for (uint32_t i = 0; i < parameters.phases.count; ++i) {
        const float phase = std::fmod(beam.apertures[i].dimensionC * 1000 * turn, 1.0f);
        // Maps the fraction to -1 to 1, with the jump at the half: 0.25 becomes 0.5, and 0.75
        // becomes -0.5. A dimension C of 0.003 at a turn of 0.75 makes 2.25, hence 0.25, hence
        // 0.5.
        parameters.phases[i] = phase > 0.5f ? 2 * phase - 2 : 2 * phase;
    }
}

void LightingFixtureBeams::UpdateFeatures(Parameters& parameters) const {
    parameters.iris = outputs_.iris;
    parameters.filamentAngle = outputs_.filamentAngle;
    parameters.focus = fixture_.simulateFocus.Get() ? outputs_.focus : 1;
    parameters.frost = 0;
    // The definition needs a frost for each output. Outputs of 0.8 and 0.5 with the weights 1 and
    // 0.5 add up to 1.05, which is then limited to 1.
    for (size_t i = 0; i < outputs_.frost.size(); ++i)
        parameters.frost += outputs_.frost[i] * fixture_.definition.frosts[i].weight;
    parameters.frost = std::min(parameters.frost, 1.0f);
    parameters.pictureOffset = outputs_.mediaOffset;
    parameters.pictureScale = outputs_.mediaScale;
    parameters.keystone = outputs_.mediaKeystone;
    parameters.shift = outputs_.mediaShift;
    UpdateBlades(parameters);

    const LightingFixture* const mount = fixture_.frontMount.Get();
    const size_t count = GetShownWheels();
    // The fixture's own wheels come first and those of the mount after them. The span is taken
    // after the resize, which may move the memory.
    parameters.wheels.resize(count + (mount ? mount->GetBeams().GetShownWheels() : 0));
    const std::span<Parameters::Wheel> wheels = parameters.wheels;
    // Decides whether the border between two frames is seen sharply. The main beam answers for the
    // wheels of the mount, too.
    const bool hasGate = ApertureType::Get(beams_[0]->GetDefinition().apertureType).edgeWidth <= 1;
    UpdateWheels(wheels.first(count), hasGate);
    if (mount)
        mount->GetBeams().UpdateWheels(wheels.subspan(count), hasGate);
}

// The limit holds for a fixture and its mount separately, so a beam can have twice as many wheels.
size_t LightingFixtureBeams::GetShownWheels() const {
    return std::min<size_t>(wheels_.size(), Parameters::MaxWheels);
}

// There must be no more places than wheels_ has lists; the callers ensure this with
// GetShownWheels.
void LightingFixtureBeams::UpdateWheels(std::span<Parameters::Wheel> places, bool areInGate) const {
    for (size_t i = 0; i < places.size(); ++i) {
        // Also keeps the remainder below from dividing by 0.
        if (i >= outputs_.wheels.size() || wheels_[i].empty()) {
            places[i] = {};
            continue;
        }
        const MechanicalState::Wheel& wheel = outputs_.wheels[i];
        const std::vector<Parameters::Slot>& slots = wheels_[i];
        const float position =
            RealTime::MechanicalSlotChannel::Wrap(wheel.position, static_cast<float>(slots.size()));
        // With 8 slots, the position 7.25 means slot 7, with slot 0 as the next one and a blend of
        // 0.25.
        const auto current = static_cast<size_t>(position);
        Parameters::Wheel& place = places[i];
        place = {.current = slots[current],
                 .next = slots[(current + 1) % slots.size()],
                 .blend = position - std::trunc(position),
                 .rotation = wheel.rotation,
                 .insertion = wheel.insertion,
                 .orientation = wheel.orientation};
        const bool isSharp = areInGate && !fixture_.GetDefinition().wheels[i].isLine;
        // Gobos have a pattern that cannot be averaged, so both slots stay as they are. The same
        // goes for borders that are seen sharply.
        if (isSharp || place.blend == 0 || place.current.kind == Slot::Kind::Gobo ||
            place.next.kind == Slot::Kind::Gobo)
            continue;
        // Mixing reads both slots and the blend, so they are reset afterwards. Without the reset,
        // the next slot would show a second time.
        place.current = Mix(place.current, place.next, place.blend);
        place.next = {};
        place.blend = 0;
    }
}

void LightingFixtureBeams::UpdateBlades(Parameters& parameters) const {
    // With several beams there is no single angle to measure barn doors by, so the blades then
    // count as framing shutters.
    const bool hasBarnDoors =
        fixture_.externalAccessory.Get() == AccessoryTypes::BarnDoors && beams_.size() == 1;
    // With spill light, the beam reaches out to the cut-off angle instead of the extent angle.
    const auto getEnd = [this](const Optics::BeamProfile& profile) {
        return fixture_.spillLighting.Get() ? profile.cutOffAngle : profile.extentAngle;
    };
    const float angle =
        std::lerp(getEnd(parameters.profiles.wide), getEnd(parameters.profiles.narrow), parameters.zoom);
    for (size_t i = 0; i < outputs_.blades.size(); ++i) {
        MechanicalState::Blade blade = outputs_.blades[i];
        // Converts the position of a door into a part of the beam's half width. At 60 degrees, an
        // insertion of 0.8 gives 1 - 3 * 0.2 = 0.4, and up to two thirds the door does not touch
        // the beam. An angle of 0 would divide by 0 and counts as open.
        if (hasBarnDoors) // Closed, they stand in the middle; half a turn away, beside everything.
            blade.insertion = angle > 0 ? 1 - std::clamp(180 / angle * (1 - blade.insertion), 0.0f, 1.0f) : 0;
        else if (fixture_.definition.framingShutters == LightingFixtureDefinition::NoShutters)
            blade = {};
        parameters.bladeInsertions[i] = blade.insertion;
        parameters.bladeAngles[i] = blade.angle;
    }
    parameters.framingRotation = outputs_.framingRotation;
}

Matrix4f LightingFixtureBeams::GetMirrorTurn(const Vector3f& origin) const {
    const bool isScanner = fixture_.GetType() == LightingFixture::FixtureTypes::MovingMirror;
    const bool isConventional = fixture_.GetType() == LightingFixture::FixtureTypes::Conventional;
    // A scanner turns its own mirror, and a conventional fixture that of its front mount. Other
    // types have none here.
    const LightingFixture* const mirror = isScanner        ? &fixture_
                                          : isConventional ? fixture_.frontMount.Get()
                                                           : nullptr;
    if (!mirror || !HasMirror(*mirror) || outputs_.heads.empty())
        return {};
    // The head comes from the merged outputs, while ranges and mapping are those of the fixture
    // that has the mirror.
    const auto& [pan, tilt, pitch, isSpinning] = outputs_.heads[0];
    const LightingFixtureDefinition& definition = mirror->definition;
    const float panAngle = mirror->MapPanControl(pan, definition.panRange) * StoredDegree;
    const float tiltAngle = mirror->MapTiltControl(tilt, definition.tiltRange) * StoredDegree;
    // In front of a lens, the light leaves across the fixture.
    const Vector3f panAxis = isScanner ? Vector3f{0, 0, 1} : Vector3f{0, 1, 0};
    // Shifts the origin to 0 and back, so the beam turns about the point where it begins and not
    // about the middle of the fixture. Tilt comes before pan, so the pan axis stays fixed while
    // the mirror tilts.
    return Matrix4f::CreateTranslation(origin * -1) * Matrix4f::CreateRotation({1, 0, 0}, -tiltAngle) *
           Matrix4f::CreateRotation(panAxis, -panAngle) * Matrix4f::CreateTranslation(origin);
}

} // namespace Model::Base
