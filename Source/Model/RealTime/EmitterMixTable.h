#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/XyColor.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Model::RealTime {

/// How to mix each colour from some emitters, as bright as they can.
///
/// The directions of colour are those to the faces of a cube: one component of ACES2065-1 is 1, the two
/// others lie on a grid. Each point of it holds one level for each emitter.
class EmitterMixTable {
public:
    using XyColor = Core::Types::XyColor;
    using XyyColor = Core::Types::XyyColor;

    static constexpr uint32_t MostEmitters = 9;

    /// Computes all levels, with the help of the workers.
    explicit EmitterMixTable(std::span<const XyyColor> emitters);

    /// One level from 0 to 1 for each emitter; the largest is 1. False, and all levels are 0, for what is no
    /// colour. One that the emitters don't reach gets the nearest mix.
    bool GetLevels(const XyColor& color, std::span<float> levels) const;
    /// Of that mix, as a part of what all emitters give together.
    float GetLuminance(const XyColor& color) const;

private:
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t GridSize = 24;

    /// Turns emitters down, step by step, until the direction is right.
    void Mix(const Vector3f& target, std::span<float> levels) const;

    std::vector<Vector3f> colors_; ///< In ACES2065-1; the largest component of all is 1.
    std::vector<float> luminances_;
    std::vector<float> levels_; ///< By face, row, column and emitter.
};

} // namespace Model::RealTime
