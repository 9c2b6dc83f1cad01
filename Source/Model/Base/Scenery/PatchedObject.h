#pragma once

#include "Model/Base/Scenery/Object.h"
#include "Model/Base/Universes/UniversePatchProperty.h"
#include "Model/Base/Universes/UniversePatchable.h"

namespace Model::Base {

/// An object with channels in a universe: cameras and haze follow their levels, equipment that is only
/// counted has them for the patch list.
class PatchedObject : public Object, public UniversePatchable {
public:
    const Core::Types::Uuid& GetIdentifier() const override { return GetIdentity(); }
    UniversePatchProperty& GetPatchProperty() override { return patch; }
    Core::Types::String GetMake() const override { return U"Trelvan"; }

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

    UniversePatchProperty patch;

protected:
    PatchedObject(Kind kind, OnPlots onPlots, Project* project, uint32_t typeValue, uint32_t patchId)
        : Object(kind, onPlots, project, typeValue), patch(this, patchId) {}

    /// Whenever the universe has new levels, or the object a new place in it. The first level is that of its
    /// own first channel; what lies behind the universe is 0. No lock is held, so it may write.
    virtual void ApplyLevels(const DmxUniverse::Levels& /*levels*/) {}
    /// Patch lists say something else about the object now.
    void AnnouncePatch(ChangeFlags flags) { SetRegisteredUniverse(patch.universe.Get(), flags); }

private:
    void TakeLevels();
};

} // namespace Model::Base
