#pragma once

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>

namespace Model::Base {

/// A named set of layers that views and plots show. Its record:
///
///   uuid | str name | u32 control slot | u8 takes new layers | u32 count, uuid of each member
///
/// The byte came with 2024000022.
class FilterSet : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x140001,
        DmxControlSlotId = 0x140002,
        RecordsId = 0x140003,
        AddNewLayersId = 0x140004,
    };

    class ItemRecord;

    explicit FilterSet(Project* project) : ProjectItem(project, TypeValue::FilterSet) {}

    /// Layers, and whatever else has a place in a set, count by their identity.
    bool Contains(const DocumentNode& node) const;
    /// Nothing when the set has it already.
    void AddLayer(const DocumentNode& node, bool undo);
    /// For a new layer: to all sets that take new ones.
    static void AddLayerToFlaggedSets(const DocumentNodeList<FilterSet>& sets, const DocumentNode& node);

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<FilterSet> Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<FilterSet> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& block,
                                                           Project* project);

    DocumentProperty<Core::Types::String> name{this, NameId, U""};
    DocumentProperty<bool> addNewLayers{this, AddNewLayersId, true};
    /// The number by which a console chooses the set.
    DocumentProperty<uint32_t> dmxControlSlot{this, DmxControlSlotId};
    DocumentNodeList<ItemRecord> records{this, RecordsId};
};

class FilterSet::ItemRecord : public ProjectItem {
public:
    ItemRecord(Project* project, const Core::Types::Uuid& memberIdentity)
        : ProjectItem(project, TypeValue::FilterSetRecord), member(memberIdentity) {}

    const Core::Types::Uuid member;
};

} // namespace Model::Base
