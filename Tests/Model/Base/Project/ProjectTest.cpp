/*
 * Exercises a project held only in memory: how its lists number and notify, how visitors walk its
 * objects, and how a single item is written and read back. Each test gets its own new project from
 * the fixture and fills it through the Append calls of its lists. Changes that belong together are
 * made under a DocumentWriteTransactionLock, whose scope decides when notices go out, so moving a
 * lock changes what a test proves. The visitor tests compare two kinds of walk over the same group
 * tree, one filtered by selected and one by not selected objects.
 */
#include "Model/Base/Project/Project.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/TestDocument.h"
#include "Model/Base/TestObject.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::MakeRef;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

class ProjectTest : public testing::Test {
protected:
    // The cast is unchecked; it holds because the appended object was made as a TestObject on the
    // same line. The project owns the object, so the reference ends when the object is removed.
    TestObject& Add(uint32_t typeValue = 0x7B0000) {
        return static_cast<TestObject&>(
            *project->objects.Append(std::make_unique<TestObject>(project.get(), typeValue)));
    }
    Group& AddGroup() {
        return static_cast<Group&>(*project->objects.Append(std::make_unique<Group>(project.get())));
    }

    const std::unique_ptr<Project> project = Project::Create();
};

TEST_F(ProjectTest, TellsOnceATransactionThatGeometryHasChanged) {
    constexpr uint32_t Ids[] = {Project::GeometryChanged};
    TestHandler handler;
    // The trigger reports to the handler for the listed ids alone, so the size of handler.values
    // counts geometry notices and nothing else. It is attached after the objects are added, which
    // keeps their arrival out of the count.
    const auto trigger = MakeRef<DocumentNodePropertiesTrigger>(&handler, Ids);
    std::vector<TestObject*> objects;
    for (int i = 0; i < 10; ++i)
        objects.push_back(&Add());
    TestObject& camera = Add(TypeValue::Camera);
    trigger->Attach(*project);
    const auto moveAll = [&] {
        // One lock spans all ten moves and ends with the lambda, so each call of moveAll is one
        // transaction and should yield one notice, not ten.
        const DocumentWriteTransactionLock transaction(project.get());
        for (TestObject* const object : objects)
            object->SetTransformation(Matrix4f::CreateTranslation(1, 0, 0), true);
    };
    moveAll();
    EXPECT_EQ(handler.values.size(), 1);
    // Moving a camera is no change of geometry: the count stays at 1 although the call is the same
    // as for the other objects.
    camera.SetTransformation(Matrix4f::CreateTranslation(1, 0, 0), true);
    EXPECT_EQ(handler.values.size(), 1);

    // While deferred, two whole transactions add nothing to the count. Ending the deferral
    // delivers them as one notice, so it goes from 1 to 2. Ending it again finds nothing held back
    // and stays silent.
    project->SetGeometryNoticeDeferred(true);
    moveAll();
    moveAll();
    EXPECT_EQ(handler.values.size(), 1);
    project->SetGeometryNoticeDeferred(false);
    EXPECT_EQ(handler.values.size(), 2);
    project->SetGeometryNoticeDeferred(false);
    EXPECT_EQ(handler.values.size(), 2);
}

TEST_F(ProjectTest, NumbersItsLayersAndAddsNewOnesToSets) {
    FilterSet* const open = project->filterSets.Append(std::make_unique<FilterSet>(project.get()));
    FilterSet* const closed = project->filterSets.Append(std::make_unique<FilterSet>(project.get()));
    closed->addNewLayers.Set(false, false);
    Layer* const first = project->layers.Append(std::make_unique<Layer>(project.get()));
    // Inserting at 0 pushes the first layer from index 0 to 1. MoveTo then takes the layer now at
    // 0, which is the second, to the end, so that one gets index 1.
    Layer* const second = project->layers.Insert(0, std::make_unique<Layer>(project.get()), true);
    EXPECT_EQ(first->orderIndex, 1);
    project->layers.MoveTo(0, project->layers);
    EXPECT_EQ(second->orderIndex, 1);

    FilterSet::AddLayerToFlaggedSets(project->filterSets, *second);
    // The repeated call shows that a set takes a layer once: the open set still has one record.
    // The closed set stays empty because its addNewLayers was switched off above.
    FilterSet::AddLayerToFlaggedSets(project->filterSets, *second);
    EXPECT_EQ(open->records.GetCount(), 1);
    EXPECT_TRUE(closed->records.IsEmpty());
    TestObject& object = Add();
    object.layer.Set(first, false);
    // An object belongs to a set through its layer. The first layer was never handed to
    // AddLayerToFlaggedSets, so the object enters the open set only after changing to the second.
    EXPECT_FALSE(object.IsInFilterSet(*open));
    object.layer.Set(second, false);
    EXPECT_TRUE(object.IsInFilterSet(*open));
}

