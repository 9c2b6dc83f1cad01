/*
 * Keeps an object's place, visibility, motion and plot offsets, and announces what follows from a
 * change to them. Reads prefer the state of a scene to the object's own properties, and writes go
 * to the current scene if the object takes part in scenes. Accessories leave their place to their
 * host. Changes pass through PropertyChanged, which announces the derived ones in turn, while
 * UpdateRiders keeps the motion taken from motion fixtures up to date. Records are read in the
 * order in which they are written, so both sides have to change together.
 */
#include "Model/Base/Scenery/Object.h"

#include "Core/SuperFastHash.h"
#include "Model/Base/Document/VisitedNode.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Scenery/Annotation.h"
#include "Model/Base/Scenery/SceneState.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// The first version that says the kind of a group, too; before, groups had a form of their own.
namespace Since {
constexpr uint32_t KindOfGroups = 2022000002;
constexpr uint32_t Location = 2022000020;
} // namespace Since

// One list serves copying, writing and reading, and its order is that of the record. Reordering it
// changes the stored format.
void ListPlotTransformations(const auto& fields) {
    fields(&Object::plotTopTransformation, &Object::plotFrontTransformation,
           &Object::plotSectionTransformation);
}

/// What follows the number on plans.
void ListTexts(const auto& fields) {
    // The same holds for this list: the location comes after the note, in versions that have one.
    fields(&Object::note);
    fields.Since(Since::Location, &Object::location);
}

/// A matrix that is no number equals itself here.
bool IsSame(const Matrix4f& a, const Matrix4f& b) {
    // Bits are compared, so 0 and -0 differ; at worst that announces a change where there is none.
    return std::memcmp(&a, &b, sizeof(Matrix4f)) == 0;
}

} // namespace

Object::Object(Kind kind, OnPlots onPlots, Project* project, uint32_t typeValue)
    : Selectable(project, typeValue), kind_(kind), onPlots_(onPlots) {}

Object::~Object() = default;

bool Object::IsOfSpecialKind() const {
    switch (kind_) {
    case Kind::Camera:
    case Kind::Smoke:
    case Kind::ReportItem:
    case Kind::FocusPlane:
    case Kind::ReflectionPlane:
    case Kind::EnvironmentImage:
        return true;
    default:
        return false;
    }
}

bool Object::IsLabelOrHandle() const {
    return kind_ == Kind::Annotation || kind_ == Kind::MeasureHandle || kind_ == Kind::SnapperHandle;
}

// Place and visibility

Object* Object::GetHost() const {
    DocumentNode* const owner = GetOwner();
    // A fixture owned directly by another fixture is its accessory. It has no place of its own:
    // transformations, plot offsets and the search for a motion fixture all start from the host.
    const bool isAccessory = owner && owner->GetTypeValue() == TypeValue::LightingFixture &&
                             GetTypeValue() == TypeValue::LightingFixture;
    return isAccessory ? static_cast<Object*>(owner) : nullptr;
}

// The owner that holds this object in place, or else the host; null ends the climb in
// GetIncludeInScenes.
const Object* Object::GetCarrier() const {
    const DocumentNode* const owner = GetOwner();
    return SceneStates::HoldsPartsInPlace(owner) ? static_cast<const Object*>(owner) : GetHost();
}

bool Object::GetIncludeInScenes() const {
    if (kind_ == Kind::Annotation)
        return false;
    // The outermost carrier decides for all that it holds. For a fixture in a group within another
    // group, the flag of the outer group counts and the other two are ignored.
    const Object* outermost = this;
    while (const Object* const carrier = outermost->GetCarrier())
        outermost = carrier;
    return outermost->includeInScenes.Get();
}

// Returns a reference into a property of this or another object, so copy it before changing any
// transformation. An annotation has the place of what it annotates, and an accessory that of its
// host; otherwise the scene's state comes before the object's own value.
const Matrix4f& Object::GetTransformation(const Scene* scene) const {
    if (kind_ == Kind::Annotation)
        return static_cast<const Annotation&>(*this).GetAnnotated().GetTransformation(scene);
    if (const Object* const host = GetHost())
        return host->GetTransformation(scene);
    const SceneState* const state = sceneStates.FindEffective(scene);
    return state ? state->transformation.Get() : transformation.Get();
}

