#include "Model/Base/Selection/SelectHits.h"

#include "Model/Base/RecordTest.h"
#include "Model/Base/Scenery/Group.h"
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
    bool Click(Object& object, HitMode mode) {
        Object* const hit = &object;
        return SelectHits(*project, {&hit, 1}, mode, HitShape::Point, {});
    }
    /// In the order of the members below.
    std::string GetSelected() const {
        std::string text;
        for (const Object* const object :
             {&alone, &member, static_cast<Object*>(&inner), &first, &second, static_cast<Object*>(&outer)})
            text += object->IsSelected() ? 'x' : '.';
        return text;
    }

    Object& alone = Add(project->objects);
    Group& outer = AddGroup(project->objects);
    Object& member = Add(outer.members);
    Group& inner = AddGroup(outer.members);
    Object& first = Add(inner.members);
    Object& second = Add(inner.members);
};

TEST_F(SelectHitsTest, ClicksSelectGroupsAndGoDeeper) {
    EXPECT_TRUE(Click(first, HitMode::Replace));
    EXPECT_EQ(GetSelected(), ".xxxxx");
    EXPECT_FALSE(Click(second, HitMode::Replace)) << "it is selected already";
    EXPECT_TRUE(Click(first, HitMode::DrillDown));
    EXPECT_EQ(GetSelected(), "..xxx.");
    EXPECT_TRUE(Click(first, HitMode::DrillDown));
    EXPECT_EQ(GetSelected(), "...x..");
    EXPECT_TRUE(Click(second, HitMode::DrillDown));
    EXPECT_EQ(GetSelected(), "....x.");

    EXPECT_EQ(GetSelectedLevel(second), 2);
    EXPECT_EQ(GetSelectedLevel(first), 0);
    EXPECT_TRUE(Click(second, HitMode::Add)) << "with its group";
    EXPECT_EQ(GetSelected(), ".xxxxx");
    Click(first, HitMode::DrillDown);
    Click(second, HitMode::DrillDown);

    EXPECT_TRUE(Click(alone, HitMode::Add));
    EXPECT_EQ(GetSelected(), "x...x.");
    EXPECT_TRUE(Click(second, HitMode::Toggle));
    EXPECT_TRUE(Click(member, HitMode::Toggle));
    EXPECT_EQ(GetSelected(), "xx....");

    EXPECT_FALSE(SelectHits(*project, {}, HitMode::Add, HitShape::Point, {}));
    EXPECT_EQ(GetSelected(), "xx....");
    EXPECT_TRUE(SelectHits(*project, {}, HitMode::Replace, HitShape::Point, {}));
    EXPECT_EQ(GetSelected(), "......");
}

/// A group stays selected when a console, or the user, takes members out of the selection.
TEST_F(SelectHitsTest, ClicksBringMissingMembersBack) {
    for (const HitMode mode : {HitMode::Replace, HitMode::Add}) {
        Click(first, HitMode::Replace);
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
    EXPECT_TRUE(SelectHits(*project, hits, HitMode::Toggle, HitShape::High, {}));
    EXPECT_EQ(GetSelected(), ".xx..x");
}

} // namespace
} // namespace Model::Base::Selection
