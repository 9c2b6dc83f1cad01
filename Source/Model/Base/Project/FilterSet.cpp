/*
 * Keeps a list of member identities and reads it from two forms, a stream record and a block tree.
 * Members are uuids, not pointers, so a set can be read before its layers exist. AddLayer asks
 * Contains first and so adds no member twice, while both readers append what they find without
 * that check.
 */
#include "Model/Base/Project/FilterSet.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

using Core::Types::Uuid;

namespace {

namespace Since {
constexpr uint32_t AddingNewLayers = 2024000022;
} // namespace Since

} // namespace

bool FilterSet::Contains(const DocumentNode& node) const {
    return records.FindIf([&node](const ItemRecord& record) { return record.member == node.GetIdentity(); });
}

void FilterSet::AddLayer(const DocumentNode& node, bool undo) {
    if (!Contains(node))
        records.Insert(records.End, std::make_unique<ItemRecord>(GetProject(), node.GetIdentity()), undo);
}

void FilterSet::AddLayerToFlaggedSets(const DocumentNodeList<FilterSet>& sets, const DocumentNode& node) {
    // One transaction spans the loop, so the sets change together rather than one by one.
    const DocumentWriteTransactionLock transaction(sets.GetOwner().GetDocument());
    for (FilterSet* const set : sets) {
        if (set->addNewLayers.Get())
            set->AddLayer(node, true);
    }
}

void FilterSet::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    writer.WriteUuid(GetIdentity());
    WriteProperties(writer, name, dmxControlSlot);
    // Must test the same version as Deserialize: with the byte on one side only, the count would
    // be read from the wrong place.
    if (context.version >= Since::AddingNewLayers)
        WriteProperty(writer, addNewLayers);
    writer.Write<uint32_t>(records.GetCount());
    for (const ItemRecord* const record : records)
        writer.WriteUuid(record->member);
}

std::unique_ptr<FilterSet> FilterSet::Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Project* project) {
    auto set = std::make_unique<FilterSet>(project);
    set->TakeIdentity(reader.ReadUuid());
    ReadProperties(reader, set->name, set->dmxControlSlot);
    // An older record leaves the property at its default, true.
    if (context.version >= Since::AddingNewLayers)
        ReadProperty(reader, set->addNewLayers);
    const auto count = reader.Read<uint32_t>();
    // A count that is too high ends at the reader's failure, not after billions of rounds.
    for (uint32_t i = 0; i < count && !reader.IsFailed(); ++i)
        set->records.AppendWithoutUndo(std::make_unique<ItemRecord>(project, reader.ReadUuid()));
    return CompleteRecord(context, reader, std::move(set));
}

std::unique_ptr<FilterSet> FilterSet::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& block,
                                                           Project* project) {
    // Another name gives null without failing the context, so a caller can tell it from a broken
    // block.
    if (block.GetName() != U"LayerSet")
        return nullptr;
    auto set = std::make_unique<FilterSet>(project);
    set->TakeIdentity(context, block);
    ReadProperty(context, block, U"Name", set->name);
    // Nothing here reads addNewLayers, so a set from a block takes new layers.
    ReadProperty(context, block, U"DMXControlSlot", set->dmxControlSlot);
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        if (child->GetName() != U"LayerRecord")
            continue;
        Uuid member;
        child->GetUuid(context, U"Identifier", member);
        set->records.AppendWithoutUndo(std::make_unique<ItemRecord>(project, member));
    }
    return context.IsFailed() ? nullptr : std::move(set);
}

} // namespace Model::Base
