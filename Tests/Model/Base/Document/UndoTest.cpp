/*
 * Random edits of a tree are checked against recorded states: a commit adds a state, an undo must
 * bring back the one before and a redo the one after. Editor holds the document and the generator
 * behind every choice, so a seed repeats a run as long as the calls of Pick keep their order. Edit
 * wraps changes in a transaction that commits or rolls back. The first test compares states
 * throughout; the second mixes in changes without undo and only has to get through.
 */
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/TestDocument.h"

#include <gtest/gtest.h>

#include <random>

namespace Model::Base {
namespace {

/// Changes a tree at random. Nodes stay where they are in memory while the history knows them, so pointers
/// tell them apart.
class Editor {
public:
    explicit Editor(uint32_t seed) : random_(seed) {
        while (Collect().size() < 1000)
            Insert(true);
        // With the history empty, the finished tree is the floor that no undo goes below, so the
        // first recorded state matches it.
        document.GetUndo().Clear();
    }

    /// Everything that the user could see.
    std::vector<intptr_t> GetState() const {
        // Seven entries for a node: four addresses, then value, attachment and count. Collect has
        // a fixed order, so a node that comes back at another position, or as a different object
        // with equal contents, makes the states differ.
        std::vector<intptr_t> state;
        for (const TestNode* const node : Collect()) {
            for (const void* const pointer : std::initializer_list<const void*>{
                     node, node->GetOwner(), node->reference.Get(), node->child.Get()})
                state.push_back(reinterpret_cast<intptr_t>(pointer));
            state.push_back(node->value.Get());
            state.push_back(node->IsAttached());
            state.push_back(node->children.GetCount());
        }
        return state;
    }

    /// One change of any sort.
    void Change(bool undo) {
        const std::vector<TestNode*> nodes = Collect();
        if (nodes.size() < 2) {
            Insert(undo);
            return;
        }
        TestNode& node = *nodes[Pick(nodes.size())];
        TestNode& other = *nodes[Pick(nodes.size())];
        switch (Pick(8)) {
        case 0:
        case 1:
            node.value.Set(static_cast<int32_t>(random_()), undo);
            break;
        case 2:
        case 3:
            node.reference.Set(Pick(4) ? &other : nullptr, undo);
            break;
        case 4:
            Insert(undo);
            break;
        case 5:
            Remove(node, undo);
            break;
        case 6:
            Move(node, other);
            break;
        default:
            // One in three of the values set here is null, which drops the child. A move needs a
            // target outside the node's own subtree, or the branch would come to own itself.
            if (Pick(2))
                node.child.Set(Pick(3) ? std::make_unique<TestNode>(&document) : nullptr, undo);
            else if (&node != &other && !other.IsDescendantOf(&node))
                node.child.MoveTo(other.child);
            break;
        }
    }

    // Gives 0 to count - 1. A count of 0 would divide by zero, so callers add 1 to a count or rule
    // out an empty list first.
    size_t Pick(size_t count) { return random_() % count; }

    TestDocument document;

private:
    std::vector<TestNode*> Collect() const {
        std::vector<TestNode*> nodes(document.nodes.begin(), document.nodes.end());
        // The vector grows while it is walked, which takes in the whole tree level by level. It
        // needs the index, since push_back may invalidate iterators.
        for (size_t i = 0; i < nodes.size(); ++i) {
            for (TestNode* const child : nodes[i]->children)
                nodes.push_back(child);
            if (nodes[i]->child.Get())
                nodes.push_back(nodes[i]->child.Get());
        }
        return nodes;
    }

    /// Any list of the tree.
    DocumentNodeList<TestNode>& PickList() {
        const std::vector<TestNode*> nodes = Collect();
        // One more choice than there are nodes: the last stands for the list of the document
        // itself, so this works for an empty tree too.
        const size_t picked = Pick(nodes.size() + 1);
        return picked == nodes.size() ? document.nodes : nodes[picked]->children;
    }

    void Insert(bool undo) {
        DocumentNodeList<TestNode>& list = PickList();
        const std::vector<TestNode*> nodes = Collect();
        auto node = std::make_unique<TestNode>(&document);
        if (Pick(2) && !nodes.empty()) // as copies have it
            node->reference.Set(nodes[Pick(nodes.size())], false);
        list.Insert(static_cast<uint32_t>(Pick(list.GetCount() + 1)), std::move(node), undo);
    }

