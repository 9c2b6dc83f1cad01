#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Records/FilterMode.h"
#include "Model/Base/Scenery/Views.h"

#include <bitset>
#include <cstdint>
#include <optional>

namespace Model::Base {
class Fixture;
class Project;
class ProjectItem;
} // namespace Model::Base

namespace Model::Operations {

/// Which commands can act on what is selected. A command needs an object that supports it, and no object that
/// forbids it.
class SelectionOperationMask {
public:
    /// Each has two flags: that of its number says that an object supports it, the next one that an object
    /// forbids it.
    enum Command : uint32_t {
        SelectAllByLayer = 0,
        SelectAllByLocation = 2,
        SelectAllByModel = 4,
        SelectAllByDrawingBlockName = 6,
        SelectAllMotionControlled = 8,
        SelectAllConnectedTruss = 10,
        SelectAllFixturesOnTruss = 12,
        SelectAllByFixtureType = 14,
        SelectAllByFixtureGroup = 16,
        SelectAllByCableType = 18,
        SelectOnlyFrontAnnotations = 20,
        SelectOnlyCentreAnnotations = 22,
        SelectOnlyTailAnnotations = 24,
        Group = 26,
        CountUnit = 28, ///< Something stands at the top of the project.
        BreakOutOfGroup = 30,
        BreakGroup = 32,
        MapMaterial = 34,
        HideDistractingEdges = 36,
        ConvertLinesToPipes = 38,
        Edit = 40,
        ScaleDrawingUnit = 42,
        Change = 44, ///< Everything that is on no locked layer.
        Place = 46,  ///< And that doesn't find its place by itself.
        AssignMaterial = 48,
        AddFilter = 50,
        RemoveFilters = 52,
        AddGobo = 54,
        RemoveGobos = 56,
        ReplaceDropped = 58, ///< The dropped item is there already.
        ChangeFixture = 60,
        ReplaceScenery = 62,
        MountDropped = 64, ///< There is a free place for the dropped accessory.
        ReplaceByDropped = 66,
        ReplaceWhole = 68,
        Patch = 70,
        Unpatch = 72,
        Transform = 74,
        Rotate = 76,
        Mirror = 78,
        EnablePlotAdjustments = 80,
        ClearPlotAdjustments = 82,
        ControlFixture = 84,
        FocusMoving = 86,
        FocusFixed = 88,
        NumberUnits = 90,
        NumberChannels = 92,
        NumberCircuits = 94,
        Duplicate = 96,
        Replace = 98,
        Split = 100,
        Delete = 102,
    };
    using Flags = std::bitset<104>;

    /// What the answer depends on, beside the objects.
    struct Request {
        Base::FilterMode filterMode = Base::FilterMode::Selected; ///< Or those that are highlighted.
        /// The view of a plot whose offsets are edited.
        Base::PlotSpace plotSpace = Base::PlotSpace::World;
        bool isPlot = false; ///< The view shows a plot.

        // What is dragged onto the objects; both may be null.

        const Base::Fixture* droppedFixture = nullptr;
        const Base::ProjectItem* droppedItem = nullptr;
    };

    /// Under a read lock of the project.
    SelectionOperationMask(Base::Project& project, const Request& request);

    bool Allows(Command command) const { return flags.test(command) && !flags.test(command + 1); }
    /// All objects stand alike, wherever that is.
    bool HasOneOrientation() const { return orientation && !hasOtherOrientation; }

    Flags flags;
    uint32_t unitCount = 0; ///< Objects and groups at the top of the project.
    std::optional<Core::Types::Composite::Matrix4f> orientation; ///< Of the first object that has one.
    bool hasOtherOrientation = false;
};

} // namespace Model::Operations
