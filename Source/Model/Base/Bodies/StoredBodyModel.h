#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Bodies/BodyModelStore.h"
#include "Model/Base/Bodies/MeshKey.h"

#include <cstdint>
#include <functional>

namespace Model::Base {

class Project;
class ProjectDeserializationContext;
class ProjectSerializationContext;

/// One use of a mesh, which is how objects hold their geometry. A project gives all equal ones the same mesh;
/// without one, the handle has its own.
///
/// A stream holds each mesh once. The record is
///
///   u8 1 | u32 hash             for one that was written before
///   u8 0 | mesh                 for a new one, see BodyModel
class StoredBodyModel : public Core::ReferenceCounted {
public:
    using Handle = Core::Types::Ref<StoredBodyModel>;
    using Mesh = Core::Types::Ref<const BodyModel>;

    /// The usual way for a finished model: the store's equal one, or else this one. Null for null.
    static Handle Share(const Mesh& model, BodyModelStore* store);

    /// For everything that is generated from numbers. It is built only when the store hasn't got it; what
    /// can't be built is an empty mesh.
    static Handle Generate(const MeshKey& key, BodyModelStore* store, const std::function<Mesh()>& build);

    // The two steps of it.

    /// Null when the store has nothing under this key.
    static Handle Create(uint32_t hash, BodyModelStore* store);
    static Handle Store(uint32_t hash, const Mesh& model, BodyModelStore* store);

    /// The handle itself when it belongs there already; else the images move, too.
    static Handle MoveToProject(const Handle& handle, Project* project);
    ~StoredBodyModel() override;

    uint32_t GetHash() const { return hash_; }
    const BodyModel& GetModel() const { return *model_; }

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null without a failure for a reference to a mesh that wasn't read before.
    static Handle Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                              Project* project);
    /// From older projects: objects name the children that hold the mesh and its key.
    static Handle DeserializeBlockTree(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block,
                                       Project* project, const Core::Types::String& modelName,
                                       const Core::Types::String& hashName);

private:
    StoredBodyModel(uint32_t hash, Mesh model, BodyModelStore* store)
        : hash_(hash), model_(std::move(model)), store_(store) {}

    const uint32_t hash_;
    const Mesh model_;
    const Core::Types::Ref<BodyModelStore> store_; ///< Where the use is counted; may be null.
};

} // namespace Model::Base