// The object's own flag, without regard to what holds it; IsHidden adds that.
bool Object::GetHidden(const Scene* scene) const {
    const SceneState* const state = sceneStates.FindEffective(scene);
    return state ? state->hidden.Get() : hidden.Get();
}

bool Object::IsHidden(const Scene* scene) const {
    const Object* const carrier = GetCarrier();
    // Only groups and host fixtures pass their hiding on, and the recursion climbs through them.
    // In a hidden group, a visible object has GetHidden false but IsHidden true.
    const bool isMember = carrier && (carrier->GetTypeValue() == TypeValue::Group ||
                                      carrier->GetTypeValue() == TypeValue::LightingFixture);
    return (isMember && carrier->IsHidden(scene)) || GetHidden(scene);
}

void Object::SetTransformation(const Matrix4f& matrix, bool undo) {
    // An accessory can't be moved by itself; the call has no effect.
    if (GetHost())
        return;
    const DocumentWriteTransactionLock transaction(GetDocument());
    const Scene* const scene = sceneStates.GetCurrentScene();
    // Without a current scene, or for an object that scenes leave out, the matrix becomes the
    // object's own. Otherwise it goes to the state of the current scene.
    if (!scene || !GetIncludeInScenes()) {
        transformation.Set(matrix, undo);
        return;
    }
    const Matrix4f wanted = matrix; // It may be the state's own.
    sceneStates.SetTransformation(*scene, wanted, undo);
    sceneStates.KeepPlaceInOthers(wanted, undo);
}

// Chooses between scene and object as SetTransformation does, but accessories are not turned away:
// they can be hidden by themselves.
void Object::SetHidden(bool state, bool undo) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    const Scene* const scene = sceneStates.GetCurrentScene();
    if (scene && GetIncludeInScenes())
        sceneStates.SetHidden(*scene, state, undo);
    else
        hidden.Set(state, undo);
}

// The nearest location wins. An object without one, in a group at "Left" within a group at
// "Stage", is at "Left". The climb ends at the first owner that is no group.
String Object::GetLocation() const {
    const Object* object = this;
    while (object->location.Get().IsNullOrEmpty() && object->GetOwner() &&
           object->GetOwner()->GetTypeValue() == TypeValue::Group)
        object = static_cast<const Object*>(object->GetOwner());
    return object->location.Get().IsNullOrEmpty() ? String(U"") : object->location.Get();
}

// Motion

Object* Object::FindMotionFixture() const {
    // An accessory rides with its host. From there on the nearest group with a motion fixture
    // decides, and the result is null if none has one.
    const Object* object = GetHost() ? GetHost() : this;
    while (!object->motionFixture.Get() && object->GetOwner() &&
           object->GetOwner()->GetTypeValue() == TypeValue::Group)
        object = static_cast<const Object*>(object->GetOwner());
    return object->motionFixture.Get();
}

// Follows the chain of carriers until it ends or meets an object twice. This is also true for an
// object that merely rides on a ring: from A to B to C and back to B, it holds for A as well.
bool Object::IsInMotionFixtureCycle() const {
    std::vector<const Object*> met;
    for (const Object* object = this; object; object = object->FindMotionFixture()) {
        if (std::ranges::find(met, object) != met.end())
            return true;
        met.push_back(object);
    }
    return false;
}

void Object::UpdateRelativeTransformation() {
    const Object* const fixture = FindMotionFixture();
    Matrix4f matrix;
    // A ring of fixtures has no first one to start from, so whoever rides on it gets no motion at
    // all.
    if (fixture && !fixture->IsInMotionFixtureCycle()) {
        matrix = fixture->GetRelativeTransformation();
        // The fixture's own motion applies first, and then what its own carriers add.
        if (const Matrix4f* const motion = fixture->GetMotion())
            matrix.PreMultiply(*motion);
    }
    SetRelativeTransformation(matrix);
}

bool Object::SetRelativeTransformation(const Matrix4f& matrix) {
    // An equal matrix is not announced, so updates that change nothing stop here.
    if (IsSame(matrix, relativeTransformation_))
        return false;
    relativeTransformation_ = matrix;
    PropertyChanged(RelativeTransformationId, {.propagate = false});
    return true;
}

