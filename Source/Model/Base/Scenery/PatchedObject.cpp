/*
 * Keeps an object's registration with its universe current and hands it new levels. Attaching and
 * a change of universe announce the patch and then take levels, while a mixed or received output
 * takes levels alone.
 */
#include "Model/Base/Scenery/PatchedObject.h"

#include "Model/Base/Project/Project.h"

namespace Model::Base {

void PatchedObject::TakeLevels() {
    DmxUniverse* const universe = patch.universe.Get();
    if (!universe)
        return;
    // ApplyLevels may write, which has to wait while the project loads or is locked for reading,
    // so the universe is asked to repeat its output instead.
    if (GetProject()->IsLoading() || GetProject()->HasReadLock())
        return universe->RepeatOutput();
    ApplyLevels(patch.GetLevels());
}

void PatchedObject::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    Object::Attach(owner, byUndo, reparentOnly);
    if (reparentOnly)
        return;
    AnnouncePatch({.byUndo = byUndo});
    TakeLevels();
}

void PatchedObject::Detach(bool byUndo) {
    // Unregisters before the base class detaches, the reverse of the order in Attach.
    SetRegisteredUniverse(nullptr, {.byUndo = byUndo});
    Object::Detach(byUndo);
}

void PatchedObject::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (IsAttached() && propertyId == patch.universe.GetId()) {
        AnnouncePatch(flags);
        TakeLevels();
    }
    Object::PropertyChanged(propertyId, flags);
}

void PatchedObject::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                                  ChangeFlags flags) {
    Object::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    if (IsAttached() && (propertyId == DmxUniverse::OutputMixed || propertyId == DmxUniverse::OutputReceived))
        TakeLevels();
}

} // namespace Model::Base
