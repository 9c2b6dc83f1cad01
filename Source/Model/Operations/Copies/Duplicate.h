#pragma once

#include "Core/Types/Composite/Vector3f.h"

#include <cstdint>

namespace Model::Base {
class Project;
}

namespace Model::Operations {

/// From one copy to the next.
struct CopyStep {
    Core::Types::Composite::Vector3f offset{};
    Core::Types::Composite::Vector3f angles{}; ///< About the pivot, as in `ViewAxes::CreateTurn`.
    Core::Types::Composite::Vector3f pivot{};
};

/// Copies the selected objects so many times. The copies are selected then.
void Duplicate(Base::Project& project, const CopyStep& step, uint32_t count);

} // namespace Model::Operations
