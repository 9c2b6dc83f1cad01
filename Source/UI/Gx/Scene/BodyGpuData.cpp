/*
 * Turns meshes into vertex and index buffers, and lets several users of one mesh share them.
 * RequestBody hands out an entry that is still empty and puts it on a list; BuildBodies later
 * fills those on the list in three steps: layouts on the calling thread, arrays on the workers,
 * buffers on the calling thread again. The cache holds finished bodies weakly, so the last holder
 * decides when one goes. FindSketch then picks among the simplified index lists that were made
 * along with the mesh.
 */
#include "UI/Gx/Scene/BodyGpuData.h"

#include "Core/Concurrency/WorkerPool.h"
#include "UI/Gx/Scene/BodySketches.h"
#include "UI/Gx/Scene/BodyVertices.h"
#include "UI/Gx/Scene/LineVertex.h"

#include <algorithm>

#include <meshoptimizer.h>

namespace UI::Gx {

using Model::Base::BodyModel;
using Model::Base::SkinWeights;
using Vector3f = BodyModel::Vector3f;

namespace {

using Type = VertexLayoutDescriptor::Type;
using Semantic = VertexLayoutDescriptor::Semantic;

void AddElement(VertexLayoutDescriptor::Stream& stream, Semantic semantic, uint32_t components,
                Type type = Type::Float) {
    // The stride so far is the offset of the new element, so the order of the calls is the order
    // in memory. A position with joints takes 12 bytes, then 8 for four 16-bit indices, then 16
    // for the weights at offset 20: 36 in all.
    stream.elements[stream.elementCount++] = {type, components, semantic, 0, stream.stride};
    stream.stride += components * (type == Type::Float ? 4 : 2);
}

/// Shadows read the first stream alone.
VertexLayoutDescriptor DescribeLayout(bool hasTangents, bool hasTextureCoordinates, bool hasJoints) {
    VertexLayoutDescriptor layout;
    auto& [place, normal, surface, unused] = layout.streams;
    AddElement(place, Semantic::Position, 3);
    if (hasJoints) {
        AddElement(place, Semantic::BlendIndices, 4, Type::UInt16);
        AddElement(place, Semantic::BlendWeight, 4);
    }
    AddElement(normal, Semantic::Normal, 3);
    if (hasTangents) {
        AddElement(surface, Semantic::Tangent, 3);
        AddElement(surface, Semantic::Bitangent, 3);
    }
    if (hasTextureCoordinates)
        AddElement(surface, Semantic::TexCoord, 2);
    layout.ComputeHash();
    return layout;
}

struct EdgeJoints {
    SkinWeights own;
    SkinWeights otherEnd;
};
// The second stream of the line layout in BodyRenderer.cpp reads this, with its stride of 48 and
// the other end at 24. Both must change together.
static_assert(sizeof(EdgeJoints) == 48);

} // namespace

/// What a worker makes of a mesh.
struct BodyArrays {
    std::vector<uint8_t> vertices;
    std::vector<uint32_t> indices;
    std::vector<uint32_t> shadowIndices;
    std::vector<BodySketch> sketches;
    std::vector<LineVertex> lines;
    std::vector<EdgeJoints> edgeJoints;
};

namespace {

void OptimizeIndices(std::vector<uint32_t>& indices, const std::vector<BodyVertex>& vertices) {
    constexpr uint32_t CacheSize = 16;
    constexpr float OverdrawThreshold = 3;
    uint32_t* const data = indices.data();
    // The overdraw pass expects triangles that are already sorted for the vertex cache, so it
    // comes last. It reads positions through the first vertex, so there has to be one.
    meshopt_optimizeVertexCache(data, data, indices.size(), vertices.size());
    meshopt_optimizeVertexCacheFifo(data, data, indices.size(), vertices.size(), CacheSize);
    meshopt_optimizeOverdraw(data, data, indices.size(), &vertices[0].position.x, vertices.size(),
                             sizeof(BodyVertex), OverdrawThreshold);
}

void AddSurface(BodyArrays& arrays, const BodyModel& mesh, const VertexLayoutDescriptor& layout,
                bool hasTangents) {
    const bool isComplete = mesh.tangents.GetCount() == mesh.positions.GetCount();
    std::vector<BodyModel::Tangent> generated;
    // Tangents that don't match the positions one to one are generated anew. If the layout has
    // none, the empty list goes on.
    if (hasTangents && !isComplete)
        generated = GenerateTangents(mesh);
    const std::span<const BodyModel::Tangent> own(mesh.tangents.begin(), mesh.tangents.end());
    auto [vertices, indices] = AssembleBodyVertices(mesh, isComplete ? own : generated);
    OptimizeIndices(indices, vertices);
    // Puts the vertices in the order in which the indices use them, and renumbers the indices. All
    // that follows is made from these two, so it has to come later.
    meshopt_optimizeVertexFetch(vertices.data(), indices.data(), indices.size(), vertices.data(),
                                vertices.size(), sizeof(BodyVertex));
    arrays.vertices = WriteVerticesForLayout(vertices, layout);

    // Corners in the same place are one for shadows, whatever their normals are. A skin may still move them
    // apart.
    const size_t comparedSize = mesh.HasSkin() ? sizeof(BodyVertex) : sizeof(Vector3f);
    arrays.shadowIndices.resize(indices.size());
    meshopt_generateShadowIndexBuffer(arrays.shadowIndices.data(), indices.data(), indices.size(),
                                      vertices.data(), vertices.size(), comparedSize, sizeof(BodyVertex));
    meshopt_optimizeVertexCache(arrays.shadowIndices.data(), arrays.shadowIndices.data(), indices.size(),
                                vertices.size());
    arrays.sketches = MakeBodySketches(vertices, indices);
    arrays.indices = std::move(indices);
}

void AddLines(BodyArrays& arrays, const BodyModel& mesh) {
    const auto outlines = FindOutlines(mesh);
    arrays.lines.reserve((outlines.size() + mesh.lines.GetCount()) * LineVertex::PerLine);
    // Outlines and their joints are added in step, so that a vertex number fits both arrays. The
    // free lines come after them and have no joints.
    for (const auto& [a, b] : outlines) {
        AddLine(arrays.lines, mesh.positions[a], mesh.positions[b]);
        if (mesh.HasSkin())
            AddLine(arrays.edgeJoints, mesh.skinWeights[a], mesh.skinWeights[b]);
    }
    for (const BodyModel::Line& line : mesh.lines)
        AddLine(arrays.lines, line.start, line.end);
}

} // namespace

const BodyGpuData::Sketch* BodyGpuData::FindSketch(float deviation) const {
    const Sketch* found = nullptr;
    for (const Sketch& sketch : sketches) {
        // The list runs from fine to coarse, so the last match is the coarsest. With deviations of
        // 0.1, 0.3 and 1, a limit of 0.5 finds the one with 0.3, and a limit of 0.05 finds none.
        if (sketch.deviation <= deviation)
            found = &sketch;
    }
    return found;
}

BodyGpuDataCache::Entry BodyGpuDataCache::RequestBody(const BodyModel& mesh, bool needsTangents) {
    const bool hasTangents = needsTangents || !mesh.tangents.IsEmpty();
    // A mesh with its own tangents has one entry whatever the caller needs; one without may have
    // two. The address will do as a key because a living body holds its mesh, so no other mesh can
    // stand there meanwhile.
    std::weak_ptr<BodyGpuData>& known = bodies_[{&mesh, hasTangents}];
    std::shared_ptr<BodyGpuData> body = known.lock();
    if (!body) {
        body = std::make_shared<BodyGpuData>();
        body->mesh = &mesh;
        body->smoothEdges = Core::Types::MakeRef<SmoothEdges>(mesh);
        body->hasTangents = hasTangents;
        body->hasTextureCoordinates = !mesh.textureCoordinates.IsEmpty();
        body->hasJoints = mesh.HasSkin();
        known = body;
        // Keeps the body alive until it is built, even if the caller lets go of it before.
        requests_.push_back(body);
    }
    return body;
}

void BodyGpuDataCache::BuildBodies() {
    if (requests_.empty())
        return;
    std::erase_if(bodies_, [](const auto& entry) { return entry.second.expired(); });
    // Workers read the layout, and making one changes the shared table, so the layouts are there
    // before the workers start.
    for (const std::shared_ptr<BodyGpuData>& body : requests_)
        body->layout = GetVertexLayout(*body);
    std::vector<BodyArrays> arrays(requests_.size());
    Core::Concurrency::ParallelFor(static_cast<uint32_t>(arrays.size()), [&](uint32_t i) {
        const BodyGpuData& body = *requests_[i];
        if (!body.mesh->positions.IsEmpty())
            AddSurface(arrays[i], *body.mesh, body.layout->descriptor, body.hasTangents);
        AddLines(arrays[i], *body.mesh);
    });
    // The arrays of a body are moved into a temporary and freed right after their upload.
    for (size_t i = 0; i < arrays.size(); ++i)
        CreateBuffers(*requests_[i], std::exchange(arrays[i], {}));
    requests_.clear();
}

void BodyGpuDataCache::CreateBuffers(BodyGpuData& body, const BodyArrays& arrays) {
    body.vertices = CreateBuffer(arrays.vertices, BufferBindings::Vertex);
    body.indices = CreateBuffer(arrays.indices, BufferBindings::Index);
    body.shadowIndices = CreateBuffer(arrays.shadowIndices, BufferBindings::Index);
    body.lines = CreateBuffer(arrays.lines, BufferBindings::Vertex);
    body.edgeJoints = CreateBuffer(arrays.edgeJoints, BufferBindings::Vertex);
    body.indexCount = static_cast<uint32_t>(arrays.indices.size());
    for (const auto& [indices, deviation] : arrays.sketches)
        body.sketches.push_back(
            {CreateBuffer(indices, BufferBindings::Index), static_cast<uint32_t>(indices.size()), deviation});
    body.lineCount = body.mesh->lines.GetCount();
    body.edgeCount = static_cast<uint32_t>(arrays.lines.size()) / LineVertex::PerLine - body.lineCount;

    const auto& streams = body.layout->descriptor.streams;
    const uint32_t vertexSize = streams[0].stride + streams[1].stride + streams[2].stride;
    // The streams lie one behind the other. 100 vertices with 12 bytes of position, 12 of normal
    // and 8 of texture coordinates take 3200 bytes; 3200 / 32 gives 100 again, and the streams
    // begin at 0, 1200 and 2400.
    const uint32_t vertexCount = static_cast<uint32_t>(arrays.vertices.size()) / vertexSize;
    body.streamOffsets[1] = vertexCount * streams[0].stride;
    body.streamOffsets[2] = body.streamOffsets[1] + vertexCount * streams[1].stride;
}

/// None for what a mesh doesn't have.
Ref<BufferHandle> BodyGpuDataCache::CreateBuffer(const auto& elements, uint32_t binding) {
    if (elements.empty())
        return nullptr;
    const std::span bytes(reinterpret_cast<const uint8_t*>(elements.data()),
                          elements.size() * sizeof(elements[0]));
    return renderer_.CreateBuffer({.size = static_cast<uint32_t>(bytes.size()), .bindings = binding}, bytes);
}

const Ref<VertexLayoutHandle>& BodyGpuDataCache::GetVertexLayout(const BodyGpuData& body) {
    // Three flags make a number from 0 to 7: tangents and joints without texture coordinates give
    // 1 + 4 = 5.
    Ref<VertexLayoutHandle>& layout =
        layouts_[body.hasTangents + 2 * body.hasTextureCoordinates + 4 * body.hasJoints];
    if (!layout)
        layout = renderer_.CreateVertexLayout(
            DescribeLayout(body.hasTangents, body.hasTextureCoordinates, body.hasJoints));
    return layout;
}

} // namespace UI::Gx
