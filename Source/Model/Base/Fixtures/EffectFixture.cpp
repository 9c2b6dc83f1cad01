/*
 * Turns the control values for pan, tilt, valve and pump into a jet of particles. UpdateJet is
 * where attaching, resets, updates and changes of placement or jet properties come together; it
 * has no effect until Attach has created the particles. UpdateDefinition describes the mechanics,
 * one head and two extra channels, from which UpdateJet later reads its state. Copying, writing
 * and reading share one list of fields.
 */
#include "Model/Base/Fixtures/EffectFixture.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/MechanicalHandlerLock.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using RealTime::ControlRequest;

namespace {

namespace Since {
constexpr uint32_t FloorOffset = 230000018;
constexpr uint32_t EffectKinds = 2021000020;
} // namespace Since

// The order here is the order in the record. Copying, writing and reading go through this list, so
// a field added here takes part in all three, and one that older records lack has to stand under
// its version.
void ListFields(const auto& fields) {
    fields(&EffectFixture::verticalHeight, &EffectFixture::diameter);
    fields.Since(Since::FloorOffset, &EffectFixture::floorOffset);
    fields(&EffectFixture::panRange, &EffectFixture::tiltRange);
}

} // namespace

// The jet

void EffectFixture::UpdateJet() {
    if (!particles_)
        return;
    RealTime::MechanicalState state;
    ComputeCellOutputs(false, state);
    // The aim needs a head, and the flow needs both channels. Without them the flow is 0, which
    // gives every kind of jet a speed of 0.
    const bool hasMechanics = !state.heads.empty() && state.extraChannels.size() > 1;
    const RealTime::MechanicalState::Head head =
        hasMechanics ? state.heads[0] : RealTime::MechanicalState::Head();
    // A valve at 0.8 with the pump channel at 0.25 gives 0.8 * 0.75 = 0.6; with the pump channel
    // at 1 the flow is 0 however far the valve is open.
    const float flow = hasMechanics ? state.extraChannels[0] * (1 - state.extraChannels[1]) : 0;

    // A negative height would make the square root below NaN.
    const float height = std::max(verticalHeight.Get(), 0.0f);
    // The speed at which something thrown upwards just reaches the height, from v² = 2gh: 5 m need
    // about 9.9 m/s.
    const float fullSpeed = std::sqrt(2 * 9.80665f * height);
    const bool isWater = effectKind == EffectKind::Water; // The others are on or off.
    // Water at a flow of 0.5 leaves at half speed, and so rises to a quarter of the height. The
    // other kinds need more than 0.5 to start, and then have full speed.
    const float speed = isWater ? fullSpeed * flow : flow > 0.5f ? fullSpeed : 0;

    // Pan and tilt count from the middle of their range, so 1 stands for half of it: a tilt of 1
    // with a range of 110 aims 55 degrees off the vertical.
    constexpr float HalfDegree = Core::Types::Composite::StoredDegree / 2;
    const float tilt = head.tilt * tiltRange.Get() * HalfDegree;
    const float pan = -head.pan * panRange.Get() * HalfDegree;
    // At a tilt of 0 this is (0, 1, 0), straight up whatever the pan. The vector has length 1, so
    // the speed alone sets the magnitude before the transformation.
    const Vector3f nozzle{std::sin(tilt) * std::sin(pan), std::cos(tilt), std::sin(tilt) * std::cos(pan)};
    const Matrix4f place = GetTransformation() * GetRelativeTransformation();
    const Vector3f origin = place.GetTranslation();
    // The limit differs by kind. For water it is a level in the space of the origin: a nozzle at 3
    // with a floor offset of 2 gives 1. For the others it is the height of the jet.
    particles_->SetJet({.origin = origin,
                        .velocity = place.TransformDirection(nozzle) * speed,
                        .particleSize = diameter.Get(),
                        .limit = isWater ? origin.y - floorOffset.Get() : height});
}

// Mechanics

void EffectFixture::UpdateDefinition() {
    RealTime::MechanicalDefinition definition;
    definition.extraChannelCount = 2;
    RealTime::MechanicalDefinition::Head& head = definition.heads.emplace_back();
    head.pan.fastestTime = head.tilt.fastestTime = 0.1f;
    // The part of the pan range that makes a full turn: a range of 540 gives 2/3. A range of 0
    // would divide by zero, and gets 1 instead.
    head.pan.spinRange = panRange.Get() == 0 ? 1 : 360 / panRange.Get();
    SetDefinition(definition);
}

void EffectFixture::ResetMechanics() {
    // The definition comes first, so that the base class resets with the current one, and the jet
    // last, since it reads the resulting state.
    UpdateDefinition();
    Fixture::ResetMechanics();
    UpdateJet();
}

std::optional<float> EffectFixture::GetFeatureValue(uint32_t feature, uint32_t index) const {
    const bool isThere = feature == PanFeature || feature == TiltFeature || feature == EffectOutputFeature;
    return isThere ? Fixture::GetFeatureValue(feature, index) : std::nullopt;
}

