/*
 * Switches the highlight of a whole project with one visitor and counts it with another, down to
 * the members of a group. An object reports a change only when its state really changes.
 */
#include "Model/Base/Highlight/GetVisitor.h"
#include "Model/Base/Highlight/SetVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/TestObject.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

// A measure handle to put into the group, as handles aren't counted among the highlighted objects.
class Handle : public Object {
public:
    explicit Handle(Project* project) : Object(Kind::MeasureHandle, OnPlots::Movable, project, 0x7C0000) {}
    void Serialize(ProjectSerializationContext&, Core::IO::StreamWriter&) const override {}
};

TEST(Highlight, IsSetOnceAndCounted) {
    const std::unique_ptr<Project> project = Project::Create();
    auto* const fixture = static_cast<TestObject*>(
        project->objects.Append(std::make_unique<TestObject>(project.get(), TypeValue::MotionFixture)));
    auto* const group = static_cast<Group*>(project->objects.Append(std::make_unique<Group>(project.get())));
    group->members.Append(std::make_unique<TestObject>(project.get()));
    group->members.Append(std::make_unique<Handle>(project.get()));

    // Drops the changes noted while the project was built.
    fixture->changes.clear();
    Highlight::SetVisitor(false).VisitProject(*project);
    EXPECT_TRUE(fixture->changes.empty());
    Highlight::SetVisitor(true).VisitProject(*project);
    Highlight::SetVisitor(true).VisitProject(*project);
    // Two passes leave one change, since the second finds the highlight already set.
    EXPECT_EQ(fixture->changes, std::vector<uint32_t>{Object::HighlightedId});

    Highlight::GetVisitor counter;
    counter.VisitProject(*project);
    EXPECT_EQ(counter.highlighted, 5);
    EXPECT_EQ(counter.highlightedAtTop, 2);
    // The fixture, the group and its plain member count; the handle doesn't.
    EXPECT_EQ(counter.highlightedObjects, 3);
    EXPECT_EQ(counter.highlightedMotionFixtures, 1);
}

} // namespace
} // namespace Model::Base
