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
class RefList : public LinkedList<T, RefListNode<T>> {
public:
    using Node = RefListNode<T>;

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
};

} // namespace Core::Types::Collections
