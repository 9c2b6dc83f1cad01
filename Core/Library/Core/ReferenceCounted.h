#pragma once

#include "Core/Destructable.h"

#include <atomic>
#include <cstdint>

namespace Core {

/// An object that `Types::Ref` shares. A fresh one has no holder yet; it dies with its last one. An object
/// that is a member or a local variable never gets a holder, and is left alone.
class ReferenceCounted : public Destructable {
public:
    ReferenceCounted() = default;
    ReferenceCounted(const ReferenceCounted&) : Destructable() {}
    ReferenceCounted& operator=(const ReferenceCounted&) { return *this; }

    void AddReference() const { references_.fetch_add(1, std::memory_order_relaxed); }

    void Release() const {
        if (references_.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete this;
    }

    /// For caches, which drop what nobody else holds.
    int32_t GetReferenceCount() const { return references_.load(std::memory_order_acquire); }

private:
    mutable std::atomic<int32_t> references_{0};
};

} // namespace Core
