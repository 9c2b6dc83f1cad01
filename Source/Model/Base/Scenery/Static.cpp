/*
 * Builds, copies, measures and stores an object whose shape is one mesh in a body, with one
 * material and a label. Reading from a stream and from a block tree both fill a fresh object and
 * end in Complete, which demands a mesh, moves scale from the placement to the drawing unit and
 * then splits a mesh of several blocks into a group. The body's scale follows from the drawing
 * unit and must be renewed whenever that changes. The field lists serve copying, writing and
 * reading alike.
 */
#include "Model/Base/Scenery/Static.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/SplitMeshes.h"
#include "Model/Base/Project/ConvertedMaterials.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/SceneState.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

Static::Static(Project* project) : Object(Kind::Static, OnPlots::Movable, project, TypeValue::Static) {
    body.Store(std::make_unique<Body>(project));
    annotation.Store(std::make_unique<StaticAnnotation>(*this));
}

const BodyModel* Static::GetMesh() const {
    const StoredBodyModel* const stored = body->model.Get().Get();
    return stored ? &stored->GetModel() : nullptr;
}

std::optional<uint32_t> Static::GetPlayedAnimation() const {
    // An empty list must be caught first, for its size minus 1 would wrap around to 4294967295.
    // With three animations, a choice of 5 plays number 2, while the choice itself stays stored.
    const BodyModel* const mesh = GetMesh();
    if (!mesh || mesh->animations.empty())
        return {};
    return std::min(animation.Get(), static_cast<uint32_t>(mesh->animations.size()) - 1);
}

// Changes and copies

namespace {

namespace Since {
// Versions are compared as plain numbers, so those of nine digits lie before those of ten:
// 230000007 is older than 2020000016.
constexpr uint32_t DrawingName = 230000007;
constexpr uint32_t Labels = 2020000016;
constexpr uint32_t NoMatrix = 2024000008;
constexpr uint32_t Animations = 2024000012;
constexpr uint32_t OwnMaterials = 2024000024;  ///< Before, the blocks of the mesh say how it looks.
constexpr uint32_t MaterialsAlone = 200000000; ///< Before, objects were transparent by themselves.
} // namespace Since

// The order here is the order in the record, so a field that is added needs a version in Since.
void ListDrawingFields(const auto& fields) {
    fields(&Static::drawingUnit);
    fields.Since(Since::DrawingName, &Static::drawingName);
    fields(&Static::drawingBlockName);
}

void ListAnimationFields(const auto& fields) {
    fields.Since(Since::Animations, &Static::animation, &Static::animationSpeed);
}

} // namespace

// The body takes its new scale before the base hears of the change, so that whoever is told
// measures the mesh at the right size. An object that isn't attached gets no scale here, which is
// why the reading code stores it by hand.
void Static::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (IsAttached() && propertyId == DrawingUnitId)
        body->scale.Set(Body::GetScale(drawingUnit.Get()), false);
    Object::PropertyChanged(propertyId, flags);
    if (!IsAttached())
        return;
    if (propertyId == DrawingUnitId)
        AnnounceNewShape(flags);
    else if (propertyId == MaterialId)
        PropertyChanged(DrawingChanged, flags);
}

void Static::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    Object::ChildItemPropertyChanged(child, propertyId, flags);
    if (!IsAttached())
        return;
    // Every property of a material counts as a new look except its name, so renaming one announces
    // no new drawing.
    const bool isNewLook = child.GetTypeValue() == TypeValue::Material && propertyId != Material::NameId;
    if (propertyId == Body::ModelId || isNewLook)
        PropertyChanged(DrawingChanged, flags);
}

void Static::SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) {
    if (cascade)
        annotation->SetSelected(context, state, false);
    Object::SetSelected(context, state, cascade);
}

std::unique_ptr<Object> Static::Clone(Project& project) const {
    auto clone = std::make_unique<Static>(&project);
    clone->CopyFrom(*this, CopyContent | CopyState);
    return clone;
}

