/*
 * Members are records that hold a node's identity rather than the node itself, and a layer is
 * added only when no record has its identity yet.
 */
#include "Model/Base/FilterSet.h"

#include "Model/Base/Project.h"

namespace Model::Base {

bool FilterSet::Contains(const DocumentNode& node) const {
    return records.FindIf([&node](const ItemRecord& record) { return record.member == node.GetIdentity(); });
}

void FilterSet::AddLayer(const DocumentNode& node, bool undo) {
    if (!Contains(node))
        records.Insert(records.End, std::make_unique<ItemRecord>(GetProject(), node.GetIdentity()), undo);
}

void FilterSet::AddLayerToFlaggedSets(const DocumentNodeList<FilterSet>& sets, const DocumentNode& node) {
    // One transaction spans the loop, so the additions to several sets are undone as one group.
    const DocumentWriteTransactionLock transaction(sets.GetOwner().GetDocument());
    for (FilterSet* const set : sets) {
        if (set->addNewLayers.Get())
            set->AddLayer(node, true);
    }
}

} // namespace Model::Base
