/*
 * Hashes, writes and reads the skeleton of a mesh, a tree of nodes with optional joints. Each
 * operation goes down the tree by recursion, a node's own values before its children and the joint
 * last. Serialize and Deserialize must keep the same order of fields, because nothing in the
 * stream names them.
 */
#include "Model/Base/Bodies/BodyRig.h"

#include "Core/SuperFastHash.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

#include <algorithm>

namespace Model::Base {

using Core::UpdateSuperFastHash;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Quaternion;
using Core::Types::Composite::Vector3f;

namespace {

void HashWord(uint32_t& hash, uint32_t word) {
    UpdateSuperFastHash(hash, &word, sizeof(word));
}

} // namespace

uint32_t BodyRigNode::ComputeHash() const {
    uint32_t hash = Core::SuperFastHashSeed;
    HashWord(hash, id);
    translation.UpdateHash(hash);
    Vector3f{rotation.x, rotation.y, rotation.z}.UpdateHash(hash);
    UpdateSuperFastHash(hash, &rotation.w, sizeof(rotation.w));
    scale.UpdateHash(hash);
    // A child enters as its finished hash, so the order of the children counts, and a change deep
    // in the tree reaches the root. A node without a joint adds nothing after them.
    for (const BodyRigNode& child : children)
        HashWord(hash, child.ComputeHash());
    if (joint) {
        HashWord(hash, joint->index);
        UpdateSuperFastHash(hash, &joint->inverseBindMatrix, sizeof(Matrix4f));
    }
    return hash;
}

uint32_t BodyRigNode::GetMaxJointIndex() const {
    uint32_t index = joint ? joint->index : 0;
    for (const BodyRigNode& child : children)
        index = std::max(index, child.GetMaxJointIndex());
    return index;
}

void BodyRigNode::Serialize(Core::IO::StreamWriter& writer) const {
    writer.Write<uint32_t>(id);
    writer.WriteVector3f(translation);
    writer.Write<Quaternion>(rotation);
    writer.WriteVector3f(scale);
    writer.Write<uint32_t>(static_cast<uint32_t>(children.size()));
    for (const BodyRigNode& child : children)
        child.Serialize(writer);
    writer.Write<bool>(joint.has_value());
    if (joint) {
        writer.Write<uint32_t>(joint->index);
        writer.Write<Matrix4f>(joint->inverseBindMatrix);
    }
}

std::optional<BodyRigNode> BodyRigNode::Deserialize(ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader) {
    // Held until the call returns, so during the recursion there is one for each node on the path
    // from the root.
    const ProjectDeserializationContext::Level level(context);
    const auto isFailed = [&] { return context.IsFailed() || reader.IsFailed(); };
    BodyRigNode node;
    node.id = reader.Read<uint32_t>();
    node.translation = reader.Read<Vector3f>();
    node.rotation = reader.Read<Quaternion>();
    node.scale = reader.Read<Vector3f>();
    // The count comes from the stream, so nothing is reserved by it, and a failure is looked for
    // before each child. A count far too large thus ends with the first failure, not after
    // billions of rounds.
    for (auto count = reader.Read<uint32_t>(); count > 0 && !isFailed(); --count)
        if (std::optional<BodyRigNode> child = Deserialize(context, reader))
            node.children.push_back(std::move(*child));
    if (reader.Read<bool>()) {
        const auto index = reader.Read<uint32_t>();
        // SkinWeights holds joint indices in 16 bits. Reading goes on after the failure is set;
        // the check at the end drops the node.
        if (index > MaxJointIndex)
            context.SetFailure(U"Joint index.");
        node.joint = {index, reader.Read<Matrix4f>()};
    }
    if (isFailed())
        return std::nullopt;
    return node;
}

uint32_t BodyRig::ComputeHash() const {
    uint32_t hash = Core::SuperFastHashSeed;
    HashWord(hash, root.ComputeHash());
    HashWord(hash, value);
    scale.UpdateHash(hash);
    return hash;
}

void BodyRig::Serialize(Core::IO::StreamWriter& writer) const {
    root.Serialize(writer);
    writer.Write<uint32_t>(value);
    writer.WriteVector3f(scale);
}

std::optional<BodyRig> BodyRig::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader) {
    // The remaining fields are read even when the root is missing, and one check afterwards covers
    // all three.
    std::optional<BodyRigNode> root = BodyRigNode::Deserialize(context, reader);
    const auto value = reader.Read<uint32_t>();
    const auto scale = reader.Read<Vector3f>();
    if (!root || context.IsFailed() || reader.IsFailed())
        return std::nullopt;
    return BodyRig{std::move(*root), value, scale};
}

} // namespace Model::Base