void Static::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    Object::CopyFrom(source, flags);
    // The base part is copied from any kind of object. The cast below relies on this check.
    if (source.GetKind() != Kind::Static)
        return;
    const auto& other = static_cast<const Static&>(source);
    // The body is cloned, so a later change of scale in one object doesn't reach the other.
    if (flags & CopyContent)
        body.Set(other.body->Clone(GetProject()), false);
    if (flags & CopyState) {
        ListDrawingFields(SetFields(other, *this));
        ListAnimationFields(SetFields(other, *this));
        material.CopyFrom(other.material);
    }
    annotation->CopyFrom(*other.annotation.Get(), flags);
}

// Visitors

void Static::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitStatic(*this);
}

void Static::AcceptParts(ProjectVisitor& visitor) {
    // The filter decides only about the material. The label is visited in every scope but Nothing,
    // even when the object itself doesn't match.
    if (visitor.scope == ProjectVisitor::Scope::Everything && Matches(visitor.filterMode))
        material.Accept(visitor);
    if (visitor.scope != ProjectVisitor::Scope::Nothing)
        annotation->Accept(visitor);
}

void Static::VisitParts(Visitor& visitor) {
    visitor.VisitObject(*annotation.Get());
}

// Geometry

Extent Static::GetBounds(const BoundsRequest& request) const {
    return body->GetBounds(GetBoundsMatrix(request));
}

void Static::EmitGeometry(GeometrySink& sink) const {
    body->EmitGeometry({}, sink);
}

void Static::TransformMaterialMapping(const Matrix4f& matrix, bool undo) {
    material.TransformMapping(GetTransformation(), matrix, undo);
}

void Static::SetMaterialMappingTransformation(const Matrix4f& matrix, bool fit, bool undo) {
    material.SetMappingTransformation(GetTransformation(), matrix, fit, undo);
}

void Static::ResetMaterialMappingTransformation(bool undo) {
    // Measured without the object's placement, so moving or turning the object doesn't change what
    // a reset gives.
    material.ResetMappingTransformation(body->GetBounds({}), undo);
}

std::vector<Matrix4f> Static::GetPicturePlaces(const MappingRegion* region) const {
    const std::optional<Matrix4f> place = material.GetPicturePlace(GetTransformation(), region);
    return place ? std::vector{*place} : std::vector<Matrix4f>();
}

// Records

bool Static::CanSerialize(const ProjectSerializationContext& context) const {
    // Has to hold before Serialize is called, for that uses the stored model without asking
    // whether there is one.
    return GetMesh() && GetMesh()->FitsVersion(context.version);
}

void Static::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    ListDrawingFields(WriteFields(context, writer, *this));
    // Older readers expect these bytes before the mesh. Leaving them out would shift everything
    // behind them.
    if (context.version < Since::NoMatrix)
        writer.Write<Matrix4f>({});
    body->model.Get()->Serialize(context, writer);
    material.Serialize(context, writer);
    ListAnimationFields(WriteFields(context, writer, *this));
    if (context.version >= Since::Labels)
        annotation->Serialize(context, writer);
}

std::unique_ptr<Object> Static::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project& project) {
    auto item = std::make_unique<Static>(&project);
    // From here on the order and the version limits must be those of Serialize. The kind, which
    // Serialize writes first, must have been read already.
    item->DeserializeFields(context, reader);
    ListDrawingFields(ReadFields(context, reader, *item));
    if (context.version < Since::NoMatrix)
        reader.Read<Matrix4f>();
    item->body->model.Store(StoredBodyModel::Deserialize(context, reader, &project));
    item->material.Deserialize(context, reader);
    ListAnimationFields(ReadFields(context, reader, *item));
    if (context.version >= Since::Labels)
        item->annotation->Deserialize(context, reader);
    if (reader.IsFailed())
        context.SetFailure({});
    return Complete(context, std::move(item));
}

