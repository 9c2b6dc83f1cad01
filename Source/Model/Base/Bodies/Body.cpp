/*
 * Places a shared mesh in space: it scales the mesh, gives its bounds and emits its lines and
 * triangles. Bounds and geometry both use the matrix from GetScaled, so they agree. GetBounds
 * remembers results in a small cache that is created on first use and dropped by PropertyChanged.
 * Clones and extracted parts store their own model and scale and start without a cache.
 */
#include "Model/Base/Bodies/Body.h"

#include "Model/Base/Bodies/GeometrySink.h"
#include "Model/Base/Project/Project.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector3f;

float Body::GetScale(float drawingUnit) {
    // Zero, subnormal numbers, infinity and NaN are not normal, and give 1.
    return std::isnormal(drawingUnit) ? drawingUnit : 1;
}

Matrix4f Body::GetScaled(const Matrix4f& transformation) const {
    const float factor = scale.Get();
    return Matrix4f{{factor, 0, 0, 0, 0, factor, 0, 0, 0, 0, factor, 0, 0, 0, 0, 1}} * transformation;
}

Extent Body::GetBounds(const Matrix4f& transformation) const {
    if (!model.Get())
        return {};
    if (!cache_)
        cache_ = std::make_unique<Cache>();
    const Matrix4f matrix = GetScaled(transformation);
    // Moving a body only shifts its box, so the translation is left out of the key. A box cached
    // at x = 1 serves for x = 4 with 3 added to both ends.
    const Matrix4f key = matrix.WithoutTranslation();
    for (CachedBounds& entry : *cache_) {
        const Matrix4f entryKey = entry.matrix.WithoutTranslation();
        // Invalid bounds mark a free entry. The comparison is bit by bit, so a tiny difference in
        // the matrix just leads to a new computation.
        if (!entry.bounds.valid || std::memcmp(&entryKey, &key, sizeof(Matrix4f)) != 0)
            continue;
        entry.lastUse = useCounter_++;
        const Vector3f offset = matrix.GetTranslation() - entry.matrix.GetTranslation();
        return {entry.bounds.minimum + offset, entry.bounds.maximum + offset, true};
    }
    CachedBounds& entry =
        *std::ranges::min_element(*cache_, [](const CachedBounds& a, const CachedBounds& b) {
            // Free entries come first, then the one unused for longest. Two free ones have to
            // compare as equal, or the order would be inconsistent.
            return a.bounds.valid != b.bounds.valid ? !a.bounds.valid
                                                    : a.bounds.valid && a.lastUse < b.lastUse;
        });
    entry = {matrix, ComputeBounds(matrix), useCounter_++};
    return entry.bounds;
}

Extent Body::ComputeBounds(const Matrix4f& matrix) const {
    Extent bounds;
    // Transforms the points themselves, not the corners of a ready box, so the result stays tight
    // when the body is rotated.
    for (const Vector3f& position : model.Get()->GetModel().positions)
        bounds.Include(matrix.TransformPoint(position));
    for (const BodyModel::Line& line : model.Get()->GetModel().lines) {
        bounds.Include(matrix.TransformPoint(line.start));
        bounds.Include(matrix.TransformPoint(line.end));
    }
    return bounds;
}

void Body::EmitGeometry(const Matrix4f& transformation, GeometrySink& sink) const {
    if (!model.Get())
        return;
    const BodyModel& mesh = model.Get()->GetModel();
    const Matrix4f matrix = GetScaled(transformation);
    for (const BodyModel::Line& line : mesh.lines)
        sink.AddLine(matrix.TransformPoint(line.start), matrix.TransformPoint(line.end));
    // Faces have no index list: three positions in a row form a triangle, and the edge flags run
    // parallel to them.
    for (uint32_t first = 0; first < 3 * mesh.GetFaceCount(); first += 3) {
        Triangle triangle;
        uint8_t edges = 0;
        for (uint32_t corner = 0; corner < 3; ++corner) {
            triangle.positions[corner] = matrix.TransformPoint(mesh.positions[first + corner]);
            // Corner n sets bit n: the flags 1, 0, 1 give 5.
            edges |= (mesh.edgeFlags[first + corner] != 0) << corner;
        }
        // Has to follow the loop, since it needs the transformed corners.
        triangle.SetFaceNormal();
        sink.AddTriangle(triangle, edges);
    }
}

void Body::ShowMesh(StoredBodyModel::Handle mesh) {
    const auto getModel = [](const StoredBodyModel::Handle& handle) {
        return handle ? &handle->GetModel() : nullptr;
    };
    // Compares the models, not the handles, so another handle to the same model, or null for null,
    // changes nothing.
    if (getModel(mesh) != getModel(model.Get()))
        model.Set(std::move(mesh), false);
}

std::unique_ptr<Body> Body::Clone(Project* project) const {
    auto copy = std::make_unique<Body>(project);
    copy->model.Store(StoredBodyModel::MoveToProject(model.Get(), project));
    copy->scale.Store(scale.Get());
    return copy;
}

std::unique_ptr<Body> Body::ExtractPolygonBlock(Project* project, uint32_t index) const {
    auto part = std::make_unique<Body>(project);
    if (model.Get())
        part->model.Store(StoredBodyModel::Share(model.Get()->GetModel().ExtractPolygonBlock(index),
                                                 Project::GetBodyModelStore(project)));
    part->scale.Store(scale.Get());
    return part;
}

void Body::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // The cache's key includes the scale but not the model. Without the reset, the bounds of the
    // former model would still match.
    if (propertyId == ModelId || propertyId == ScaleId)
        cache_.reset();
    ProjectItem::PropertyChanged(propertyId, flags);
}

} // namespace Model::Base
