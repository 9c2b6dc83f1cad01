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
    DrillDown = 1, ///< one group level deeper with each double click
    Add = 2,
    Toggle = 3,
};

/// The shape of the area in which the objects lie. It says in which order several of them are selected.
enum class HitShape : uint32_t {
    Point = 0, ///< Only the first is.
    Wide = 1,  ///< From left to right,
    High = 2,  ///< from top to bottom.
};

/// Replacing and adding are about whole groups, the others about the objects themselves. The matrix leads
/// from the world into the picture. False: the selection is what it was.
bool SelectHits(Project& project, std::span<Object* const> hits, HitMode mode, HitShape shape,
                const Core::Types::Composite::Matrix4f& toPicture);

/// How deep the selection begins on the way from the outermost group to the object. 0: with that group, or
/// nowhere.
uint32_t GetSelectedLevel(const Object& object);

} // namespace Model::Base::Selection
