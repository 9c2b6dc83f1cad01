/*
 * Checks which commands a selection allows, such as transforming, deleting, grouping, patching or
 * replacing. The tests put objects into a project, select some of them and build a
 * SelectionOperationMask from the project and a request, which can name a plot or a fixture being
 * dropped. They then ask the mask about single commands, both those it has to allow and those it
 * has to refuse. Objects and requests may change between two questions, so a new mask is built
 * after each change.
 */
#include "Model/Operations/Selection/SelectionOperationMask.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/Polygon.h"
#include "OperationTest.h"

#include <functional>
#include <vector>

namespace Model::Operations {
namespace {

using namespace Base;
using Mask = SelectionOperationMask;

class SelectionOperationMaskTest : public OperationTest {
protected:
    // Adds a box with a mesh of its own on the unlocked layer. The mesh contains faces but no
    // lines, which is why converting lines to pipes is refused for it.
    Static& AddChair(const Matrix4f& place = {}, Group* group = nullptr) {
        BodyModelBuilder builder;
        builder.AddBox({1, 1, 1});
        Static& chair = Add<Static>(place, group);
        chair.body->ShowMesh(StoredBodyModel::Share(builder.Finish(), project->bodyModelStore.Get()));
        chair.layer.Set(&stage, false);
        return chair;
    }
    // Works out the mask for the selection of the moment. The default request stands for no plot
    // and no dropped fixture.
    Mask GetMask(const Mask::Request& request = {}) { return Mask(*project, request); }

