#pragma once

#include "Model/Base/Bodies/BodyModel.h"
#include "UI/Gx/Device/VertexLayoutDescriptor.h"

#include <cstdint>
#include <span>
#include <vector>

/// From the corners of a mesh, which each triangle has for itself, to vertices that triangles share.
namespace UI::Gx {

/// All that a corner can have; what the mesh lacks is 0.
struct BodyVertex {
    using BodyModel = Model::Base::BodyModel;

    BodyModel::Vector3f position;
    BodyModel::Vector3f normal;
    BodyModel::Tangent tangent;
    Model::Base::SkinWeights skin;
    BodyModel::Vector2f textureCoordinate;
};
static_assert(sizeof(BodyVertex) == 72, "vertices are compared as they stand in memory");

struct BodyVertices {
    std::vector<BodyVertex> vertices; ///< no two alike
    std::vector<uint32_t> indices;    ///< three for each triangle, in the order of the mesh
};

/// One for each corner, along the growing texture coordinate u. For normal maps.
std::vector<Model::Base::BodyModel::Tangent> GenerateTangents(const Model::Base::BodyModel& model);

/// Tangents for each corner, or none.
BodyVertices AssembleBodyVertices(const Model::Base::BodyModel& model,
                                  std::span<const Model::Base::BodyModel::Tangent> tangents);

/// The streams of the layout one after another, each for all vertices.
std::vector<uint8_t> WriteVerticesForLayout(std::span<const BodyVertex> vertices,
                                            const VertexLayoutDescriptor& layout);

} // namespace UI::Gx
