#pragma once

#include "Model/Base/Project/Project.h"
#include "UI/Windows/Universes/UniversePatchables.h"
#include "UI/Windows/Universes/UniverseViewMetrics.h"

namespace UI::Windows {

/// What all parts of a universe view share.
struct UniverseViewState {
    using DmxUniverse = Model::Base::DmxUniverse;

    explicit UniverseViewState(Model::Base::Project& project) : project(project) {}

    DmxUniverse* GetUniverse() const { return static_cast<DmxUniverse*>(universe.Get()); }

    /// As the user wants to read it.
    Core::Types::String FormatLevel(uint32_t level, uint32_t highest) const;
    /// Selects the devices alone, unless they are selected already; with Ctrl, each changes its state. False:
    /// they can't be dragged now.
    bool SelectByClick(const UniversePatchables::Group& group, uint32_t modifiers) const;

    Model::Base::Project& project;
    Model::Base::DocumentNodePointer universe; ///< Null: none.
    UniversePatchables patchables;
    bool areLevelsEditable = true;
    bool showsDmxValues = false; ///< Instead of percentages.
    UniverseViewMetrics metrics{96};
    int32_t viewHeight = 0; ///< Of the part that the user sees.
};

} // namespace UI::Windows
