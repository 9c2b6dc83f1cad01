/*
 * Moves things by a matrix that comes from control channels, for travel and rotation, or from a
 * tracked construct. Requests set a channel as a share of its range, and in each advancing frame
 * PublishMotion computes the matrix anew and announces it if it differs. A construct takes another
 * path: the broker calls HandleMotion, which stores the placement under lock_, and the next such
 * frame picks it up. Attach and Detach tie the fixture to the broker and to the real-time manager,
 * so frames and placements arrive only in between. The channels are read under
 * MechanicalHandlerLock.
 */
#include "Model/Base/Fixtures/MotionFixture.h"

#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/MechanicalHandlerLock.h"
#include "Model/RealTime/RealTimeManager.h"

#include <algorithm>
#include <cstring>

namespace Model::Base {

using Core::CriticalSectionGuard;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector3f;
using RealTime::ControlRequest;

namespace {

// One list for CopyFrom, Serialize and Deserialize. Its order is that of the binary record, so it
// can't change without changing the format.
void ListRanges(const auto& fields) {
    fields(&MotionFixture::xRange, &MotionFixture::yRange, &MotionFixture::zRange, &MotionFixture::xOrigin,
           &MotionFixture::yOrigin, &MotionFixture::zOrigin, &MotionFixture::rotationRange,
           &MotionFixture::rotationOrigin);
}

// Relies on the four motion features being consecutive, as GetRange does.
bool IsMotionFeature(uint32_t feature) {
    return Fixture::MotionXFeature <= feature && feature <= Fixture::MotionRotationFeature;
}

} // namespace

MotionFixture::MotionFixture(Project* project)
    : Fixture(FixtureKind::Motion, OnPlots::Fixed, project, TypeValue::MotionFixture) {}

// Motion

void MotionFixture::PublishMotion() {
    const Matrix4f motion = ComputeMotion();
    // A comparison of bytes, so an unchanged matrix causes no notice in each frame. It is exact:
    // the smallest difference counts as motion.
    if (std::memcmp(&motion, &motion_, sizeof motion) == 0)
        return;
    motion_ = motion;
    PropertyChanged(MotionChanged, {.propagate = false});
}

void MotionFixture::BeginRealTimeFrame(bool isAdvancing) {
    if (isAdvancing)
        PublishMotion();
}

// Matrices act from left to right, so a rotation moves the fixture's place to the origin, turns
// there and moves back.
Matrix4f MotionFixture::ComputeMotion() const {
    const Matrix4f& place = GetTransformation();
    const Matrix4f toOrigin = Matrix4f::CreateTranslation(place.GetTranslation() * -1);
    const Matrix4f fromOrigin = Matrix4f::CreateTranslation(place.GetTranslation());
    Matrix4f motion;
    switch (motionType) {
    case MotionType::Travel: {
        const auto getWay = [&](int axis, uint32_t feature) {
            // The way is measured along the fixture's own axis, so a turned fixture travels in its
            // turned direction. A feature without a channel adds nothing.
            return place.GetAxis(axis) * GetFeatureValue(feature, 0).value_or(0);
        };
        motion = Matrix4f::CreateTranslation(getWay(0, MotionXFeature) + getWay(1, MotionYFeature) +
                                             getWay(2, MotionZFeature));
        break;
    }
    case MotionType::Rotation: {
        // Without a channel the middle of the range counts. With a range of 540 and an origin of
        // -270, a channel at 0.5 gives 270 - 270 = 0, so nothing turns.
        const float angle = GetFeatureValue(MotionRotationFeature, 0).value_or(rotationRange.Get() / 2);
        motion = toOrigin *
                 Matrix4f::CreateRotation(place.GetAxis(1).GetNormalized(),
                                          (angle + rotationOrigin.Get()) * StoredDegree) *
                 fromOrigin;
        break;
    }
    case MotionType::Construct:
        motion = FollowConstruct(toOrigin, fromOrigin);
        break;
    }
    RepairTransformation(motion); // The numbers come from a file, or from a tracker.
    return motion;
}

// Carries things from the fixture's place to the tracked one. Take a fixture at x = 2, origins of
// 0 and a placement that only shifts by 5: a thing at 2 ends at 5 if the placement is absolute.
// Otherwise fromOrigin is added and it ends at 7, which is 5 further on.
Matrix4f MotionFixture::FollowConstruct(const Matrix4f& toOrigin, const Matrix4f& fromOrigin) const {
    std::optional<Placement> placement;
    {
        // Held only for the copy, so that the matrix and its absolute flag belong together and the
        // broker doesn't wait for the arithmetic.
        const CriticalSectionGuard guard(lock_);
        placement = placement_;
    }
    // Nothing received yet, or the motion was lost: the result is the default matrix.
    if (!placement)
        return {};
    const Matrix4f motion =
        toOrigin * placement->matrix *
        Matrix4f::CreateTranslation(Vector3f{xOrigin.Get(), yOrigin.Get(), zOrigin.Get()} * -1);
    return placement->isAbsolute ? motion : motion * fromOrigin;
}

void MotionFixture::HandleMotion(MotionConstructBroker&, const Matrix4f& transformation, bool absolute) {
    // Only stores the placement. The notice follows from PublishMotion in the next advancing
    // frame, and of several placements in between the last one counts.
    const CriticalSectionGuard guard(lock_);
    placement_ = {transformation, absolute};
}

void MotionFixture::HandleMotionLost(MotionConstructBroker&) {
    const CriticalSectionGuard guard(lock_);
    placement_.reset();
}

// Mechanics

void MotionFixture::UpdateDefinition() {
    RealTime::MechanicalDefinition definition;
    definition.extraChannelCount = 3;
    RealTime::MechanicalDefinition::Head& head = definition.heads.emplace_back();
    if (motionType == MotionType::Rotation) {
        head.pan.fastestTime = 0.1f;
        // The share of the range that makes a full turn: a range of 720 gives 0.5, and one of 360
        // gives 1. A range of 0 also gives 1, to avoid the division by zero.
        head.pan.spinRange = rotationRange.Get() == 0 ? 1 : 360 / rotationRange.Get();
    }
    SetDefinition(definition);
}

void MotionFixture::ResetMechanics() {
    // The definition comes first, so that the base class resets what belongs to the present
    // motionType and range.
    UpdateDefinition();
    Fixture::ResetMechanics();
}

// The feature must be one of the four motion features, as nothing here checks the index.
// RequestFeature checks before it calls this, and GetFeatureValue relies on FindChannel having
// done so.
const DocumentProperty<float>& MotionFixture::GetRange(uint32_t feature) const {
    const DocumentProperty<float>* const ranges[] = {&xRange, &yRange, &zRange, &rotationRange};
    return *ranges[feature - MotionXFeature];
}

// Null unless the feature suits the motionType, so a construct has no channel at all. Callers hold
// the MechanicalHandlerLock for as long as they use the result.
const RealTime::MechanicalChannel* MotionFixture::FindChannel(uint32_t feature) const {
    const MotionType type = feature == MotionRotationFeature ? MotionType::Rotation : MotionType::Travel;
    if (!IsMotionFeature(feature) || motionType != type)
        return nullptr;
    const ControlRequest request = MakeFeatureRequest(feature, 0, 0);
    return GetChannels().Find(request.type, request.first);
}

std::optional<float> MotionFixture::GetPosition(uint32_t feature) const {
    const RealTime::MechanicalHandlerLock lock(*this);
    const RealTime::MechanicalChannel* const channel = FindChannel(feature);
    // The value is copied while the lock is held, so no pointer into the channels leaves this
    // method.
    return channel ? std::optional(channel->current) : std::nullopt;
}

bool MotionFixture::IsMoving() const {
    // One lock spans all four questions, so the answers describe the same moment.
    const RealTime::MechanicalHandlerLock lock(*this);
    const auto isMoving = [this](uint32_t feature) {
        const RealTime::MechanicalChannel* const channel = FindChannel(feature);
        return channel && channel->current != channel->target;
    };
    return isMoving(MotionXFeature) || isMoving(MotionYFeature) || isMoving(MotionZFeature) ||
           isMoving(MotionRotationFeature);
}

// The inverse of RequestFeature: a channel at 0.25 with a range of 8 gives 2. Null where
// GetPosition finds no channel.
std::optional<float> MotionFixture::GetFeatureValue(uint32_t feature, uint32_t) const {
    const std::optional<float> position = GetPosition(feature);
    if (!position)
        return std::nullopt;
    return *position * GetRange(feature).Get();
}

bool MotionFixture::RequestFeature(uint32_t feature, uint32_t, float value, bool,
                                   DmxUniverseFeedbackBuffer* sink) {
    if (!IsMotionFeature(feature))
        return false;
    // The channel takes a share from 0 to 1: with a range of 8, a value of 2 becomes 0.25 and a
    // value of 10 becomes 1. A negative range works too, as -1 of -4 is 0.25. For a range of 0
    // there is no share, so the sign decides: 1 from 0 upwards, 0 below.
    const float range = GetRange(feature).Get();
    const float position =
        range == 0 ? static_cast<float>(value >= 0) : std::clamp(value / range, 0.0f, 1.0f);
    ApplyControlRequest(MakeFeatureRequest(feature, 0, 0), position, sink, nullptr);
    return true;
}

// As an object

std::unique_ptr<Object> MotionFixture::Clone(Project& project) const {
    auto clone = std::make_unique<MotionFixture>(&project);
    // CopyFrom doesn't copy the motionType, so it is set here, and first, so that the copying
    // already meets a fixture of the right type.
    clone->motionType = motionType;
    clone->CopyFrom(*this, CopyContent | CopyState);
    return clone;
}

void MotionFixture::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    Fixture::CopyFrom(source, flags);
    // The construct and the ranges count as state: without CopyState, or from another type of
    // fixture, only the base class copies. The cast below relies on the check of the type.
    if (source.GetTypeValue() != TypeValue::MotionFixture || !(flags & CopyState))
        return;
    const auto& fixture = static_cast<const MotionFixture&>(source);
    construct.Set(fixture.construct.Get(), false);
    ListRanges(SetFields(fixture, *this));
}

