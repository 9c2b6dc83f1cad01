#include "UI/Gx/Lighting/FillLightClusters.h"

#include "Core/RandomGenerator.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace UI::Gx {

FillLightClusters::FillLightClusters(std::span<Place> places) {
    const auto count = static_cast<uint32_t>(places.size());
    const auto movable = static_cast<uint32_t>(std::ranges::count_if(places, &Place::isMovable));
    if (count <= MostClusters) {
        fixedCount = count - movable;
        uint32_t nextFixed = 0;
        uint32_t nextMovable = fixedCount;
        centres.resize(count);
        for (Place& place : places) {
            place.cluster = place.isMovable ? nextMovable++ : nextFixed++;
            centres[place.cluster] = place.point;
        }
        return;
    }
    const uint32_t movableCount = movable > 0 ? std::max(movable * MostClusters / count, 1u) : 0;
    fixedCount = MostClusters - movableCount;
    centres.resize(MostClusters);
    Core::RandomGenerator random(42);
    for (Place& place : places)
        place.cluster =
            place.isMovable ? random.Next() % movableCount + fixedCount : random.Next() % fixedCount;
    MoveCentres(places);
    for (int i = 0; i < 128 && Assign(places); ++i)
        MoveCentres(places);
}

void FillLightClusters::MoveCentres(std::span<const Place> places) {
    std::vector<float> counts(centres.size());
    std::ranges::fill(centres, Vector3f());
    for (const Place& place : places) {
        centres[place.cluster] += place.point;
        ++counts[place.cluster];
    }
    for (size_t i = 0; i < centres.size(); ++i)
        centres[i] = centres[i] / std::max(counts[i], 1.0f);
}

bool FillLightClusters::Assign(std::span<Place> places) const {
    const auto count = static_cast<uint32_t>(centres.size());
    bool hasChanged = false;
    for (Place& place : places) {
        uint32_t nearest = place.cluster;
        float shortest = std::numeric_limits<float>::infinity();
        for (uint32_t i = place.isMovable ? fixedCount : 0; i < (place.isMovable ? count : fixedCount); ++i) {
            const Vector3f way = centres[i] - place.point;
            if (const float distance = way.Dot(way); distance < shortest) {
                shortest = distance;
                nearest = i;
            }
        }
        hasChanged |= std::exchange(place.cluster, nearest) != nearest;
    }
    return hasChanged;
}

} // namespace UI::Gx
