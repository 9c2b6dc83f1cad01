#pragma once

#include "Core/Destructable.h"
#include "Core/FailAssertion.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <new>
#include <span>
#include <utility>

namespace Core::Types::Collections {

/// A growable array of values. Growing doubles it; elements are moved, so pointers into it last only until
/// then.
template <typename T>
class ValBuffer {
public:
    static constexpr uint32_t MaxCapacity = 0xFFFFFFFE;

    ValBuffer() = default;
    ValBuffer(std::initializer_list<T> elements) {
        Append(elements.begin(), static_cast<uint32_t>(elements.size()));
    }
    explicit ValBuffer(std::span<const T> elements) {
        Append(elements.data(), static_cast<uint32_t>(elements.size()));
    }
    ValBuffer(const ValBuffer& other) { Append(other.GetData(), other.count_); }
    ValBuffer(ValBuffer&& other) noexcept { Swap(other); }
    ValBuffer& operator=(ValBuffer other) noexcept {
        Swap(other);
        return *this;
    }

    uint32_t Add(T element) {
        if (count_ == capacity_)
            Reallocate(GetGrownCapacity(1, 8 / sizeof(T)));
        data_[count_] = std::move(element);
        return count_++;
    }

    /// The elements may be the buffer's own.
    void Append(const T* elements, uint32_t count) {
        if (capacity_ - count_ >= count) {
            std::copy(elements, elements + count, end());
        } else {
            const uint32_t capacity = GetGrownCapacity(count, 0);
            std::unique_ptr<T[]> data(new T[capacity]);
            std::copy(elements, elements + count, data.get() + count_);
            Replace(std::move(data), capacity);
        }
        count_ += count;
    }
    void Append(std::span<const T> elements) {
        Append(elements.data(), static_cast<uint32_t>(elements.size()));
    }

    /// For foreign elements without a known bound: false, and nothing changed, when there is no memory.
    /// Callbacks of C libraries, which no exception may cross, use this one.
    bool TryAppend(const T* elements, uint32_t count) {
        if (count > MaxCapacity - count_)
            return false;
        if (count > capacity_ - count_ && !TryReserve(GetGrownCapacity(count, 0)))
            return false;
        Append(elements, count);
        return true;
    }

    void Insert(uint32_t index, T element) {
        Add(std::move(element));
        std::rotate(begin() + index, end() - 1, end());
    }

    void RemoveAt(uint32_t index, uint32_t count = 1) {
        std::move(begin() + index + count, end(), begin() + index);
        SetCount(count_ - count);
    }

    /// Removes the first element that equals this one.
    bool Remove(const T& element) {
        const uint32_t index = IndexOf(element);
        if (index == count_)
            return false;
        RemoveAt(index);
        return true;
    }

    /// New elements are zero or default; the memory stays when the buffer shrinks.
    void SetCount(uint32_t count) {
        Reserve(count);
        for (T& element :
             std::span(data_.get() + std::min(count, count_), data_.get() + std::max(count, count_)))
            element = T();
        count_ = count;
    }

    /// Exactly this capacity, when the present one is smaller.
    void Reserve(uint32_t capacity) {
        if (capacity > capacity_)
            Reallocate(capacity);
    }

    /// The same for sizes that come from outside: false, and nothing changed, when there is no memory.
    bool TryReserve(uint32_t capacity) {
        if (capacity <= capacity_)
            return true;
        std::unique_ptr<T[]> data(new (std::nothrow) T[capacity]);
        if (!data)
            return false;
        Replace(std::move(data), capacity);
        return true;
    }

    void Clear() { SetCount(0); }
    /// Gives the memory back, too.
    void Release() { *this = ValBuffer(); }

    uint32_t GetCount() const { return count_; }
    uint32_t GetCapacity() const { return capacity_; }
    bool IsEmpty() const { return count_ == 0; }
    T* GetData() { return data_.get(); }
    const T* GetData() const { return data_.get(); }
    T& operator[](uint32_t index) { return data_[index]; }
    const T& operator[](uint32_t index) const { return data_[index]; }
    T& GetLast() { return data_[count_ - 1]; }
    const T& GetLast() const { return data_[count_ - 1]; }
    /// The count when there is no such element.
    uint32_t IndexOf(const T& element) const {
        return static_cast<uint32_t>(std::find(begin(), end(), element) - begin());
    }
    bool Contains(const T& element) const { return IndexOf(element) != count_; }

    T* begin() { return data_.get(); }
    T* end() { return data_.get() + count_; }
    const T* begin() const { return data_.get(); }
    const T* end() const { return data_.get() + count_; }

    friend bool operator==(const ValBuffer& a, const ValBuffer& b) {
        return std::equal(a.begin(), a.end(), b.begin(), b.end());
    }

    void Swap(ValBuffer& other) noexcept {
        std::swap(data_, other.data_);
        std::swap(capacity_, other.capacity_);
        std::swap(count_, other.count_);
    }

private:
    /// Doubles, or more when that is too little.
    uint32_t GetGrownCapacity(uint32_t additionalCapacity, size_t least) const {
        const uint32_t maxAdditionalCapacity = MaxCapacity - count_;
        CORE_ASSERT(additionalCapacity <= maxAdditionalCapacity);
        const uint32_t doubled = capacity_ > MaxCapacity / 2 ? MaxCapacity : capacity_ * 2;
        return std::max({doubled, count_ + additionalCapacity, static_cast<uint32_t>(least)});
    }

    void Reallocate(uint32_t capacity) { Replace(std::unique_ptr<T[]>(new T[capacity]), capacity); }

    void Replace(std::unique_ptr<T[]> data, uint32_t capacity) {
        CORE_ASSERT(count_ <= capacity);
        std::move(begin(), end(), data.get());
        data_ = std::move(data);
        capacity_ = capacity;
    }

    std::unique_ptr<T[]> data_;
    uint32_t capacity_ = 0;
    uint32_t count_ = 0;
};

/// A buffer that can be owned through a pointer.
template <typename T>
class DestructableValBuffer : public Destructable {
public:
    ValBuffer<T> buffer;
};

} // namespace Core::Types::Collections
