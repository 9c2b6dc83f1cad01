#pragma once

#include "Core/Types/Collections/LinkedList.h"

#include <memory>

namespace Core::Types::Collections {

template <typename T>
struct PtrListNode {
    T* GetElement() const { return element; }

    PtrListNode* previous = nullptr;
    PtrListNode* next = nullptr;
    T* element = nullptr;
    std::unique_ptr<Destructable> owned; ///< none when the list only refers to the element
};

/// A list of pointers. It deletes the elements that it was given as its own, and leaves the others alive.
///
///     for (TimerHandler* handler : handlers)   // a handler may remove any handler, also the next one
///         handler->OnTimer();
template <typename T>
class PtrList : public LinkedList<PtrListNode<T>> {
public:
    using Node = PtrListNode<T>;

    ~PtrList() override { Clear(); }

    template <typename U>
    U* Add(std::unique_ptr<U> element) {
        U* const pointer = element.get();
        this->Link(new Node{nullptr, nullptr, pointer, std::move(element)});
        return pointer;
    }
    /// Refers to an element that somebody else owns.
    Node* AddUnowned(T* element) {
        Node* const node = new Node{nullptr, nullptr, element, nullptr};
        this->Link(node);
        return node;
    }

    /// The element's destructor sees a whole list that it no longer belongs to.
    void RemoveNode(Node* node) {
        this->Unlink(node);
        const std::unique_ptr<Destructable> owned = std::move(node->owned);
        delete node;
    }
    /// The first node of this element; false when there is none.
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
        while (node && node->element != element)
            node = node->next;
        return node;
    }
    bool Contains(const T* element) const { return Find(element); }
    /// Null when the list is empty.
    T* GetFirst() const { return this->IsEmpty() ? nullptr : this->GetFirstNode()->element; }
    T* GetLast() const { return this->IsEmpty() ? nullptr : this->GetLastNode()->element; }
};

} // namespace Core::Types::Collections