std::unique_ptr<Object> Static::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& block, Project& project) {
    // Null alone means that the block is of another kind; a failed read also leaves a failure in
    // the context.
    if (block.GetName() != U"Static")
        return nullptr;
    auto item = std::make_unique<Static>(&project);
    item->DeserializeFields(context, block);
    ReadProperty(context, block, U"DrawingUnit", item->drawingUnit);
    ReadProperty(context, block, U"DrawingBlock", item->drawingBlockName);
    if (const Core::IO::BlockTree* const child = block.FindChild(U"Material"))
        item->material.DeserializeBlockTree(context, *child);
    float transparency = 0;
    // Must follow the reading of the material, since the one that replaces it is made from it.
    // From version 200000000 on, the block's transparency isn't even looked at.
    if (context.version < Since::MaterialsAlone && block.GetValue(context, U"Transparency", transparency) &&
        transparency > 0) {
        // Its colour stays.
        const Material* const opaque = item->material.material.Get();
        const Core::Types::Color color = opaque ? opaque->baseColor.Get().ToRgb8() : 0xFFFFFFFF;
        item->material.material.Set(context.convertedMaterials->Get(&project, opaque, color, transparency),
                                    false);
    }
    item->body->model.Store(
        StoredBodyModel::DeserializeBlockTree(context, block, &project, U"Body", U"BodyModelHash"));
    if (!item->GetMesh())
        item->ReadPolygons(context, block);
    return Complete(context, std::move(item));
}

void Static::ReadPolygons(ProjectDeserializationContext& context, const Core::IO::BlockTree& block) {
    BodyModelBuilder builder;
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        if (child->GetName() != U"Polygon")
            continue;
        BodyModel::TexturedTriangle polygon{};
        child->GetData(context, U"V", polygon.triangle.positions, sizeof(polygon.triangle.positions));
        child->GetUInt8(context, U"E", polygon.edges);
        // The normal is worked out from the corners, so they must be read first.
        polygon.triangle.SetFaceNormal();
        // One bad polygon drops them all: no model is stored, and Complete gives up because of the
        // failure.
        if (context.IsFailed())
            return;
        builder.AddTexturedTriangle(polygon);
    }
    if (builder.GetModel().GetFaceCount() > 0)
        body->model.Store(StoredBodyModel::Share(builder.Finish(), Project::GetBodyModelStore(GetProject())));
}

std::unique_ptr<Object> Static::Complete(ProjectDeserializationContext& context,
                                         std::unique_ptr<Static> item) {
    // A missing mesh becomes a failure of the context, so the one check below covers every cause
    // and all that follows can count on a mesh.
    if (!item->GetMesh())
        context.SetFailure(U"Body model missing.");
    if (context.IsFailed())
        return nullptr;
    // The order matters: the drawing unit first takes in the scale of the placement, the body then
    // gets its scale from that unit, and Split copies both to the parts.
    item->MoveScaleToDrawingUnit(context);
    item->body->scale.Store(Body::GetScale(item->drawingUnit.Get()));
    if (item->GetMesh()->polygonBlocks.GetCount() > 1)
        return item->Split(context);
    // At most one block is left here. In a file of version 2024000012 its look becomes the
    // material when the object has none; from 2024000024 on, the object stays without.
    if (context.version < Since::OwnMaterials && !item->material.material.Get() &&
        !item->GetMesh()->polygonBlocks.IsEmpty())
        item->TakeMaterialOfBlock(context, item->GetMesh()->polygonBlocks[0]);
    return item;
}

// Replaces the present material, so callers first make sure that there is none.
void Static::TakeMaterialOfBlock(ProjectDeserializationContext& context,
                                 const BodyModel::PolygonBlock& block) {
    material.material.Set(
        context.convertedMaterials->Get(GetProject(), block.image, block.color, block.valueA, block.valueB),
        false);
}

