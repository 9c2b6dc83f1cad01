#pragma once

#include "Core/Types/Composite/Vector3f.h"

#include <cstdint>
#include <span>
#include <vector>

namespace UI::Gx {

/// Sorts places into a few clusters of neighbours. What moves by itself shares none with what stands still,
/// so only the last clusters have to follow. The same places always give the same clusters.
class FillLightClusters {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t MostClusters = 16;

    struct Place {
        Vector3f point;
        bool isMovable = false;
        uint32_t cluster = 0; ///< Found by the clusters.
    };

    FillLightClusters() = default;
    explicit FillLightClusters(std::span<Place> places);

    std::vector<Vector3f> centres;
    uint32_t fixedCount = 0; ///< The first ones.

private:
    void MoveCentres(std::span<const Place> places);
    /// False when every place stays in its cluster.
    bool Assign(std::span<Place> places) const;
};

} // namespace UI::Gx