    // The layers are made once the base class has set up the project, and before the body of a
    // test runs.
    Layer& stage = AddLayer(U"Stage");
    Layer& locked = AddLayer(U"Locked");
};

TEST_F(SelectionOperationMaskTest, TellsWhatEachSelectionAllows) {
    locked.locked.Set(true, false);
    Static& chair = AddChair();
    Static& fixedChair = AddChair();
    // The only object on the locked layer. Together with a free chair it shows that one locked
    // object is enough to refuse a change to the whole selection, while selecting more remains
    // possible.
    fixedChair.layer.Set(&locked, false);
    Truss& truss = AddTruss(At(0, 5));
    // Close enough below the truss to have it as its location. The other lamp is 20 away along z
    // and has none, so selecting by location is refused for it.
    LightingFixture& hanging = AddLamp(At(1, 4.7f));
    LightingFixture& standing = AddLamp(At(1, 0, 20));
    Camera& camera = *static_cast<Camera*>(project->objects.Append(Camera::CreateDefault(project.get())));
    auto& panel = Add<Wizards::Panel>(At(0, 0, 30));
    auto& polygon = Add<Wizards::Polygon>(At(0, 0, 40));
    Group& outer = Add<Group>();
    // Two groups, one in the other. At first the inner one is all that the outer one contains.
    Group& inner = Add<Group>({}, &outer);
    Static& first = AddChair({}, &inner);
    Static& second = AddChair({}, &inner);

    // Commands that are in neither list of a case aren't checked, so a new rule needs an entry
    // here to be covered.
    const struct {
        const char* name;
        std::initializer_list<Object*> selected;
        std::vector<Mask::Command> allowed;
        std::vector<Mask::Command> refused;
    } cases[] = {
        {"nothing", {}, {}, {Mask::Transform, Mask::Delete, Mask::SelectAllByLayer}},
        {"a chair",
         {&chair},
         {Mask::SelectAllByLayer, Mask::SelectAllByModel, Mask::Transform, Mask::Mirror,
          Mask::ScaleDrawingUnit, Mask::Duplicate, Mask::Replace, Mask::Delete, Mask::HideDistractingEdges},
         {Mask::Group, Mask::SelectAllByLocation, Mask::SelectAllConnectedTruss, Mask::Patch,
          Mask::MapMaterial, Mask::ConvertLinesToPipes}},
        {"two things, one of them locked",
         {&chair, &fixedChair},
         {Mask::SelectAllByLayer, Mask::SelectAllByModel},
         {Mask::Transform, Mask::Mirror, Mask::Replace, Mask::Delete, Mask::Group, Mask::ScaleDrawingUnit}},
        {"two things", {&chair, &truss}, {Mask::Group, Mask::Transform}, {Mask::ScaleDrawingUnit}},
        {"a truss", {&truss}, {Mask::SelectAllConnectedTruss, Mask::SelectAllFixturesOnTruss}, {Mask::Edit}},
        {"a lamp on a truss",
         {&hanging},
         {Mask::SelectAllByLocation, Mask::SelectAllByFixtureType, Mask::NumberChannels, Mask::FocusFixed,
          Mask::SelectOnlyFrontAnnotations},
         {Mask::Patch, Mask::Unpatch, Mask::FocusMoving, Mask::SelectAllByFixtureGroup}},
        {"a lamp by itself", {&standing}, {Mask::FocusFixed}, {Mask::SelectAllByLocation}},
        {"a camera", {&camera}, {Mask::Transform}, {Mask::Duplicate, Mask::Delete, Mask::Group}},
        {"an LED panel",
         {&panel},
         {Mask::SelectAllByFixtureType, Mask::NumberCircuits, Mask::SelectOnlyCentreAnnotations},
         {Mask::SelectAllByLocation, Mask::Edit}},
        {"a polygon", {&polygon}, {Mask::Edit}, {Mask::SelectAllByFixtureType}},
        {"some members of a group in a group",
         {&first},
         {Mask::Transform},
         {Mask::BreakOutOfGroup, Mask::BreakGroup, Mask::Duplicate, Mask::Mirror, Mask::Delete}},
        {"all members, but not the group",
         {&first, &second},
         {Mask::BreakGroup, Mask::Delete},
         {Mask::Mirror}},
        {"a whole group",
         {&outer, &inner, &first, &second},
         {Mask::BreakGroup, Mask::Mirror, Mask::Duplicate, Mask::Delete},
         {Mask::Group, Mask::BreakOutOfGroup}},
    };
    for (const auto& [name, selected, allowed, refused] : cases) {
        Select(selected);
        // One mask answers for all commands of the case. The name and the number of the command
        // are printed with a failure, as the loop gives no other hint.
        const Mask mask = GetMask();
        for (const Mask::Command command : allowed)
            EXPECT_TRUE(mask.Allows(command)) << name << ": " << command;
        for (const Mask::Command command : refused)
            EXPECT_FALSE(mask.Allows(command)) << name << ": " << command;
    }

    // One level up, members can be taken out.
    AddChair({}, &outer);
    // The inner group is selected with all its members and so counts as one thing. As it is now
    // one of two members of the outer group, it can leave that group.
    Select({&inner, &first, &second});
    EXPECT_TRUE(GetMask().Allows(Mask::BreakOutOfGroup));
}

TEST_F(SelectionOperationMaskTest, MeasuresMoveByTheirHandles) {
    const auto add = [this](Measure::MeasureType type) -> Measure& {
        return Place(std::make_unique<Measure>(project.get(), type), {}, nullptr);
    };
    Measure& line = add(Measure::MeasureType::Distance);
    // A third handle, so that one can be deleted and two still remain to measure between.
    line.handles.Append(std::make_unique<MeasureHandle>(line));
    Select({&line});
    // A distance is given by its handles and can't be moved as a whole, though it can be
    // duplicated. An angle can be moved.
    EXPECT_FALSE(GetMask().Allows(Mask::Transform));
    EXPECT_TRUE(GetMask().Allows(Mask::Duplicate));
    Select({&add(Measure::MeasureType::Angle)});
    EXPECT_TRUE(GetMask().Allows(Mask::Transform));

    // A single handle allows what the whole line refuses: it can be moved, but not duplicated.
    Select({line.handles.At(1)});
    for (const Mask::Command command : {Mask::Transform, Mask::Split, Mask::Delete})
        EXPECT_TRUE(GetMask().Allows(command)) << command;
    EXPECT_FALSE(GetMask().Allows(Mask::Duplicate));
    Select({line.handles.At(0), line.handles.At(1)}); // One alone would be left.
    EXPECT_FALSE(GetMask().Allows(Mask::Split) || GetMask().Allows(Mask::Delete));

    Measure& cable = add(Measure::MeasureType::Cable);
    Select({&cable});
    // An empty cable type is nothing to search for. The command becomes available once the type is
    // set.
    EXPECT_FALSE(GetMask().Allows(Mask::SelectAllByCableType));
    cable.cableType.Set(U"XLR", false);
    EXPECT_TRUE(GetMask().Allows(Mask::SelectAllByCableType));

    Select({&Add<ReportItem>()});
    // A new report item can be patched and numbered like a fixture, but there is nothing to
    // unpatch.
    EXPECT_TRUE(GetMask().Allows(Mask::Patch) && GetMask().Allows(Mask::NumberCircuits));
    EXPECT_FALSE(GetMask().Allows(Mask::Unpatch));
}

TEST_F(SelectionOperationMaskTest, PlotsHaveOffsetsOfTheirOwn) {
    // Both members matter: the space tells which offset is meant, and isPlot tells that the view
    // is a plot at all.
    const Mask::Request front{.plotSpace = PlotSpace::Front, .isPlot = true};
    Static& chair = AddChair();
    Select({&chair});
    EXPECT_TRUE(GetMask(front).Allows(Mask::EnablePlotAdjustments));
    EXPECT_FALSE(GetMask().Allows(Mask::EnablePlotAdjustments));
    EXPECT_FALSE(GetMask(front).Allows(Mask::ClearPlotAdjustments));
    // Up to here the chair has no offset in the front plot and there is nothing to clear. The
    // offset counts for this space only, so the top one still refuses.
    chair.plotFrontTransformation.Set(At(1), false);
    EXPECT_TRUE(GetMask(front).Allows(Mask::ClearPlotAdjustments));
    EXPECT_FALSE(GetMask({.plotSpace = PlotSpace::Top}).Allows(Mask::ClearPlotAdjustments));

    // A label can only be moved there. Its object isn't selected.
    Select({chair.annotation.Get()});
    EXPECT_TRUE(GetMask(front).Allows(Mask::Transform));
    EXPECT_FALSE(GetMask().Allows(Mask::Transform));
    EXPECT_FALSE(GetMask(front).Allows(Mask::Delete));

    Camera& camera = *static_cast<Camera*>(project->objects.Append(Camera::CreateDefault(project.get())));
    // A camera among the selected objects is enough to refuse all three in a plot, even clearing,
    // which the chair alone would allow.
    Select({&chair, &camera});
    for (const Mask::Command command : {Mask::Transform, Mask::Mirror, Mask::ClearPlotAdjustments})
        EXPECT_FALSE(GetMask(front).Allows(command)) << command;
}

TEST_F(SelectionOperationMaskTest, KnowsWhetherAllStandAlike) {
    Static& chair = AddChair(At(1));
    Static& beside = AddChair(At(5));
    // Turned by 1 radian about the vertical axis. The first two chairs stand in different places
    // but face the same way, so only this one breaks the common orientation.
    Static& turned = AddChair(Matrix4f::CreateRotationY(1) * At(3));
    Select({&chair, &beside});
    EXPECT_TRUE(GetMask().HasOneOrientation());
    Select({&chair, &turned});
    EXPECT_FALSE(GetMask().HasOneOrientation());
    // Nothing selected has no orientation to share, so the answer is false and not true by
    // default.
    Select({});
    EXPECT_FALSE(GetMask().HasOneOrientation());
}

TEST_F(SelectionOperationMaskTest, KnowsWhereAnAccessoryFits) {
    // The request only points to the dropped fixture, so this mirror and the lamp have to live as
    // long as the masks built with them.
    const auto mirror =
        LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::FrontMountMirror);
    const auto lamp = LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::Conventional);
    const Mask::Request withMirror{.droppedFixture = mirror.get()};
    LightingFixture& target = AddLamp();
    Select({&target});
    EXPECT_FALSE(GetMask(withMirror).Allows(Mask::MountDropped));
    // Accepting a front mount is what makes the difference: the mirror can now be mounted, but
    // still can't take the place of the lamp itself.
    target.definition.acceptsFrontMount = true;
    EXPECT_TRUE(GetMask(withMirror).Allows(Mask::MountDropped));
    EXPECT_FALSE(GetMask(withMirror).Allows(Mask::ReplaceByDropped));
    EXPECT_TRUE(GetMask({.droppedFixture = lamp.get()}).Allows(Mask::ReplaceByDropped));

    // With a mirror in place, the dropped one can replace that one. Dropping the lamp, allowed
    // just before, is now refused, because a replacement has to accept what is mounted on the old
    // lamp.
    target.frontMount.Set(
        LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::FrontMountMirror), false);
    EXPECT_TRUE(GetMask(withMirror).Allows(Mask::ReplaceByDropped));
    EXPECT_FALSE(
        GetMask({.droppedFixture = lamp.get()}).Allows(Mask::ReplaceByDropped)); // The mirror has no place.
}

} // namespace
} // namespace Model::Operations
