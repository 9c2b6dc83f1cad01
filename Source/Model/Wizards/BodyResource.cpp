/*
 * Turns a named item of the program's resources into a mesh, and gives null at the first step that
 * fails: the lookup, the parsing, the check of the root's name, the search for the child or the
 * reading of the model.
 */
#include "Model/Wizards/BodyResource.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/Resource.h"

namespace Model::Wizards {

using Core::Types::MakeRef;
using Core::Types::Ref;

Ref<const BodyResource> BodyResource::Load(const Core::Types::String& name) {
    const Core::Resource::Item* const item = Core::Resource::Find(name.ToAscii().get());
    if (!item)
        return nullptr;
    Core::IO::MemoryStreamReader reader(item->Bytes());
    const auto tree = Core::IO::BlockTree::Deserialize(reader);
    if (!tree || tree->GetName() != U"BodyResource")
        return nullptr;
    // This points into the tree, which therefore has to outlive the reading of the model below.
    const Core::IO::BlockTree* const block = tree->FindChild(U"BodyModel");
    if (!block)
        return nullptr;
    Core::IO::StreamingContext context;
    const auto model = Base::BodyModel::DeserializeBlockTree(context, *block, nullptr);
    return model ? MakeRef<const BodyResource>(model) : nullptr;
}

} // namespace Model::Wizards
