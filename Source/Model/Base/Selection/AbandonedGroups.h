#pragma once

namespace Model::Base {
class DocumentWriteTransactionLock;
class Project;
} // namespace Model::Base

namespace Model::Base::Selection {

/// Who has deselected single objects calls it at the end of the step: groups of which no member is selected
/// any more leave the selection, too. Nobody would see that they are selected.
void DeselectAbandonedGroups(const DocumentWriteTransactionLock& transaction, Project& project);

} // namespace Model::Base::Selection