void Object::UpdateRiders() {
    // A ring of carriers that closes or opens moves whoever rides on any of them.
    std::vector<Object*> riders; // Nearly always none.
    // The property tells that the referrer is an object riding on this one. Leaving out this
    // object and those already listed is what ends the loop below in a ring.
    const auto addRider = [this, &riders](DocumentNode& referrer, uint32_t propertyId) {
        auto* const rider = propertyId == MotionFixtureId ? static_cast<Object*>(&referrer) : nullptr;
        if (rider && rider != this && std::ranges::find(riders, rider) == riders.end())
            riders.push_back(rider);
    };
    UpdateRelativeTransformation();
    ForEachReferrer(addRider);
    // The list grows while it is walked, so go by index: push_back would invalidate iterators. If
    // B rides on this object and C on B, the list starts as B and becomes B, C, and each is
    // updated after its carrier.
    for (size_t i = 0; i < riders.size(); ++i) {
        riders[i]->UpdateRelativeTransformation();
        riders[i]->ForEachReferrer(addRider);
    }
}

// Plots and transformations

DocumentProperty<Matrix4f>* Object::FindPlotTransformation(PlotSpace space) {
    // Accessories share the host's offsets, so a change made through one of them moves the host on
    // the plan, too.
    if (Object* const host = GetHost())
        return host->FindPlotTransformation(space);
    switch (space) {
    case PlotSpace::Top:
        return &plotTopTransformation;
    case PlotSpace::Front:
        return &plotFrontTransformation;
    case PlotSpace::Section:
        return &plotSectionTransformation;
    default:
        // The world has no offset; callers check for null.
        return nullptr;
    }
}

const Matrix4f& Object::GetPlotOffset(PlotView view) const {
    if (const Object* const host = GetHost())
        return host->GetPlotOffset(view);
    // Whatever is neither top nor front gets the section's offset, even no view at all, which
    // GetPlotTransformation sorts out beforehand.
    return view == PlotView::Top     ? plotTopTransformation.Get()
           : view == PlotView::Front ? plotFrontTransformation.Get()
                                     : plotSectionTransformation.Get();
}

Matrix4f Object::GetPlotTransformation(PlotView view, BoundsMode mode, bool usePlotOffsets,
                                       const Scene* scene) const {
    const Matrix4f& place = GetTransformation(scene);
    if (mode != BoundsMode::Plot || !usePlotOffsets || view == PlotView::None)
        return place;
    // Factors further right apply later. The offset works between the object's rotation and its
    // position, hence about the object itself: at (10, 0, 0), an offset by (0, 2, 0) shows it at
    // (10, 2, 0).
    return place.WithoutTranslation() * GetPlotOffset(view) *
           Matrix4f::CreateTranslation(place.GetTranslation());
}

void Object::Transform(PlotSpace space, const Matrix4f& matrix, TransformMode mode, bool undo) {
    // A copy, since setting the transformation may change what the reference points to.
    const Matrix4f place = GetTransformation();
    const Vector3f position = place.GetTranslation();
    const Matrix4f toPosition = Matrix4f::CreateTranslation(position);
    const Matrix4f fromPosition = Matrix4f::CreateTranslation(position * -1);
    // The way that the matrix takes one point, as a mere shift. If it turns (2, 0, 0) to (0, 2,
    // 0), the object moves by (-2, 2, 0) and keeps its orientation.
    const auto getMove = [&matrix](const Vector3f& point) {
        return Matrix4f::CreateTranslation(matrix.TransformPoint(point) - point);
    };
    if (space == PlotSpace::World) {
        if (mode == TransformMode::AboutOrigin)
            SetTransformation(place * matrix, undo);
        else if (mode == TransformMode::AboutObject)
            SetTransformation(place * fromPosition * matrix * toPosition, undo);
        else if (mode == TransformMode::PositionOnly)
            SetTransformation(place * getMove(position), undo);
        return;
    }
    DocumentProperty<Matrix4f>* const property = FindPlotTransformation(space);
    if (!property)
        return;
    // Offsets are relative to the object's position, which GetPlotTransformation adds last. To
    // work about the origin of the plan, the matrix is therefore wrapped in that position and its
    // inverse: the inverse cancels against the added position, and what remains is the old
    // placement times the matrix. About the object, the matrix simply goes before the offset.
    const Matrix4f offset = property->Get();
    if (mode == TransformMode::AboutOrigin)
        property->Set(offset * toPosition * matrix * fromPosition, undo);
    else if (mode == TransformMode::AboutObject)
        property->Set(matrix * offset, undo);
    else if (mode == TransformMode::PositionOnly)
        property->Set(offset * getMove(position + offset.GetTranslation()), undo);
}

