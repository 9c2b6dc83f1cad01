#pragma once

#include "Core/Types/Composite/Matrix4f.h"

#include <cstdint>
#include <span>

namespace Model::Base {
class Object;
class Project;
} // namespace Model::Base

namespace Model::Base::Selection {

/// What a click or a rectangle in a view does to the selection.
enum class HitMode : uint32_t {
    Replace = 0,
    DrillDown = 1, ///< Double clicks get into groups.
    Add = 2,
    Toggle = 3,
};

/// The shape of the area in which the objects lie. It says in which order several of them are selected.
enum class HitShape : uint32_t {
    Point = 0, ///< Only the first is.
    Wide = 1,  ///< From left to right,
    High = 2,  ///< from top to bottom.
};

/// Replacing and adding are about whole groups, toggling about single objects. The matrix leads from the
/// world into the picture. False: the selection is what it was.
///
/// `DrillDown` selects what stands on that level between the outermost group around the object, which is 0,
/// and the object itself, where the way ends.
bool SelectHits(Project& project, std::span<Object* const> hits, HitMode mode, HitShape shape,
                const Core::Types::Composite::Matrix4f& toPicture, uint32_t level = 0);

/// The first level that is selected. 0 also where none is.
uint32_t GetSelectedLevel(Object& object);

} // namespace Model::Base::Selection
