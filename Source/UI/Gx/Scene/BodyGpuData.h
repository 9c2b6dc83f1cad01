#pragma once

#include "Core/Types/Ref.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Scene/SmoothEdges.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <utility>
#include <vector>

namespace UI::Gx {

/// A mesh on the graphics device.
struct BodyGpuData {
    /// Fewer triangles between the same vertices, for where the difference is too small to be seen.
    struct Sketch {
        Ref<BufferHandle> indices;
        uint32_t indexCount = 0;
        float deviation = 0; ///< from the mesh, in its own units
    };

    /// The one with the fewest triangles that deviates no more than this. Null: only the whole mesh will do.
    const Sketch* FindSketch(float deviation) const;

    bool HasLines() const { return edgeCount + lineCount != 0; }

    Ref<const Model::Base::BodyModel> mesh;

    bool hasTangents = false;
    bool hasTextureCoordinates = false;
    bool hasJoints = false;

    Ref<VertexLayoutHandle> layout;
    Ref<BufferHandle> vertices;
    std::array<uint32_t, 3> streamOffsets{}; ///< of the layout's streams in the vertex buffer
    Ref<BufferHandle> indices;
    Ref<BufferHandle> shadowIndices; ///< equally many; they need nothing but positions and joints
    uint32_t indexCount = 0;
    std::vector<Sketch> sketches; ///< from fine to coarse

    Ref<BufferHandle> lines;      ///< `LineVertex`; the outlines of the faces come first.
    Ref<BufferHandle> edgeJoints; ///< For each vertex of an outline: joints of its own end, and of the other.
    uint32_t edgeCount = 0;
    uint32_t lineCount = 0;

    Ref<SmoothEdges> smoothEdges; ///< for the lines that depend on the view
};

/// Brings meshes to the graphics device, each once, and gives them out as long as somebody holds them.
/// Holders may let go on any thread; everything else belongs to the main thread.
class BodyGpuDataCache {
public:
    using Entry = std::shared_ptr<const BodyGpuData>;

    explicit BodyGpuDataCache(Renderer& renderer) : renderer_(renderer) {}

    /// It draws nothing until the next `BuildBodies`. With `needsTangents`, a mesh without tangents gets
    /// some.
    Entry RequestBody(const Model::Base::BodyModel& mesh, bool needsTangents);
    /// Builds all that were asked for, on all processors.
    void BuildBodies();

private:
    using Key = std::pair<const Model::Base::BodyModel*, bool>;

    void CreateBuffers(BodyGpuData& body, const struct BodyArrays& arrays);
    const Ref<VertexLayoutHandle>& GetVertexLayout(const BodyGpuData& body);
    Ref<BufferHandle> CreateBuffer(const auto& elements, uint32_t binding);

    Renderer& renderer_;
    std::map<Key, std::weak_ptr<BodyGpuData>> bodies_;
    std::vector<std::shared_ptr<BodyGpuData>> requests_;
    std::array<Ref<VertexLayoutHandle>, 8> layouts_; ///< by what the vertices have
};

} // namespace UI::Gx
