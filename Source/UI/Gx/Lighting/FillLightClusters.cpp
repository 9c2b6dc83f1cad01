/*
 * Sorts points into at most 16 clusters by k-means, with each kind kept to its own range of
 * cluster numbers. The constructor fixes these ranges first, then alternates between moving
 * centres to the mean of their points and sending points to the nearest centre. It writes the
 * cluster numbers into the caller's places, and keeps the centres and ranges.
 */
#include "UI/Gx/Lighting/FillLightClusters.h"

#include "Core/RandomGenerator.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

namespace UI::Gx {

FillLightClusters::FillLightClusters(std::span<Place> places) {
    Counts counts{};
    for (const Place& place : places)
        ++counts[place.kind];
    const Counts sizes = Share(counts);
    // first_[0] stays 0, so counts of 3, 5 and 2 give 0, 3, 8, 10.
    std::partial_sum(sizes.begin(), sizes.end(), first_.begin() + 1);
    centres.resize(first_.back());
    if (places.size() <= MostClusters) {
        auto next = first_;
        for (Place& place : places) {
            place.cluster = next[place.kind]++;
            centres[place.cluster] = place.point;
        }
        return;
    }
    // The fixed seed makes the result repeatable.
    Core::RandomGenerator random(42);
    for (Place& place : places)
        place.cluster = GetFirst(place.kind) + random.Next() % sizes[place.kind];
    MoveCentres(places);
    for (int i = 0; i < 128 && Assign(places); ++i)
        MoveCentres(places);
}

FillLightClusters::Counts FillLightClusters::Share(const Counts& counts) {
    const auto [lamps, panels, movable] = counts;
    const uint32_t count = lamps + panels + movable;
    if (count <= MostClusters)
        return counts;
    const uint32_t most = MostClusters - (lamps > 0) - (panels > 0);
    const uint32_t moving = movable > 0 ? std::clamp(movable * MostClusters / count, 1u, most) : 0;
    const uint32_t fixed = MostClusters - moving;
    if (panels == 0)
        return {fixed, 0, moving};
    // Panels are many, and stand close together: lamps may have half.
    const uint32_t standing = std::max(lamps * fixed / (lamps + panels), std::min(lamps, fixed / 2));
    return {standing, fixed - standing, moving};
}

void FillLightClusters::MoveCentres(std::span<const Place> places) {
    std::vector<float> counts(centres.size());
    std::ranges::fill(centres, Vector3f());
    for (const Place& place : places) {
        centres[place.cluster] += place.point;
        ++counts[place.cluster];
    }
    // A cluster that lost all its places divides by 1 and lands on the origin, instead of becoming
    // NaN.
    for (size_t i = 0; i < centres.size(); ++i)
        centres[i] = centres[i] / std::max(counts[i], 1.0f);
}

bool FillLightClusters::Assign(std::span<Place> places) const {
    bool hasChanged = false;
    for (Place& place : places) {
        uint32_t nearest = place.cluster;
        float shortest = std::numeric_limits<float>::infinity();
        for (uint32_t i = GetFirst(place.kind); i < first_[place.kind + 1]; ++i) {
            const Vector3f way = centres[i] - place.point;
            // On a tie the lower number wins, so equal distances cannot make places swap forever.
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
