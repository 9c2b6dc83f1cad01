#pragma once

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "UI/Windows/UniverseViewMetrics.h"

namespace UI::Windows {

/// What all parts of a universe view share.
struct UniverseViewState {
    using DmxUniverse = Model::Base::DmxUniverse;

    explicit UniverseViewState(Model::Base::Project& project) : project(project) {}

    DmxUniverse* GetUniverse() const { return static_cast<DmxUniverse*>(universe.Get()); }

    /// As the user wants to read it.
    Core::Types::String FormatLevel(uint32_t level, uint32_t highest) const {
        using Core::Types::Format;
        return showsDmxValues ? Format(U"{0}", level)
                              : Format(U"{0} %", (level * 200 + highest) / (2 * highest));
    }

    Model::Base::Project& project;
    Model::Base::DocumentNodePointer universe; ///< Null: none.
    bool showsDmxValues = false;               ///< Instead of percentages.
    UniverseViewMetrics metrics{96};
    int32_t viewHeight = 0; ///< Of the part that the user sees.
};

} // namespace UI::Windows
