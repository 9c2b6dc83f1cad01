/*
 * Copies, writes and reads layers by one list of fields. Clone, Serialize and Deserialize hand
 * ListFields different handlers, so its order is the order in the stream, and a field left out
 * there is missing from clones too. Blocks name their properties and are read one by one. The
 * orderIndex is in none of these forms; the project assigns it.
 */
#include "Model/Base/Project/Layer.h"

#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

namespace {

namespace Since {
constexpr uint32_t SecondColor = 2019000013;
constexpr uint32_t SecondLock = 2020000011;
} // namespace Since

// A new field needs a Since of its own, or older records would be read out of step from there on.
// Changing the order breaks them in the same way.
void ListFields(const auto& fields) {
    fields(&Layer::name, &Layer::screenColor, &Layer::paperWeight, &Layer::paperColor,
           &Layer::paperSolidColor);
    fields.Since(Since::SecondColor, &Layer::paperSecondColor);
    fields(&Layer::paperPriority, &Layer::locked);
    fields.Since(Since::SecondLock, &Layer::lockedSecond);
    fields(&Layer::includeInReports, &Layer::fixtureInformation, &Layer::fixtureSimulation);
}

} // namespace

std::unique_ptr<Layer> Layer::Clone(Project* target, bool keepIdentity) const {
    auto clone = std::make_unique<Layer>(target);
    // FilterSet finds its members by identity, so a clone that keeps it counts as a member of the
    // same sets.
    if (keepIdentity)
        clone->SetIdentity(GetIdentity());
    ListFields(CopyFields(*this, *clone));
    return clone;
}

void Layer::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    writer.WriteUuid(GetIdentity());
    ListFields(WriteFields(context, writer, *this));
}

std::unique_ptr<Layer> Layer::Deserialize(ProjectDeserializationContext& context,
                                          Core::IO::StreamReader& reader, Project* project) {
    auto layer = std::make_unique<Layer>(project);
    layer->TakeIdentity(reader.ReadUuid());
    ListFields(ReadFields(context, reader, *layer));
    // A record of version 2019000012, say, has no second colour and takes the first. This must
    // follow ListFields, which reads that one.
    if (context.version < Since::SecondColor)
        layer->paperSecondColor.Store(layer->paperColor.Get());
    return CompleteRecord(context, reader, std::move(layer));
}

std::unique_ptr<Layer> Layer::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                   const Core::IO::BlockTree& block, Project* project) {
    if (block.GetName() != U"Layer")
        return nullptr;
    auto layer = std::make_unique<Layer>(project);
    layer->TakeIdentity(context, block);
    ReadProperty(context, block, U"Name", layer->name);
    ReadProperty(context, block, U"ScreenColor", layer->screenColor);
    ReadProperty(context, block, U"PaperWeight", layer->paperWeight);
    ReadProperty(context, block, U"PaperColor", layer->paperColor);
    ReadProperty(context, block, U"PaperSolidColor", layer->paperSolidColor);
    ReadProperty(context, block, U"PaperPriority", layer->paperPriority);
    ReadProperty(context, block, U"Locked", layer->locked);
    ReadProperty(context, block, U"IncludeInReports", layer->includeInReports);
    ReadProperty(context, block, U"FixtureInformation", layer->fixtureInformation);
    ReadProperty(context, block, U"FixtureSimulation", layer->fixtureSimulation);
    // Blocks give no second colour, so the first serves again, once it has been read. The second
    // lock keeps its default.
    layer->paperSecondColor.Store(layer->paperColor.Get());
    return context.IsFailed() ? nullptr : std::move(layer);
}

} // namespace Model::Base
