#include "Model/Base/Universes/UniversePatchProperty.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

using Core::Types::Uuid;

void UniversePatchProperty::Serialize(Core::IO::StreamWriter& writer) const {
    writer.Write<uint16_t>(channel.Get());
    WriteReference(writer, universe.Get());
}

void UniversePatchProperty::SerializeUnpatched(Core::IO::StreamWriter& writer) {
    writer.Write<uint16_t>(0);
    writer.WriteUuid({});
}

void UniversePatchProperty::Deserialize(Core::IO::StreamReader& reader) {
    channel.Store(reader.Read<uint16_t>());
    universe.Set(FindUniverse(reader.ReadUuid()), false);
}

bool UniversePatchProperty::ReadFromBlock(Core::IO::StreamingContext& context,
                                          const Core::IO::BlockTree& block) {
    uint16_t storedChannel = channel.Get();
    Uuid identity;
    block.GetValue(context, U"Channel", storedChannel);
    block.GetUuid(context, U"Universe", identity);
    channel.Store(storedChannel);
    universe.Set(FindUniverse(identity), false);
    return true;
}

void UniversePatchProperty::ReadFromOwnerBlock(Core::IO::StreamingContext& context,
                                               const Core::IO::BlockTree& block) {
    uint16_t storedChannel = 0;
    Uuid identity;
    block.GetValue(context, U"DMXPatchChannel", storedChannel);
    block.GetUuid(context, U"DMXPatchUniverse", identity);
    DmxUniverse* const found = FindUniverse(identity);
    if (!found)
        return;
    channel.Store(storedChannel);
    universe.Set(found, false);
}

DmxUniverse* UniversePatchProperty::FindUniverse(const Uuid& identity) const {
    const auto* const project = static_cast<const Project*>(channel.GetOwner().GetDocument());
    return project && !identity.IsNil() ? project->universes.Find(identity) : nullptr;
}

} // namespace Model::Base
