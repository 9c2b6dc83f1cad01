/*
 * Splits a mesh into one per polygon block at the first request and returns the kept handles
 * afterwards.
 */
#include "Model/Base/Bodies/SplitMeshes.h"

#include "Model/Base/Bodies/Body.h"

namespace Model::Base {

const SplitMeshes::Handles& SplitMeshes::Get(const Body& body) {
    const StoredBodyModel::Handle& whole = body.model.Get();
    const BodyModel& model = whole->GetModel();
    Meshes& meshes = meshes_[&model];
    if (!meshes.whole) {
        // Holding the whole also keeps its address, the key, from being reused.
        meshes.whole = whole;
        for (uint32_t i = 0; i < model.polygonBlocks.GetCount(); ++i)
            meshes.blocks.push_back(body.ExtractPolygonBlock(body.GetProject(), i)->model.Get());
    }
    return meshes.blocks;
}

} // namespace Model::Base
