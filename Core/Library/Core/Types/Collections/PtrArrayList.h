#pragma once

#include "Core/Comparer.h"
#include "Core/ReferenceCounted.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

namespace Core::Types::Collections {

/// An array of pointers that can be sorted. Each element is the array's own, or only referred to.
template <typename T>
class PtrArrayList {
public:
    template <typename U>
    U* Add(std::unique_ptr<U> element) {
        return Insert(GetCount(), std::move(element));
    }
    template <typename U>
    U* Insert(uint32_t index, std::unique_ptr<U> element) {
        U* const pointer = element.get();
        entries_.insert(entries_.begin() + index, Entry{pointer, std::move(element)});
        return pointer;
    }
    void AddUnowned(T* element) { entries_.push_back({element, nullptr}); }

    /// The first entry of this element goes, later ones move down. False when there is none.
    bool Remove(const T* element) {
        const uint32_t index = IndexOf(element);
        if (index == GetCount())
            return false;
        RemoveAt(index);
        return true;
    }
    /// The element's destructor sees an array that it no longer belongs to.
    void RemoveAt(uint32_t index) {
        const Entry removed = std::move(entries_[index]);
        entries_.erase(entries_.begin() + index);
    }
    void Clear() {
        const std::vector<Entry> removed = std::move(entries_);
        entries_.clear();
    }

    /// Stable: equal elements keep their order.
    void Sort(const Comparer<T>& comparer) {
        std::ranges::stable_sort(entries_, [&comparer](const Entry& a, const Entry& b) {
            return comparer.Compare(*a.element, *b.element) < 0;
        });
    }

    uint32_t GetCount() const { return static_cast<uint32_t>(entries_.size()); }
    bool IsEmpty() const { return entries_.empty(); }
    T* operator[](uint32_t index) const { return entries_[index].element; }
    /// The count when there is no such element.
    uint32_t IndexOf(const T* element) const {
        const auto found =
            std::ranges::find_if(entries_, [&](const Entry& entry) { return entry.element == element; });
        return static_cast<uint32_t>(found - entries_.begin());
    }

private:
    struct Entry {
        T* element;
        std::unique_ptr<Destructable> owned;
    };

    std::vector<Entry> entries_;

public:
    class Iterator {
    public:
        explicit Iterator(const Entry* entry) : entry_(entry) {}
        T* operator*() const { return entry_->element; }
        Iterator& operator++() {
            ++entry_;
            return *this;
        }
        bool operator==(const Iterator& other) const = default;

    private:
        const Entry* entry_;
    };

    Iterator begin() const { return Iterator(entries_.data()); }
    Iterator end() const { return Iterator(entries_.data() + entries_.size()); }
};

template <typename T>
class RefCountedPtrArrayList : public ReferenceCounted, public PtrArrayList<T> {};

} // namespace Core::Types::Collections
