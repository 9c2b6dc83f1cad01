/*
 * Each test adds objects to a fresh project, marks some of them through `Select` and then runs a
 * command, which finds its input in the project's selection. Checks follow on where the objects
 * ended up and what they kept. The same references serve before and after grouping and ungrouping,
 * since these move objects between lists instead of making new ones. Two tests also call Undo, and
 * rely on it reaching a certain earlier command.
 */
#include "ExpectNear.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/Scene.h"
#include "Model/Base/Selection/Commands.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Base/TestObject.h"

namespace Model::Base {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

class SelectionCommandsTest : public testing::Test {
protected:
    // The place is set before the project owns the object. The reference stays good, because the
    // list takes over this very object.
    template <typename T>
    T& Add(std::unique_ptr<T> object, const Matrix4f& place = {}) {
        object->SetTransformation(place, false);
        return static_cast<T&>(*project->objects.Append(std::move(object)));
    }
    Object& Add(const Matrix4f& place = {}) {
        return Add(std::make_unique<TestObject>(project.get()), place);
    }
    /// These alone, with all their parts.
    void Select(std::initializer_list<Object*> objects) {
        // Clearing comes first, or it would wipe out the marks that are set after it. The
        // transaction ends with this function, before a test runs its command.
        const DocumentWriteTransactionLock transaction(project.get());
        Selection::SetVisitor(transaction, false, true).VisitProject(*project);
        for (Object* const object : objects)
            Selection::SetVisitor(transaction, true, true).VisitObject(*object);
    }

