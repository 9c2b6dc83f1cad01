#pragma once

#include <cstdint>

namespace Model::Base {
class Project;
}

namespace Model::Operations {

/// Selects the labels of the selected objects in place of the objects.
class SelectOnlyAnnotationsOperation {
public:
    /// `Annotation::Layout` has it. Lamps have all three labels, scenery has the one in the centre.
    enum class Position : uint8_t { Front, Centre, Tail };

    static void Run(Base::Project& project, Position position);
};

} // namespace Model::Operations
