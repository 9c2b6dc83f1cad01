/*
 * Runs a lighting fixture within a project: it shapes the bodies, hangs a mirror or yoke on it,
 * turns feature values into control requests, and copies, aims, measures and loads it. Changes
 * arrive through PropertyChanged and ChildItemPropertyChanged, which bring derived state up to
 * date and, while attached, drive UpdateMechanics, beams_ and further notices. Requests run
 * through RequestFeatureInGroup, with lasting values kept in features. An accessory points back to
 * its carrier through host and leaves beam updates to it. After copying or loading, CompleteParts
 * must run, since shapes and part matrices are derived.
 */
#include "Model/Base/Fixtures/LightingFixture.h"

#include "Model/Base/Fixtures/FeatureDefinition.h"
#include "Model/Base/Fixtures/LightingFixtureAim.h"
#include "Model/Base/Fixtures/LightingFixtureFeatureAccess.h"
#include "Model/Base/Fixtures/LightingFixtureMechanics.h"
#include "Model/Base/Fixtures/LightingFixturePlan.h"
#include "Model/Base/Fixtures/LightingFixtureRecord.h"
#include "Model/Base/Fixtures/OldLightingFixtureReader.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"

#include <algorithm>
#include <functional>

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

LightingFixtureAccessoryBody::Kind GetBodyKind(LightingFixture::AccessoryTypes accessory) {
    using Kind = LightingFixtureAccessoryBody::Kind;
    switch (accessory) {
    case LightingFixture::AccessoryTypes::TopHat:
        return Kind::TopHat;
    case LightingFixture::AccessoryTypes::HalfTopHat:
        return Kind::HalfTopHat;
    case LightingFixture::AccessoryTypes::Snoot:
        return Kind::Snoot;
    case LightingFixture::AccessoryTypes::BarnDoors:
        return Kind::BarnDoors;
    case LightingFixture::AccessoryTypes::FlaredHood:
        return Kind::FlaredHood;
    // Whatever has no body of its own ends here, so UpdateAccessoryBody can pass on the external
    // accessory without a test.
    default:
        return Kind::None;
    }
}

/// From -1 to 1 over what the limits leave of the range.
float GetAngleWithinLimits(float value, float range, float limitStart, float limitEnd) {
    // Without a range there is nothing to turn, and the divisions below would be by zero.
    if (range == 0)
        return 0;
    const float start = limitStart / range;
    const float end = limitEnd / range;
    // The limits are cut from the two ends of the range. With a range of 540, a start limit of 54
    // and an end limit of 108, start is 0.1 and end 0.2: value -1 gives -216, value 1 gives 162,
    // and value 0 gives -27, the middle of what is left.
    return ((1 - end - start) * (value + 1) + 2 * start - 1) * range / 2;
}

/// Without a step for undo, and without a notice when nothing changes.
template <typename T>
bool SetIfChanged(DocumentProperty<T>& property, const T& value) {
    if (property.Get() == value)
        return false;
    property.Set(value, false);
    return true;
}

} // namespace

LightingFixture::LightingFixture(Project* project, FixtureTypes type)
    : Fixture(FixtureKind::Lighting, OnPlots::Movable, project, TypeValue::LightingFixture), type_(type) {
    // The place of an annotation in the array is also its Index, so the two must stay in step.
    for (uint8_t i = 0; i < annotations.size(); ++i)
        annotations[i].Store(
            std::make_unique<FixtureAnnotation>(*this, static_cast<FixtureAnnotation::Index>(i)));
}

// Fixtures are made here and not by the constructor alone, because GetBodyBounds and EmitGeometry
// use the accessory body without a null test. Only a moving head starts with affectsLight off.
std::unique_ptr<LightingFixture> LightingFixture::Create(Project* project, FixtureTypes type) {
    std::unique_ptr<LightingFixture> fixture(new LightingFixture(project, type));
    fixture->accessoryBody.Store(std::make_unique<LightingFixtureAccessoryBody>(project));
    fixture->affectsLight.Store(type != FixtureTypes::MovingHead);
    return fixture;
}

// What hangs on what

DocumentNodeProperty<LightingFixture>* LightingFixture::FindMount(FixtureTypes accessory) {
    // The result is the property an accessory of this type would be stored in, or null if it can't
    // be hung here. A mirror goes on a conventional fixture or a moving head, a yoke on a
    // conventional one only, and the definition must accept it in both cases.
    const bool isConventional = type_ == FixtureTypes::Conventional;
    if (accessory == FixtureTypes::FrontMountMirror && definition.acceptsFrontMount)
        return isConventional || type_ == FixtureTypes::MovingHead ? &frontMount : nullptr;
    return accessory == FixtureTypes::MovingYoke && definition.acceptsYoke && isConventional ? &yoke
                                                                                             : nullptr;
}

LightingFixtureOptics* LightingFixture::GetActiveOptics() const {
    return GetMainLightSource() ? GetMainLightSource()->GetActiveOptics() : nullptr;
}

LightingFixturePart* LightingFixture::FindMountPart() const {
    if (!definition.acceptsFrontMount)
        return nullptr;
    // The mount is the part of the one light source that isn't a glow. With two such sources there
    // is no telling which beam the accessory belongs to, so the result is null, as it is with
    // none.
    const LightingFixtureLightSource* found = nullptr;
    for (const LightingFixtureLightSource* const source : lightSources) {
        if (source->kind == LightingFixtureLightSource::Kind::Glow)
            continue;
        if (found)
            return nullptr;
        found = source;
    }
    return found ? parts.At(found->partIndex) : nullptr;
}

float LightingFixture::MapPanControl(float value, float range) const {
    const float angle = GetAngleWithinLimits(value, range, limitPanStart.Get(), limitPanEnd.Get());
    return ((invertPan.Get() ? -angle : angle) + definition.panTrim) * (definition.panInverse ? 1 : -1);
}

float LightingFixture::MapTiltControl(float value, float range) const {
    const float angle = GetAngleWithinLimits(value, range, limitTiltStart.Get(), limitTiltEnd.Get());
    return ((invertTilt.Get() ? -angle : angle) + definition.tiltTrim) * (definition.tiltInverse ? -1 : 1);
}

