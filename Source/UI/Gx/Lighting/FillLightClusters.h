#pragma once

#include "Core/Types/Composite/Vector3f.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace UI::Gx {

/// Sorts places into a few clusters of neighbours. LED walls share none with lamps, since they light nothing
/// behind them. Nor does what moves by itself with what stands still, so only the last clusters have to
/// follow. The same places always give the same clusters.
class FillLightClusters {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t MostClusters = 16;

    enum Kind : uint8_t { Lamp, Panel, Movable, KindCount };

    struct Place {
        Vector3f point;
        Kind kind = Kind::Lamp;
        uint32_t cluster = 0; ///< Found by the clusters.
    };

    FillLightClusters() = default;
    explicit FillLightClusters(std::span<Place> places);

    std::vector<Vector3f> centres;

    uint32_t GetFirst(Kind kind) const { return first_[kind]; }

private:
    using Counts = std::array<uint32_t, KindCount>;

    /// How many clusters each kind gets, when there are so many of it.
    static Counts Share(const Counts& counts);
    void MoveCentres(std::span<const Place> places);
    /// False when every place stays in its cluster.
    bool Assign(std::span<Place> places) const;

    std::array<uint32_t, KindCount + 1> first_{}; ///< Of each kind, and the end.
};

} // namespace UI::Gx
