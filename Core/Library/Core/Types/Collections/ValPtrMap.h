#pragma once

#include "Core/Types/Collections/PtrList.h"

namespace Core::Types::Collections {

/// A short map from a value (number, pointer, String, Uuid) to an object that it owns. Look-ups are linear.
template <typename K, typename V>
class ValPtrMap : public Destructable {
public:
    class Pair : public Destructable {
    public:
        Pair(K pairKey, std::unique_ptr<V> pairValue)
            : key(std::move(pairKey)), value(std::move(pairValue)) {}

        const K key;
        const std::unique_ptr<V> value;
    };

    /// Doesn't look for the key: callers look first.
    V* Add(K key, std::unique_ptr<V> value) {
        return pairs_.Add(std::make_unique<Pair>(std::move(key), std::move(value)))->value.get();
    }

    /// Null when the key is absent.
    V* Find(const K& key) const {
        const Pair* const pair = FindPair(key);
        return pair ? pair->value.get() : nullptr;
    }

    bool Remove(const K& key) { return pairs_.Remove(FindPair(key)); }
    void Clear() { pairs_.Clear(); }
    uint32_t GetCount() const { return pairs_.GetCount(); }

    /// Walks give `Pair*`, in the order of addition.
    auto begin() { return pairs_.begin(); }
    auto end() { return pairs_.end(); }
    auto begin() const { return pairs_.begin(); }
    auto end() const { return pairs_.end(); }

private:
    const Pair* FindPair(const K& key) const {
        for (const Pair* pair : pairs_) {
            if (pair->key == key)
                return pair;
        }
        return nullptr;
    }

    PtrList<Pair> pairs_;
};

} // namespace Core::Types::Collections