void LightingFixture::UpdatePartRestTransforms() {
    using AxisKind = LightingFixturePart::AxisKind;
    // At rest the controls stand at 0, which needn't be an angle of 0: uneven limits and the trim
    // shift it. Tilt goes in with its sign turned, and a joint on neither axis stays at 0.
    const auto getAngle = [this](const LightingFixturePart::Joint& joint) {
        return joint.axis == AxisKind::Pan    ? MapPanControl(0, joint.range)
               : joint.axis == AxisKind::Tilt ? -MapTiltControl(0, joint.range)
                                              : 0;
    };
    for (uint32_t i = 0; i < parts.GetCount(); ++i) {
        // A parent index of -1 marks a root. Parts that hang on another one are placed by way of
        // their root, so they are passed over here.
        if (parts.At(i)->joint.parentIndex == -1)
            LightingFixturePart::PlaceChildren(parts, static_cast<int32_t>(i), {}, getAngle,
                                               [](LightingFixturePart& part, const Matrix4f& matrix) {
                                                   SetIfChanged(part.restTransformation, matrix);
                                               });
    }
}

// Places the parts of an accessory by the geometry of its carrier. It runs when host changes and
// again from the carrier's CompleteParts, by which time the carrier's rest matrices must be
// current, as HangOn copies them. A mirror whose carrier has no single mount part keeps the
// matrices it had.
void LightingFixture::FollowHost() {
    const LightingFixture* const carrier = host.Get();
    if (!carrier)
        return;
    if (type_ == FixtureTypes::FrontMountMirror) {
        if (const LightingFixturePart* const mount = carrier->FindMountPart())
            HangOn(*mount);
    } else if (type_ == FixtureTypes::MovingYoke && parts.GetCount() == 2 &&
               parts.At(1)->joint.parentIndex == 0) {
        // The condition above makes these two reads possible: there are exactly two parts, a base
        // and the arms that hang on it.
        const LightingFixtureBody::Shape& base = parts.At(0)->body->GetShape();
        const LightingFixtureBody::Shape& arms = parts.At(1)->body->GetShape();
        // A base of length 0.1 with arms of length 0.5 and height 0.2 lifts the parts by 0.1 + 0.5
        // - 0.1 = 0.5.
        const Matrix4f above = Matrix4f::CreateTranslation(0, base.length + arms.length - arms.height / 2, 0);
        for (LightingFixturePart* const part : parts)
            SetIfChanged(part->mountingTransformation, above);
    }
}

// The offset to the aperture goes into the mounting matrix, while the rest and moving matrices are
// taken over unchanged from the mount, so the accessory starts out in the same pose as the part
// that carries it.
void LightingFixture::HangOn(const LightingFixturePart& mount) {
    const Matrix4f toAperture = Matrix4f::CreateTranslation(mount.body->GetAperturePoint());
    for (LightingFixturePart* const part : parts) {
        SetIfChanged(part->mountingTransformation, toAperture);
        SetIfChanged(part->restTransformation, mount.restTransformation.Get());
        SetIfChanged(part->movingTransformation, mount.movingTransformation.Get());
    }
}

// Runs when the yoke place has become empty. Moving matrices would otherwise keep their last
// values, so they are set back on the fixture's own parts, on the accessory body and on the parts
// of a mirror that is still mounted.
void LightingFixture::ReleaseFromYoke() {
    for (LightingFixturePart* const part : parts)
        SetIfChanged(part->movingTransformation, Matrix4f());
    SetIfChanged(yokeTransformation, Matrix4f());
    if (!frontMount.Get())
        return;
    for (LightingFixturePart* const part : frontMount->parts)
        SetIfChanged(part->movingTransformation, Matrix4f());
}

void LightingFixture::UpdateAccessoryBody() {
    // Only a conventional fixture with a single part gets a shape here; for others the accessory
    // body stays as it was. The test of the count also makes the read of part 0 below possible.
    if (type_ != FixtureTypes::Conventional || parts.GetCount() != 1 || !accessoryBody.Get())
        return;
    const LightingFixtureBody& body = *parts.At(0)->body.Get();
    const LightingFixtureBody::Shape& form = body.GetShape();
    // Width and height both start as the aperture width, which suits a round opening. Barn doors
    // on an oblong box are narrowed afterwards.
    LightingFixtureAccessoryBody::Shape shape{.kind = GetBodyKind(externalAccessory.Get()),
                                              .color = form.color,
                                              .offset = body.GetAperturePoint(),
                                              .width = form.apertureWidth,
                                              .height = form.apertureWidth};
    if (shape.kind == LightingFixtureAccessoryBody::Kind::BarnDoors)
        AdjustBarnDoors(form, shape);
    accessoryBody->SetShape(shape);
}

void LightingFixture::AdjustBarnDoors(const LightingFixtureBody::Shape& form,
                                      LightingFixtureAccessoryBody::Shape& shape) const {
    // All three conditions are needed to treat the opening as oblong. The count is tested before
    // the main light source is read, so a fixture without sources doesn't get that far.
    const bool isRectangular =
        form.kind == LightingFixtureBody::Kind::Box && lightSources.GetCount() == 1 &&
        ApertureType::Get(GetMainLightSource()->apertureType).shape == ApertureType::OpeningShape::Rectangle;
    // The longer side keeps the aperture width and the other shrinks in proportion: a form 0.4
    // wide and 0.3 high with an aperture width of 0.3 gives doors 0.3 wide and 0.225 high.
    if (isRectangular && form.width > form.height)
        shape.height *= form.height / form.width;
    else if (isRectangular && form.width < form.height)
        shape.width *= form.width / form.height;
    const LightingFixtureOptics* const optics = GetActiveOptics();
    // The doors open to half the mean of the widest field, so 50 degrees give 25. Without active
    // optics they open to 35.
    shape.openAngle = optics ? optics->maximumField.GetMeanAngle() / 2 : 35;
    shape.rotation = features.framingRotation;
    // The leaves share the blade insertions with framing shutters, and so the same stored feature
    // moves them. Values beyond 0 to 1 are cut off for the drawing only; the stored ones stay.
    for (size_t i = 0; i < shape.leaves.size(); ++i)
        shape.leaves[i] = std::clamp(features.bladeInsertions[i], 0.0f, 1.0f);
}

