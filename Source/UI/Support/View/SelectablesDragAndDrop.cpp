/*
 * Remembers what is selected when a drag begins, and gives out what of it is still attached when
 * somebody asks. Objects and patchables are kept in separate lists, both as pointers to document
 * nodes.
 */
#include "UI/Support/View/SelectablesDragAndDrop.h"

#include "Model/Operations/Selection/GetSelectionOperation.h"

namespace UI::Support {

using Model::Base::DocumentNode;
using Model::Base::DocumentNodePointer;
using Model::Base::Object;
using Model::Base::UniversePatchable;
using Model::Operations::GetSelectionOperation;

namespace {

template <class Item>
std::vector<Item*> GetAttached(const std::vector<DocumentNodePointer>& nodes) {
    // Keeps the order of the nodes and leaves out those that are gone or detached.
    std::vector<Item*> items;
    for (const DocumentNodePointer& node : nodes)
        if (node && node.Get()->IsAttached())
            items.push_back(dynamic_cast<Item*>(node.Get()));
    return items;
}

} // namespace

SelectablesDragAndDrop::SelectablesDragAndDrop(Model::Base::Project& project, uint32_t purpose, bool isCopy)
    : DragAndDrop(Kind), project(project), purpose(purpose), isCopy(isCopy) {
    // The selection is read once, so changing it during the drag doesn't change what is dragged.
    for (Object* const object : project.objects)
        if (object->IsSelected())
            objects_.emplace_back(object);
    for (UniversePatchable* const patchable :
         GetSelectionOperation::GetPatchables(project, GetSelectionOperation::Controllers::First))
        patchables_.emplace_back(dynamic_cast<DocumentNode*>(patchable));
}

std::vector<Object*> SelectablesDragAndDrop::GetObjects() const {
    // Filtered anew at each call, so a later list may be shorter than an earlier one.
    return GetAttached<Object>(objects_);
}

std::vector<UniversePatchable*> SelectablesDragAndDrop::GetPatchables() const {
    return GetAttached<UniversePatchable>(patchables_);
}

} // namespace UI::Support
