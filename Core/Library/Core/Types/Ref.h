#pragma once

#include "Core/ReferenceCounted.h"

#include <cstddef>
#include <type_traits>
#include <utility>

namespace Core::Types {

/// Shares an object that counts its holders. One `Ref` belongs to one thread at a time; the object may have
/// holders on many.
template <typename T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object) { Retain(); }
    Ref(const Ref& other) : Ref(other.object_) {}
    Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}

    template <typename Derived>
    requires std::is_convertible_v<Derived*, T*> Ref(const Ref<Derived>& other) : Ref(other.Get()) {}

    template <typename Derived>
    requires std::is_convertible_v<Derived*, T*> Ref(Ref<Derived>&& other)
    noexcept : object_(other.Detach()) {}

    ~Ref() {
        if (object_)
            object_->Release();
    }

    /// The new object gains its reference before the old one loses its own.
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    T* Get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }

    /// Gives the pointer away together with its reference.
    [[nodiscard]] T* Detach() { return std::exchange(object_, nullptr); }

    template <typename U>
    friend bool operator==(const Ref& a, const Ref<U>& b) {
        return a.object_ == b.Get();
    }
    friend bool operator==(const Ref& a, const T* b) { return a.object_ == b; }

private:
    void Retain() {
        if (object_)
            object_->AddReference();
    }

    T* object_ = nullptr;
};

template <typename T, typename... Arguments>
Ref<T> MakeRef(Arguments&&... arguments) {
    return Ref<T>(new T(std::forward<Arguments>(arguments)...));
}

} // namespace Core::Types
