/*
 * Lays a textured sheet on the floor, sized in drawing units and brought to metres by the scale of
 * its body. A new width, height or unit goes through UpdateBody, and the body's own change then
 * comes back through ChildItemPropertyChanged as DrawingChanged. The constructor, CopyFrom and
 * Deserialize call UpdateBody themselves, because PropertyChanged does so for attached objects
 * only.
 */
#include "Model/Base/Scenery/RasterImage.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/GeometrySink.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;

namespace {

namespace Since {
constexpr uint32_t RasterImages = 2024000001;
} // namespace Since

// In millimetres this still allows a side of 10 km.
constexpr float LargestSize = 10'000'000; ///< Drawing units may be millimetres.

// Writer and reader share this list, so its order is the order in the record: moving a field here
// changes the format.
void ListFields(const auto& fields) {
    fields(&RasterImage::drawingUnit, &RasterImage::drawingName, &RasterImage::drawingBlockName,
           &RasterImage::width, &RasterImage::height);
}

/// Faces up, with the picture once across it.
StoredBodyModel::Mesh BuildSheet(float width, float height) {
    const Vector3f corners[] = {{0, 0, 0}, {width, 0, 0}, {width, 0, -height}, {0, 0, -height}};
    BodyModelBuilder builder;
    // The edges from corner 0 have the cross product (0, width * height, 0), so with positive
    // sizes the winding agrees with the normals. The second triangle gives the same.
    builder.AddTexturedTriangle({{{corners[0], corners[1], corners[2]}, {{0, 1, 0}, {0, 1, 0}, {0, 1, 0}}},
                                 {{0, 0}, {1, 0}, {1, 1}},
                                 3});
    builder.AddTexturedTriangle({{{corners[2], corners[3], corners[0]}, {{0, 1, 0}, {0, 1, 0}, {0, 1, 0}}},
                                 {{1, 1}, {0, 1}, {0, 0}},
                                 3});
    return builder.Finish();
}

} // namespace

RasterImage::RasterImage(Project* project)
    : Object(Kind::RasterImage, OnPlots::Movable, project, TypeValue::RasterImage) {
    body.Store(std::make_unique<Body>(project));
    UpdateBody();
}

void RasterImage::UpdateBody() {
    // Whatever BuildSheet uses has to be in the key, or images of different shape would share a
    // mesh. The drawing unit stays out: 5 by 5 in millimetres and 5 by 5 in metres differ in scale
    // alone.
    MeshKey key(0x129547E2, LargestSize);
    key.Add(width.Get(), height.Get());
    body->scale.Set(Body::GetScale(drawingUnit.Get()), false);
    body->model.Set(StoredBodyModel::Generate(key, Project::GetBodyModelStore(GetProject()),
                                              [this] { return BuildSheet(width.Get(), height.Get()); }),
                    false);
}

void RasterImage::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // The body comes first, so that the base class passes the change on with the new mesh in
    // place.
    if (IsAttached() && (propertyId == DrawingUnitId || propertyId == WidthId || propertyId == HeightId))
        UpdateBody();
    Object::PropertyChanged(propertyId, flags);
    // The image is no part of the body, so no change of the child would announce it.
    if (IsAttached() && propertyId == ImageId)
        PropertyChanged(DrawingChanged, flags);
}

void RasterImage::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    Object::ChildItemPropertyChanged(child, propertyId, flags);
    if (IsAttached() && (propertyId == Body::ModelId || propertyId == Body::ScaleId))
        PropertyChanged(DrawingChanged, flags);
}

std::unique_ptr<Object> RasterImage::Clone(Project& project) const {
    auto clone = std::make_unique<RasterImage>(&project);
    clone->CopyFrom(*this, CopyContent | CopyState);
    return clone;
}

void RasterImage::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    Object::CopyFrom(source, flags);
    // An object of another kind gives what the base class copies and no more. The cast below
    // relies on this.
    if (source.GetKind() != Kind::RasterImage)
        return;
    const auto& other = static_cast<const RasterImage&>(source);
    const auto set = SetFields(other, *this);
    if (flags & CopyContent) {
        set(&RasterImage::width, &RasterImage::height);
        // The source may belong to another project, as in Clone, so the image goes to the store of
        // this one.
        image.Set(ImageStoredImageData::MoveToStore(other.image.Get(), Project::GetImageStore(GetProject())),
                  false);
    }
    if (flags & CopyState)
        set(&RasterImage::drawingUnit, &RasterImage::drawingName, &RasterImage::drawingBlockName);
    UpdateBody();
}

Extent RasterImage::GetBounds(const BoundsRequest& request) const {
    return body->GetBounds(GetBoundsMatrix(request));
}

void RasterImage::EmitGeometry(GeometrySink& sink) const {
    // With a unit of 0.001, a width of 5000 becomes 5 m. Without a picture nothing is emitted,
    // though the body still gives bounds.
    const float scale = body->scale.Get();
    if (const auto picture = image.Get() ? image.Get()->GetImage() : nullptr)
        sink.AddImage(scale * width.Get(), scale * height.Get(), picture, drawingName.Get());
}

void RasterImage::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitRasterImage(*this);
}

bool RasterImage::CanSerialize(const ProjectSerializationContext& context) const {
    return context.version >= Since::RasterImages;
}

void RasterImage::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    if (!CanSerialize(context))
        return;
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    ListFields(WriteFields(context, writer, *this));
    WritePicture(context, writer, image.Get());
}

std::unique_ptr<Object> RasterImage::Deserialize(ProjectDeserializationContext& context,
                                                 Core::IO::StreamReader& reader, Project& project) {
    auto sheet = std::make_unique<RasterImage>(&project);
    sheet->DeserializeFields(context, reader);
    ListFields(ReadFields(context, reader, *sheet));
    sheet->image.Store(ReadPicture<ImageStoredImageData>(context, reader, project.imageStore.Get()));
    // After a failed read the sizes may not be those of the record, so no mesh is made from them.
    if (!reader.IsFailed())
        sheet->UpdateBody();
    return CompleteRecord<Object>(context, reader, std::move(sheet));
}

} // namespace Model::Base