void LightingFixture::UpdateLensBodies() {
    using Kind = LightingFixtureBody::Kind;
    for (uint32_t i = 0; i < parts.GetCount(); ++i) {
        const LightingFixtureBody& body = *parts.At(i)->body.Get();
        const LightingFixtureBody::Shape& form = body.GetShape();
        // Only these three long kinds get a lens shape here; the lens body of any other part is
        // left untouched.
        if (form.kind != Kind::Tube && form.kind != Kind::Batten && form.kind != Kind::FlatBatten)
            continue;
        // The first source on this part decides. A part may have none, and then there are no
        // optics either.
        const LightingFixtureLightSource* const source =
            lightSources.FindIf([i](const LightingFixtureLightSource& item) {
                return item.partIndex == static_cast<int32_t>(i);
            });
        const LightingFixtureOptics* const optics = source ? source->GetActiveOptics() : nullptr;
        // The angle comes from the active optics if there are any. Failing that, a tube gets the
        // full 360 degrees and the two batten kinds 0.
        parts.At(i)->lensBody->SetShape({.offset = body.GetAperturePoint().y,
                                         .diameter = form.width,
                                         .thickness = form.height / 2,
                                         .angle = optics                    ? optics->lensAngle
                                                  : form.kind == Kind::Tube ? 360.0f
                                                                            : 0});
    }
}

// Needs the light sources in place, since they decide whether an iris can be held. An iris that
// can't be is taken out without an undo step, and the stored iris value returns to 0 whenever no
// iris is left, so that it can't act on a later one.
void LightingFixture::ValidateIrisAccessory() {
    const LightingFixtureLightSource* const source = GetMainLightSource();
    const bool canHoldIris = type_ == FixtureTypes::Conventional && source &&
                             (source->kind == LightingFixtureLightSource::Kind::Light ||
                              ApertureType::Get(source->apertureType).holdsIris);
    if (internalAccessory.Get() == AccessoryTypes::Iris && !canHoldIris)
        internalAccessory.Set(AccessoryTypes::None, false);
    if (internalAccessory.Get() != AccessoryTypes::Iris)
        features.iris = 0;
}

// Takes ownership of the accessory; null just empties the place. The old accessory must lose its
// host while the place still owns it, because the last line replaces it.
void LightingFixture::MountAccessory(DocumentNodeProperty<LightingFixture>& place,
                                     std::unique_ptr<LightingFixture> accessory) {
    if (place.Get())
        place->host.Set(nullptr, false);
    // The host is stored before the accessory goes into its place, so that Attach finds it equal
    // to the owner and doesn't set it again.
    if (accessory)
        accessory->host.Store(this);
    place.Set(std::move(accessory), false);
}

// Mechanics

void LightingFixture::Update() {
    // A mirror or yoke has no beam update of its own and hands the call to its carrier. Without a
    // host it does nothing.
    if (type_ != FixtureTypes::FrontMountMirror && type_ != FixtureTypes::MovingYoke)
        beams_.Update();
    else if (host.Get())
        host.Get()->Update();
}

// The new definition is set before the frames are updated and before an update is requested, so
// both follow a description that matches the present parts and accessories.
void LightingFixture::UpdateMechanics() {
    SetDefinition(LightingFixtureMechanics::Describe(*this));
    beams_.UpdateFrames();
    RequestUpdate();
}

// The stored features come last: they are requested again once the definition is current and both
// the base class and LightingFixtureMechanics have started afresh. Asked for any earlier, they
// would be put to mechanics that are about to be reset.
void LightingFixture::ResetMechanics() {
    UpdateMechanics();
    Fixture::ResetMechanics();
    LightingFixtureMechanics::Start(*this);
    ApplyStoredFeatures();
}

void LightingFixture::MoveAccessoryBody(const Matrix4f& matrix) {
    // An equal matrix ends the call here, so a body that stands still sends no notices.
    if (yokeTransformation.Get() == matrix)
        return;
    // Store is paired with a notice sent by hand, so that propagate can be turned off for it.
    yokeTransformation.Store(matrix);
    PropertyChanged(YokeTransformationId, {.propagate = false});
}

// Changes

void LightingFixture::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    Fixture::Attach(owner, byUndo, reparentOnly);
    // The reference is lost when undo removes both together.
    if (owner->GetTypeValue() == TypeValue::LightingFixture && host.Get() != owner)
        host.Set(static_cast<LightingFixture*>(owner), false);
    // A mere change of parent keeps the stream binding it has; any other attachment binds the
    // stream anew, as Detach gave it up.
    if (!reparentOnly)
        mediaStreamBroker_.SetBinding(videoStream.Get());
    beams_.Invalidate();
    RequestUpdate();
}

// The empty binding lets go of the video stream while the fixture is out of the document. The
// videoStream property keeps its value, from which Attach can bind again.
void LightingFixture::Detach(bool byUndo) {
    Fixture::Detach(byUndo);
    mediaStreamBroker_.SetBinding({});
}

