#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Bodies/BodyModel.h"

#include <cstdint>
#include <mutex>
#include <unordered_map>

namespace Model::Base {

/// All meshes of a project, each once, by their keys. Objects reach it through `StoredBodyModel`, and a mesh
/// lives as long as one of these refers to it. Any thread may come.
class BodyModelStore : public Core::ReferenceCounted {
public:
    using Mesh = Core::Types::Ref<const BodyModel>;

    // What is registered or found counts as one use, until it is released.

    /// False when there is a model under this key already.
    bool Register(uint32_t hash, const Mesh& model);
    Mesh Find(uint32_t hash);
    void ReleaseUse(uint32_t hash);

    uint32_t GetCount() const;

    /// Adds the meshes of an old project's "BodyModelStore" block. False for a block of another name.
    bool DeserializeBlockTree(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block,
                              ImageStore* images);

private:
    struct Entry {
        Mesh model;
        uint32_t uses = 0;
    };

    std::unordered_map<uint32_t, Entry> entries_;
    mutable std::mutex lock_;
};

} // namespace Model::Base
