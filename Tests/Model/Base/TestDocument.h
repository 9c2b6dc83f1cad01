/*
 * A small document, and a handler for triggers, through which tests can watch changes. Nodes sit
 * in the document's list and can hold a reference, a child and more children of their own type. A
 * change arrives in `PropertyChanged`, where the base class does its work before the node calls
 * the test's function or the document counts. The handler likewise keeps a value and then calls
 * back.
 */
#pragma once

#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Document/DocumentTriggerHandler.h"

#include <functional>
#include <memory>
#include <vector>

namespace Model::Base {

/// A node with one property of each sort.
class TestNode : public DocumentNode {
public:
    static constexpr uint32_t Type = 0x7F000000;
    static constexpr uint32_t ValueId = Type | 1;
    static constexpr uint32_t ReferenceId = Type | 2;
    static constexpr uint32_t ChildId = Type | 3;
    static constexpr uint32_t ChildrenId = Type | 4;

    explicit TestNode(Document* document, int32_t newValue = 0)
        : DocumentNode(document, Type), value(this, ValueId, newValue) {}

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override {
        DocumentNode::PropertyChanged(propertyId, flags);
        if (onChange)
            onChange(propertyId, flags);
    }

    DocumentProperty<int32_t> value;
    DocumentNodeReferenceProperty<TestNode> reference{this, ReferenceId};
    DocumentNodeProperty<TestNode> child{this, ChildId};
    DocumentNodeList<TestNode> children{this, ChildrenId};
    std::function<void(uint32_t, ChangeFlags)> onChange;
};

class TestDocument : public Document {
public:
    static constexpr uint32_t Type = 0x7E000000;

    // The body runs when the list of nodes exists already, so a complete document is attached.
    TestDocument() : Document(Type) { Attach(nullptr, false, false); }
    ~TestDocument() override {
        // The nodes go while the counter and the list are still alive, since members are destroyed
        // only after this body.
        Close();
        nodes.Clear();
    }

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override {
        Document::PropertyChanged(propertyId, flags);
        // The condition adds 1 or 0. Changes to the history that come from an undo don't count.
        committedGroups += propertyId == UndoHistoryChanged && !flags.byUndo;
    }

    TestNode& Add(int32_t value = 0) { return *nodes.Append(std::make_unique<TestNode>(this, value)); }

    int committedGroups = 0;
    DocumentNodeList<TestNode> nodes{this, Type | 1};
};

/// Keeps the values that it is called with.
class TestHandler : public DocumentTriggerHandler {
public:
    void TriggerFired(DocumentTrigger&, uint8_t value) override {
        // Kept before the call, so that the function can see the value already.
        values.push_back(value);
        if (onFire)
            onFire();
    }

    std::vector<int> values;
    std::function<void()> onFire;
};

} // namespace Model::Base
