#pragma once

#include "Core/Types/String.h"

#include <cstdint>

namespace Model::Base {
class Project;
}

namespace Model::Operations {

/// Numbers the selected objects in the order in which they were selected, with one undo step. Afterwards the
/// number is that of the next run.
class NumberOperation {
public:
    struct Sequence {
        uint32_t number = 1;
        uint32_t overlap = 1; ///< So many objects share a number.
        uint32_t gap = 0;     ///< So many numbers are left out between two.
        // Around the number; not for channels.
        Core::Types::String prefix{};
        Core::Types::String suffix{};
    };

    /// A selected group has one for all its members.
    static void NumberUnits(Base::Project& project, Sequence& sequence);
    /// The same, of what has a circuit: fixtures, report items, panels.
    static void NumberCircuits(Base::Project& project, Sequence& sequence);
    /// Of fixtures.
    static void NumberChannels(Base::Project& project, Sequence& sequence);
};

} // namespace Model::Operations