TEST_F(ProjectTest, VisitorsMayRemoveWhatTheyVisit) {
    struct Remover : Visitor {
        explicit Remover(bool undo) : undo_(undo) {}
        void Visit(Object& object) override {
            ++visited;
            auto& list = object.GetProject()->objects;
            // The index is looked up at each visit, since every removal shifts the objects behind
            // it. A walk that merely counted up over the shrinking list would skip objects: after
            // removing index 0, the former index 1 stands at 0.
            if (undo_)
                list.RemoveAt(list.IndexOf(&object));
            else
                list.RemoveAtWithoutUndo(list.IndexOf(&object));
        }
        const bool undo_;
        int visited = 0;
    };
    // Both ways of removing must leave the list empty, which is also what lets the second round
    // start from exactly five objects again.
    for (const bool undo : {true, false}) {
        for (int i = 0; i < 5; ++i)
            Add();
        const DocumentWriteTransactionLock transaction(project.get());
        Remover remover(undo);
        remover.VisitProject(*project);
        EXPECT_EQ(remover.visited, 5);
        EXPECT_TRUE(project->objects.IsEmpty());
    }
}

TEST_F(ProjectTest, VisitorsSeeMembersOfWhatTheyPassOver) {
    Group& outer = AddGroup();
    auto& inner = static_cast<Group&>(*outer.members.Append(std::make_unique<Group>(project.get())));
    inner.members.Append(std::make_unique<TestObject>(project.get()));
    const DocumentWriteTransactionLock transaction(project.get());
    inner.SetSelected(transaction, true, false);
    inner.members.At(0)->SetSelected(transaction, true, false);

    struct Recorder : Visitor {
        // The outer group is not selected, so it gets no Visit, yet its members are still reached.
        Recorder() : Visitor(FilterMode::Selected) {}
        void Visit(Object&) override {
            depths.push_back({GetDepth(), GetGroupDepth(), GetSelectedGroupDepth()});
        }
        std::vector<std::vector<int>> depths;
    } recorder;
    recorder.VisitProject(*project);
    // The inner group lies one level deep in an unselected group, hence 1, 1, 0. Its member lies
    // two levels deep, and one of those two groups is selected, hence 2, 2, 1.
    EXPECT_EQ(recorder.depths, std::vector<std::vector<int>>({{1, 1, 0}, {2, 2, 1}}));

    struct Walker : ProjectVisitor {
        void BeginObject(Object&) override { log += '('; }
        void EnterGroup(Group&) override { log += '{'; }
        void VisitObject(Object&) override { log += 'o'; }
        void LeaveGroup(Group&) override { log += '}'; }
        void EndObject(Object&) override { log += ')'; }
        std::string log;
    } walker;
    walker.filterMode = FilterMode::NotSelected;
    project->Accept(walker);
    // The filter holds back only VisitObject. The selected inner group still logs its brackets and
    // braces but no o after its opening brace, and its selected member logs just (). The (o)
    // before each closing brace does not come from a member appended here.
    EXPECT_EQ(walker.log, "({o({()(o)})(o)})");
}

TEST_F(ProjectTest, ItemsKeepTheirIdentityAndTheBytesOfOthers) {
    using Bytes = Core::Types::Collections::DestructableValBuffer<uint8_t>;
    const auto write = [](const ProjectItem& item) {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        item.SerializeItem(writer);
        return bytes;
    };
    Scene item(project.get());
    const Uuid key("00112233-4455-6677-8899-aabbccddeeff");
    item.GetCustomProperties().Add(key, std::make_unique<Bytes>())->buffer = {1, 2, 3};
    item.GetCustomProperties().Add(key, std::make_unique<Bytes>()); // Two of one key, and no bytes.
    const auto bytes = write(item);
    // The identity takes 16 bytes and 2 more precede the properties. Each property then has its
    // 16-byte key, 4 bytes and its content, so 3 bytes and none give 16 + 2 + 23 + 20 = 61.
    EXPECT_EQ(bytes.GetCount(), 16 + 2 + (16 + 4 + 3) + (16 + 4));

    ProjectDeserializationContext context;
    // Every call reads the same bytes from the start with a new reader, but the context is shared
    // by both items.
    const auto read = [&](Scene& into, const ProjectItem::IdentityFilter& filter) {
        Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
        into.DeserializeItem(context, reader, filter);
        return !reader.IsFailed();
    };
    Scene copy(project.get());
    EXPECT_TRUE(read(copy, nullptr));
    EXPECT_EQ(copy.GetIdentity(), item.GetIdentity());
    EXPECT_EQ(write(copy), bytes);
    Scene refused(project.get());
    // Refusing the stored identity is no error: the read succeeds, and the item ends up with an
    // identity that is neither the stored one nor nil.
    EXPECT_TRUE(read(refused, [](const Uuid&) { return false; }));
    EXPECT_NE(refused.GetIdentity(), item.GetIdentity());
    EXPECT_FALSE(refused.GetIdentity().IsNil());
}

} // namespace
} // namespace Model::Base
