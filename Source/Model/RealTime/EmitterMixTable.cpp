/*
 * Turns a wanted colour into levels for a set of emitters, by lookup in a table made once. The
 * constructor brings the emitters into ACES2065-1 and has Mix search the levels for each point of
 * a grid on three faces of a cube. GetLevels projects a colour onto those faces and blends the
 * four points around it; GetLuminance weighs these levels with the luminances. Without an emitter
 * that shines the table stays empty, and GetLevels answers false.
 */
#include "Model/RealTime/EmitterMixTable.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/FailAssertion.h"
#include "Core/Types/ColorMatrix.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Model::RealTime {

using Core::Types::Composite::Vector3f;

namespace {

float GetLargest(const Vector3f& color) {
    return std::max({color.x, color.y, color.z});
}

// Components below 0 become 0, because the faces of the cube cover only directions from 0 to 1.
Vector3f ConvertToAces(const Core::Types::XyyColor& color) {
    const Vector3f aces = Core::Types::ConvertXyzToAp0(color.ToXyz());
    return {std::max(aces.x, 0.0f), std::max(aces.y, 0.0f), std::max(aces.z, 0.0f)};
}

/// The square of the distance between the ends of both directions.
float GetDistance(const Vector3f& direction, const Vector3f& color) {
    const Vector3f difference = direction - color.GetNormalized();
    return difference.Dot(difference);
}

} // namespace

EmitterMixTable::EmitterMixTable(std::span<const XyyColor> emitters) {
    CORE_ASSERT(emitters.size() <= MostEmitters);
    float largest = 0;
    for (const XyyColor& emitter : emitters) {
        colors_.push_back(ConvertToAces(emitter));
        luminances_.push_back(emitter.luminance);
        largest = std::max(largest, GetLargest(colors_.back()));
    }
    if (largest == 0)
        return;
    for (Vector3f& color : colors_)
        color = color / largest;

    // 3 faces of 24 by 24 points make 1728 sets of levels. Each row writes only its own sets, so
    // the workers need no lock, as long as the vector has its full size before they start.
    levels_.resize(3 * GridSize * GridSize * emitters.size());
    Core::Concurrency::ParallelFor(3 * GridSize, [this, count = emitters.size()](uint32_t row) {
        const float u = static_cast<float>(row % GridSize) / (GridSize - 1);
        for (uint32_t column = 0; column < GridSize; ++column) {
            const float v = static_cast<float>(column) / (GridSize - 1);
            const Vector3f targets[] = {{1, u, v}, {u, 1, v}, {u, v, 1}};
            Mix(targets[row / GridSize], {&levels_[(row * GridSize + column) * count], count});
        }
    });
}

void EmitterMixTable::Mix(const Vector3f& target, std::span<float> levels) const {
    constexpr float Tolerance = 1.0f / 256;
    constexpr float SmallestStep = 0.0001f;
    constexpr int MostTurns = 5000; // Real emitters need some hundred. What files hold may never get there.

    const Vector3f direction = target.GetNormalized();
    std::ranges::fill(levels, 1.0f);
    // A try takes 10% off one emitter. When no try helps, the step is halved, and after ten
    // halvings, at about 0.000098, the search ends.
    float step = 0.1f;
    for (int turn = 0; turn < MostTurns && step > SmallestStep; ++turn) {
        Vector3f mix;
        for (size_t i = 0; i < levels.size(); ++i)
            mix += colors_[i] * levels[i];
        float distance = GetDistance(direction, mix);
        if (distance < Tolerance * Tolerance)
            break;
        size_t best = levels.size();
        for (size_t i = 0; i < levels.size(); ++i) {
            const Vector3f change = colors_[i] * (levels[i] * step);
            const float newDistance = GetDistance(direction, mix - change);
            // Where a little less would do better, the step is too long.
            if (newDistance < distance && newDistance < GetDistance(direction, mix - change * 0.95f)) {
                best = i;
                distance = newDistance;
            }
        }
        if (best == levels.size()) {
            step /= 2;
            continue;
        }
        levels[best] *= 1 - step;
        // Multiplying alone would not bring a level to 0, so an emitter whose largest component
        // falls below 1/512 is cut off.
        if (levels[best] * GetLargest(colors_[best]) < Tolerance / 2)
            levels[best] = 0;
    }
    const float largest = *std::ranges::max_element(levels);
    if (largest > 0)
        for (float& level : levels)
            level /= largest;
}

bool EmitterMixTable::GetLevels(const XyColor& color, std::span<float> levels) const {
    std::ranges::fill(levels, 0.0f);
    const Vector3f aces = ConvertToAces({color.x, color.y, 1});
    const float largest = GetLargest(aces);
    if (levels_.empty() || !(largest > 0) || !std::isfinite(largest))
        return false;

    // Which component goes to u and which to v must match the targets in the constructor.
    uint32_t face = 2;
    float u = aces.x / largest;
    float v = aces.y / largest;
    if (largest == aces.x) {
        face = 0;
        u = aces.y / largest;
        v = aces.z / largest;
    } else if (largest == aces.y) {
        face = 1;
        v = aces.z / largest;
    }
    u *= GridSize - 1;
    v *= GridSize - 1;
    // At the far edge u is 23; the limit of 22 leaves a next row to blend with, at a weight of 1.
    // ACES (0.5, 1, 0.25) falls on face 1 with u 11.5 and v 5.75: row 11, column 5, weights 0.5
    // and 0.75.
    const auto row = std::min(static_cast<uint32_t>(u), GridSize - 2);
    const auto column = std::min(static_cast<uint32_t>(v), GridSize - 2);
    const float* const point = &levels_[((face * GridSize + row) * GridSize + column) * colors_.size()];
    const float* const nextRow = point + GridSize * colors_.size();
    for (size_t i = 0; i < colors_.size(); ++i) {
        const float first = std::lerp(point[i], point[i + colors_.size()], v - static_cast<float>(column));
        const float second =
            std::lerp(nextRow[i], nextRow[i + colors_.size()], v - static_cast<float>(column));
        levels[i] = std::lerp(first, second, u - static_cast<float>(row));
    }
    return true;
}

float EmitterMixTable::GetLuminance(const XyColor& color) const {
    float levels[MostEmitters];
    if (!GetLevels(color, {levels, luminances_.size()}))
        return 0;
    // Luminances of 30 and 70 at levels 1 and 0.5 give 65 of 100, so 0.65.
    float sum = 0;
    float all = 0;
    for (size_t i = 0; i < luminances_.size(); ++i) {
        sum += levels[i] * luminances_[i];
        all += luminances_[i];
    }
    return all > 0 ? sum / all : 0;
}

} // namespace Model::RealTime
