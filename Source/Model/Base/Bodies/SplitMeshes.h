#pragma once

#include "Model/Base/Bodies/StoredBodyModel.h"

#include <unordered_map>
#include <vector>

namespace Model::Base {

class Body;

/// Old scenery has meshes of several blocks, each with a look of its own. Its readers give every block a
/// mesh, once for all objects that share the whole.
class SplitMeshes {
public:
    using Handles = std::vector<StoredBodyModel::Handle>;

    /// In the order of the blocks.
    const Handles& Get(const Body& body);

private:
    struct Meshes {
        StoredBodyModel::Handle whole; ///< Kept, for what is read later refers to it.
        Handles blocks;
    };

    std::unordered_map<const BodyModel*, Meshes> meshes_;
};

} // namespace Model::Base