    const std::unique_ptr<Project> project = Project::Create();
};

TEST_F(SelectionCommandsTest, GroupsKeepTheirArrangementInAllScenes) {
    Object& still = Add(At(0, 0, 5));
    Object& first = Add();
    Object& second = Add();
    // These two have a place for each scene. The still object has one for all scenes until it is
    // grouped.
    first.includeInScenes.Set(true, false);
    second.includeInScenes.Set(true, false);
    std::vector<const Scene*> scenes;
    for (int i = 0; i < 3; ++i) {
        Scene* const scene = project->scenes.Append(std::make_unique<Scene>(project.get()));
        scenes.push_back(scene);
        // A place is stored for the current scene, so the scene has to be switched before the
        // places are set.
        project->currentScene.Set(scene, false);
        const auto x = static_cast<float>(i);
        first.SetTransformation(Matrix4f::CreateRotationY(x) * At(10 * x), false);
        second.SetTransformation(At(1, x), false);
    }
    project->currentScene.Set(project->scenes.At(1), false); // The first at 10, the second at (1, 1).
    auto& hoist = Add(std::make_unique<MotionFixture>(project.get()));
    first.motionFixture.Set(&hoist, false);
    FixtureGroup& numbers = *project->fixtureGroups.Append(std::make_unique<FixtureGroup>(project.get()));
    // This entry refers to the second object from outside the list of objects, and must still do
    // so after the object has moved into the group.
    const auto& entry =
        *numbers.entries.Append(std::make_unique<FixtureGroup::FixtureEntry>(project.get(), &second));
    const auto getPlaces = [&](const Object& object) {
        std::vector<Matrix4f> places;
        for (const Scene* const scene : scenes)
            places.push_back(object.GetTransformation(scene));
        return places;
    };
    // Compares the three axes and the position, scene by scene. Both lists must be equally long,
    // as only the size of the first is looked at.
    const auto expectEqual = [](const std::vector<Matrix4f>& a, const std::vector<Matrix4f>& b) {
        for (size_t i = 0; i < a.size(); ++i) {
            for (int row = 0; row < 3; ++row)
                ExpectNear(a[i].GetAxis(row), b[i].GetAxis(row));
            ExpectNear(a[i].GetTranslation(), b[i].GetTranslation(), 1e-4f);
        }
    };
    const auto before = getPlaces(first);
    Select({&still, &first, &second});
    Group* const group = Selection::Group(*project);
    ASSERT_TRUE(group && group->selected.Get());
    EXPECT_EQ(group->members.GetCount(), 3);
    expectEqual(getPlaces(first), before);
    // The others follow the first object with the offset that they have in the current scene.
    // There, it is at 10 and the second at (1, 1), which makes (-9, 1, 0). In scene 0, where the
    // first is unturned in the origin, the second must be at this offset, turned back by the
    // rotation that the first has in scene 1.
    Matrix4f toFirst = first.GetTransformation();
    toFirst.Invert();
    for (const Object* const other : {&still, &second}) {
        std::vector<Matrix4f> expected;
        for (const Matrix4f& place : before)
            expected.push_back(other->GetTransformation() * toFirst * place);
        expectEqual(getPlaces(*other), expected);
    }
    EXPECT_EQ(first.motionFixture.Get(), &hoist);
    EXPECT_EQ(entry.fixture.Get(), &second);

    const auto grouped = getPlaces(second);
    Selection::Ungroup(*project);
    // The three members are back beside the hoist. The still object has places for the scenes now,
    // as it could not keep those that it had in the group otherwise.
    EXPECT_EQ(project->objects.GetCount(), 4);
    EXPECT_TRUE(still.GetIncludeInScenes() && still.selected.Get());
    expectEqual(getPlaces(first), before);
    expectEqual(getPlaces(second), grouped);
}

TEST_F(SelectionCommandsTest, MembersComeAndGo) {
    Object& first = Add();
    Object& second = Add();
    Object& third = Add();
    // Nothing is selected yet, so there is nothing to group and the result is null.
    EXPECT_FALSE(Selection::Group(*project));
    Select({&first, &second});
    Group& group = *Selection::Group(*project);
    Select({&group, &third}); // It can't go into itself.
    Selection::AddToGroup(*project, group);
    EXPECT_EQ(group.members.GetCount(), 3);
    Selection::RemoveFromGroups(*project); // All are selected.
    // Taking out every member would leave an empty group, so none of them leaves.
    EXPECT_EQ(group.members.GetCount(), 3);
    group.SetHidden(true, false);
    Select({&second});
    // The member lands right behind the group in the project's list, and takes over that the group
    // is hidden.
    Selection::RemoveFromGroups(*project);
    EXPECT_EQ(group.members.GetCount(), 2);
    EXPECT_EQ(project->objects.At(1), &second);
    EXPECT_TRUE(second.GetHidden() && second.selected.Get());

    Select({&first});
    Selection::Delete(*project);
    EXPECT_EQ(group.members.GetCount(), 1);
    Select({&third}); // The last one takes the group with it.
    Selection::Delete(*project);
    // Only the object that was taken out of the group is left.
    EXPECT_EQ(project->objects.GetCount(), 1);
}

TEST_F(SelectionCommandsTest, MembersKeepWhatTheyHadFromTheirGroup) {
    Object& first = Add();
    Object& second = Add();
    auto& hoist = Add(std::make_unique<MotionFixture>(project.get()));
    for (int i = 0; i < 2; ++i)
        project->scenes.Append(std::make_unique<Scene>(project.get()));
    Select({&first, &second});
    Group& group = *Selection::Group(*project);
    group.includeInScenes.Set(true, false);
    group.motionFixture.Set(&hoist, false);
    group.location.Set(U"Bridge", false);
    // Hiding counts for the current scene, so the group becomes hidden in the scene at 1 and stays
    // visible in the one at 0.
    project->currentScene.Set(project->scenes.At(1), false);
    group.SetHidden(true, false);
    project->currentScene.Set(project->scenes.At(0), false);

    // Asks for the values in effect, which hold whether the member has them itself or finds them
    // in its group.
    const auto check = [&](const Object& member) {
        EXPECT_EQ(member.FindMotionFixture(), &hoist);
        EXPECT_EQ(member.GetLocation(), Core::Types::String(U"Bridge"));
        EXPECT_FALSE(member.IsHidden());
        EXPECT_TRUE(member.IsHidden(project->scenes.At(1)));
    };
    Select({&first});
    Selection::RemoveFromGroups(*project);
    check(first);
    Select({&group});
    Selection::Ungroup(*project);
    check(second);
    project->GetUndo().Undo();
    // Back in the group, the second object has no hoist of its own any more, but still finds that
    // of the group.
    EXPECT_FALSE(second.motionFixture.Get());
    check(second);
    // The member is hidden by itself in a scene in which its group is visible. Ungrouping must not
    // replace this with the state of the group.
    second.SetHidden(true, false);
    Select({&group});
    Selection::Ungroup(*project);
    EXPECT_TRUE(second.IsHidden());
}

TEST_F(SelectionCommandsTest, PartsAreDeletedByThemselves) {
    using FixtureTypes = LightingFixture::FixtureTypes;
    LightingFixture& lamp = Add(LightingFixture::Create(project.get(), FixtureTypes::Conventional));
    lamp.yoke.Set(LightingFixture::Create(project.get(), FixtureTypes::MovingYoke), false);
    lamp.frontMount.Set(LightingFixture::Create(project.get(), FixtureTypes::FrontMountMirror), false);
    Measure& measure = Add(std::make_unique<Measure>(project.get(), Measure::MeasureType::Distance));
    measure.handles.Append(std::make_unique<MeasureHandle>(measure));
    measure.labels.Append(measure.CreateLabel(MeasureAnnotation::Place::Segment));
    // Three handles make two segments with a label each. Without the middle handle one segment is
    // left, and the label that stays is the second one.
    const MeasureHandle* const last = measure.handles.At(2);
    const MeasureAnnotation* const label = measure.labels.At(1);

    Select({lamp.yoke.Get(), measure.handles.At(1)});
    Selection::Delete(*project);
    EXPECT_TRUE(!lamp.yoke.Get() && lamp.frontMount.Get());
    ASSERT_EQ(measure.handles.GetCount(), 2);
    EXPECT_EQ(measure.handles.At(1), last);
    ASSERT_EQ(measure.labels.GetCount(), 1);
    EXPECT_EQ(measure.labels.At(0), label);
    // A measure needs two handles, so deleting both of them removes neither.
    Select({measure.handles.At(0), measure.handles.At(1)});
    Selection::Delete(*project);
    EXPECT_EQ(measure.handles.GetCount(), 2);
    // The deletion without effect must leave no step in the history, so that a single undo reaches
    // the one before it and gives the yoke back to its lamp.
    project->GetUndo().Undo();
    EXPECT_EQ(lamp.yoke->host.Get(), &lamp);
}

} // namespace
} // namespace Model::Base
