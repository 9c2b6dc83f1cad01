/*
 * Handles the part that project records have in common: the identity and the custom properties,
 * bytes under keys. It is written to a stream and read from either a stream or a block tree. Both
 * readers pass the identity through the same check in TakeIdentity, and add properties through
 * GetCustomProperties, which makes the map on first use.
 */
#include "Model/Base/Records/ProjectItem.h"

#include "Model/Base/Project/Project.h"

namespace Model::Base {

using Core::Types::Uuid;
using Bytes = Core::Types::Collections::DestructableValBuffer<uint8_t>;

ProjectItem::ProjectItem(Project* project, uint32_t typeValue) : DocumentNode(project, typeValue) {}

Project* ProjectItem::GetProject() const {
    // The constructor accepts only a Project as the document, which the cast relies on.
    return static_cast<Project*>(GetDocument());
}

ProjectItem::CustomProperties& ProjectItem::GetCustomProperties() {
    if (!customProperties_)
        customProperties_ = std::make_unique<CustomProperties>();
    return *customProperties_;
}

void ProjectItem::SerializeItem(Core::IO::StreamWriter& writer) const {
    writer.WriteUuid(GetIdentity());
    // Without a map a count of 0 is still written, because the reader expects one in each record.
    writer.Write<uint16_t>(static_cast<uint16_t>(customProperties_ ? customProperties_->GetCount() : 0));
    if (!customProperties_)
        return;
    for (const CustomProperties::Pair* const pair : *customProperties_) {
        writer.WriteUuid(pair->key);
        writer.WriteBuffer(pair->value->buffer);
    }
}

void ProjectItem::DeserializeItem(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                  const IdentityFilter& filter) {
    TakeIdentity(reader.ReadUuid(), filter);
    const auto count = reader.Read<uint16_t>();
    // Stops at the first failure, whatever count was read. With a count of 0 the map isn't even
    // made.
    for (uint16_t i = 0; i < count && !reader.IsFailed(); ++i) {
        const Uuid key = reader.ReadUuid();
        context.ReadBuffer(reader, GetCustomProperties().Add(key, std::make_unique<Bytes>())->buffer);
    }
}

void ProjectItem::DeserializeItem(ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                                  const IdentityFilter& filter) {
    TakeIdentity(context, block, filter);
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        if (child->GetName() != U"CustomProperty")
            continue;
        Uuid key;
        auto value = std::make_unique<Bytes>();
        child->GetUuid(context, U"Key", key);
        child->GetBytes(context, U"Data", value->buffer);
        // A property without data is dropped here, and doesn't cause the map to be made.
        if (!value->buffer.IsEmpty())
            GetCustomProperties().Add(key, std::move(value));
    }
}

void ProjectItem::TakeIdentity(const Uuid& identity, const IdentityFilter& filter) {
    // Nil is ruled out first, so the filter is never asked about it. An empty filter lets every
    // other identity through; it has to be tested, for calling an empty std::function throws.
    if (!identity.IsNil() && (!filter || filter(identity)))
        SetIdentity(identity);
}

void ProjectItem::TakeIdentity(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block,
                               const IdentityFilter& filter) {
    Uuid identity;
    block.GetUuid(context, U"Identifier", identity);
    TakeIdentity(identity, filter);
}

} // namespace Model::Base