Extent MotionFixture::GetBounds(const BoundsRequest& request) const {
    if (request.mode == BoundsMode::Plot && plotSymbol.Get())
        return Fixture::GetBounds(request);
    // Plots don't move what has no symbol.
    const Matrix4f place = GetBoundsMatrix({.mode = request.mode, .matrix = request.matrix});
    Extent bounds;
    const auto includeBox = [&](const Vector3f& first, const Vector3f& last) {
        // The three bits of the number choose the end on each axis: corner 5, binary 101, takes
        // the last x, the first y and the last z. All eight are needed because the place may be
        // turned.
        for (int corner = 0; corner < 8; ++corner)
            bounds.Include(place.TransformPoint({corner & 1 ? last.x : first.x, corner & 2 ? last.y : first.y,
                                                 corner & 4 ? last.z : first.z}));
    };
    switch (motionType) {
    case MotionType::Travel:
        includeBox({}, {xRange.Get(), yRange.Get(), zRange.Get()});
        break;
    case MotionType::Rotation:
        bounds.Include(place.TransformPoint({-1, 0, -1}));
        bounds.Include(place.TransformPoint({1, 0, 1}));
        break;
    case MotionType::Construct:
        includeBox({-0.5f, -0.5f, -0.5f}, {0.5f, 0.5f, 0.5f});
        break;
    }
    return bounds;
}

