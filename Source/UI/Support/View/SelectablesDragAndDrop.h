#pragma once

#include "Core/Windows/DragAndDrop.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Universes/UniversePatchable.h"

#include <vector>

namespace UI::Support {

/// The selected objects of a project, on their way from one view to another.
class SelectablesDragAndDrop : public Core::Windows::DragAndDrop {
public:
    static constexpr uint32_t Kind = 0x53656C73; ///< "Sels"

    /// Objects in groups are not asked.
    SelectablesDragAndDrop(Model::Base::Project& project, uint32_t purpose, bool isCopy);

    /// Without those that were removed on the way.
    std::vector<Model::Base::Object*> GetObjects() const;
    /// What of them can follow a universe, also in groups, in the order in which it was selected.
    std::vector<Model::Base::UniversePatchable*> GetPatchables() const;

    Model::Base::Project& project;
    const uint32_t purpose; ///< For the target, as is the next one.
    const bool isCopy;

private:
    std::vector<Model::Base::DocumentNodePointer> objects_;
    std::vector<Model::Base::DocumentNodePointer> patchables_;
};

} // namespace UI::Support