bool EffectFixture::RequestFeature(uint32_t feature, uint32_t, float value, bool,
                                   DmxUniverseFeedbackBuffer* sink) {
    const bool turns = feature == PanFeature || feature == TiltFeature;
    if (!turns && feature != EffectOutputFeature)
        return false;
    // Pan and tilt arrive as -1 to 1 and are requested as 0 to 1, so the middle, 0, becomes 0.5.
    // The effect output is passed on as it is. The caller's index is not used.
    ApplyControlRequest(MakeFeatureRequest(feature, 0, 0), turns ? (value + 1) / 2 : value, sink, nullptr);
    return true;
}

// As an object

std::unique_ptr<Object> EffectFixture::Clone(Project& project) const {
    // The kind is constant, so it has to be given here; CopyFrom can't set it.
    auto clone = std::make_unique<EffectFixture>(&project, effectKind);
    clone->CopyFrom(*this, CopyContent | CopyState);
    return clone;
}

void EffectFixture::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    Fixture::CopyFrom(source, flags);
    // The type check makes the cast valid. From another type of object, only what the base class
    // copies is taken over.
    if (source.GetTypeValue() == TypeValue::EffectFixture && flags & CopyState)
        ListFields(SetFields(static_cast<const EffectFixture&>(source), *this));
}

Extent EffectFixture::GetBounds(const BoundsRequest& request) const {
    if (request.mode == BoundsMode::Plot && plotSymbol.Get())
        return Fixture::GetBounds(request);
    Extent bounds;
    // Plots don't move what has no symbol.
    bounds.Include(GetBoundsMatrix({.mode = request.mode, .matrix = request.matrix}).GetTranslation());
    return bounds;
}

void EffectFixture::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitEffectFixture(*this);
}

void EffectFixture::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    Fixture::Attach(owner, byUndo, reparentOnly);
    // A fixture that is attached again without a Detach in between keeps its particles.
    if (!particles_)
        particles_ = std::make_unique<RealTime::ParticleSystem>(effectKind);
    UpdateJet();
}

void EffectFixture::Detach(bool byUndo) {
    Fixture::Detach(byUndo);
    particles_ = nullptr;
}

void EffectFixture::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // Of the properties, the pan range alone enters the definition.
    if (IsAttached() && propertyId == PanRangeId)
        UpdateDefinition();
    if (propertyId == TransformationId || propertyId == RelativeTransformationId || IsJetId(propertyId))
        UpdateJet();
    Fixture::PropertyChanged(propertyId, flags);
    if (IsAttached() && (propertyId == VerticalHeightId || propertyId == FloorOffsetId))
        PropertyChanged(DrawingChanged, flags);
}

// Records

bool EffectFixture::CanSerialize(const ProjectSerializationContext& context) const {
    // Records before that version have no field for the kind and are read as water, so the other
    // kinds are left out of them.
    return effectKind == EffectKind::Water || context.version >= Since::EffectKinds;
}

void EffectFixture::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    if (!CanSerialize(context))
        return;
    SerializeKind(context, writer);
    // The kind stands before the fields because Deserialize needs it to construct the fixture.
    if (context.version >= Since::EffectKinds)
        writer.Write<EffectKind>(effectKind);
    SerializeFields(context, writer);
    ListFields(WriteFields(context, writer, *this));
}

std::unique_ptr<Object> EffectFixture::Deserialize(ProjectDeserializationContext& context,
                                                   Core::IO::StreamReader& reader, Project& project) {
    // Must follow the same condition as the writer, or the fields after it would be read from the
    // wrong position.
    const EffectKind kind =
        context.version >= Since::EffectKinds ? reader.Read<EffectKind>() : EffectKind::Water;
    auto fixture = std::make_unique<EffectFixture>(&project, kind);
    fixture->DeserializeFields(context, reader);
    ListFields(ReadFields(context, reader, *fixture));
    return CompleteFixture(context, CompleteRecord(context, reader, std::move(fixture)));
}

std::unique_ptr<Object> EffectFixture::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                            const Core::IO::BlockTree& block,
                                                            Project& project) {
    if (block.GetName() != U"WaterJetFixture")
        return nullptr;
    // These blocks describe water jets alone. The floor offset isn't read from them and keeps its
    // default.
    auto fixture = std::make_unique<EffectFixture>(&project, EffectKind::Water);
    fixture->DeserializeFields(context, block);
    ReadProperty(context, block, U"VerticalHeight", fixture->verticalHeight);
    ReadProperty(context, block, U"Diameter", fixture->diameter);
    ReadProperty(context, block, U"PanRange", fixture->panRange);
    ReadProperty(context, block, U"TiltRange", fixture->tiltRange);
    const ModelResources* const resources = GetServices().modelResources;
    // The fixture gets its own copy of the symbol. Without the resources or the symbol it is still
    // loaded, just without this one.
    if (const PlotSymbol* const pump = resources ? resources->GetCentrifugalPump() : nullptr)
        fixture->plotSymbol.Store(pump->Clone(&project));
    return CompleteFixture(context, std::move(fixture));
}

} // namespace Model::Base