void MotionFixture::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitMotionFixture(*this);
}

void MotionFixture::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    Fixture::Attach(owner, byUndo, reparentOnly);
    // A fixture that only changes its parent keeps its binding and its place with the manager, so
    // neither is set up a second time.
    if (reparentOnly)
        return;
    broker_.SetBinding(construct.Get());
    if (RealTime::RealTimeManager* const manager = GetServices().realTimeManager)
        manager->AddRealTimeRenderer(this);
}

void MotionFixture::Detach(bool byUndo) {
    // Frames stop first, so that none begins on a fixture that is being detached. The binding is
    // cleared last.
    if (RealTime::RealTimeManager* const manager = GetServices().realTimeManager)
        manager->RemoveRealTimeRenderer(this);
    Fixture::Detach(byUndo);
    broker_.SetBinding({});
}

// While detached, a new construct is only kept, as Attach binds it later. The rotation range goes
// into the definition as the spin range, so that has to be rebuilt before the base class passes
// the change on.
void MotionFixture::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (IsAttached() && propertyId == ConstructId)
        broker_.SetBinding(construct.Get());
    if (IsAttached() && propertyId == RotationRangeId)
        UpdateDefinition();
    Fixture::PropertyChanged(propertyId, flags);
    // The ranges also shape what GetBounds returns, so a second notice tells that the drawing has
    // changed.
    if (IsAttached() && IsRangeId(propertyId))
        PropertyChanged(DrawingChanged, flags);
}

