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
class PtrList : public LinkedList<T, PtrListNode<T>> {
public:
    using Node = PtrListNode<T>;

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
};

} // namespace Core::Types::Collections
