/*
 * Ten changes of a property within one transaction must reach the handler as a single call, and
 * only once the transaction has ended. Undo and redo then treat them as one step, each with one
 * more call.
 */
#include "TestDocument.h"

#include "Model/Base/DocumentNodePropertiesTrigger.h"
#include "Model/Base/DocumentPropertiesTrigger.h"
#include "Model/Base/DocumentReadLock.h"
#include "Model/Base/DocumentWriteTransactionLock.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace Model::Base {
namespace {

using Core::Types::MakeRef;

constexpr uint32_t ValueOnly[] = {TestNode::ValueId};
constexpr DocumentPropertiesTrigger::Property AnyValue[] = {{0, TestNode::ValueId}};

TEST(Document, TenChangesOfOneTransactionAreOneCallOneUndoAndOneRedo) {
    TestDocument document;
    TestNode& node = document.Add();
    TestHandler handler;
    const auto trigger = MakeRef<DocumentPropertiesTrigger>(&handler, AnyValue);
    trigger->Attach(document);
    {
        // The lock ends the transaction when it leaves this block, so the check for no calls has
        // to stay inside.
        const DocumentWriteTransactionLock transaction(&document);
        for (int i = 1; i <= 10; ++i)
            node.value.Set(i, true);
        EXPECT_TRUE(handler.values.empty());
    }
    EXPECT_EQ(handler.values, std::vector<int>({0}));

    // One undo goes from 10 straight to 0, not to 9, and one redo goes straight back.
    document.GetUndo().Undo();
    EXPECT_EQ(node.value.Get(), 0);
    document.GetUndo().Redo();
    EXPECT_EQ(node.value.Get(), 10);
    EXPECT_EQ(handler.values, std::vector<int>({0, 1, 1}));
    EXPECT_FALSE(document.GetUndo().CanRedo());
}

} // namespace
} // namespace Model::Base
