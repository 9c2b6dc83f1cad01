/*
 * Clicks and rectangles go through `SelectHits`, and each test then looks at what is selected,
 * most often as a text of six marks. The fixture builds a small tree for every test: a loose
 * object, and an outer group with a member and an inner group of two. `Click` passes one hit at a
 * point, while the rectangle tests pass several hits at once. Later steps of a test start from the
 * selection that the earlier ones left, so their order matters. The returned bool says whether the
 * selection changed.
 */
#include "Model/Base/Selection/SelectHits.h"

#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Selection/ExistsVisitor.h"
#include "Model/Base/TestFixture.h"
#include "Model/Base/TestObject.h"

namespace Model::Base::Selection {
namespace {

/// A venue with an object, and with a group that holds an object and a group of two.
class SelectHitsTest : public RecordTest {
protected:
    Group& AddGroup(DocumentNodeList<Object>& list) {
        return static_cast<Group&>(*list.Append(std::make_unique<Group>(project.get())));
    }
    Object& Add(DocumentNodeList<Object>& list) {
        return *list.Append(std::make_unique<TestObject>(project.get()));
    }
    // The span covers the local pointer, which lives until the call has returned.
    bool Click(Object& object, HitMode mode, uint32_t level = 0) {
        Object* const hit = &object;
        return SelectHits(*project, {&hit, 1}, mode, HitShape::Point, {}, level);
    }
    /// In the order of the members below.
    std::string GetSelected() const {
        std::string text;
        // The casts give the braced list a single element type, without which the loop would not
        // compile. The outer group comes last, so ".xxx.x" means that the loose object and the
        // second object are not selected.
        for (const Object* const object :
             {&alone, &member, static_cast<Object*>(&inner), &first, &second, static_cast<Object*>(&outer)})
            text += object->IsSelected() ? 'x' : '.';
        return text;
    }

