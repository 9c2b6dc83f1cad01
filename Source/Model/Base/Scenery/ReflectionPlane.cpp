/*
 * Keeps a rectangle's width and depth and a body of that size, from which the bounds come.
 * UpdateMesh has to follow whatever changes the size: PropertyChanged sees to it once the plane is
 * attached, and the constructor, Clone and Deserialize call it themselves.
 */
#include "Model/Base/Scenery/ReflectionPlane.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

using Core::Types::Composite::Extent;

namespace {

namespace Since {
constexpr uint32_t ReflectionPlanes = 2020000013;
} // namespace Since

} // namespace

ReflectionPlane::ReflectionPlane(Project* project)
    : Object(Kind::ReflectionPlane, OnPlots::Fixed, project, TypeValue::ReflectionPlane) {
    body.Store(std::make_unique<Body>(project));
    UpdateMesh();
}

void ReflectionPlane::UpdateMesh() {
    // Both sizes that the builder uses are in the key, so two planes of 12 by 8 can share a mesh
    // and one of 12 by 9 gets its own.
    MeshKey key(0xD1ACE8DB);
    key.Add(width.Get(), depth.Get());
    body->model.Set(StoredBodyModel::Generate(key, Project::GetBodyModelStore(GetProject()),
                                              [this] {
                                                  BodyModelBuilder builder;
                                                  builder.AddRectangle(width.Get(), depth.Get());
                                                  return builder.Finish();
                                              }),
                    false);
}

void ReflectionPlane::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    const bool isSize = propertyId == WidthId || propertyId == DepthId;
    if (IsAttached() && isSize)
        UpdateMesh();
    // The mesh is new before the base class hears of the size, and DrawingChanged follows last. It
    // is raised here because this class doesn't listen to changes of its body.
    Object::PropertyChanged(propertyId, flags);
    if (IsAttached() && isSize)
        PropertyChanged(DrawingChanged, flags);
}

std::unique_ptr<Object> ReflectionPlane::Clone(Project& project) const {
    auto clone = std::make_unique<ReflectionPlane>(&project);
    clone->CopyFrom(*this, CopyContent | CopyState);
    // CopyFrom is that of the base class and doesn't know these two. The clone's mesh is still the
    // one for the default 12 by 8 until UpdateMesh runs.
    clone->width.Store(width.Get());
    clone->depth.Store(depth.Get());
    clone->UpdateMesh();
    return clone;
}

Extent ReflectionPlane::GetBounds(const BoundsRequest& request) const {
    return body->GetBounds(GetTransformation() * request.matrix);
}

void ReflectionPlane::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitReflectionPlane(*this);
}

bool ReflectionPlane::CanSerialize(const ProjectSerializationContext& context) const {
    return context.version >= Since::ReflectionPlanes;
}

void ReflectionPlane::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    if (!CanSerialize(context))
        return;
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    // Deserialize reads in this same order. Both are floats, so swapping them on one side would go
    // unnoticed by the reader and turn the plane.
    WriteProperties(writer, width, depth);
}

std::unique_ptr<Object> ReflectionPlane::Deserialize(ProjectDeserializationContext& context,
                                                     Core::IO::StreamReader& reader, Project& project) {
    auto plane = std::make_unique<ReflectionPlane>(&project);
    plane->DeserializeFields(context, reader);
    ReadProperties(reader, plane->width, plane->depth);
    if (!reader.IsFailed())
        plane->UpdateMesh();
    return CompleteRecord<Object>(context, reader, std::move(plane));
}

} // namespace Model::Base
