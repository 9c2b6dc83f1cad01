/*
 * Shares meshes by hash and counts their uses, with one mutex around each access to the map.
 * Register and Find add a use when they succeed, and ReleaseUse takes one away and drops the mesh
 * with the last. Meshes read from a project enter without a use, so Find must come before
 * ReleaseUse for them.
 */
#include "Model/Base/Bodies/BodyModelStore.h"

#include <utility>

namespace Model::Base {

bool BodyModelStore::Register(uint32_t hash, const Mesh& model) {
    const std::lock_guard lock(lock_);
    // A null mesh is refused. An entry that exists keeps its mesh and its count, so after false
    // there is no use to release.
    return model && entries_.try_emplace(hash, model, 1).second;
}

BodyModelStore::Mesh BodyModelStore::Find(uint32_t hash) {
    const std::lock_guard lock(lock_);
    const auto found = entries_.find(hash);
    if (found == entries_.end())
        return nullptr;
    ++found->second.uses;
    return found->second.model;
}

void BodyModelStore::ReleaseUse(uint32_t hash) {
    Mesh removed; // Destroyed after the lock was given back.
    const std::lock_guard lock(lock_);
    const auto found = entries_.find(hash);
    if (found == entries_.end() || --found->second.uses > 0)
        return;
    removed = std::move(found->second.model);
    entries_.erase(found);
}

uint32_t BodyModelStore::GetCount() const {
    const std::lock_guard lock(lock_);
    return static_cast<uint32_t>(entries_.size());
}

bool BodyModelStore::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                          const Core::IO::BlockTree& block, ImageStore* images) {
    if (block.GetName() != U"BodyModelStore")
        return false;
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        uint32_t hash = 0;
        if (child->GetName() != U"BodyModelReference" || !child->GetValue(context, U"BodyModelHash", hash))
            continue;
        const Core::IO::BlockTree* const content = child->FindChild(U"BodyModel");
        Mesh model = content ? BodyModel::DeserializeBlockTree(context, *content, images) : nullptr;
        if (!model)
            continue;
        const std::lock_guard lock(lock_);
        // A new entry starts with 0 uses, an existing one keeps its count. The replaced mesh ends
        // up in model, which outlives the lock.
        std::swap(entries_[hash].model, model); // The later one counts. Objects take their uses afterwards.
    }
    return true;
}

} // namespace Model::Base