// Records

void MotionFixture::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeKind(context, writer);
    // The motionType stands before the fields of the base class, and Deserialize reads it there.
    writer.Write<MotionType>(motionType);
    SerializeFields(context, writer);
    // Of the construct only the path key is stored. The other parts of the binding are empty after
    // reading.
    writer.WriteString(construct.Get().pathKey);
    ListRanges(WriteFields(context, writer, *this));
}

std::unique_ptr<Object> MotionFixture::Deserialize(ProjectDeserializationContext& context,
                                                   Core::IO::StreamReader& reader, Project& project) {
    auto fixture = std::make_unique<MotionFixture>(&project);
    fixture->motionType = reader.Read<MotionType>();
    fixture->DeserializeFields(context, reader);
    fixture->construct.Store({{}, reader.ReadString(), {}});
    ListRanges(ReadFields(context, reader, *fixture));
    return Complete(context, CompleteRecord(context, reader, std::move(fixture)));
}

std::unique_ptr<Object> MotionFixture::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                            const Core::IO::BlockTree& block,
                                                            Project& project) {
    if (block.GetName() != U"MotionFixture")
        return nullptr;
    auto fixture = std::make_unique<MotionFixture>(&project);
    fixture->DeserializeFields(context, block);
    // An enumeration read by name of the field, after the base class has read its own. A block
    // without it is left to GetValue.
    block.GetValue(context, U"Type", fixture->motionType);
    MotionConstructBinding binding;
    block.GetString(context, U"MotionConstruct", binding.pathKey);
    fixture->construct.Store(binding);
    ReadProperty(context, block, U"XRange", fixture->xRange);
    ReadProperty(context, block, U"YRange", fixture->yRange);
    ReadProperty(context, block, U"ZRange", fixture->zRange);
    ReadProperty(context, block, U"XOrigin", fixture->xOrigin);
    ReadProperty(context, block, U"YOrigin", fixture->yOrigin);
    ReadProperty(context, block, U"ZOrigin", fixture->zOrigin);
    // In block trees the rotation goes by the name Alpha. These keys are part of the format and
    // don't follow the names of the members.
    ReadProperty(context, block, U"AlphaRange", fixture->rotationRange);
    ReadProperty(context, block, U"AlphaOrigin", fixture->rotationOrigin);
    return Complete(context, std::move(fixture));
}

// The common end of both ways of reading. Only a fixture that CompleteFixture returns is entered
// in the context, under its identity. The entry is a bare pointer: the caller owns the fixture and
// must keep it alive while the context uses the entry.
std::unique_ptr<Object> MotionFixture::Complete(ProjectDeserializationContext& context,
                                                std::unique_ptr<MotionFixture> fixture) {
    std::unique_ptr<Object> completed = CompleteFixture(context, std::move(fixture));
    if (completed)
        context.motionFixtures.emplace(completed->GetIdentity(), completed.get());
    return completed;
}

} // namespace Model::Base
