/*
 * Checks focus planes, groups and fixture groups by writing, reading, cloning and undoing them in
 * a project. GroupTest adds helpers to RecordTest for making planes and putting objects into the
 * project; FixtureGroupTest builds on it with three fixtures that are all listed in two groups.
 * Several tests write or read with an older version number, since old projects place groups
 * differently and may lack fixtures. What undo brings back depends on the order of the steps, so
 * setup steps lie beneath those of the test.
 */
#include "Model/Base/Scenery/Group.h"

#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/TextMetrics.h"
#include "Model/Base/TestObject.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {
namespace {

using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

class GroupTest : public RecordTest {
protected:
    // The plane isn't in a project list yet; the caller decides whether it goes into the project,
    // into a group or only into a record.
    std::unique_ptr<FocusPlane> MakePlane(float x, float width = 12, float height = 8) {
        auto plane = std::make_unique<FocusPlane>(project.get());
        plane->transformation.Store(At(x));
        plane->width.Store(width);
        plane->height.Store(height);
        return plane;
    }
    // The project takes over the object. The returned pointer keeps the exact type, which the cast
    // may assume since the list returns the object just handed in.
    template <typename T>
    T* Append(std::unique_ptr<T> object) {
        return static_cast<T*>(project->objects.Append(std::move(object)));
    }
};

TEST_F(GroupTest, PlanesOfOneSizeShareTheirMesh) {
    const auto read = [this](float width) { return Read<FocusPlane>(Write(*MakePlane(5, width))); };
    FocusPlane* const first = Append(read(12));
    FocusPlane* const second = Append(read(12));
    FocusPlane* const narrow = Append(read(3));
    const auto getMesh = [](const FocusPlane* plane) { return &plane->body->model.Get()->GetModel(); };
    EXPECT_EQ(getMesh(first), getMesh(second));
    EXPECT_NE(getMesh(first), getMesh(narrow));
    // One mesh for the two planes 12 wide and one for the plane 3 wide.
    EXPECT_EQ(project->bodyModelStore->GetCount(), 2);
    // The plane is centred on its place at x = 5: 12 wide gives -1 to 11, and a height of 8 gives
    // -4 to 4 along z.
    EXPECT_EQ(first->GetBounds({}), (Extent{{-1, 0, -4}, {11, 0, 4}, true}));

    // Resizing looks the mesh up again and finds the shared one. Undo must return to the narrow
    // mesh, 5 - 1.5 to 5 + 1.5.
    narrow->width.Set(12, true);
    EXPECT_EQ(getMesh(first), getMesh(narrow));
    project->GetUndo().Undo();
    EXPECT_EQ(narrow->GetBounds({}), (Extent{{3.5f, 0, -4}, {6.5f, 0, 4}, true}));

    const std::unique_ptr<Project> other = Project::Create();
    const auto clone = narrow->Clone(*other);
    EXPECT_EQ(clone->GetBounds({}), narrow->GetBounds({}));
    // The clone needs its mesh in the store of the project it goes to, not in that of its origin.
    EXPECT_EQ(other->bodyModelStore->GetCount(), 1);
}

TEST_F(GroupTest, OldGroupsStandBetweenTheirMembers) {
    auto inner = std::make_unique<Group>(project.get());
    inner->members.AppendWithoutUndo(MakePlane(10));
    auto outer = std::make_unique<Group>(project.get());
    outer->transformation.Store(At(100));
    outer->members.AppendWithoutUndo(MakePlane(0));
    // Only this member is included in scenes, not the group. Reading the old record has to carry
    // the setting over to the group.
    outer->members.At(0)->includeInScenes.Store(true);
    outer->members.AppendWithoutUndo(std::move(inner));

    constexpr uint32_t Old = 2022000001;
    auto read = Read<Group>(Write(*outer, Old), Old);
    ASSERT_TRUE(read);
    EXPECT_TRUE(read->includeInScenes.Get());
    // The stored place, 100, is dropped when the old version is read. The group gets its new one
    // only when it enters the project.
    EXPECT_EQ(read->GetTransformation(), Matrix4f());
    const Group* const group = Append(std::move(read));
    // Halfway between the members at 0 and 10. The inner group has moved to 10, to its only plane.
    EXPECT_EQ(group->GetTransformation(), At(5));
    EXPECT_EQ(group->members.At(1)->GetTransformation(), At(10));
    // The bounds are a cube of side 1 around the group's own place and don't span the members.
    EXPECT_EQ(group->GetBounds({}), (Extent{{4.5f, -0.5f, -0.5f}, {5.5f, 0.5f, 0.5f}, true}));
    // In the newest version the stored place counts and is kept.
    EXPECT_EQ(Read<Group>(Write(*outer))->GetTransformation(), At(100));

    // Focus planes are younger: no member can be stored, and so no group.
    EXPECT_TRUE(Write(*outer, 2020000008).empty());
    EXPECT_FALSE(outer->CanSerialize(ProjectSerializationContext(2020000008)));
}

TEST_F(GroupTest, OldBlocksNest) {
    // The list of readers is shared by the whole program. It is put back right after the read and
    // before the first assertion, since a failed ASSERT leaves the test at once and would leave
    // the changed list to the tests that follow.
    const auto readers = std::exchange(Object::GetBlockReaders(), {&TestObject::ReadBlock});
    BlockTreeWriter outer("Selectable");
    BlockTreeWriter& inner = outer.Add("Selectable");
    inner.Add("Selectable").Add("TestObject").Add<uint32_t>("IncludeInScenes", 1);
    outer.Add("Selectable"); // An empty group.
    context = std::make_unique<ProjectDeserializationContext>();
    const auto object = Object::DeserializeBlockTree(*context, *MakeBlock(outer), *project);
    Object::GetBlockReaders() = readers;
    ASSERT_TRUE(object && object->GetKind() == Object::Kind::Group);
    const auto& group = static_cast<const Group&>(*object);
    // The setting was stored three levels down, on the innermost object, and has to come up to the
    // outermost group.
    EXPECT_TRUE(group.includeInScenes.Get());
    ASSERT_EQ(group.members.GetCount(), 2);
    EXPECT_EQ(static_cast<const Group*>(group.members.At(0))->members.GetCount(), 1);
    EXPECT_TRUE(static_cast<const Group*>(group.members.At(1))->members.IsEmpty());
}

TEST_F(GroupTest, CopiesTakeTheirMembersAlong) {
    Group* const group = Append(std::make_unique<Group>(project.get()));
    group->members.Append(MakePlane(1));
    group->members.Append(std::make_unique<TestObject>(project.get())); // Can't be copied.
    group->drawingName.Set(U"plan", false);
    group->annotation->shown.Set(false, false);
    const auto clone = group->Clone(*project);
    const auto& copy = static_cast<const Group&>(*clone);
    EXPECT_EQ(copy.members.GetCount(), 1);
    EXPECT_EQ(copy.drawingName.Get(), String(U"plan"));
    EXPECT_FALSE(copy.annotation->shown.Get());
}

TEST_F(GroupTest, LabelsShowTheNumber) {
    struct Metrics : TextMetrics {
        float MeasureText(const String& text) const override { return static_cast<float>(text.GetLength()); }
    };
    const auto metrics = Core::Types::MakeRef<Metrics>();
    Plots::PlotStyle style(project.get());
    style.objectTextSize.Set(2, false);
    Group* const group = Append(std::make_unique<Group>(project.get()));
    Object::BoundsRequest request{.metrics = metrics.Get()};
    // Without a unit there is nothing to write, so the label has no bounds.
    EXPECT_FALSE(group->annotation->GetLabelBounds(request, {}).valid);
    group->unit.Set(U"12", false);
    // Half the size of the label, as it is centred. The text "12" measures 2, so half of it is 1,
    // plus a margin of 0.23, times the text size of 0.086 used without a style: about 0.106 by
    // 0.052.
    const float x = (1 + 0.23f) * 0.086f, y = 0.61f * 0.086f;
    const Extent bounds = group->annotation->GetLabelBounds(request, {});
    EXPECT_FLOAT_EQ(bounds.minimum.x, -x);
    EXPECT_FLOAT_EQ(bounds.maximum.y, y);
    request.style = &style;
    // The style sets the text size to 2, and 0.61 * 2 = 1.22.
    EXPECT_FLOAT_EQ(group->annotation->GetLabelBounds(request, {}).maximum.y, 1.22f);
    style.objectAnnotations.Set(false, false);
    EXPECT_FALSE(group->annotation->GetLabelBounds(request, {}).valid);
}

// Fixture groups

class FixtureGroupTest : public GroupTest {
protected:
    // These steps go into the undo history too. A test may therefore undo only as many steps as it
    // has made itself, or it takes its own fixtures and groups apart.
    FixtureGroupTest() {
        for (int i = 0; i < 3; ++i)
            fixtures[i] = Append(std::make_unique<TestObject>(project.get(), TypeValue::LightingFixture));
        for (FixtureGroup*& group : groups) {
            group = project->fixtureGroups.Append(std::make_unique<FixtureGroup>(project.get()));
            for (TestObject* const fixture : fixtures)
                group->entries.Append(std::make_unique<FixtureGroup::FixtureEntry>(project.get(), fixture));
        }
    }
    // Keeps the order of the entries, so comparing the result also checks that undo puts an entry
    // back in its old position.
    std::vector<Object*> GetFixtures(const FixtureGroup& group) const {
        std::vector<Object*> result;
        for (const FixtureGroup::FixtureEntry* const entry : group.entries)
            result.push_back(entry->fixture.Get());
        return result;
    }