// Works in three steps. Derived state is updated first, mostly whether attached or not; then, if
// attached, ShowChange deals with mechanics and beams; last, after the base class has passed the
// change on, the notices that follow from it go out. Those who hear of the change therefore find
// the derived state already current.
void LightingFixture::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // What is derived comes back by itself when a change is undone.
    switch (propertyId) {
    case HostId:
        FollowHost();
        break;
    case FrontMountId:
        UpdateAccessoryBody();
        beams_.UpdateLightSources();
        break;
    case YokeId:
        if (!yoke.Get())
            ReleaseFromYoke();
        break;
    case DisplayTestCardId:
    case ThrowsLightId:
    case SpillLightingId:
        beams_.UpdateLightSources();
        break;
    case InternalAccessoryId:
        // Without an iris its value goes to 0, or the beam would stay narrowed by an accessory
        // that is gone.
        if (IsAttached() && internalAccessory.Get() != AccessoryTypes::Iris)
            RequestFeature(IrisFeature, 0, 0, false, nullptr);
        break;
    case ExternalAccessoryId:
        // The blades are taken out only if the fixture has no shutters of its own, because those
        // use the same insertions. This comes before UpdateAccessoryBody, which reads them.
        if (IsAttached() && externalAccessory.Get() != AccessoryTypes::BarnDoors &&
            definition.framingShutters == LightingFixtureDefinition::NoShutters)
            TakeOutBlades();
        UpdateAccessoryBody();
        beams_.UpdateLightSources();
        break;
    case VideoStreamId:
        if (IsAttached())
            mediaStreamBroker_.SetBinding(videoStream.Get());
        break;
    default:
        break;
    }
    if (IsAttached())
        ShowChange(propertyId);
    Fixture::PropertyChanged(propertyId, flags);
    if (IsAttached())
        AnnounceDerivedChanges(propertyId, flags);
}

void LightingFixture::ShowChange(uint32_t propertyId) {
    // An accessory has its light changed through its carrier, so the carrier's beams are the ones
    // to invalidate. UpdateMechanics below still runs on this fixture itself, as the definition is
    // its own.
    LightingFixture& mover = host.Get() ? *host.Get() : *this;
    switch (propertyId) {
    case FrontMountId:
    case YokeId:
    case SlotFramesId:
    case WheelsId:
    case ExternalAccessoryId:
        UpdateMechanics();
        break;
    case TransformationId:
    case RelativeTransformationId:
    case InternalAccessoryId:
        mover.RequestUpdate();
        break;
    default:
        // Only properties that bear on the light make the beams invalid; the transformations above
        // ask for an update without that.
        if (IsLightId(propertyId)) {
            mover.beams_.Invalidate();
            mover.RequestUpdate();
        }
        break;
    }
}

// The requests aren't temporary, so the stored values can go to 0 too and don't come back with
// ApplyStoredFeatures.
void LightingFixture::TakeOutBlades() {
    for (uint32_t i = 0; i < features.bladeInsertions.size(); ++i)
        RequestFeature(BladeInsertionFeature, i, 0, false, nullptr);
    RequestFeature(FramingRotationFeature, 0, 0, false, nullptr);
}

// Runs after the base class has handled the change. It calls PropertyChanged again with other ids,
// which is why a case added here must not lead back to the id it came from.
void LightingFixture::AnnounceDerivedChanges(uint32_t propertyId, ChangeFlags flags) {
    switch (propertyId) {
    case PartsId:
        AnnounceNewShape(flags);
        break;
    case TransformationId:
    case PlotTopTransformationId:
    case PlotFrontTransformationId:
    case PlotSectionTransformationId:
    case VisibilityChanged:
    case SceneMembershipChanged:
        // Accessories hear of a move, a change of visibility or a change of scene under the same
        // id, since they go where their carrier goes.
        ForEachAccessory([=](LightingFixture& accessory) { accessory.PropertyChanged(propertyId, flags); });
        break;
    case RelativeTransformationId:
        // The relative transformation is copied as a value and not just announced, so each
        // accessory holds its own.
        ForEachAccessory([this](LightingFixture& accessory) {
            accessory.SetRelativeTransformation(GetRelativeTransformation());
        });
        break;
    case ExternalAccessoryId:
        // An external accessory changes the drawing as well as the plan, hence the fall through;
        // the cases below change only the plan.
        PropertyChanged(DrawingChanged, flags);
        [[fallthrough]];
    case InternalAccessoryId:
    case PlotSymbolUseId:
    case PlotSymbolColorByFilterId:
    case PlotSymbolSnapId:
    case PlotSymbolShowOpticsId:
    case PlotSymbolShowWattageId:
        PropertyChanged(PlotAppearanceChanged, flags);
        break;
    default:
        break;
    }
}

// FollowPart runs before the base class passes the change on, and the fixture's own notices after
// it. Detached fixtures, such as a copy being put together, skip both and rely on CompleteParts.
void LightingFixture::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    if (IsAttached())
        FollowPart(propertyId);
    Fixture::ChildItemPropertyChanged(child, propertyId, flags);
    if (!IsAttached())
        return;
    switch (propertyId) {
    case LightingFixtureLightSource::ActiveOpticsId:
        PropertyChanged(PlotAppearanceChanged, flags);
        break;
    case PlotSymbolId:
        PropertyChanged(SymbolLabelsChanged, flags);
        break;
    case FrameList::FramesId:
    case Gobo::NameId:
        PropertyChanged(SlotFramesChanged, flags);
        break;
    case Body::ModelId:
        AnnounceNewShape(flags);
        break;
    default:
        break;
    }
}

void LightingFixture::FollowPart(uint32_t propertyId) {
    switch (propertyId) {
    case LightingFixtureLightSource::ActiveOpticsId:
        // New optics can change the lens angle, the opening of the barn doors and the light
        // sources. The definition is described anew only after these.
        UpdateLensBodies();
        UpdateAccessoryBody(); // Barn doors open as far as the light goes.
        beams_.UpdateLightSources();
        UpdateMechanics();
        break;
    // A change anywhere in a frame, filter or gobo comes up here from the child, and each of them
    // can alter both the definition and the frames of the beams, which UpdateMechanics renews
    // together.
    case LightingFixtureWheel::FrameListId:
    case FrameList::FramesId:
    case FrameList::Frame::FilterId:
    case FrameList::Frame::GoboId:
    case Filter::ColorId:
    case Filter::HorizontalFrostId:
    case Filter::VerticalFrostId:
    case Gobo::TypeId:
    case Gobo::ImageId:
    case Gobo::FactorId:
    case Gobo::ProfileId:
        UpdateMechanics();
        break;
    default:
        break;
    }
}

void LightingFixture::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                                    ChangeFlags flags) {
    Fixture::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    // The notice has an id of its own, so a symbol changed on a referenced node isn't mistaken for
    // a change of this fixture's symbol.
    if (IsAttached() && propertyId == PlotSymbolId)
        PropertyChanged(HostSymbolChanged, flags);
}