void Static::MoveScaleToDrawingUnit(ProjectDeserializationContext& context) {
    const Matrix4f place = transformation.Get();
    if (!place.HasScale())
        return;
    // The longest of the three transformed axes gives the scale. A drawing unit of 0.001 under a
    // placement that doubles all axes becomes 0.002, and the placement loses its scale, so the
    // mesh stays as large as before.
    float scale = 0;
    for (const Vector3f& axis : {Vector3f{1, 0, 0}, {0, 1, 0}, {0, 0, 1}})
        scale = std::max(scale, place.TransformDirection(axis).GetLength());
    drawingUnit.Store(drawingUnit.Get() * scale);
    transformation.Store(place.RemoveScale());
    // It stands in scenes as it does here. Before 2024000004, the context knows how.
    for (SceneState* const state : sceneStates)
        state->transformation.Store(state->transformation.Get().RemoveScale());
    // The context keeps records by identity. If their scale stayed, the mesh would be scaled twice
    // in those scenes.
    for (auto& [scene, records] : context.scenes) {
        if (const auto found = records.find(GetIdentity()); found != records.end())
            found->second.transformation = found->second.transformation.RemoveScale();
    }
}

// This object goes away once Complete returns, so the group and the parts must take from it all
// they need.
std::unique_ptr<Object> Static::Split(ProjectDeserializationContext& context) const {
    auto group = std::make_unique<Group>(GetProject());
    group->layer.Set(layer.Get(), false);
    group->unit.Store(unit.Get());
    group->drawingName.Store(drawingName.Get());
    group->drawingBlockName.Store(drawingBlockName.Get());
    group->includeInScenes.Store(includeInScenes.Get());
    group->WaitForMotionFixture(context, pendingMotionFixture);
    const SplitMeshes::Handles& meshes = context.splitMeshes->Get(*body.Get());
    for (uint32_t i = 0; i < meshes.size(); ++i) {
        auto part = std::make_unique<Static>(GetProject());
        // The qualified call runs only the copy of the base, so the drawing fields and the
        // material are copied separately.
        part->Object::CopyFrom(*this, CopyState);
        ListDrawingFields(CopyFields(*this, *part));
        part->material.CopyFrom(material);
        // A material of the object holds for all parts. Without one, each part takes the look of
        // the block at its own index, so meshes and blocks must run in the same order.
        if (!material.material.Get())
            part->TakeMaterialOfBlock(context, GetMesh()->polygonBlocks[i]);
        part->body->model.Store(meshes[i]);
        part->body->scale.Store(body->scale.Get());
        PassSceneRecords(context, *part);
        group->members.AppendWithoutUndo(std::move(part));
    }
    // Comes after all members are in and before the scene records are passed on, for those depend
    // on where the group stands.
    group->CenterOnMembers();
    PassSceneRecords(context, *group);
    return group;
}

void Static::PassSceneRecords(ProjectDeserializationContext& context, Object& heir) const {
    // The heir keeps its offset from this object in each scene. When this one stands at 2 on an
    // axis, the group at 5, and a scene puts this one at 12, the group goes to 15 there. A
    // placement that can't be inverted passes nothing on.
    Matrix4f offset = transformation.Get();
    if (!offset.Invert())
        return;
    offset.PreMultiply(heir.transformation.Get());
    const bool hides = heir.GetKind() == Kind::Static; // Its group needn't.
    for (const SceneState* const state : sceneStates) {
        auto copy = std::make_unique<SceneState>(GetDocument(), state->scene);
        copy->hidden.Store(hides && state->hidden.Get());
        copy->transformation.Store(offset * state->transformation.Get());
        heir.sceneStates.AppendWithoutUndo(std::move(copy));
    }
    for (auto& [scene, records] : context.scenes) {
        const auto found = records.find(GetIdentity());
        if (found == records.end())
            continue;
        // Copied before the next line adds an entry to the same map, which could move the one that
        // was found.
        const auto [matrix, hidden] = found->second;
        records[heir.GetIdentity()] = {offset * matrix, hides && hidden};
    }
}

} // namespace Model::Base