void Object::ResetPlotTransformation(PlotSpace space, bool undo) {
    if (DocumentProperty<Matrix4f>* const property = FindPlotTransformation(space))
        property->Set({}, undo);
}

void Object::ResetPlotTransformations(bool undo) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    for (const PlotSpace space : {PlotSpace::Top, PlotSpace::Front, PlotSpace::Section})
        ResetPlotTransformation(space, undo);
}

// Selection and copies

void Object::SetSelected(const DocumentWriteTransactionLock&, bool state, bool) {
    // Selecting an object again renews its stamp, even though nothing else changes and no change
    // is announced.
    if (state && GetProject())
        selectionStamp = GetProject()->GetNextSelectionStamp();
    if (selected.Get() == state)
        return;
    selected.Store(state);
    PropertyChanged(SelectedId, {});
}

// Objects without a layer pass any filter.
bool Object::IsInFilterSet(const FilterSet& filterSet) const {
    return !layer.Get() || filterSet.Contains(*layer.Get());
}

// Classes that don't override this can't be cloned, so callers have to expect null.
std::unique_ptr<Object> Object::Clone(Project&) const {
    return nullptr;
}

void Object::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    if (flags & CopyIdentity)
        SetIdentity(source.GetIdentity());
    // Recorded even if the state is not copied.
    origin_ = source.GetIdentity();
    if (!(flags & CopyState))
        return;
    const auto fields = SetFields(source, *this);
    // The copy takes what the source shows at present, not its states in the scenes. The
    // transformation below is read the same way.
    hidden.Set(source.GetHidden(), false);
    fields(&Object::affectsLight);
    // Two objects of one project don't share a number.
    if (source.GetDocument() != GetDocument() || flags & CopyIdentity)
        fields(&Object::unit);
    ListTexts(fields);
    SetTransformation(source.GetTransformation(), false);
    ListPlotTransformations(fields);
    // References need a project to be looked up in, so a copy outside of a document goes without
    // them.
    if (GetDocument())
        CopyReferences(source);
}

void Object::CopyReferences(const Object& source) {
    if (source.GetDocument() == GetDocument()) {
        layer.Set(source.layer.Get(), false);
        motionFixture.Set(source.motionFixture.Get(), false);
        SetRelativeTransformation(source.GetRelativeTransformation());
        return;
    }
    // In another project the motion fixture is left behind. The layer is sought by its identity,
    // with the current drawing layer as a substitute; a source without a layer leaves the copy's
    // as it is.
    if (!source.layer.Get())
        return;
    Layer* const same = GetProject()->layers.Find(source.layer.Get()->GetIdentity());
    layer.Set(same ? same : GetProject()->currentDrawingLayer.Get(), false);
}

// Visitors

void Object::Accept(ProjectVisitor& visitor) {
    // A visitor may remove the object at any step, so each further step asks first whether it is
    // still there. Once it is gone, EndAccept is not called, and visitors can't count on an end
    // for each beginning.
    const VisitedNode visited(*this);
    BeginAccept(visitor);
    // The filter withholds the object itself but not its parts, which are visited either way.
    if (!visited.IsGone() && Matches(visitor.filterMode))
        VisitSelf(visitor);
    if (!visited.IsGone())
        AcceptParts(visitor);
    if (!visited.IsGone())
        EndAccept(visitor);
}

void Object::VisitParts(Visitor&) {}

void Object::BeginAccept(ProjectVisitor& visitor) {
    visitor.BeginObject(*this);
}

void Object::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitObject(*this);
}

void Object::AcceptParts(ProjectVisitor&) {}

void Object::EndAccept(ProjectVisitor& visitor) {
    visitor.EndObject(*this);
}

// Geometry

Matrix4f Object::GetBoundsMatrix(const BoundsRequest& request) const {
    const Matrix4f place = GetPlotTransformation(request.view, request.mode, true);
    // The motion comes after the object's place and before the matrix of the request, and only if
    // moved bounds are asked for.
    return request.mode == BoundsMode::Moved ? place * GetRelativeTransformation() * request.matrix
                                             : place * request.matrix;
}