// Copies

std::unique_ptr<Object> LightingFixture::Clone(Project& project) const {
    // The type is fixed at creation and isn't among the things copied, so the clone has to be made
    // with the right one.
    std::unique_ptr<LightingFixture> clone = Create(&project, type_);
    clone->CopyFrom(*this, CopyContent | CopyState);
    return clone;
}

void LightingFixture::CopyFrom(const Object& source, uint32_t flags) {
    // The lock spans the whole copy. The order inside it matters: CopyDefinition supplies the
    // light sources that CopySettings matches and the definition that CopyFrames and
    // CopyAccessoryTypes test against.
    const DocumentWriteTransactionLock transaction(GetDocument());
    Fixture::CopyFrom(source, flags);
    // From another kind of fixture only what the base class knows can be taken over.
    if (source.GetTypeValue() != TypeValue::LightingFixture)
        return;
    const auto& fixture = static_cast<const LightingFixture&>(source);
    if (flags & CopyContent)
        CopyDefinition(fixture);
    if (flags & CopyState)
        CopySettings(fixture);
    CopyFrames(fixture, flags);
    CopyAccessoryTypes(fixture);
    LightingFixtureRecord::CopyPlotSettings(fixture, *this);
    for (size_t i = 0; i < annotations.size(); ++i)
        annotations[i]->CopyFrom(*fixture.annotations[i].Get(), flags);
    // The parts are new or their settings have changed, so the derived matrices and bodies are
    // made first and the mechanics are started on them afterwards.
    CompleteParts();
    ResetMechanics();
}

void LightingFixture::CopyDefinition(const LightingFixture& source) {
    // Clones a mounted accessory with all it carries, or gives null for an empty place, which
    // MountAccessory takes as an order to clear it. Clone of a lighting fixture returns one, so
    // the cast holds.
    const auto clone = [this](const DocumentNodeProperty<LightingFixture>& accessory) {
        std::unique_ptr<Object> copy = accessory.Get() ? accessory->Clone(*GetProject()) : nullptr;
        return std::unique_ptr<LightingFixture>(static_cast<LightingFixture*>(copy.release()));
    };
    definition = source.definition;
    parts.Clear();
    for (const LightingFixturePart* const part : source.parts)
        parts.AppendWithoutUndo(part->Clone(GetProject()));
    lightSources.Clear();
    for (const LightingFixtureLightSource* const item : source.lightSources)
        lightSources.AppendWithoutUndo(item->Clone(GetProject()));
    MountAccessory(frontMount, clone(source.frontMount));
    MountAccessory(yoke, clone(source.yoke));
}

void LightingFixture::CopySettings(const LightingFixture& source) {
    features = source.features;
    LightingFixtureRecord::CopySettings(source, *this);
    // Without CopyContent the two fixtures may differ in their light sources, so only the places
    // both have are compared.
    const uint32_t count = std::min(lightSources.GetCount(), source.lightSources.GetCount());
    for (uint32_t i = 0; i < count; ++i) {
        const LightingFixtureOptics* const active = source.lightSources.At(i)->GetActiveOptics();
        if (!active)
            continue;
        const auto isSame = [active](const LightingFixtureOptics& item) {
            return item.libraryIdentity == active->libraryIdentity;
        };
        const DocumentNodeList<LightingFixtureOptics>& choice = lightSources.At(i)->optics;
        // Those of old projects have no identity: the place counts first.
        const LightingFixtureOptics* same = choice.At(source.lightSources.At(i)->optics.IndexOf(active));
        // Suppose the source uses its optics at place 2. If place 2 here has the same identity, it
        // is chosen; if that identity sits at place 0 instead, 0 is chosen. With no match the
        // present choice stays.
        if (!same || !isSame(*same))
            same = choice.FindIf(isSame);
        if (same)
            lightSources.At(i)->activeOptics.Set(static_cast<int32_t>(choice.IndexOf(same)), false);
    }
}

void LightingFixture::CopyFrames(const LightingFixture& source, uint32_t flags) {
    // The slot takes only the kinds of frame that this fixture's definition has room for, which
    // may be fewer than the source holds.
    const FrameList::Contents allowed{.filters = definition.hasFilterSlot, .gobos = definition.hasGoboSlot};
    slotFrames.Set(source.slotFrames.Get() ? source.slotFrames->Clone(GetProject(), allowed) : nullptr,
                   false);
    if (flags & CopyContent) {
        wheels.Clear();
        for (const LightingFixtureWheel* const wheel : source.wheels)
            wheels.AppendWithoutUndo(wheel->Clone(GetProject()));
    }
    // Wheels are matched by place alone, which means something only between fixtures with the same
    // library identifier.
    if (!(flags & CopyState) || libraryIdentifier != source.libraryIdentifier)
        return;
    const uint32_t count = std::min(wheels.GetCount(), source.wheels.GetCount());
    for (uint32_t i = 0; i < count; ++i) {
        const FrameList* const theirs = source.wheels.At(i)->frameList.Get();
        const FrameList* const ours = wheels.At(i)->frameList.Get();
        // A list is replaced only if both stem from the same original and yet differ in identity.
        // Equal identities need no copy, and a list of another origin doesn't belong on this
        // wheel.
        if (ours && theirs && ours->originalIdentity == theirs->originalIdentity &&
            ours->GetIdentity() != theirs->GetIdentity())
            wheels.At(i)->frameList.Set(theirs->Clone(GetProject(), {}), false);
    }
}

void LightingFixture::CopyAccessoryTypes(const LightingFixture& source) {
    const bool isConventional = type_ == FixtureTypes::Conventional;
    // Only a conventional fixture takes over accessories; on the other types both kinds become
    // None.
    AccessoryTypes external = isConventional ? source.externalAccessory.Get() : AccessoryTypes::None;
    // Barn doors and framing shutters would both be driven by the same blade insertions, so a
    // fixture with shutters doesn't get the doors.
    if (external == AccessoryTypes::BarnDoors &&
        definition.framingShutters != LightingFixtureDefinition::NoShutters)
        external = AccessoryTypes::None;
    internalAccessory.Set(isConventional ? source.internalAccessory.Get() : AccessoryTypes::None, false);
    externalAccessory.Set(external, false);
    // Comes last, as the iris just copied may not suit the light sources here.
    ValidateIrisAccessory();
}