    TestObject* fixtures[3];
    FixtureGroup* groups[2];
};

TEST_F(FixtureGroupTest, RemovedFixturesLeaveAndUndoBringsThemBack) {
    const std::vector<Object*> all(fixtures, fixtures + 3), others{fixtures[0], fixtures[2]};
    // The entries in both groups go in the same step as the fixture, so one undo has to restore
    // all of it. The second round of the loop shows that undo and redo can be repeated.
    project->objects.RemoveAt(1);
    for (const FixtureGroup* const group : groups)
        EXPECT_EQ(GetFixtures(*group), others);
    for (int i = 0; i < 2; ++i) {
        project->GetUndo().Undo();
        EXPECT_EQ(project->objects.At(1), fixtures[1]);
        for (const FixtureGroup* const group : groups)
            EXPECT_EQ(GetFixtures(*group), all);
        project->GetUndo().Redo();
        for (const FixtureGroup* const group : groups)
            EXPECT_EQ(GetFixtures(*group), others);
    }
    // Brings the fixture back for the last part, which removes it in another way.
    project->GetUndo().Undo();

    // Without undo the entry stays, but isn't stored.
    project->objects.RemoveAtWithoutUndo(1);
    EXPECT_EQ(groups[0]->entries.GetCount(), 3);
    const Bytes bytes = Write(*groups[0]);
    // Each stored fixture takes the 16 bytes of its identity. With the leftover entry there would
    // be three of them, 76 bytes instead of 60.
    EXPECT_EQ(bytes.size(), 16 + 4 + 4 + 4 + 2 * 16);
}

TEST_F(FixtureGroupTest, OlderProjectsMayMissFixtures) {
    const Bytes bytes = Write(*groups[0]);
    // Tolerance has no single limit: it ends with 2023000016, is back with 2024000000 and ends
    // again with 2024000002. The cases stand on both sides of each change.
    const struct {
        uint32_t version;
        bool isTolerant;
    } cases[] = {{2023000015, true}, {2023000016, false}, {2024000000, true},
                 {2024000001, true}, {2024000002, false}, {Newest, false}};
    for (const auto& [version, isTolerant] : cases) {
        SCOPED_TRACE(version);
        Core::IO::MemoryStreamReader reader(bytes);
        ProjectDeserializationContext reading;
        // The same bytes are read each time; only the version that the reader is told differs.
        reading.version = version;
        // The second fixture is left out, so its identity can't be resolved. The others are added
        // in reverse to show that the order of the group comes from the record.
        for (TestObject* const fixture : {fixtures[2], fixtures[0]})
            reading.fixtures.emplace(fixture->GetIdentity(), fixture);
        const auto group = FixtureGroup::Deserialize(reading, reader, project.get());
        // Stops here on a mismatch. Otherwise the branches below would check the wrong outcome.
        ASSERT_EQ(group != nullptr, isTolerant);
        if (group) {
            EXPECT_EQ(GetFixtures(*group), std::vector<Object*>({fixtures[0], fixtures[2]}));
            // A skipped fixture isn't lost silently: it is counted in the context.
            EXPECT_EQ(reading.unresolvedGroupMembers, 1);
        } else {
            EXPECT_EQ(reading.GetMessage(),
                      U"Unresolved fixture group fixture '" + fixtures[1]->GetIdentity().ToString() + U"'.");
        }
    }
}

} // namespace
} // namespace Model::Base
