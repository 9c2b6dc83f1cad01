/*
 * Keeps a rectangle whose body shows a mesh made from width and height. The body starts without a
 * mesh; reading and cloning give it one once the sizes are known, and attaching does so for a
 * plane that has none yet. When width or height of an attached plane changes, the mesh is swapped.
 * The four sizes go through ListFields for copying, writing and reading.
 */
#include "Model/Base/Scenery/FocusPlane.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

using Core::Types::Composite::Extent;

namespace {

namespace Since {
constexpr uint32_t FocusPlanes = 2020000009;
} // namespace Since

void ListFields(const auto& fields) {
    fields(&FocusPlane::width, &FocusPlane::height, &FocusPlane::gridWidth, &FocusPlane::gridHeight);
}

} // namespace

FocusPlane::FocusPlane(Project* project)
    : Object(Kind::FocusPlane, OnPlots::Fixed, project, TypeValue::FocusPlane) {
    body.Store(std::make_unique<Body>(project));
}

StoredBodyModel::Handle FocusPlane::GetMesh() const {
    MeshKey key(0x7F0C9A11);
    // The key has to hold everything the builder uses, or planes that differ would be given the
    // same mesh. The grid sizes do not shape it, so planes of 12 by 8 with different grids share
    // one.
    key.Add(width.Get(), height.Get());
    return StoredBodyModel::Generate(key, Project::GetBodyModelStore(GetProject()), [this] {
        BodyModelBuilder builder;
        builder.AddRectangle(width.Get(), height.Get());
        return builder.Finish();
    });
}

void FocusPlane::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    if (!body->model.Get()) // a new one
        body->model.Store(GetMesh());
    Object::Attach(owner, byUndo, reparentOnly);
}

void FocusPlane::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (IsAttached() && (propertyId == WidthId || propertyId == HeightId))
        body->model.Set(GetMesh(), false);
    Object::PropertyChanged(propertyId, flags);
    // The call comes back into this method, so DrawingChanged must stay outside the range of
    // IsSizeId, or it would never end.
    if (IsAttached() && IsSizeId(propertyId))
        PropertyChanged(DrawingChanged, flags);
}

std::unique_ptr<Object> FocusPlane::Clone(Project& project) const {
    auto clone = std::make_unique<FocusPlane>(&project);
    clone->CopyFrom(*this, CopyContent | CopyState);
    ListFields(CopyFields(*this, *clone));
    clone->body->scale.Store(body->scale.Get());
    // Needs the copied sizes, and is asked of the clone because the mesh comes from the store of
    // the clone's project.
    clone->body->model.Store(clone->GetMesh());
    return clone;
}

Extent FocusPlane::GetBounds(const BoundsRequest& request) const {
    return body->GetBounds(GetTransformation() * request.matrix);
}

void FocusPlane::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitFocusPlane(*this);
}

bool FocusPlane::CanSerialize(const ProjectSerializationContext& context) const {
    return context.version >= Since::FocusPlanes;
}

void FocusPlane::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    if (!CanSerialize(context))
        return;
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    ListFields(WriteFields(context, writer, *this));
}

std::unique_ptr<Object> FocusPlane::Deserialize(ProjectDeserializationContext& context,
                                                Core::IO::StreamReader& reader, Project& project) {
    auto plane = std::make_unique<FocusPlane>(&project);
    plane->DeserializeFields(context, reader);
    ListFields(ReadFields(context, reader, *plane));
    // After a failed read the sizes may be incomplete, so no mesh is made of them.
    if (!reader.IsFailed())
        plane->body->model.Store(plane->GetMesh());
    return CompleteRecord<Object>(context, reader, std::move(plane));
}

} // namespace Model::Base