Uuid Object::DeriveTypeIdentifier(const Uuid& space, const String& first, const String& second) {
    // The same space and strings give the same identifier anywhere, with nothing stored. The
    // second string continues the hash of the first, so their order counts.
    uint32_t hash = Core::SuperFastHashSeed;
    first.UpdateHash(hash);
    second.UpdateHash(hash);
    return Uuid::CreateNameBased(space, hash);
}

Extent Object::GetBounds(const BoundsRequest&) const {
    return {};
}

void Object::EmitGeometry(GeometrySink&) const {}

void Object::TransformMaterialMapping(const Matrix4f&, bool) {}

void Object::SetMaterialMappingTransformation(const Matrix4f&, bool, bool) {}

void Object::ResetMaterialMappingTransformation(bool) {}

std::vector<Matrix4f> Object::GetPicturePlaces(const MappingRegion*) const {
    return {};
}

// Notifications

void Object::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    // Comes first, since what follows depends on the new owner.
    Selectable::Attach(owner, byUndo, reparentOnly);
    // What the new owner changes for the object is undone with the move.
    if (reparentOnly && sceneStates.HasMembershipChanged())
        PropertyChanged(SceneMembershipChanged, {.recorded = !byUndo, .byUndo = byUndo});
    // Only now, after the comparison above; otherwise no move would ever count as a change. It is
    // the basis for the next move.
    sceneStates.RememberMembership();
    UpdateRiders(); // A group that moves takes the object along, or no longer does.
}

void Object::Detach(bool byUndo) {
    // Cleared before the object leaves, so it comes back unselected if it is attached again.
    selected.Store(false);
    highlighted.Store(false);
    marked.Store(false);
    Selectable::Detach(byUndo);
}

void Object::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (propertyId == AttachmentChanged) {
        AnnounceNewShape(flags);
    } else if (propertyId == CarrierChanged && IsAttached()) {
        // Riders are brought up to date before listeners hear of the new carrier.
        UpdateRiders();
    }
    Selectable::PropertyChanged(propertyId, flags);
    // Derived changes follow the one that causes them and run through PropertyChanged themselves.
    // A new motion fixture thus leads to CarrierChanged, which updates the riders, and from there
    // to RelativeTransformationId and the light. The check comes last because a listener may have
    // detached the object.
    if (IsAttached())
        AnnounceDerivedChanges(propertyId, flags);
}

void Object::AnnounceNewShape(ChangeFlags flags) {
    PropertyChanged(DrawingChanged, flags);
    if (affectsLight.Get() && !IsHidden())
        PropertyChanged(LightModelChanged, flags);
}

void Object::AnnounceDerivedChanges(uint32_t propertyId, ChangeFlags flags) {
    // Each case names what follows directly, and longer chains arise by recursion: HiddenId leads
    // to VisibilityChanged, and that to the drawing and the light. A case must not lead back to
    // itself.
    switch (propertyId) {
    case MotionFixtureId:
        PropertyChanged(CarrierChanged, flags);
        break;
    case IncludeInScenesId:
        PropertyChanged(SceneMembershipChanged, flags);
        break;
    case SceneMembershipChanged:
        sceneStates.UpdateMembership(flags);
        break;
    case HiddenId:
        PropertyChanged(VisibilityChanged, flags);
        break;
    case VisibilityChanged:
        PropertyChanged(DrawingChanged, flags);
        // No test for hidden objects here, unlike below: hiding an object changes the light as
        // well.
        if (affectsLight.Get())
            PropertyChanged(LightModelChanged, flags);
        break;
    case TransformationId:
        PropertyChanged(DrawingChanged, flags);
        [[fallthrough]];
    // Motion by a carrier changes the light but announces no new drawing, unlike a new place of
    // the object's own.
    case RelativeTransformationId:
        if (affectsLight.Get() && !hasAnnouncedLight_ && !IsHidden())
            PropertyChanged(LightModelChanged, flags);
        break;
    case SceneStatesId:
        // The first change in a scene makes its state, and undo takes it away again.
        if (sceneStates.HasCurrentChanged() && flags.byUndo) {
            PropertyChanged(HiddenId, flags); // says that the light has changed, too
            // Keeps the second announcement from reporting the light again, so one undo reports it
            // once.
            hasAnnouncedLight_ = true;
            PropertyChanged(TransformationId, flags);
            hasAnnouncedLight_ = false;
        }
        break;
    case LayerId:
    case PlotTopTransformationId:
    case PlotFrontTransformationId:
    case PlotSectionTransformationId:
        PropertyChanged(DrawingChanged, flags);
        break;
    // The property itself isn't tested, as switching it off changes the light, too.
    case AffectsLightId:
        if (!IsHidden())
            PropertyChanged(LightModelChanged, flags);
        break;
    case UnitId:
        PropertyChanged(PlotAppearanceChanged, flags);
        break;
    default:
        break;
    }
}

