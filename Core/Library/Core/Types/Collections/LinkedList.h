#pragma once

#include "Core/ReferenceCounted.h"

#include <atomic>
#include <cstdint>
#include <utility>

namespace Core::Types::Collections {

/// The common part of `PtrList` and `RefList`: a doubly linked list whose walks survive any removal.
///
/// A walk remembers the node after the visited one. The list knows its running walks: when a visitor removes
/// that node, or the whole list, the walk moves on. A walk over a const list is a plain one, for lists that
/// nobody changes meanwhile; several threads may walk so at once. `Node` has the fields `previous` and
/// `next`; deleting it gives up the element.
template <typename T, typename Node>
class LinkedList : public ReferenceCounted {
public:
    class Walk {
    public:
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;
        ~Walk() {
            if (list_)
                list_->End(*this);
        }

        decltype(auto) operator*() const { return current_->GetElement(); }
        bool operator!=(std::nullptr_t) const { return current_; }
        void operator++() {
            current_ = next_;
            next_ = next_ ? next_->next : nullptr;
        }

    private:
        friend LinkedList;
        explicit Walk(LinkedList& list)
            : list_(&list), current_(list.first_), next_(current_ ? current_->next : nullptr),
              outer_(list.walks_) {
// The destructor takes the walk out again, which g++ 12 doesn't see. clang doesn't know this warning.
#pragma GCC diagnostic push
#ifndef __clang__
#pragma GCC diagnostic ignored "-Wdangling-pointer"
#endif
            list.walks_ = this;
#pragma GCC diagnostic pop
        }

        LinkedList* list_;
        Node* current_;
        Node* next_;
        Walk* outer_; ///< the walk that began before this one
    };

    class PlainWalk {
    public:
        explicit PlainWalk(Node* node) : node_(node) {}
        decltype(auto) operator*() const { return std::as_const(*node_).GetElement(); }
        bool operator!=(std::nullptr_t) const { return node_; }
        void operator++() { node_ = node_->next; }

    private:
        Node* node_;
    };

    Walk begin() { return Walk(*this); }
    std::nullptr_t end() { return nullptr; }
    PlainWalk begin() const { return PlainWalk(first_); }
    std::nullptr_t end() const { return nullptr; }

    /// The element's destructor sees a whole list that it no longer belongs to.
    void RemoveNode(Node* node) {
        Unlink(node);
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
        while (first_)
            RemoveNode(first_);
    }

    Node* Find(const T* element) const {
        Node* node = first_;
        while (node && node->GetElement() != element)
            node = node->next;
        return node;
    }
    bool Contains(const T* element) const { return Find(element); }
    /// Null when the list is empty.
    T* GetFirst() const { return first_ ? first_->GetElement() : nullptr; }
    T* GetLast() const { return last_ ? last_->GetElement() : nullptr; }

    uint32_t GetCount() const { return count_; }
    bool IsEmpty() const { return count_ == 0; }
    Node* GetLastNode() const { return last_; }

protected:
    LinkedList() = default;
    LinkedList(const LinkedList&) = delete;
    LinkedList& operator=(const LinkedList&) = delete;
    ~LinkedList() override {
        Clear();
        for (Walk* walk = walks_; walk; walk = walk->outer_) {
            walk->list_ = nullptr;
            walk->next_ = nullptr;
        }
    }

    /// Before `next`, or at the end without one.
    void Link(Node* node, Node* next = nullptr) {
        node->next = next;
        node->previous = next ? next->previous : last_;
        (node->previous ? node->previous->next : first_) = node;
        (next ? next->previous : last_) = node;
        ++count_;
    }

private:
    void Unlink(Node* node) {
        for (Walk* walk = walks_; walk; walk = walk->outer_) {
            if (walk->next_ == node)
                walk->next_ = node->next;
        }
        (node->previous ? node->previous->next : first_) = node->next;
        (node->next ? node->next->previous : last_) = node->previous;
        --count_;
    }

    void End(Walk& walk) {
        Walk** link = &walks_;
        while (*link != &walk)
            link = &(*link)->outer_;
        *link = walk.outer_;
    }

    Node* first_ = nullptr;
    Node* last_ = nullptr;
    uint32_t count_ = 0;
    Walk* walks_ = nullptr;
};

} // namespace Core::Types::Collections
