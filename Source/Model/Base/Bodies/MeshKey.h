#pragma once

#include "Core/SuperFastHash.h"

#include <cmath>
#include <cstdint>
#include <span>
#include <type_traits>

namespace Model::Base {

/// What a generated mesh is made of: one key for equal numbers. Stores know the mesh by it, and so do other
/// objects; the values and their order can't change.
///
///     MeshKey key(0xEBA5ED50); // One seed for each kind of mesh.
///     key.Add(width.Get(), height.Get(), depth.Get());
///     body->model.Set(StoredBodyModel::Generate(key, store, [this] { return Build(); }), false);
class MeshKey {
public:
    static constexpr float DefaultLimit = 10'000;

    /// The limit is for lengths and angles.
    explicit MeshKey(uint32_t seed, float limit = DefaultLimit) : hash_(seed), limit_(limit) {}

    /// Lengths and angles as float, counts and choices of four bytes, flags of one.
    template <typename... T>
    void Add(const T&... values) {
        (AddValue(values), ...);
    }

    /// Lengths, all at once: one of them alone gives another key than with `Add`. None leave the key as it
    /// is.
    void AddList(std::span<const float> values) {
        for (const float value : values)
            canBuild_ = canBuild_ && std::abs(value) <= limit_;
        Core::UpdateSuperFastHash(hash_, values.data(), static_cast<uint32_t>(values.size_bytes()));
    }

    uint32_t GetHash() const { return hash_; }
    /// False after a length or an angle that is not finite or beyond the limit. From a file, such a mesh
    /// would spoil the extents of the whole venue: there is none.
    bool CanBuild() const { return canBuild_; }

private:
    template <typename T>
    void AddValue(const T& value) {
        static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
        static_assert(sizeof(T) == 4 || sizeof(T) == 1);
        if constexpr (std::is_floating_point_v<T>)
            canBuild_ = canBuild_ && std::abs(value) <= limit_;
        Core::UpdateSuperFastHash(hash_, &value, sizeof(value));
    }

    uint32_t hash_;
    float limit_;
    bool canBuild_ = true;
};

} // namespace Model::Base
