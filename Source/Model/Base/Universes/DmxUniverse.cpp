#include "Model/Base/Universes/DmxUniverse.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

namespace {

constexpr uint32_t FirstVersionWithPatchStyle = 240000003;

/// Of universes that were stored without one.
DmxUniverse::PatchStyle GuessPatchStyle(uint32_t patchBase) {
    return patchBase ? DmxUniverse::PatchStyle::Contiguous : DmxUniverse::PatchStyle::Indexed;
}

} // namespace

void DmxUniverse::SetLevels(const Levels& levels, const std::bitset<512>& mask) {
    for (size_t channel = 0; channel < levels.size(); ++channel) {
        if (mask[channel])
            live_[channel] = levels[channel];
    }
    Mix();
}

void DmxUniverse::Mix() {
    output_ = live_;
    PropertyChanged(OutputMixed, {});
}

void DmxUniverse::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeItem(writer);
    WriteProperties(writer, name, patchBase);
    if (context.version >= FirstVersionWithPatchStyle)
        WriteProperty(writer, patchStyle);
    WriteProperties(writer, blockAutoConnection, showLevelsInDmx);
    writer.WriteString(externalUniverseKey);
    writer.Write<Levels>(live_);
}

std::unique_ptr<DmxUniverse> DmxUniverse::Deserialize(ProjectDeserializationContext& context,
                                                      Core::IO::StreamReader& reader, Project* project) {
    auto universe = std::make_unique<DmxUniverse>(project);
    universe->DeserializeItem(context, reader);
    ReadProperties(reader, universe->name, universe->patchBase);
    if (context.version >= FirstVersionWithPatchStyle)
        ReadProperty(reader, universe->patchStyle);
    else
        universe->patchStyle.Store(GuessPatchStyle(universe->patchBase.Get()));
    ReadProperties(reader, universe->blockAutoConnection, universe->showLevelsInDmx);
    universe->externalUniverseKey = reader.ReadString();
    universe->live_ = reader.Read<Levels>();
    universe->Mix();
    return CompleteRecord(context, reader, std::move(universe));
}

std::unique_ptr<DmxUniverse> DmxUniverse::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                               const Core::IO::BlockTree& block,
                                                               Project* project) {
    if (block.GetName() != U"DMXUniverse")
        return nullptr;
    auto universe = std::make_unique<DmxUniverse>(project);
    universe->DeserializeItem(context, block);
    ReadProperty(context, block, U"Name", universe->name);
    ReadProperty(context, block, U"PatchBase", universe->patchBase);
    universe->patchStyle.Store(GuessPatchStyle(universe->patchBase.Get()));
    ReadProperty(context, block, U"BlockAutoConnection", universe->blockAutoConnection);
    ReadProperty(context, block, U"ShowLevelsInDMX", universe->showLevelsInDmx);
    block.GetString(context, U"EDCUniverseRecreationData", universe->externalUniverseKey);
    block.GetValue(context, U"LiveLevels", universe->live_);
    universe->Mix();
    return context.IsFailed() ? nullptr : std::move(universe);
}

} // namespace Model::Base
