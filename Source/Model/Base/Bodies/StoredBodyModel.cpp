/*
 * Gives objects handles to meshes that are shared through a store under a hash. Create looks for
 * an existing mesh and Store registers a new one; the other functions that return handles combine
 * the two. A handle with a store releases one use when it dies, and one without simply owns its
 * mesh.
 */
#include "Model/Base/Bodies/StoredBodyModel.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

StoredBodyModel::Handle StoredBodyModel::Share(const Mesh& model, BodyModelStore* store) {
    if (!model)
        return nullptr;
    // Among very many meshes, two different ones may get the same key. Then each keeps its shape.
    const Handle found = Create(model->hash, store);
    // The same hash is not enough: the positions have to agree as well.
    return found && found->model_->positions == model->positions ? found : Store(model->hash, model, store);
}

StoredBodyModel::Handle StoredBodyModel::Generate(const MeshKey& key, BodyModelStore* store,
                                                  const std::function<Mesh()>& build) {
    if (Handle found = Create(key.GetHash(), store))
        return found;
    // Without a store nothing is ever found, so the mesh is built on each call.
    return Store(key.GetHash(), key.CanBuild() ? build() : BodyModelBuilder().Finish(), store);
}

StoredBodyModel::Handle StoredBodyModel::Create(uint32_t hash, BodyModelStore* store) {
    const Mesh model = store ? store->Find(hash) : nullptr;
    return model ? new StoredBodyModel(hash, model, store) : nullptr;
}

StoredBodyModel::Handle StoredBodyModel::Store(uint32_t hash, const Mesh& model, BodyModelStore* store) {
    if (!model)
        return nullptr;
    // If the store doesn't take the mesh, the handle keeps it without a store, and the destructor
    // has no use to release.
    return new StoredBodyModel(hash, model, store && store->Register(hash, model) ? store : nullptr);
}

StoredBodyModel::Handle StoredBodyModel::MoveToProject(const Handle& handle, Project* project) {
    BodyModelStore* const store = Project::GetBodyModelStore(project);
    // Without a target store even a handle that has none goes on to be cloned.
    if (!handle || (store && handle->store_ == store))
        return handle;
    // Looked up first, for a hit saves the clone and its images.
    if (Handle found = Create(handle->hash_, store))
        return found;
    return Store(handle->hash_, handle->model_->Clone(Project::GetImageStore(project)), store);
}

StoredBodyModel::~StoredBodyModel() {
    if (store_)
        store_->ReleaseUse(hash_);
}

void StoredBodyModel::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    // The hash depends on the version written. The 0 never reaches the stream, since a mesh
    // without a store is written in full each time.
    const uint32_t hash = store_ ? model_->GetStoredHash(context.version) : 0;
    const bool known = store_ && context.writtenMeshes.contains(hash);
    writer.Write<bool>(known);
    if (known) {
        writer.Write<uint32_t>(hash);
        return;
    }
    model_->Serialize(context, writer);
    if (store_)
        context.writtenMeshes.insert(hash);
}

StoredBodyModel::Handle StoredBodyModel::Deserialize(ProjectDeserializationContext& context,
                                                     Core::IO::StreamReader& reader, Project* project) {
    BodyModelStore* const store = Project::GetBodyModelStore(project);
    // A reference is resolved through the store alone, so the full mesh must have been read before
    // and still be there.
    if (reader.Read<bool>())
        return Create(reader.Read<uint32_t>(), store);
    return Share(BodyModel::Deserialize(context, reader, Project::GetImageStore(project)), store);
}

StoredBodyModel::Handle StoredBodyModel::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                                              const Core::IO::BlockTree& block,
                                                              Project* project,
                                                              const Core::Types::String& modelName,
                                                              const Core::Types::String& hashName) {
    BodyModelStore* const store = Project::GetBodyModelStore(project);
    uint32_t hash = 0;
    // When the key is known, the stored mesh isn't parsed at all.
    if (store && block.GetValue(context, hashName, hash))
        if (Handle found = Create(hash, store))
            return found;
    const Core::IO::BlockTree* const content = block.FindChild(modelName);
    if (!content)
        return nullptr;
    return Share(BodyModel::DeserializeBlockTree(context, *content, Project::GetImageStore(project)), store);
}

} // namespace Model::Base