    DocumentNodeList<TestNode>* FindListOf(const TestNode& node) {
        auto* const owner = node.GetOwner();
        auto& list = owner == &document ? document.nodes : static_cast<TestNode*>(owner)->children;
        // A node held by the child property has an owner but is in no list, which gives null;
        // Remove and Move then do nothing.
        return list.IndexOf(&node) == list.End ? nullptr : &list;
    }

    void Remove(const TestNode& node, bool undo) {
        DocumentNodeList<TestNode>* const list = FindListOf(node);
        if (!list)
            return;
        if (undo)
            list->RemoveAt(list->IndexOf(&node));
        else
            list->RemoveAtWithoutUndo(list->IndexOf(&node));
    }

    void Move(const TestNode& node, TestNode& other) {
        DocumentNodeList<TestNode>* const list = FindListOf(node);
        DocumentNodeList<TestNode>& target = Pick(2) ? other.children : document.nodes;
        // The position is picked from the count before the move, so within one list it may equal
        // the count that still includes the node.
        if (list && &node != &other && !other.IsDescendantOf(&node))
            list->MoveTo(list->IndexOf(&node), target, static_cast<uint32_t>(Pick(target.GetCount() + 1)));
    }

    std::mt19937 random_;
};

/// A transaction with others inside, which may be rolled back.
void Edit(Editor& editor, bool undo) {
    editor.document.BeginWriteTransaction();
    // Up to nine nested transactions of two changes each, or none at all. One time in five the
    // outer one rolls back what the nested ones have already finished.
    for (size_t i = editor.Pick(10); i > 0; --i) {
        const DocumentWriteTransactionLock nested(&editor.document);
        editor.Change(undo);
        editor.Change(undo);
    }
    editor.document.EndWriteTransaction(editor.Pick(5) ? Document::EndMode::Commit
                                                       : Document::EndMode::RollBack);
}

/// Each run takes new seeds: repeat the test for a longer one.
uint32_t GetFirstSeed() {
    // Both tests draw from this counter, so they get separate blocks of ten seeds, the first being
    // 10 to 19.
    static uint32_t next = 0;
    return next += 10;
}

TEST(Undo, RestoresEveryStateOfATree) {
    const uint32_t first = GetFirstSeed();
    for (uint32_t seed = first; seed < first + 10; ++seed) {
        SCOPED_TRACE(seed);
        Editor editor(seed);
        DocumentUndo& undo = editor.document.GetUndo();
        // The last entry is the state that the document should be in now, and the first is the one
        // that can't be undone.
        std::vector<std::vector<intptr_t>> states{editor.GetState()};
        for (int step = 0; step < 40; ++step) {
            // Back a little now and then, to go on from there.
            for (size_t i = editor.Pick(8) ? 0 : editor.Pick(5); i > 0 && undo.CanUndo(); --i) {
                undo.Undo();
                states.pop_back();
                ASSERT_EQ(editor.GetState(), states.back());
            }
            // The counter tells whether Edit left a group to undo. If it did not, the tree must
            // still equal the last state.
            const int committedGroups = editor.document.committedGroups;
            Edit(editor, true);
            if (editor.document.committedGroups != committedGroups)
                states.push_back(editor.GetState());
            ASSERT_EQ(editor.GetState(), states.back()) << "roll-back in step " << step;
        }
        // Steps back that no commit followed may leave something to redo beyond the last state.
        // Going all the way down and up again must not change that.
        const bool canRedo = undo.CanRedo();
        const size_t last = states.size() - 1;
        for (size_t i = last; i > 0; --i) {
            undo.Undo();
            ASSERT_EQ(editor.GetState(), states[i - 1]) << "undo to " << i - 1;
        }
        for (size_t i = 1; i <= last; ++i) {
            undo.Redo();
            ASSERT_EQ(editor.GetState(), states[i]) << "redo to " << i;
        }
        EXPECT_EQ(undo.CanRedo(), canRedo);
    }
}

TEST(Undo, SurvivesChangesThatItDoesNotKnow) {
    const uint32_t first = GetFirstSeed();
    for (uint32_t seed = first; seed < first + 10; ++seed) {
        Editor editor(seed);
        DocumentUndo& undo = editor.document.GetUndo();
        for (int step = 0; step < 100; ++step) {
            // A pick of 0 makes the whole edit one without undo, about every third. The calls
            // below don't ask first whether there is anything to undo or redo.
            Edit(editor, editor.Pick(3));
            for (size_t i = editor.Pick(4); i > 0; --i)
                editor.Pick(2) ? undo.Undo() : undo.Redo();
        }
        while (undo.CanUndo())
            undo.Undo();
        while (undo.CanRedo())
            undo.Redo();
    }
}

} // namespace
} // namespace Model::Base
