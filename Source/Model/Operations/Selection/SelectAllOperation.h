#pragma once

#include "Model/Operations/Selection/ObjectFilter.h"

namespace Model::Operations {

/// "Everything like this": selects all objects that share something with a selected one. Objects that don't
/// pass the filter take no part, whether they are selected or not.
///
/// A group whose members have all become selected becomes selected, too.
class SelectAllOperation {
public:
    enum class By {
        Layer,
        Location, ///< Where none is given, the truss tells it.
        Model,    ///< Of scenery: a mesh that is the same but for its place.
        DrawingBlockName,
        MotionFixture,  ///< What the selected motion fixtures carry.
        ConnectedTruss, ///< Directly, or through others.
        Truss,          ///< The lighting fixtures that hang on the selected trusses.
        FixtureType,
        FixtureGroup,
        CableType, ///< With the handles of the cables.
    };

    static void Run(Base::Project& project, By property, const ObjectFilter& filter);
};

} // namespace Model::Operations
