#pragma once

#include "Core/Types/Collections/LinkedList.h"
#include "Core/Types/Ref.h"

namespace Core::Types::Collections {

template <typename T>
struct RefListNode {
    T* GetElement() const { return element.Get(); }

    RefListNode* previous = nullptr;
    RefListNode* next = nullptr;
    Ref<T> element;
};

/// A list that shares its elements, oldest first. Walks survive any removal, as with `PtrList`; hold a `Ref`
/// of your own where a visit may remove the visited element and goes on using it.
template <typename T>
class RefList : public LinkedList<RefListNode<T>> {
public:
    using Node = RefListNode<T>;

    ~RefList() override { Clear(); }

    Node* Add(Ref<T> element) {
        Node* const node = new Node{nullptr, nullptr, std::move(element)};
        this->Link(node);
        return node;
    }
    /// Before this node, or at the end without one.
    Node* Insert(Ref<T> element, Node* before) {
        Node* const node = new Node{nullptr, nullptr, std::move(element)};
        this->Link(node, before);
        return node;
    }

    void RemoveNode(Node* node) {
        this->Unlink(node);
        const Ref<T> element = std::move(node->element);
        delete node;
    }
    bool Remove(const T* element) {
        Node* const node = Find(element);
        if (node)
            RemoveNode(node);
        return node;
    }
    void Clear() {
        while (Node* const node = this->GetFirstNode())
            RemoveNode(node);
    }

    Node* Find(const T* element) const {
        Node* node = this->GetFirstNode();
        while (node && node->element.Get() != element)
            node = node->next;
        return node;
    }
    bool Contains(const T* element) const { return Find(element); }
    T* GetFirst() const { return this->IsEmpty() ? nullptr : this->GetFirstNode()->element.Get(); }
    T* GetLast() const { return this->IsEmpty() ? nullptr : this->GetLastNode()->element.Get(); }
};

} // namespace Core::Types::Collections
