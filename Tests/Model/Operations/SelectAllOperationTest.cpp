/*
 * Checks which objects are added to a selection when it is extended to everything that shares a
 * property with it, such as a layer, a mesh, a location or a truss. Most tests go through
 * SelectAllTest::Run, which selects the starting objects, runs the operation with a filter and
 * returns the new selection in its order. The comparisons with Objects therefore check the order
 * as well as the members. Two further tests cover labels and type identifiers, and the last one
 * runs on the demo project without the fixture.
 */
#include "Model/Operations/Selection/SelectAllOperation.h"

#include "DemoProject/DemoProjects.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/TestFixture.h"
#include "Model/Operations/Selection/GetSelectionOperation.h"
#include "Model/Operations/Selection/SelectOnlyAnnotationsOperation.h"
#include "Model/Wizards/Panel.h"
#include "OperationTest.h"

#include <numbers>

namespace Model::Operations {
namespace {

using namespace Base;
using By = SelectAllOperation::By;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

// The filter that turns nothing away, for tests in which only the property matters.
bool IsEverything(const Object&) {
    return true;
}

class SelectAllTest : public OperationTest {
protected:
    /// What is selected afterwards, in its order.
    std::vector<Object*> Run(By property, std::initializer_list<Object*> selected,
                             const ObjectFilter& filter = IsEverything) {
        // Replaces what an earlier call left selected, so several runs in one test don't influence
        // each other.
        Select(selected);
        SelectAllOperation::Run(*project, property, filter);
        return GetSelectionOperation::GetObjects(*project);
    }
};

using Objects = std::vector<Object*>;

TEST_F(SelectAllTest, FollowsTrussesThatAreJoined) {
    Truss* trusses[5];
    // Places them at x = 0, 3, 6, 9 and 12, so that the end of one meets the start of the next.
    for (int i = 0; i < 5; ++i)
        trusses[i] = &AddTruss(At(3.0f * static_cast<float>(i), 5));
    // The next place in the row would be x = 15. A gap of 0.002 is already enough to break the
    // chain.
    Truss& apart = AddTruss(At(15.002f, 5));
    Truss& beside = AddTruss(At(6, 5)); // Its ends coincide with those of another one, but look the same way.

    const auto isJoined = [](const Objects& selected, const Truss& truss) {
        return std::ranges::find(selected, &truss) != selected.end();
    };
    const Objects chain = Run(By::ConnectedTruss, {trusses[0]});
    EXPECT_EQ(chain.size(), 6u); // The one beside joins the neighbours of its double, too.
    EXPECT_FALSE(isJoined(chain, apart));
    EXPECT_TRUE(isJoined(chain, beside));

    // The search doesn't pass through trusses that the filter rejects. Both of those at x = 6 have
    // to be left out, since either would lead on to the ones at 9 and 12.
    const Objects half = Run(By::ConnectedTruss, {trusses[0]}, [&](const Object& object) {
        return &object != trusses[2] && &object != &beside;
    });
    EXPECT_EQ(half, Objects({trusses[0], trusses[1]}));
    EXPECT_EQ(Run(By::ConnectedTruss, {}), Objects());
}

TEST_F(SelectAllTest, FindsCopiesOfAMesh) {
    BodyModelBuilder builder; // A seat with a back and one arm: it has no mirror plane.
    builder.transform = true;
    builder.AddBox({0.5f, 0.1f, 0.5f});
    builder.pointMatrix = At(0, 0.3f, -0.2f);
    builder.AddBox({0.5f, 0.6f, 0.05f});
    builder.pointMatrix = At(0.3f, 0.1f, 0);
    builder.AddBox({0.05f, 0.1f, 0.4f});
    const StoredBodyModel::Mesh chair = builder.Finish();

    // Moves the points of the mesh itself, while the object stays where it is. Dividing by the
    // unit makes up for the drawing unit, so the chair has the same size in the world whatever the
    // unit.
    const auto add = [&](const Matrix4f& change, float unit) -> Static& {
        const Core::Types::Ref<BodyModel> mesh = chair->Clone(nullptr);
        for (Vector3f& position : mesh->positions)
            position = change.TransformPoint(position) / unit;
        // Has to follow the change of the positions and precede sharing, so that what the mesh
        // derives from its points fits them.
        mesh->Finish();
        Static& item = Add<Static>();
        item.drawingUnit.Set(unit, false);
        item.body->ShowMesh(StoredBodyModel::Share(mesh, project->bodyModelStore.Get()));
        return item;
    };
    Matrix4f mirror;
    // Turns x round. As the chair has no mirror plane, no rotation can bring the result back to
    // the original.
    mirror.m[0] = -1;
    Static& original = add({}, 1);
    Static& moved = add(At(3, 0, 0), 1);
    Static& turned = add(Matrix4f::CreateRotationY(std::numbers::pi_v<float> / 2) * At(20, 0, 7), 1);
    Static& mirrored = add(mirror, 1);
    // Shifted and rotated points still count as the same model, but mirrored ones don't, in either
    // direction.
    EXPECT_EQ(Run(By::Model, {&original}), Objects({&original, &moved, &turned}));
    EXPECT_EQ(Run(By::Model, {&mirrored}), Objects({&mirrored}));

    // The tolerance is a millimetre in the world, and a unit of 0 is no excuse for another shape.
    Static& inMillimetres = add({}, 0.001f);
    Static& sameInMillimetres = add(At(5), 0.001f);
    Static& withoutUnit = add(mirror, 1);
    withoutUnit.drawingUnit.Set(0, false);
    // The unit has to agree, too: the original has the same shape in the world, but is drawn with
    // a unit of 1 and isn't found.
    EXPECT_EQ(Run(By::Model, {&inMillimetres}), Objects({&inMillimetres, &sameInMillimetres}));
    Select({&original});
    SelectAllOperation::Run(*project, By::Model, IsEverything);
    EXPECT_FALSE(withoutUnit.IsSelected());
}

TEST_F(SelectAllTest, ALocationIsATextOrATruss) {
    Truss& truss = AddTruss(At(0, 5));
    // The lamps below it have no text of their own and take this one, which links them to a lamp
    // elsewhere that bears the same text.
    truss.location.Set(U"Bridge", false);
    LightingFixture& hanging = AddLamp(At(1, 4.7f));
    LightingFixture& neighbour = AddLamp(At(-1, 4.7f));
    LightingFixture& named = AddLamp(At(0, 0, 9));
    named.location.Set(U"Bridge", false);
    LightingFixture& onTheFloor = AddLamp(At(1, 0, 9));
    Group& tower = Add<Group>(At(30));
    tower.location.Set(U"Tower", false);
    LightingFixture& upper = AddLamp(At(30, 3), &tower);
    LightingFixture& lower = AddLamp(At(30, 1), &tower);

    // Starts at a lamp without a text: its truss supplies "Bridge", which the lamp on the floor
    // matches by its own text. The truss itself isn't among the results.
    EXPECT_EQ(Run(By::Location, {&neighbour}), Objects({&hanging, &neighbour, &named}));
    // Having no location is not a location in common, so the lamp stays alone.
    EXPECT_EQ(Run(By::Location, {&onTheFloor}), Objects({&onTheFloor}));
    // All members of the group are selected, and so it is, too.
    EXPECT_EQ(Run(By::Location, {&upper}), Objects({&upper, &lower, &tower}));
    // By truss, only what hangs there counts. The lamp named "Bridge" is left out, although it
    // shares the text.
    EXPECT_EQ(Run(By::Truss, {&truss}), Objects({&truss, &hanging, &neighbour}));
}

TEST_F(SelectAllTest, TrussesOfTheOwnGroupComeFirst) {
    Group& ladder = Add<Group>(At(0, 5));
    Truss& own = AddTruss(At(0, 5), &ladder);
    LightingFixture& lamp = AddLamp(At(1, 5.4f), &ladder);
    // By height the lamp at 5.4 is only 0.1 away from this truss, but 0.4 from the one in its
    // group. It belongs to the latter nevertheless.
    Truss& nearer = AddTruss(At(0, 5.5f));
    EXPECT_EQ(Run(By::Truss, {&nearer}), Objects({&nearer}));
    EXPECT_EQ(Run(By::Truss, {&own}), Objects({&own, &lamp, &ladder}));
}

TEST_F(SelectAllTest, DrawingBlocksAreSelectedWhole) {
    Static& item = Add<Static>();
    // The three names differ only in upper and lower case, and have to be taken as the same block.
    item.drawingBlockName.Set(U"CHAIR", false);
    RasterImage& image = Add<RasterImage>();
    image.drawingBlockName.Set(U"chair", false);
    Group& block = Add<Group>();
    block.drawingBlockName.Set(U"Chair", false);
    TestObject& leg = Add<TestObject>({}, &block);
    Group& empty = Add<Group>();
    Add<Static>();

    Run(By::DrawingBlockName, {&image});
    for (const Object* const object : Objects({&item, &image, &block, &leg}))
        EXPECT_TRUE(object->IsSelected());
    EXPECT_FALSE(empty.IsSelected());
    // Three units for four objects: the leg counts as part of its group.
    EXPECT_EQ(GetSelectionOperation::GetUnits(*project).size(), 3u);

    Run(By::DrawingBlockName, {&empty}); // Nothing tells whether its members are selected: it has none.
    EXPECT_TRUE(empty.IsSelected());
}

TEST_F(SelectAllTest, LayersTypesAndGroups) {
    Layer& stage = *project->layers.Append(std::make_unique<Layer>(project.get()));
    Layer& house = *project->layers.Append(std::make_unique<Layer>(project.get()));
    TestFixture& first = Add<TestFixture>();
    TestFixture& second = Add<TestFixture>();
    TestFixture& third = Add<TestFixture>();
    first.layer.Set(&stage, false);
    second.layer.Set(&house, false);
    third.layer.Set(&stage, false);
    // Makes the second and third the same type, while the first keeps an identifier of its own.
    second.libraryIdentifier = third.libraryIdentifier;
    FixtureGroup& group = *project->fixtureGroups.Append(std::make_unique<FixtureGroup>(project.get()));
    for (TestFixture* const fixture : {&first, &second})
        group.entries.Append(std::make_unique<FixtureGroup::FixtureEntry>(project.get(), fixture));

    // Although the search starts from the third, the first comes before it in the result.
    EXPECT_EQ(Run(By::Layer, {&third}), Objects({&first, &third})); // In a new order.
    EXPECT_EQ(Run(By::FixtureType, {&second}), Objects({&second, &third}));
    EXPECT_EQ(Run(By::FixtureGroup, {&first}), Objects({&first, &second}));
    // The third is in no fixture group, so there is nothing to extend the selection by, and it
    // stays as it was.
    EXPECT_EQ(Run(By::FixtureGroup, {&third}), Objects({&third}));
    // A selected object that the filter rejects stays selected, but its layer isn't searched for.
    // Otherwise the first, which passes the filter and is on the same layer, would appear here.
    EXPECT_EQ(Run(By::Layer, {&third}, [&](const Object& object) { return &object != &third; }),
              Objects({&third}));
}

TEST_F(SelectAllTest, MotionFixturesSelectWhatTheyCarry) {
    TestObject& hoist = *static_cast<TestObject*>(
        project->objects.Append(std::make_unique<TestObject>(project.get(), TypeValue::MotionFixture)));
    Group& platform = Add<Group>();
    // Only the group is attached to the hoist. The chair has no motion fixture set and is reached
    // as a member of the group.
    platform.motionFixture.Set(&hoist, false);
    TestObject& chair = Add<TestObject>({}, &platform);
    TestObject& other = Add<TestObject>();
    Run(By::MotionFixture, {&hoist});
    EXPECT_TRUE(platform.IsSelected() && chair.IsSelected());
    EXPECT_FALSE(other.IsSelected());
}

TEST_F(SelectAllTest, LabelsInPlaceOfTheirObjects) {
    LightingFixture& lamp = AddLamp({});
    LightingFixture& other = AddLamp({});
    Group& group = Add<Group>();
    Select({&lamp, &group});
    SelectOnlyAnnotationsOperation::Run(*project, SelectOnlyAnnotationsOperation::Position::Centre);
    // A lamp has several labels, of which the one at index 1 is the centre one. A group has a
    // single label, which is taken for any position asked for here.
    EXPECT_TRUE(lamp.annotations[1]->IsSelected() && group.annotation->IsSelected());
    EXPECT_FALSE(lamp.IsSelected() || group.IsSelected() || lamp.annotations[0]->IsSelected() ||
                 other.annotations[1]->IsSelected());
}

TEST_F(SelectAllTest, EditableTypesAreKnownByTheirNames) {
    Wizards::Panel panel(project.get());
    Wizards::Panel twin(project.get());
    for (Wizards::Panel* const item : {&panel, &twin}) {
        item->make.Set(U"Acme", false);
        item->name.Set(U"P4", false);
        // Each panel gets a new identifier, so the two differ as long as they aren't editable.
        // Once they are, make and name decide, and these are equal.
        item->libraryItem.identifier = Core::Types::Uuid::Create();
    }
    EXPECT_NE(panel.GetTypeIdentifier(), twin.GetTypeIdentifier());
    panel.libraryItem.editable = twin.libraryItem.editable = true;
    EXPECT_EQ(panel.GetTypeIdentifier(), twin.GetTypeIdentifier());

    // Makes the inherited function callable from the test by naming it in a struct of its own.
    struct Shape : TestObject {
        using TestObject::DeriveTypeIdentifier;
    };
    constexpr Core::Types::Uuid LightingShapes("935b0c66-0b76-4ce8-9c19-c36340738445");
    // A fixed result shows a change in the derivation that comparing two panels would miss, as
    // both would change alike. Identifiers that were stored earlier would then no longer match.
    EXPECT_EQ(Shape::DeriveTypeIdentifier(LightingShapes, U"Cube", U"Acme"),
              Core::Types::Uuid("9ec2669d-f5e7-53df-b08c-43584b44d6a6"));
}

TEST(SelectAll, TheUpstageTrussOfTheDemoCarriesTheHeads) {
    const std::unique_ptr<Project> project = DemoProjects::CreateDemo();
    const auto isUpstage = [](const Object& object) {
        return object.GetKind() == Object::Kind::Truss && object.GetTransformation().GetTranslation().z < 0;
    };
    {
        const DocumentWriteTransactionLock transaction(project.get());
        Selection::ObjectVisitor([&](Object& object) {
            object.SetSelected(transaction, isUpstage(object), false);
        }).VisitProject(*project);
    }
    // Stops here unless exactly one truss is the start, since the number of lamps below would mean
    // nothing otherwise.
    ASSERT_EQ(GetSelectionOperation::GetObjects(*project).size(), 1u);
    SelectAllOperation::Run(*project, By::Truss, IsEverything);
    const std::vector<Fixture*> lamps = GetSelectionOperation::GetFixtures(*project);
    ASSERT_EQ(lamps.size(), 4u);
    // A pan range above 0 tells moving heads from lamps that are fixed.
    for (const Fixture* const lamp : lamps)
        EXPECT_GT(static_cast<const LightingFixture*>(lamp)->definition.panRange, 0);
}

} // namespace
} // namespace Model::Operations