// The order counts: accessories copy the rest matrices of the mount, so these are worked out
// before FollowHost, and the beams are rebuilt when everything has its place.
void LightingFixture::CompleteParts() {
    UpdatePartRestTransforms();
    UpdateLensBodies();
    UpdateAccessoryBody();
    ForEachAccessory([](LightingFixture& accessory) { accessory.FollowHost(); });
    beams_.Rebuild();
}

void LightingFixture::SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) {
    // The annotations are selected along with the fixture only on a cascade, and they don't carry
    // it further.
    if (cascade) {
        for (const auto& annotation : annotations)
            annotation->SetSelected(context, state, false);
    }
    Fixture::SetSelected(context, state, cascade);
}

// Geometry

void LightingFixture::Transform(PlotSpace space, const Matrix4f& matrix, TransformMode mode, bool undo) {
    // While it hangs on a host, a fixture can't be moved by itself; the call is dropped without an
    // error. ResetPlotTransformation keeps to the same rule.
    if (!host.Get())
        Fixture::Transform(space, matrix, mode, undo);
}

void LightingFixture::ResetPlotTransformation(PlotSpace space, bool undo) {
    if (!host.Get())
        Fixture::ResetPlotTransformation(space, undo);
}

bool LightingFixture::IsDrawnAsSymbol(PlotView view) const {
    // Without a symbol, or outside a plot view, the bodies are drawn. Otherwise the use decides:
    // in all views, or in the top view alone.
    if (!plotSymbol.Get() || view == PlotView::None)
        return false;
    return plotSymbolUse.Get() == PlotSymbol::ProjectionUsages::AllViews ||
           (plotSymbolUse.Get() == PlotSymbol::ProjectionUsages::TopView && view == PlotView::Top);
}

Extent LightingFixture::GetBounds(const BoundsRequest& request) const {
    if (request.mode == BoundsMode::Plot && IsDrawnAsSymbol(request.view)) {
        Extent bounds = Fixture::GetBounds(request);
        // The power bolt can stand beside the symbol, so its bounds are added. It is placed by its
        // own matrix first, then the symbol's, then that of the request.
        if (const std::optional<Matrix4f> bolt = LightingFixturePlan(*this).GetPowerBoltMatrix(request.style))
            bounds.Include(GetServices().modelResources->GetPowerBolt().GetBounds(
                0, *bolt * GetSymbolMatrix(request.view, request.style) * request.matrix));
        return bounds;
    }
    Matrix4f matrix = GetPlotTransformation(request.view, request.mode, true);
    // The relative transformation is applied on top of the fixture's place only in this mode,
    // before the matrix of the request.
    if (request.mode == BoundsMode::Moved)
        matrix.Multiply(GetRelativeTransformation());
    return GetBodyBounds(matrix * request.matrix);
}

Extent LightingFixture::GetBodyBounds(const Matrix4f& matrix) const {
    // Covers the fixture's own parts and accessory body. A mounted mirror or yoke is a fixture of
    // its own and isn't included.
    Extent bounds;
    for (const LightingFixturePart* const part : parts)
        bounds.Include(part->body->GetBounds(part->GetPlace() * matrix));
    bounds.Include(accessoryBody->GetBounds(yokeTransformation.Get() * matrix));
    return bounds;
}

void LightingFixture::EmitGeometry(GeometrySink& sink) const {
    for (const LightingFixturePart* const part : parts) {
        part->body->EmitGeometry(part->GetPlace(), sink);
        part->lensBody->EmitGeometry(part->GetPlace(), sink);
    }
    accessoryBody->EmitGeometry(yokeTransformation.Get(), sink);
}

float LightingFixture::GetRating() const {
    // Adds the rating of the active optics of each source to that of the base class: 50 watts and
    // two sources of 575 make 1200. Sources without active optics add nothing.
    float watts = Fixture::GetRating();
    for (const LightingFixtureLightSource* const lightSource : lightSources) {
        if (const LightingFixtureOptics* const active = lightSource->GetActiveOptics())
            watts += static_cast<float>(active->rating);
    }
    return watts;
}

// Visitors

void LightingFixture::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitLightingFixture(*this);
}

void LightingFixture::AcceptParts(ProjectVisitor& visitor) {
    Fixture::AcceptParts(visitor);
    // Frames and wheels are for visitors that want everything and whose filter this fixture
    // passes.
    if (visitor.scope == ProjectVisitor::Scope::Everything && Matches(visitor.filterMode)) {
        if (slotFrames.Get())
            slotFrames->Accept(visitor);
        wheels.ForEach([&visitor](LightingFixtureWheel& wheel) {
            visitor.VisitLightingFixtureWheel(wheel);
            if (wheel.frameList.Get())
                wheel.frameList->Accept(visitor);
        });
    }
    if (visitor.scope != ProjectVisitor::Scope::Nothing) {
        for (const auto& annotation : annotations)
            annotation->Accept(visitor);
    }
    // Accessories are visited whatever the scope; each applies the scope to its own parts in turn.
    if (frontMount.Get())
        frontMount->Accept(visitor);
    if (yoke.Get())
        yoke->Accept(visitor);
}

void LightingFixture::VisitParts(Visitor& visitor) {
    for (const auto& annotation : annotations)
        visitor.VisitObject(*annotation.Get());
    if (frontMount.Get())
        visitor.VisitObject(*frontMount.Get());
    if (yoke.Get())
        visitor.VisitObject(*yoke.Get());
}

// Features