    // Members are built from top to bottom, so a group has to stand above whatever is added to it.
    // The lists own the objects; these are only references.
    Object& alone = Add(project->objects);
    Group& outer = AddGroup(project->objects);
    Object& member = Add(outer.members);
    Group& inner = AddGroup(outer.members);
    Object& first = Add(inner.members);
    Object& second = Add(inner.members);
};

// For the second object, level 0 is the outer group, 1 the inner group and 2 the object itself. A
// level of 3 stops at 2, since only two groups enclose it.
TEST_F(SelectHitsTest, ClicksSelectGroupsAndGoDeeper) {
    EXPECT_TRUE(Click(first, HitMode::Replace));
    EXPECT_EQ(GetSelected(), ".xxxxx");
    EXPECT_FALSE(Click(second, HitMode::Replace)) << "it is selected already";
    EXPECT_TRUE(Click(first, HitMode::DrillDown, 1));
    EXPECT_EQ(GetSelected(), "..xxx.");
    EXPECT_EQ(GetSelectedLevel(second), 1);
    EXPECT_TRUE(Click(second, HitMode::DrillDown, 3)) << "there is no deeper level";
    EXPECT_EQ(GetSelected(), "....x.");

    EXPECT_EQ(GetSelectedLevel(second), 2);
    // An object that isn't selected has level 0 as well, so the number alone doesn't tell it from
    // one that is selected with its outermost group.
    EXPECT_EQ(GetSelectedLevel(first), 0);
    EXPECT_TRUE(Click(second, HitMode::Add)) << "with its group";
    EXPECT_EQ(GetSelected(), ".xxxxx");
    Click(second, HitMode::DrillDown, 2);

    EXPECT_TRUE(Click(alone, HitMode::Add));
    EXPECT_EQ(GetSelected(), "x...x.");
    // Toggling works on the object that was hit: the second one leaves by itself, and the member
    // joins without the outer group.
    EXPECT_TRUE(Click(second, HitMode::Toggle));
    EXPECT_TRUE(Click(member, HitMode::Toggle));
    EXPECT_EQ(GetSelected(), "xx....");

    // An empty list of hits changes nothing when adding, but clears the selection when replacing.
    EXPECT_FALSE(SelectHits(*project, {}, HitMode::Add, HitShape::Point, {}));
    EXPECT_EQ(GetSelected(), "xx....");
    EXPECT_TRUE(SelectHits(*project, {}, HitMode::Replace, HitShape::Point, {}));
    EXPECT_EQ(GetSelected(), "......");
}

/// A group stays selected when a console, or the user, takes members out of the selection.
TEST_F(SelectHitsTest, ClicksBringMissingMembersBack) {
    for (const HitMode mode : {HitMode::Replace, HitMode::Add}) {
        Click(first, HitMode::Replace);
        // Both groups stay selected without the second object. A check of the groups alone would
        // find nothing to do for the click that has to bring it back.
        Click(second, HitMode::Toggle);
        EXPECT_EQ(GetSelected(), ".xxx.x");
        EXPECT_FALSE(Click(first, mode));
        EXPECT_TRUE(Click(second, mode));
        EXPECT_EQ(GetSelected(), ".xxxxx");
        Click(second, HitMode::Toggle);
        Object* const hits[] = {&first, &second};
        EXPECT_TRUE(SelectHits(*project, hits, mode, HitShape::Wide, {}));
        EXPECT_EQ(GetSelected(), ".xxxxx");
    }
}

TEST_F(SelectHitsTest, RectanglesSelectEverythingInThem) {
    Object* const hits[] = {&alone, &first, &second};
    EXPECT_TRUE(SelectHits(*project, hits, HitMode::Replace, HitShape::Wide, {}));
    EXPECT_EQ(GetSelected(), "xxxxxx");
    EXPECT_FALSE(SelectHits(*project, hits, HitMode::Add, HitShape::High, {}));
    // The inner group loses both members and goes with them, while the outer one stays because its
    // other member is selected. Toggling that member below empties the outer group, which then
    // goes too.
    EXPECT_TRUE(SelectHits(*project, hits, HitMode::Toggle, HitShape::High, {}));
    EXPECT_EQ(GetSelected(), ".x...x") << "nothing of the inner group is selected any more";
    EXPECT_TRUE(Click(member, HitMode::Toggle));
    EXPECT_EQ(GetSelected(), "......");
}

/// Their group's axes and label may lie in the rectangle, too. Alone, or over scenery, those are meant.
TEST_F(SelectHitsTest, CtrlTakesLampsOutOfTheirGroup) {
    Object& lamp = *inner.members.Append(std::make_unique<TestFixture>(project.get()));
    // The annotation belongs to the outer group. With the lamp among the hits, only the lamp and
    // the loose object are toggled. The first three hits alone bring in both groups with all that
    // they hold, the lamp included.
    Object* const hits[] = {&alone, &inner, outer.annotation.Get(), &lamp};
    const std::span all = hits;
    SelectHits(*project, all, HitMode::Toggle, HitShape::Wide, {});
    EXPECT_EQ(GetSelected(), "x.....");
    EXPECT_TRUE(lamp.IsSelected());
    SelectHits(*project, all, HitMode::Toggle, HitShape::Wide, {});
    EXPECT_FALSE(lamp.IsSelected());
    SelectHits(*project, all.first(3), HitMode::Toggle, HitShape::Wide, {});
    EXPECT_EQ(GetSelected(), "xxxxxx");
    EXPECT_TRUE(lamp.IsSelected());
}

/// Whatever of it was hit.
TEST_F(SelectHitsTest, CtrlTogglesAnObjectWithAllItsParts) {
    auto& cable = static_cast<Measure&>(
        *project->objects.Append(std::make_unique<Measure>(project.get(), Measure::MeasureType::Cable)));
    Object& end = *cable.handles.At(1);
    Object& label = *cable.labels.At(0);
    // Counts in the whole project, so a part that stays selected by mistake shows up as more than
    // 0.
    const auto countSelected = [&] {
        ExistsVisitor visitor;
        visitor.VisitProject(*project);
        return visitor.selected;
    };
    Click(cable, HitMode::Replace);
    const uint32_t all = countSelected();
    EXPECT_GT(all, 3u);
    for (Object* const hit : {static_cast<Object*>(&cable), &end, &label}) {
        EXPECT_TRUE(Click(*hit, HitMode::Toggle));
        EXPECT_EQ(countSelected(), 0u);
        EXPECT_TRUE(Click(*hit, HitMode::Toggle));
        EXPECT_EQ(countSelected(), all);
    }
    // The loop ends with the cable selected, so these three hits on one object have to clear it as
    // a whole.
    Object* const hits[] = {&label, &end, &cable};
    EXPECT_TRUE(SelectHits(*project, hits, HitMode::Toggle, HitShape::Wide, {}));
    EXPECT_EQ(countSelected(), 0u);
}

TEST_F(SelectHitsTest, CamerasOfViewsAreSelectedAlone) {
    project->CreateDefaultViews();
    // The camera hangs on a view and not in the list of objects, yet replacing with it must clear
    // the selection there.
    Camera& camera = *project->views.At(0)->camera.Get();
    Click(alone, HitMode::Replace);
    EXPECT_TRUE(Click(camera, HitMode::Replace));
    EXPECT_TRUE(camera.IsSelected());
    EXPECT_EQ(GetSelected(), "......");
    EXPECT_FALSE(Click(camera, HitMode::Replace));
    EXPECT_EQ(GetSelectedLevel(camera), 0);
}

} // namespace
} // namespace Model::Base::Selection
