#pragma once

#include <cstdint>

/// Views are numbered in several ways. Each has a type of its own, so that they can't be mixed. "Side" and
/// "section" mean: the eye on -x, looking to +x.
namespace Model::Base {

/// Where a transformation works: in the world, or on what a plot draws in one of its views.
enum class PlotSpace : uint32_t { World = 0, Top = 2, Front = 3, Section = 4 };

/// The view of a plot that an object is drawn in.
enum class PlotView : uint32_t { Top = 0, Front = 1, Section = 2, None = 3 };

/// Where the camera of a saved view looks. The first three are orthographic.
enum class ViewDirection : uint32_t { Top = 0, Front = 1, Side = 2, Perspective = 3, Orthographic = 4 };

enum class BoundsMode : uint32_t {
    World = 0,
    Plot = 1,  ///< As plots draw the object, with its offsets there.
    Moved = 2, ///< Where the motion fixture has taken it.
};

} // namespace Model::Base