uint32_t LightingFixture::GetFeatureMaxIndex(uint32_t feature) const {
    // A count of 0 gives index 0, where subtracting from the unsigned number would wrap round to a
    // huge one.
    const auto getLast = [](uint32_t count) { return count ? count - 1 : 0; };
    // Relies on the order of the feature numbers: all from CellLevelFeature to Emitter8Feature
    // count per cell, so 12 cells give a last index of 11. A feature put between them would be
    // counted so too.
    if (CellLevelFeature <= feature && feature <= Emitter8Feature)
        return getLast(definition.cellCount);
    return feature == ZoomFeature || feature == ZoomAngleFeature ? getLast(lightSources.GetCount()) : 0;
}

std::optional<Core::Types::Color> LightingFixture::GetFeatureColor(uint32_t feature) const {
    if (!GetMainLightSource())
        return std::nullopt;
    return GetEmitterColor(feature, GetMainLightSource()->auxiliaryColors);
}

std::optional<float> LightingFixture::GetFeatureValue(uint32_t feature, uint32_t index) const {
    const LightingFixtureFeatureAccess access(*this);
    switch (feature) {
    case SlotFramesAngleFeature:
        return features.slotFramesAngle;
    case ZoomAngleFeature:
        // The zoom can be read without a test, because the branch for ZoomFeature below returns a
        // value in every case.
        return access.GetZoomAngle(index, *GetFeatureValue(ZoomFeature, index));
    case ZoomFeature: {
        const LightingFixtureLightSource* const source = lightSources.At(index);
        if (!source || !source->GetActiveOptics())
            return 1;
        const uint32_t cell = access.GetZoomCell(index);
        // Cells count from 1 here and 0 stands for none, hence the step back by one for the base
        // class, which counts from 0.
        return cell ? Fixture::GetFeatureValue(ZoomFeature, cell - 1).value_or(0) : 0;
    }
    default:
        return Fixture::GetFeatureValue(feature, index);
    }
}

float LightingFixture::Orient(uint32_t feature, uint8_t group, uint32_t index, float value) const {
    // An inverted control turns 0.3 into 0.7. Doing it twice gives the first value back, which
    // ApplyStoredFeatures depends on.
    return LightingFixtureFeatureAccess(*this).IsInverted(feature, group, index) ? 1 - value : value;
}

bool LightingFixture::RequestFeature(uint32_t feature, uint32_t index, float value, bool isTemporary,
                                     DmxUniverseFeedbackBuffer* sink) {
    return RequestFeatureInGroup(feature, 0, index, value, isTemporary, sink);
}

bool LightingFixture::RequestFeatureInGroup(uint32_t feature, uint8_t group, uint32_t index, float value,
                                            bool isTemporary, DmxUniverseFeedbackBuffer* sink) {
    const LightingFixtureFeatureAccess access(*this);
    if (feature == ZoomAngleFeature) {
        // An angle is turned into a zoom value and sent round again as ZoomFeature, so it isn't
        // stored as an angle. If no zoom belongs to it, the request fails.
        const std::optional<float> zoom = access.GetZoom(index, value);
        return zoom && RequestFeature(ZoomFeature, index, *zoom, isTemporary, sink);
    }
    value = Orient(feature, group, index, value); // Projects store it so, too.
    float* const stored = features.Find(feature, index);
    // Keeps a value only if the feature has a place in features and the request is meant to last.
    // It is handed on to ApplyControlRequest instead of being run at once.
    const auto keepValue = [&] {
        if (!stored || isTemporary)
            return;
        *stored = value;
        if (feature == BladeInsertionFeature || feature == FramingRotationFeature)
            UpdateAccessoryBody(); // The barn doors.
    };
    // The angle of the slot frames has no control behind it: it is stored and the frames are
    // updated directly. A temporary request therefore changes nothing in features.
    if (feature == SlotFramesAngleFeature) {
        keepValue();
        beams_.UpdateFrames();
        RequestUpdate();
        return true;
    }
    const auto steps = access.GetSteps(feature, group, index, value, sink);
    // One feature may need several steps. With none the fixture can't carry out the request,
    // keepValue isn't handed on, and the result is false.
    for (const LightingFixtureFeatureAccess::Step& step : steps)
        ApplyControlRequest(step.request, step.value, sink, std::ref(keepValue));
    return !steps.empty();
}

/// After a reset most of them are at 0 already.
void LightingFixture::ApplyStoredFeatures() {
    for (const FeatureDefinition& definition : FeatureDefinition::GetAll()) {
        if (!definition.getStored || !definition.type)
            continue;
        const std::span<const float> values = definition.getStored(features);
        // Zoom and focus are set by the reset to something that needn't be 0, so they are
        // requested even if 0 is stored.
        const bool isSetByReset = definition.feature == ZoomFeature || definition.feature == FocusFeature;
        for (uint32_t i = 0; i < values.size(); ++i)
            if (values[i] != 0 || isSetByReset)
                RequestFeature(definition.feature, i, Orient(definition.feature, 0, i, values[i]), true,
                               nullptr);
    }
}

float LightingFixture::GetCommandValue(const FixtureControllerParameter::Command& command,
                                       uint32_t level) const {
    return LightingFixtureFeatureAccess(*this).GetCommandValue(command, level);
}

RealTime::ControlResult LightingFixture::ApplyControl(RealTime::MechanicalHandlerLock& lock,
                                                      const RealTime::ControlRequest& request, float value) {
    const LightingFixtureOptics* const optics = GetActiveOptics();
    // The zoom value passes through the curve of the active optics before the base class applies
    // it; other requests go through as they are.
    if (request.type == RealTime::ControlRequest::Zoom && optics)
        value = optics->zoomCurve.GetOutput(value);
    return Fixture::ApplyControl(lock, request, value);
}

void LightingFixture::ReapplyDmx() {
    Fixture::ReapplyDmx();
    RequestUpdate();
}

void LightingFixture::RecreateVideoStreams() {
    mediaStreamBroker_.Connect();
}

