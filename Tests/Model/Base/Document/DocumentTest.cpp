/*
 * Checks how a document groups changes for undo, keeps references between its nodes consistent,
 * tells observers and locks out other threads. A change inside a transaction is recorded at once
 * but reaches queued triggers only when the transaction ends, where each queued trigger calls its
 * handler once. Attachment is the exception and is announced immediately, while the node is still
 * there. References are cleared when their target goes, and undo brings both back. The tests with
 * threads rely on the same rules: a reader sees the state before or after a transaction together
 * with what its handlers wrote.
 */
#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"
#include "Model/Base/Document/DocumentPropertiesTrigger.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/TestDocument.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace Model::Base {
namespace {

using Core::Types::MakeRef;

constexpr uint32_t ValueOnly[] = {TestNode::ValueId};
// Attached to the document, a trigger with this hears of the values of nodes it was never attached
// to one by one.
constexpr DocumentPropertiesTrigger::Property AnyValue[] = {{0, TestNode::ValueId}};

TEST(Document, TenChangesOfOneTransactionAreOneCallOneUndoAndOneRedo) {
    TestDocument document;
    TestNode& node = document.Add();
    TestHandler handler;
    const auto trigger = MakeRef<DocumentPropertiesTrigger>(&handler, AnyValue);
    trigger->Attach(document);
    {
        // The lock ends the transaction at the closing brace, so the handler is called there and
        // not by the ten changes.
        const DocumentWriteTransactionLock transaction(&document);
        for (int i = 1; i <= 10; ++i)
            node.value.Set(i, true);
        EXPECT_TRUE(handler.values.empty());
    }
    EXPECT_EQ(handler.values, std::vector<int>({0}));

    document.GetUndo().Undo();
    EXPECT_EQ(node.value.Get(), 0);
    document.GetUndo().Redo();
    EXPECT_EQ(node.value.Get(), 10);
    // The handler gets 0 for a plain change and 1 for one made by undo or redo.
    EXPECT_EQ(handler.values, std::vector<int>({0, 1, 1}));
    EXPECT_FALSE(document.GetUndo().CanRedo());
}

TEST(Document, ATransactionCanAddToTheLastUndoGroup) {
    TestDocument document;
    TestNode& node = document.Add();
    node.value.Set(1, true);
    // The change to 2 joins the group of the change to 1, so a single undo leads from 2 back to 0.
    document.BeginWriteTransaction(Document::BeginMode::LastGroup);
    node.value.Set(2, true);
    document.EndWriteTransaction();

    document.GetUndo().Undo();
    EXPECT_EQ(node.value.Get(), 0);
    document.GetUndo().Redo();
    EXPECT_EQ(node.value.Get(), 2);

    // Rolled back, it takes the whole group along.
    document.BeginWriteTransaction(Document::BeginMode::LastGroup);
    node.value.Set(3, true);
    // The group already held the steps to 1 and 2, so rolling back only the 3 isn't possible and
    // the value becomes 0.
    document.EndWriteTransaction(Document::EndMode::RollBack);
    EXPECT_EQ(node.value.Get(), 0);
}

TEST(Document, AGroupLeftOpenGoesOnWithItsTriggers) {
    TestDocument document;
    TestNode& node = document.Add();
    TestHandler handler;
    const auto trigger = MakeRef<DocumentNodePropertiesTrigger>(&handler, ValueOnly);
    trigger->Attach(node);
    document.BeginWriteTransaction();
    node.value.Set(1, true);
    // The transaction is over but its group isn't, and the handler has to wait as well. The next
    // change outside a transaction completes the group, which makes one call and one undo for both
    // values.
    document.EndWriteTransaction(Document::EndMode::LeaveOpen);
    EXPECT_TRUE(handler.values.empty());
    node.value.Set(2, true);
    EXPECT_EQ(handler.values.size(), 1);
    document.GetUndo().Undo();
    EXPECT_EQ(node.value.Get(), 0);

    // Undo in the middle takes back what was done so far.
    document.BeginWriteTransaction();
    node.value.Set(3, true);
    document.EndWriteTransaction(Document::EndMode::LeaveOpen);
    // The group is still open at this point. Undo has to close it first, so that redo finds a
    // complete one.
    document.GetUndo().Undo();
    EXPECT_EQ(node.value.Get(), 0);
    document.GetUndo().Redo();
    EXPECT_EQ(node.value.Get(), 3);
}

TEST(Document, AStepWithoutAGroupIsOneOfItsOwn) {
    TestDocument document;
    TestNode& node = document.Add();
    const int groups = document.committedGroups;
    // With KeepUndo the transaction opens no group, so both changes commit one of their own.
    document.BeginWriteTransaction(Document::BeginMode::KeepUndo);
    node.value.Set(1, true);
    node.value.Set(1, true); // An equal value counts, too.
    EXPECT_EQ(document.committedGroups, groups + 2);
    document.EndWriteTransaction();
    // Undo takes back the second change only, which went from 1 to 1.
    document.GetUndo().Undo();
    EXPECT_EQ(node.value.Get(), 1);
}

TEST(Document, RemovingANodeClearsReferencesAndUndoRestoresBoth) {
    TestDocument document;
    TestNode& referrer = document.Add(1);
    TestNode& target = document.Add(2);
    TestNode& last = document.Add(3);
    referrer.reference.Set(&target, true);
    std::vector<uint32_t> referring;
    target.ForEachReferrer([&](DocumentNode& node, uint32_t id) {
        EXPECT_EQ(&node, &referrer);
        referring.push_back(id);
    });
    EXPECT_EQ(referring, std::vector<uint32_t>({TestNode::ReferenceId}));

    // Index 1 is the target. Its removal and the cleared reference form one step, which a single
    // undo reverts, including the place in the list.
    document.nodes.RemoveAt(1);
    EXPECT_EQ(referrer.reference.Get(), nullptr);
    document.GetUndo().Undo();
    EXPECT_EQ(referrer.reference.Get(), &target);
    EXPECT_EQ(document.nodes.IndexOf(&target), 1);
    EXPECT_TRUE(target.IsAttached());

    // The removed referrer lives on in the history and still holds its reference, yet the target
    // must not list it.
    document.nodes.RemoveAt(0); // Whoever was removed doesn't count as a referrer.
    target.ForEachReferrer([](DocumentNode&, uint32_t) { ADD_FAILURE(); });
    document.GetUndo().Undo();

    target.RedirectReferences(last);
    EXPECT_EQ(referrer.reference.Get(), &last);
    // Index 2 is the node that the reference was redirected to. Removed without undo it is
    // destroyed, so the reference has to be cleared for good.
    document.nodes.RemoveAtWithoutUndo(2);
    EXPECT_EQ(referrer.reference.Get(), nullptr);
    // The history still has the redirection as its last step, and taking it back needs only the
    // old target, which is alive.
    document.GetUndo().Undo(); // Back to the target; the other one is gone for good.
    EXPECT_EQ(referrer.reference.Get(), &target);
}

TEST(Document, ReferrersAreListedOldestFirst) {
    TestDocument document;
    TestNode& target = document.Add();
    const auto listReferrers = [&target] {
        std::vector<int> values;
        target.ForEachReferrer([&values](DocumentNode& node, uint32_t) {
            values.push_back(static_cast<TestNode&>(node).value.Get());
        });
        return values;
    };
    // The target has index 0, so a node's value equals its index from here on. The fourth starts
    // without a reference.
    for (int i = 1; i <= 4; ++i)
        document.Add(i).reference.Set(i < 4 ? &target : nullptr, false);
    const auto setReference = [&](int i, TestNode* node) {
        document.nodes.At(i)->reference.Set(node, false);
    };
    setReference(1, nullptr);
    setReference(4, &target);
    setReference(1, &target);
    // Whoever lets go and comes back goes to the end: 1 left first and returned after 4 had
    // joined.
    EXPECT_EQ(listReferrers(), std::vector<int>({2, 3, 4, 1}));

    for (int i = 1; i <= 4; ++i)
        setReference(i, nullptr);
    EXPECT_TRUE(listReferrers().empty());
    setReference(3, &target);
    setReference(2, &target);
    EXPECT_EQ(listReferrers(), std::vector<int>({3, 2}));
}

TEST(Document, ANodeThatGoesClearsReferencesThatComeMeanwhile) {
    // The clearing must work wherever a new referrer joins the list, be it after the only one or
    // between several.
    for (const int referrerCount : {1, 2, 3}) {
        TestDocument document;
        TestNode& late = document.Add();
        auto target = std::make_unique<TestNode>(&document);
        for (int i = 0; i < referrerCount; ++i) {
            TestNode& referrer = document.Add();
            referrer.reference.Set(target.get(), false);
            // Set only after the reference, so that it first runs when the target's end clears
            // that reference. It then points another node at the very target that is going. The
            // raw pointer is captured because the unique_ptr is already empty by then.
            referrer.onChange = [&late, going = target.get()](uint32_t propertyId, ChangeFlags) {
                if (propertyId == TestNode::ReferenceId)
                    late.reference.Set(going, false);
            };
        }
        // The target was never in the document, so its destructor alone has to clear the
        // references, those made meanwhile included.
        target = nullptr;
        for (const TestNode* const node : document.nodes)
            EXPECT_EQ(node->reference.Get(), nullptr) << referrerCount;
    }
}

TEST(Document, ANodeMayReferToItself) {
    TestDocument document;
    TestNode& node = document.Add();
    // The node is target and referrer at once, so its removal clears a reference inside the node
    // that is being removed.
    node.reference.Set(&node, true);
    node.value.Set(1, true);
    document.nodes.RemoveAt(0);
    EXPECT_EQ(node.reference.Get(), nullptr);
    document.GetUndo().Undo();
    EXPECT_EQ(node.reference.Get(), &node);
    document.nodes.RemoveAtWithoutUndo(0);
    EXPECT_TRUE(document.nodes.IsEmpty());
}

TEST(Document, ChangesAreAnnouncedInOrder) {
    // Writes a line for each callback into a shared log, so that the order across several nodes
    // can be compared.
    struct Extension : DocumentNodeExtension {
        Extension(std::string name, std::vector<std::string>& log)
            : DocumentNodeExtension(Kind::Body), name_(std::move(name)), log_(log) {}
        void OnNodeReleased(DocumentNode&) override { log_.push_back(name_ + " released"); }
        void OnNodeChanged(DocumentNode&, uint32_t, bool) override { log_.push_back(name_ + " changed"); }
        void OnChildChanged(DocumentNode&, uint32_t, bool) override { log_.push_back(name_ + " child"); }
        void OnReferencedNodeChanged(DocumentNode&, uint32_t, ChangeFlags) override {
            log_.push_back(name_ + " referenced");
        }

        const std::string name_;
        std::vector<std::string>& log_;
    };
    std::vector<std::string> log;
    // Log and extensions are declared before the document and therefore outlive it, as its nodes
    // may still call them while they are destroyed.
    Extension ofReferrer("referrer", log), ofParent("parent", log), ofNode("node", log);
    TestDocument document;
    TestNode& referrer = document.Add();
    TestNode& parent = document.Add();
    TestNode& node = *parent.children.Append(std::make_unique<TestNode>(&document));
    referrer.reference.Set(&node, true);

    referrer.AddExtension(&ofReferrer);
    parent.AddExtension(&ofParent);
    node.AddExtension(&ofNode);
    EXPECT_EQ(node.FindExtension(DocumentNodeExtension::Kind::Body), &ofNode);
    node.value.Set(1, false);
    // The node's own extension comes first, then those that refer to it, then its parent.
    EXPECT_EQ(log, std::vector<std::string>({"node changed", "referrer referenced", "parent child"}));

    // A node that moves keeps its observers.
    log.clear();
    // The node goes to the end of the document's list, index 2. It is neither released nor
    // detached, so only the old parent hears of it.
    parent.children.MoveTo(0, document.nodes);
    EXPECT_EQ(log, std::vector<std::string>({"parent changed"}));
    EXPECT_EQ(node.GetOwner(), &document);
    EXPECT_EQ(referrer.reference.Get(), &node);
    log.clear();
    document.nodes.RemoveAt(2);
    // The referrer first hears that its target changes, then that its own reference was cleared.
    // The release comes last, when nobody refers to the node any more.
    EXPECT_EQ(log, std::vector<std::string>({"referrer referenced", "referrer changed", "node released"}));
}

TEST(DocumentTrigger, HearsOfAttachmentAtOnceAndOfTheRestOnceItIsOver) {
    TestDocument document;
    TestNode& first = document.Add();
    TestNode& second = document.Add();
    constexpr uint32_t Ids[] = {TestNode::ValueId, DocumentNode::AttachmentChanged};
    TestHandler handler;
    const auto trigger = MakeRef<DocumentNodePropertiesTrigger>(&handler, Ids);
    trigger->Attach(first);
    trigger->Attach(second);
    {
        const DocumentWriteTransactionLock transaction(&document);
        first.value.Set(1, true);
        second.value.Set(1, true);
        EXPECT_TRUE(handler.values.empty());
        // The handler runs inside RemoveAt, before the node has left the document.
        handler.onFire = [&first] { EXPECT_TRUE(first.IsAttached()); };
        document.nodes.RemoveAt(0);
        EXPECT_EQ(handler.values.size(), 1);
        // The next call comes at the end of the transaction, when the check for attachment would
        // fail.
        handler.onFire = nullptr;
    }
    // The two value changes were queued once and add a single call to that of the removal.
    EXPECT_EQ(handler.values.size(), 2);
    first.value.Set(2, true); // It isn't in the document any more.
    EXPECT_EQ(handler.values.size(), 2);

    const DocumentWriteTransactionLock transaction(&document);
    second.value.Set(3, true);
    // The trigger is queued at this moment. Detaching has to work before the transaction ends, and
    // the lock is destroyed before trigger and handler.
    trigger->Detach(second);
}

TEST(DocumentTrigger, EachQueueingFiresOnceEvenWhenHandlersWrite) {
    TestDocument document;
    TestNode& first = document.Add();
    TestNode& second = document.Add();
    std::vector<std::string> log;
    TestHandler ofFirst, ofSecond;
    const auto watchesFirst = MakeRef<DocumentNodePropertiesTrigger>(&ofFirst, ValueOnly);
    // Not const, because a handler below releases it.
    auto watchesSecond = MakeRef<DocumentNodePropertiesTrigger>(&ofSecond, ValueOnly);
    watchesFirst->Attach(first);
    watchesSecond->Attach(second);
    // Called with 1 and 2 it raises the first value, and with 3 it stops, which makes three calls.
    // The second node is written once in each call, so its trigger also fires three times,
    // although at least one of these writes repeats the value 3.
    ofFirst.onFire = [&] {
        if (first.value.Get() < 3)
            first.value.Set(first.value.Get() + 1, false);
        second.value.Set(first.value.Get(), false);
    };
    first.value.Set(1, true);
    EXPECT_EQ(ofFirst.values.size(), 3);
    EXPECT_EQ(ofSecond.values.size(), 3);
    EXPECT_EQ(second.value.Get(), 3);

    // A handler may be the end of another trigger, queued or not.
    ofFirst.onFire = [&] { watchesSecond = nullptr; };
    const DocumentWriteTransactionLock transaction(&document);
    first.value.Set(4, true);
    second.value.Set(4, true);
}

TEST(DocumentLock, ATryGivesUpForWritersAndReaders) {
    TestDocument document;
    const auto tryElsewhere = [&document] {
        bool begun = false;
        // A lock doesn't keep out the thread that holds it, so the attempt is made on another one.
        // Joining it at once makes the result ready to read.
        std::thread([&] {
            begun = document.BeginWriteTransaction(Document::BeginMode::NewGroup, 0, true);
            document.EndWriteTransaction();
        }).join();
        return begun;
    };
    EXPECT_TRUE(tryElsewhere());
    {
        const DocumentReadLock lock(&document);
        EXPECT_TRUE(document.HasReadLock());
        EXPECT_FALSE(tryElsewhere());
    }
    {
        const DocumentWriteTransactionLock lock(&document);
        // Reading inside one's own write transaction is allowed, and other writers stay locked
        // out.
        const DocumentReadLock reader(&document);
        EXPECT_FALSE(tryElsewhere());
    }
    EXPECT_FALSE(document.HasReadLock());
    EXPECT_TRUE(tryElsewhere());
}

TEST(DocumentLockDeathTest, AReaderMustNotWaitForItself) {
    // In this style the child process starts the test anew instead of going on from a fork, which
    // matters in a program that also runs threads.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    TestDocument document;
    TestNode& node = document.Add();
    TestHandler handler;
    const auto trigger = MakeRef<DocumentNodePropertiesTrigger>(&handler, ValueOnly);
    trigger->Attach(node);
    const DocumentReadLock lock(&document);
    // A writer waits until the readers are done, and here the reader is the same thread. The check
    // must end the program instead of letting it wait forever. The text is looked for in what the
    // child writes to the error output.
    EXPECT_DEATH(document.BeginWriteTransaction(), "FindReader");
    // Deaths happen in a child process, so the read lock is still held here and Detach meets it,
    // too.
    EXPECT_DEATH(trigger->Detach(node), "HasReadLock");
}

/// Two writers keep four values equal, the last two through triggers. Repeat the test for a longer run.
TEST(DocumentLock, ReadersNeverSeeHalfAChange) {
    TestDocument document;
    TestNode& a = document.Add();
    TestNode& b = document.Add();
    TestNode& copy = document.Add();
    TestHandler handler;
    const auto trigger = MakeRef<DocumentNodePropertiesTrigger>(&handler, ValueOnly);
    trigger->Attach(a);
    // Runs when a writer's transaction ends. Copy and child are written in one transaction, so
    // that readers never find one without the other.
    handler.onFire = [&] {
        const DocumentWriteTransactionLock transaction(&document);
        copy.value.Set(a.value.Get(), false);
        copy.children.Clear();
        copy.children.AppendWithoutUndo(std::make_unique<TestNode>(&document, a.value.Get()));
    };

    std::atomic<bool> stop = false;
    std::atomic<uint32_t> torn = 0, reads = 0, writes = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) {
        threads.emplace_back([&] {
            while (!stop) {
                const DocumentReadLock lock(&document);
                // A second read lock on the same thread must succeed even while a writer is
                // waiting for the first.
                const DocumentReadLock again(&document);
                torn += a.value.Get() != b.value.Get();
                // The list is empty until the handler has run for the first time; At then gives
                // null, which the next line allows for.
                const TestNode* const child = copy.children.At(0);
                torn += child && child->value.Get() != copy.value.Get();
                ++reads;
            }
        });
    }
    for (int i = 0; i < 2; ++i) {
        threads.emplace_back([&, i] {
            TestHandler own;
            // One writer uses even values and the other odd ones, so a mixture of their changes
            // can't look equal by chance.
            for (int value = i; !stop; value += 2) {
                const auto watcher = MakeRef<DocumentPropertiesTrigger>(&own, AnyValue);
                watcher->Attach(document);
                {
                    // The inner block ends the transaction before Undo and Detach, and lets the
                    // handlers run first.
                    const DocumentWriteTransactionLock transaction(&document);
                    a.value.Set(value, true);
                    b.value.Set(value, true);
                }
                // True in one of eight rounds for each writer, for instance at 0, 16 and 32 for
                // the first. The undone group may be the other writer's, which has to leave a and
                // b equal as well.
                if (value % 16 < 2)
                    document.GetUndo().Undo();
                watcher->Detach(document);
                ++writes;
            }
        });
    }
    threads.emplace_back([&] { // A window that watches nodes, which others destroy meanwhile.
        TestHandler own;
        while (!stop) {
            const auto watcher = MakeRef<DocumentNodePropertiesTrigger>(&own, ValueOnly);
            // Only the address is kept beyond the lock, as the handler may destroy the child
            // meanwhile.
            const DocumentNode* watched = nullptr;
            {
                const DocumentReadLock lock(&document);
                TestNode* const child = copy.children.At(0);
                watched = child;
                if (child)
                    watcher->Attach(*child);
            }
            std::this_thread::yield();
            // The count is shared with the readers, so the rounds that detach are irregular. In
            // the others the trigger is released while it is still attached.
            if (watched && ++reads % 2)
                watcher->Detach(*watched);
        }
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    // Without this, a slow machine could end the test before anything was read or written, and no
    // torn read would prove nothing.
    EXPECT_TRUE(HappensSoon([&] { return reads > 0 && writes > 0; }));
    stop = true;
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(torn, 0);
    // With the writers joined, their last transaction or undo has also run the handler, so the
    // copy has caught up.
    EXPECT_EQ(copy.value.Get(), a.value.Get());
}

} // namespace
} // namespace Model::Base
