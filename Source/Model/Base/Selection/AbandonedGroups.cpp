/*
 * Walks the tree of groups from the project's own list downwards and deselects on the way back up,
 * so an inner group is settled before the one around it is judged.
 */
#include "Model/Base/Selection/AbandonedGroups.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"

namespace Model::Base::Selection {

namespace {

void Deselect(const DocumentWriteTransactionLock& transaction, DocumentNodeList<Object>& objects) {
    objects.ForEach([&](Object& object) {
        if (object.GetKind() != Object::Kind::Group)
            return;
        auto& group = static_cast<Group&>(object);
        Deselect(transaction, group.members); // Inner groups come first.
        // An empty group has no selected members either, but keeps its selection.
        if (group.IsSelected() && !group.members.IsEmpty() && group.GetSelectedMemberCount() == 0)
            group.SetSelected(transaction, false, true);
    });
}

} // namespace

void DeselectAbandonedGroups(const DocumentWriteTransactionLock& transaction, Project& project) {
    Deselect(transaction, project.objects);
}

} // namespace Model::Base::Selection