void Object::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    Selectable::ChildItemPropertyChanged(child, propertyId, flags);
    // Only the object's own scene states matter here, not those of objects further down.
    if (!IsAttached() || child.GetOwner() != this || child.GetTypeValue() != TypeValue::SceneState)
        return;
    const Scene* const scene = sceneStates.GetCurrentScene();
    // States of other scenes don't show at present, so their changes are not passed on.
    if (!scene || static_cast<const SceneState&>(child).scene != scene->GetIdentity())
        return;
    // Announced as if the object's own property had changed, so the same derived changes follow.
    if (propertyId == SceneState::HiddenId)
        PropertyChanged(HiddenId, flags);
    else if (propertyId == SceneState::TransformationId)
        PropertyChanged(TransformationId, flags);
}

void Object::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                           ChangeFlags flags) {
    Selectable::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    if (!IsAttached())
        return;
    // The carrier has moved, or is itself carried elsewhere; the motion is taken from it anew.
    if (propertyId == RelativeTransformationId || propertyId == MotionChanged) {
        if (referencedNode.GetTypeValue() == TypeValue::MotionFixture)
            UpdateRelativeTransformation();
    } else if (propertyId == Layer::ScreenColorId) {
        PropertyChanged(DrawingChanged, flags);
    } else if (Layer::IsPaperId(propertyId)) {
        // How a layer looks on paper concerns plots alone, while its screen colour above redraws
        // the views.
        PropertyChanged(PlotAppearanceChanged, flags);
    }
}

// Records

namespace {

Layer* FindLayer(ProjectDeserializationContext& context, const Project* project, const Uuid& identity) {
    if (identity.IsNil() || !project)
        return nullptr;
    const DocumentNodeList<Layer>& layers = project->layers;
    // The context indexes layers by identity and remembers how far it has come. If three are
    // indexed and the list has grown to five, only layers 3 and 4 are added. This relies on layers
    // being appended while a project loads.
    for (; context.layerCount < layers.GetCount(); ++context.layerCount) {
        Layer* const layer = layers.At(context.layerCount);
        context.layers.emplace(layer->GetIdentity(), layer);
    }
    const auto found = context.layers.find(identity);
    return found == context.layers.end() ? nullptr : found->second;
}

} // namespace

bool Object::CanSerialize(const ProjectSerializationContext&) const {
    return true;
}

void Object::Serialize(ProjectSerializationContext&, Core::IO::StreamWriter&) const {}

void Object::SerializeKind(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    // Older versions start with a flag for groups. A group is 1 and nothing more, and anything
    // else is 0 followed by its kind.
    if (context.version < Since::KindOfGroups) {
        writer.Write<uint32_t>(kind_ == Kind::Group);
        if (kind_ == Kind::Group)
            return;
    }
    writer.Write<Kind>(kind_);
}

Object::Kind Object::DeserializeKind(const ProjectDeserializationContext& context,
                                     Core::IO::StreamReader& reader) {
    // The version is tested first, so that the flag is read only from records that have it.
    const bool isOldGroup = context.version < Since::KindOfGroups && reader.Read<uint32_t>() != 0;
    return isOldGroup ? Kind::Group : reader.Read<Kind>();
}

void Object::SerializeFields(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    // Old groups have no such fields, and reading skips them under the same condition.
    if (context.version < Since::KindOfGroups && kind_ == Kind::Group)
        return;
    // Versions without scene states get the place and visibility that show at present; later ones
    // get the object's own values, with the states beside them.
    const bool hasStates = context.version >= SceneState::FirstVersion;
    // An accessory's record holds the place and offsets of its host.
    const Object& placed = GetHost() ? *GetHost() : *this;
    const auto fields = WriteFields(context, writer, *this);
    SerializeItem(writer);
    writer.Write<Matrix4f>(hasStates ? placed.transformation.Get() : GetTransformation());
    ListPlotTransformations(WriteFields(context, writer, placed));
    sceneStates.Serialize(context, writer);
    WriteReference(writer, layer.Get());
    WriteReference(writer, motionFixture.Get());
    // Old groups don't store this flag, so their members carry the one that decides for them.
    writer.Write<bool>(context.version < Since::KindOfGroups ? GetIncludeInScenes() : includeInScenes.Get());
    writer.Write<bool>(hasStates ? hidden.Get() : GetHidden());
    fields(&Object::affectsLight, &Object::unit);
    ListTexts(fields);
}

