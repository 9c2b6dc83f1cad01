/*
 * Moves an object's registration from one universe to another and tells both that their patch
 * users have changed.
 */
#include "Model/Base/Universes/UniversePatchable.h"

#include "Model/Base/Universes/DmxUniverse.h"

namespace Model::Base {

void UniversePatchable::SetRegisteredUniverse(DmxUniverse* universe, ChangeFlags flags) {
    flags.propagate = true;
    DocumentNode* const previous = registeredUniverse_.Get();
    registeredUniverse_ = universe;
    // When the universe stays the same, it is told once, below.
    if (previous && previous != universe)
        previous->PropertyChanged(DmxUniverse::PatchUsersChanged, flags);
    if (universe)
        universe->PropertyChanged(DmxUniverse::PatchUsersChanged, flags);
}

} // namespace Model::Base
