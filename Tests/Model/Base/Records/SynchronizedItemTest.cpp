/*
 * Checks that items with the same identity stay equal: an edit of one is repeated in the others,
 * and a single undo takes it back everywhere. The test item carries one integer and pushes each
 * change of it to its copies. A holder puts an item into the project and shows it to visitors,
 * which is how the copies are reached. The tests add some holders to a fresh project, edit one
 * item and look at the others, at the identities and at the undo history.
 */
#include "Model/Base/Records/SynchronizedItem.h"

#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/TestObject.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::Uuid;

class TestItem : public SynchronizedItem {
public:
    static constexpr uint32_t ValueId = 0x7C0001;

    explicit TestItem(Project* project) : SynchronizedItem(project, 0x7C0000) {}

    // The flag for recording is handed on, so a copy's change can be undone just when the first
    // change can. The copies have the new value before the base class handles the change.
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override {
        if (propertyId == ValueId)
            UpdateCopies<TestItem>(flags,
                                   [&](TestItem& copy) { copy.value.Set(value.Get(), flags.recorded); });
        SynchronizedItem::PropertyChanged(propertyId, flags);
    }

    DocumentProperty<int> value{this, ValueId};
};

class Holder : public TestObject {
public:
    using TestObject::TestObject;

    DocumentNodeProperty<TestItem> item{this, 0x7B0002};
    // Shows how often a visitor came through the project.
    int visits = 0;

protected:
    void AcceptParts(ProjectVisitor& visitor) override {
        ++visits;
        visitor.VisitSynchronizedItem(*item.Get());
    }
};

class SynchronizedItemTest : public testing::Test {
protected:
    // The reference stays good after both moves, since these hand over the pointers and leave the
    // item at its address.
    TestItem& Add(const Uuid& identity) {
        auto holder = std::make_unique<Holder>(project.get());
        auto item = std::make_unique<TestItem>(project.get());
        item->SetIdentity(identity);
        TestItem& added = *item;
        holder->item.Set(std::move(item), false);
        project->objects.Append(std::move(holder));
        return added;
    }
    // The cast isn't checked, so the first object must exist and be a holder.
    int CountVisits() const { return static_cast<const Holder*>(project->objects.At(0))->visits; }

    const std::unique_ptr<Project> project = Project::Create();
    const Uuid identity = Uuid::Create();
};

TEST_F(SynchronizedItemTest, AnEditReachesAllCopiesAndOneUndoTakesItBack) {
    TestItem* const copies[] = {&Add(identity), &Add(identity), &Add(identity)};
    TestItem& stranger = Add(Uuid::Create());
    const auto expect = [&](int value, const Uuid& expectedIdentity) {
        for (const TestItem* const copy : copies) {
            EXPECT_EQ(copy->value.Get(), value);
            EXPECT_EQ(copy->GetIdentity(), expectedIdentity);
        }
        EXPECT_EQ(stranger.value.Get(), 0);
    };
    copies[1]->value.Set(7, true);
    // An edit gives the item a new identity, which the copies must take over as well, or they
    // would be out of step from then on.
    const Uuid newIdentity = copies[1]->GetIdentity();
    EXPECT_NE(newIdentity, identity);
    expect(7, newIdentity);
    // One walk serves all three copies: updating a copy doesn't start a search of its own.
    EXPECT_EQ(CountVisits(), 1);

    project->GetUndo().Undo();
    expect(0, identity);
    project->GetUndo().Redo();
    expect(7, newIdentity);
    // Undo and redo put back what was recorded for each copy, without another walk.
    EXPECT_EQ(CountVisits(), 1);
}

TEST_F(SynchronizedItemTest, ACopyThatUndoBringsBackIsStillInStep) {
    TestItem& kept = Add(identity);
    TestItem& removed = Add(identity);
    project->objects.RemoveAt(1);
    kept.value.Set(7, true);
    // The first undo takes back the 7, the second the removal. The item must come back as the same
    // object, as the reference is used again below.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    kept.value.Set(8, true);
    EXPECT_EQ(removed.value.Get(), 8);
}

TEST_F(SynchronizedItemTest, AnEditWithoutUndoIsRepeatedWithoutUndo) {
    TestItem& first = Add(identity);
    TestItem& second = Add(identity);
    // Forgets the steps from adding the items, so that the last check depends on the edit alone.
    project->GetUndo().Clear();
    first.value.Set(7, false);
    EXPECT_EQ(second.value.Get(), 7);
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

} // namespace
} // namespace Model::Base
