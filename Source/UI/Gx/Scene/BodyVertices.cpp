/*
 * Merges the separate corners of a mesh into shared vertices and packs them as a vertex layout
 * asks. GenerateTangents works on the corners, one result for each, so it has to run before
 * AssembleBodyVertices, which takes its result or an empty span. Both group corners by comparing
 * raw bytes through meshoptimizer, so the compared structs must have no padding.
 * WriteVerticesForLayout then copies the merged vertices, stream by stream, into one block of
 * bytes.
 */
#include "UI/Gx/Scene/BodyVertices.h"

#include <cmath>
#include <cstring>

#include <meshoptimizer.h>

namespace UI::Gx {

using Model::Base::BodyModel;
using Vector2f = BodyModel::Vector2f;
using Vector3f = BodyModel::Vector3f;
using Semantic = VertexLayoutDescriptor::Semantic;

namespace {

/// Corners that agree in all of this share a tangent.
struct TangentKey {
    Vector3f position;
    Vector3f normal;
    Vector2f textureCoordinate;
    // Keeps mirrored halves of a picture apart, whose tangents would otherwise cancel out in the
    // sum.
    float handedness;
};
// Three, three, two and one floats, 4 bytes each. Padding would hold arbitrary bytes and split
// groups that belong together.
static_assert(sizeof(TangentKey) == 36);

struct TriangleTangent {
    Vector3f direction; ///< (0, 0, 0) where the picture is squeezed to a line
    float handedness = 1;
};

// Solves a = s.x * T + s.y * B and b = t.x * T + t.y * B for T. Dividing by the area is replaced
// by its sign, since the length is lost anyway. With s = (1, 0) and t = (0, 1) the result is a;
// with s = (-1, 0) it is -a, and the handedness is -1.
TriangleTangent GetTangent(const Vector3f* positions, const Vector2f* coordinates) {
    const Vector3f a = positions[1] - positions[0];
    const Vector3f b = positions[2] - positions[0];
    const Vector2f s = coordinates[1] - coordinates[0];
    const Vector2f t = coordinates[2] - coordinates[0];
    const float area = s.x * t.y - s.y * t.x;
    if (area == 0)
        return {};
    const float handedness = area < 0 ? -1.0f : 1.0f;
    return {((a * t.y - b * s.y) * handedness).GetNormalized(), handedness};
}

/// Any direction along the surface.
Vector3f GetPerpendicular(const Vector3f& normal) {
    // The axis must not be nearly parallel to the normal, or little would be left after the
    // projection. For a unit normal at least half of its length remains.
    const Vector3f axis = std::abs(normal.x) < 0.5f ? Vector3f{1, 0, 0} : Vector3f{0, 0, 1};
    return (axis - normal * normal.Dot(axis)).GetNormalized();
}

} // namespace

std::vector<BodyModel::Tangent> GenerateTangents(const BodyModel& model) {
    const uint32_t count = model.GetFaceCount() * 3;
    std::vector<TangentKey> keys(count);
    std::vector<Vector3f> directions(count);
    for (uint32_t first = 0; first < count; first += 3) {
        const Vector3f* const positions = model.positions.GetData() + first;
        const Vector2f* const coordinates = model.textureCoordinates.GetData() + first;
        const auto [direction, handedness] = GetTangent(positions, coordinates);
        for (uint32_t k = 0; k < 3; ++k) {
            const Vector3f toNext = positions[(k + 1) % 3] - positions[k];
            const Vector3f toPrevious = positions[(k + 2) % 3] - positions[k];
            keys[first + k] = {positions[k], model.normals[first + k], coordinates[k], handedness};
            // Weighted by the angle at the corner, so that the way a flat face is cut doesn't
            // count: two triangles with 45 degrees add up to as much as one with 90.
            directions[first + k] = direction * toNext.AngleTo(toPrevious);
        }
    }

    std::vector<uint32_t> groups(count);
    const size_t groupCount =
        meshopt_generateVertexRemap(groups.data(), nullptr, count, keys.data(), count, sizeof(TangentKey));
    std::vector<Vector3f> sums(groupCount);
    for (uint32_t i = 0; i < count; ++i)
        sums[groups[i]] += directions[i];

    std::vector<BodyModel::Tangent> tangents(count);
    for (uint32_t i = 0; i < count; ++i) {
        const Vector3f& normal = keys[i].normal;
        const Vector3f& sum = sums[groups[i]];
        const Vector3f direction = (sum - normal * normal.Dot(sum)).GetNormalized();
        // The squared length is 1 or, where the triangles gave no direction or cancelled out, not
        // above 0.5. The comparison is false for NaN too.
        const bool hasDirection = direction.Dot(direction) > 0.5f;
        tangents[i] = {hasDirection ? direction : GetPerpendicular(normal), keys[i].handedness};
    }
    return tangents;
}

BodyVertices AssembleBodyVertices(const BodyModel& model, std::span<const BodyModel::Tangent> tangents) {
    const uint32_t count = model.positions.GetCount();
    // Taken only when there is one for each corner; otherwise the defaults stay.
    const bool hasSkin = model.skinWeights.GetCount() == count;
    const bool hasCoordinates = model.textureCoordinates.GetCount() == count;
    std::vector<BodyVertex> corners(count);
    for (uint32_t i = 0; i < count; ++i) {
        // Corners are compared bit by bit, where -0 is not 0. It is after an addition.
        corners[i].position = model.positions[i] + Vector3f();
        corners[i].normal = model.normals[i] + Vector3f();
        // Handedness 0 makes the bitangent zero as well.
        corners[i].tangent = tangents.empty() ? BodyModel::Tangent{{}, 0} : tangents[i];
        if (hasSkin)
            corners[i].skin = model.skinWeights[i];
        if (hasCoordinates)
            corners[i].textureCoordinate = model.textureCoordinates[i];
    }
    BodyVertices result;
    result.indices.resize(count);
    // Without source indices, corner i is index i, so the remap table already is the index buffer.
    result.vertices.resize(meshopt_generateVertexRemap(result.indices.data(), nullptr, count, corners.data(),
                                                       count, sizeof(BodyVertex)));
    meshopt_remapVertexBuffer(result.vertices.data(), corners.data(), count, sizeof(BodyVertex),
                              result.indices.data());
    return result;
}

namespace {

void Write(const BodyVertex& vertex, Semantic semantic, uint8_t* destination) {
    const auto copy = [destination](const auto& value) { std::memcpy(destination, &value, sizeof(value)); };
    switch (semantic) {
    case Semantic::Position:
        return copy(vertex.position);
    case Semantic::Normal:
        return copy(vertex.normal);
    case Semantic::Tangent:
        return copy(vertex.tangent.direction);
    case Semantic::Bitangent:
        return copy(vertex.normal.Cross(vertex.tangent.direction) * vertex.tangent.handedness);
    case Semantic::TexCoord:
        return copy(vertex.textureCoordinate);
    case Semantic::BlendIndices:
        return copy(vertex.skin.joints);
    case Semantic::BlendWeight:
        return copy(vertex.skin.weights);
    // Vertices have no colour, so these bytes keep the 0 they were created with.
    case Semantic::Color:
        return;
    }
}

} // namespace

std::vector<uint8_t> WriteVerticesForLayout(std::span<const BodyVertex> vertices,
                                            const VertexLayoutDescriptor& layout) {
    // The full size comes first, because destination points into the buffer, which must not grow
    // later. With 3 vertices and strides of 12 and 20, the second stream starts at byte 36 of 96.
    size_t size = 0;
    for (const VertexLayoutDescriptor::Stream& stream : layout.streams)
        size += vertices.size() * stream.stride;
    std::vector<uint8_t> bytes(size);
    uint8_t* destination = bytes.data();
    for (const VertexLayoutDescriptor::Stream& stream : layout.streams) {
        for (const BodyVertex& vertex : vertices) {
            for (uint32_t i = 0; i < stream.elementCount; ++i)
                Write(vertex, stream.elements[i].semantic, destination + stream.elements[i].offset);
            destination += stream.stride;
        }
    }
    return bytes;
}

} // namespace UI::Gx