void LightingFixture::AimAtPoint(const Vector3f& point, bool isTemporary, DmxUniverseFeedbackBuffer* sink) {
    const auto canMove = [](const LightingFixture* accessory) {
        return accessory && (accessory->definition.panRange != 0 || accessory->definition.tiltRange != 0);
    };
    if (type_ == FixtureTypes::Conventional) {
        // On a conventional fixture an accessory that can pan or tilt does the aiming, the yoke
        // before the mirror, and the fixture itself stays where it is.
        for (LightingFixture* const accessory : {yoke.Get(), frontMount.Get()}) {
            if (canMove(accessory)) {
                accessory->AimAtPoint(point, isTemporary, sink);
                return;
            }
        }
        // Nothing can move, so the fixture is placed anew. The lock holds the moves of fixture,
        // mirror and yoke together, and all get the same place. A temporary aim leaves no undo
        // step.
        const DocumentWriteTransactionLock transaction(GetDocument());
        const Matrix4f place = LightingFixtureAim::FindPlace(*this, point);
        for (LightingFixture* const part : {this, frontMount.Get(), yoke.Get()}) {
            if (part)
                part->SetTransformation(place, !isTemporary);
        }
        return;
    }
    const std::optional<LightingFixtureAim::Axes> axes = LightingFixtureAim::FindAxes(*this, point);
    if (!axes)
        return;
    // Either axis may be missing, and the other is still used.
    if (axes->pan)
        RequestFeature(PanFeature, 0, *axes->pan, isTemporary, sink);
    if (axes->tilt)
        RequestFeature(TiltFeature, 0, *axes->tilt, isTemporary, sink);
    // A position is noted only for a full pair of axes and only if there is a buffer to take it.
    if (sink && axes->pan && axes->tilt)
        NotePosition(*axes->pan, *axes->tilt, *sink);
}

void LightingFixture::NotePosition(float pan, float tilt, DmxUniverseFeedbackBuffer& sink) const {
    // Maps -1 to 0, 0 to 32767 and 1 to 65535; the fraction is cut off. The value must lie within
    // -1 to 1, as anything beyond doesn't fit into 16 bits.
    const auto toWord = [](float value) { return static_cast<uint16_t>(value / 2 * 65535 + 32767.5f); };
    using Parameter = FixtureControllerParameter;
    const auto isCoarsePan = [](const Parameter& parameter) {
        return parameter.resolution == Parameter::Resolution::Single &&
               std::ranges::any_of(parameter.commands, [](const Parameter::Command& command) {
                   return command.type == RealTime::ControlRequest::Pan;
               });
    };
    // A single active mode with pan in single resolution makes the whole position coarse. Tilt
    // isn't looked at, and controllers without an active mode are passed over.
    const bool isCoarse = std::ranges::any_of(controllers, [&](const auto* controller) {
        const FixtureControllerMode* const mode = controller->GetActiveMode();
        return mode && std::ranges::any_of(mode->parameters, isCoarsePan);
    });
    sink.AddPosition(
        {.channel = channel.Get(), .pan = toWord(pan), .tilt = toWord(tilt), .isFine = !isCoarse});
}

// Plans

LightingFixture::AnnotationData LightingFixture::GetAnnotationData() const {
    return LightingFixturePlan(*this).Describe(Fixture::GetAnnotationData());
}

float LightingFixture::SnapPlotAngle(float angle) const {
    return LightingFixturePlan(*this).SnapAngle(angle);
}

LabelDrawing LightingFixture::GetSymbolTexts(const BoundsRequest& request) const {
    return LightingFixturePlan(*this).GetSymbolTexts(request);
}

// Records

void LightingFixture::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeKind(context, writer);
    // The type comes straight after the kind and before the fields, because Deserialize has to
    // know it to create the fixture at all. Any change of order here must be made there as well.
    writer.Write<FixtureTypes>(type_);
    SerializeFields(context, writer);
    LightingFixtureRecord::Serialize(*this, context, writer);
}

std::unique_ptr<Object> LightingFixture::Deserialize(ProjectDeserializationContext& context,
                                                     Core::IO::StreamReader& reader, Project& project) {
    std::unique_ptr<LightingFixture> fixture = Create(&project, reader.Read<FixtureTypes>());
    fixture->DeserializeFields(context, reader);
    LightingFixtureRecord::Deserialize(*fixture, context, reader);
    // A failed read is noted in the context, which makes Complete return null and drop the
    // half-read fixture.
    if (reader.IsFailed())
        context.SetFailure({});
    return Complete(context, std::move(fixture));
}

std::unique_ptr<Object> LightingFixture::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                              const Core::IO::BlockTree& block,
                                                              Project& project) {
    // A block of another name isn't an error: null comes back and the context isn't marked as
    // failed.
    if (block.GetName() != U"LightingFixture")
        return nullptr;
    return OldLightingFixtureReader(context, block, project).Read();
}

void LightingFixture::DeserializeNeighbours(ProjectDeserializationContext& context,
                                            const Core::IO::BlockTree& holder) {
    OldLightingFixtureReader::ReadNeighbours(context, holder, *this);
}

void LightingFixture::SetSlotFrames(std::unique_ptr<FrameList> frames) {
    // The list of the slot bears a fixed name, whatever it was called before. Null is allowed and
    // leaves the slot empty.
    if (frames)
        frames->name.Store(SlotFramesName);
    slotFrames.Store(std::move(frames));
}

void LightingFixture::TakeAccessory(ProjectDeserializationContext& context,
                                    DocumentNodeProperty<LightingFixture>& place,
                                    std::unique_ptr<Object> object) {
    // The type is tested before the cast below. A missing object or one of another type fails the
    // whole read, and the place keeps what it had.
    if (!object || object->GetTypeValue() != TypeValue::LightingFixture) {
        context.SetFailure({});
        return;
    }
    MountAccessory(place, std::unique_ptr<LightingFixture>(static_cast<LightingFixture*>(object.release())));
}

std::unique_ptr<Object> LightingFixture::Complete(ProjectDeserializationContext& context,
                                                  std::unique_ptr<LightingFixture> fixture) {
    if (context.IsFailed())
        return nullptr;
    // The iris is checked once the light sources have been read, and before CompleteParts rebuilds
    // the beams, so these don't start from an iris the fixture can't hold.
    fixture->ValidateIrisAccessory();
    fixture->CompleteParts();
    return CompleteFixture(context, std::move(fixture));
}

} // namespace Model::Base
