#pragma once

#include "Platform/Gx/Types.h"

#include <array>
#include <cstdint>

namespace Platform::Gx {

class Texture;

struct PassSize {
    uint32_t width = 0;
    uint32_t height = 0;
};

/// What a series of draws goes into, and what is cleared first.
struct Pass {
    struct Color {
        Texture* texture = nullptr;
        uint32_t layer = 0; ///< of a cube: face; of a cube array: face + 6 x cube
        uint32_t level = 0;
        bool clear = false;
        std::array<float, 4> clearColor{};
    };
    struct Depth {
        Texture* texture = nullptr;
        uint32_t layer = 0;
        bool clear = false;
        float clearDepth = 1;
    };
    /// Its texture is the depth target too, in place of the other one. Without it the stencil stays as it is.
    struct Stencil {
        Texture* texture = nullptr;
        bool clear = false;
        uint8_t clearValue = 0;
    };
    /// Written by the shaders themselves.
    struct Image {
        Texture* texture = nullptr;
        bool clear = false;
        std::array<uint32_t, 4> clearValues{};
    };

    std::array<Color, ColorTargets> colors;
    Depth depth;
    Stencil stencil;
    std::array<Image, 2> images;
    bool writesCodes = false; ///< Shaders give the codes of colours, and not linear light.
    PassSize cleared; ///< Of colours and depth, so much from the upper left corner is cleared; 0: everything.
    /// More than one: all layers of an array at once, or the six of the cube that the layer belongs to; the
    /// shaders choose.
    uint32_t layerCount = 0;
};

} // namespace Platform::Gx
