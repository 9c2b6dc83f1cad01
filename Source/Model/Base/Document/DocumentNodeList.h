#pragma once

#include "Model/Base/Document/DocumentNodeListBase.h"

#include <cstddef>
#include <iterator>
#include <utility>

namespace Model::Base {

/// Owns nodes in an order.
template <typename T>
class DocumentNodeList : public DocumentNodeListBase {
public:
    DocumentNodeList(DocumentNode* owner, uint32_t id) : DocumentNodeListBase(owner, id) {}

    /// Null past the end.
    T* At(uint32_t index) const { return static_cast<T*>(GetNode(index)); }
    T* GetLast() const { return IsEmpty() ? nullptr : At(GetCount() - 1); }
    /// The first one that matches, or null.
    template <typename Predicate>
    T* FindIf(Predicate predicate) const;
    T* Find(const Core::Types::Uuid& identity) const {
        return FindIf([&identity](const T& node) { return node.GetIdentity() == identity; });
    }
    /// For walks that change nothing in the list.
    class Iterator;
    Iterator begin() const { return {this, 0}; }
    Iterator end() const { return {this, GetCount()}; }
    /// Calls the function for each node; it may remove the node that it is called for. Any other change of
    /// the list ends the walk.
    template <typename Function>
    void ForEach(Function function) const;

    T* Append(std::unique_ptr<T> node) { return Insert(End, std::move(node), true); }
    T* AppendWithoutUndo(std::unique_ptr<T> node) { return Insert(End, std::move(node), false); }
    /// Before the node at that index.
    T* Insert(uint32_t index, std::unique_ptr<T> node, bool undo);
    /// The caller may keep the node.
    std::unique_ptr<T> RemoveAtWithoutUndo(uint32_t index) {
        return std::unique_ptr<T>(static_cast<T*>(RemoveNodeWithoutUndo(index).release()));
    }
    /// To another place, in this list or another, with undo. The node stays attached all the while and keeps
    /// its observers. The target's index counts without the node.
    void MoveTo(uint32_t index, DocumentNodeList& target, uint32_t targetIndex = End) {
        MoveNode(index, target, targetIndex);
    }
};

template <typename T>
class DocumentNodeList<T>::Iterator {
public:
    using iterator_category = std::input_iterator_tag;
    using value_type = T*;
    using difference_type = std::ptrdiff_t;
    using pointer = T* const*;
    using reference = T*;

    Iterator() = default;
    Iterator(const DocumentNodeList* list, uint32_t index) : list_(list), index_(index) {}

    T* operator*() const { return list_->At(index_); }
    Iterator& operator++() {
        ++index_;
        return *this;
    }
    void operator++(int) { ++index_; }
    bool operator==(const Iterator& other) const { return index_ == other.index_; }

private:
    const DocumentNodeList* list_ = nullptr;
    uint32_t index_ = 0;
};

template <typename T>
template <typename Predicate>
T* DocumentNodeList<T>::FindIf(Predicate predicate) const {
    for (T* const node : *this) {
        if (predicate(*node))
            return node;
    }
    return nullptr;
}

template <typename T>
template <typename Function>
void DocumentNodeList<T>::ForEach(Function function) const {
    for (uint32_t i = 0; i < GetCount();) {
        T* const node = At(i);
        T* const next = At(i + 1);
        function(*node);
        if (At(i) == node)
            ++i;
        else if (!next || At(i) != next)
            return;
    }
}

template <typename T>
T* DocumentNodeList<T>::Insert(uint32_t index, std::unique_ptr<T> node, bool undo) {
    T* const inserted = node.get();
    InsertNode(index, std::move(node), undo);
    return inserted;
}

} // namespace Model::Base