void Object::DeserializeFields(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                               const IdentityFilter& filter, bool* repaired) {
    if (context.version < Since::KindOfGroups && kind_ == Kind::Group)
        return;
    const auto fields = ReadFields(context, reader, *this);
    DeserializeItem(context, reader, filter);
    // Each statement from here on takes the next field from the reader, so the order has to match
    // SerializeFields.
    SetStoredTransformation(reader.Read<Matrix4f>(), repaired);
    ListPlotTransformations(fields);
    sceneStates.Deserialize(context, reader);
    layer.Set(FindLayer(context, GetProject(), reader.ReadUuid()), false);
    WaitForMotionFixture(context, reader.ReadUuid());
    fields(&Object::includeInScenes, &Object::hidden, &Object::affectsLight, &Object::unit);
    ListTexts(fields);
}

// The fixture may be read later than its riders, so just its identity is kept, and the object is
// listed in the context. Objects without a fixture are not listed.
void Object::WaitForMotionFixture(ProjectDeserializationContext& context, const Uuid& identity) {
    pendingMotionFixture = identity;
    if (!identity.IsNil())
        context.riders.push_back(DocumentNodePointer(this));
}

void Object::SetStoredTransformation(Matrix4f matrix, bool* repaired) {
    const bool wasBroken = RepairTransformation(matrix);
    // Adds to what the caller has gathered, so one flag can serve many objects.
    if (repaired)
        *repaired |= wasBroken;
    transformation.Store(matrix);
}

bool Object::RepairTransformation(Matrix4f& matrix) {
    // Zero, subnormal, infinite and undefined lengths all fail, so an axis that has collapsed
    // doesn't pass.
    const auto isLength = [&matrix](int row) { return std::isnormal(matrix.GetAxis(row).GetLength()); };
    const Vector3f position = matrix.GetTranslation();
    // The last condition limits the distance from the origin to 100000, whose square is 1e10. A
    // position 200000 away gives 4e10 and fails. The whole matrix is then replaced, orientation
    // included, and the result is true.
    const bool isUsable =
        std::ranges::all_of(matrix.m, [](float element) { return std::isfinite(element); }) &&
        std::isfinite(matrix.Determinant()) && isLength(0) && isLength(1) && isLength(2) &&
        position.Dot(position) <= 1e10f;
    if (!isUsable)
        matrix = {};
    return !isUsable;
}

// Old projects, which are trees of blocks

void Object::DeserializeFields(ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                               const IdentityFilter& filter, bool* repaired) {
    DeserializeItem(context, block, filter);
    Matrix4f matrix;
    // A block without a matrix leaves the transformation as it is and doesn't count as repaired.
    if (block.GetMatrix4f(context, U"Transformation", matrix))
        SetStoredTransformation(matrix, repaired);
    ReadProperty(context, block, U"PlotTopTransformation", plotTopTransformation);
    ReadProperty(context, block, U"PlotFrontTransformation", plotFrontTransformation);
    ReadProperty(context, block, U"PlotSectionTransformation", plotSectionTransformation);
    sceneStates.ReadRecords(context);
    Uuid identity;
    // Entries are found by name here, so a missing layer leaves the property untouched, while one
    // that the project doesn't know sets it to null.
    if (block.GetUuid(context, U"Layer", identity) && !identity.IsNil())
        layer.Set(FindLayer(context, GetProject(), identity), false);
    Uuid fixture;
    block.GetUuid(context, U"MotionFixture", fixture);
    WaitForMotionFixture(context, fixture);
    ReadProperty(context, block, U"IncludeInScenes", includeInScenes);
    ReadProperty(context, block, U"Hidden", hidden);
    ReadProperty(context, block, U"AffectsLight", affectsLight);
    ReadProperty(context, block, U"Unit", unit);
    ReadProperty(context, block, U"Note", note);
}

} // namespace Model::Base
