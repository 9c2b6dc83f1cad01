#pragma once

#include "UI/Gx/Device/Handles.h"

#include <array>
#include <cstdint>

namespace UI::Gx {

/// DontCare and Load both keep what is there.
enum class LoadAction : uint32_t { DontCare = 0, Load = 1, Clear = 2 };
/// Resolve averages the samples into the resolve texture when the pass ends.
enum class StoreAction : uint32_t { DontCare = 0, Store = 1, Resolve = 2 };

struct ColorAttachment {
    Ref<TextureHandle> texture;
    Ref<TextureHandle> resolveTexture;
    uint32_t slice = 0; ///< of a cube or cube array: face + 6 x cube
    uint32_t level = 0;
    uint32_t resolveSlice = 0;
    LoadAction loadAction = LoadAction::Clear;
    StoreAction storeAction = StoreAction::Store;
    std::array<float, 4> clearColor{0, 0, 0, 1};
};

struct DepthAttachment {
    Ref<TextureHandle> texture;
    uint32_t slice = 0;
    LoadAction loadAction = LoadAction::Clear;
    StoreAction storeAction = StoreAction::Store;
    float clearDepth = 1;
};

struct StencilAttachment {
    Ref<TextureHandle> texture; ///< the depth of the pass, too
    LoadAction loadAction = LoadAction::Clear;
    StoreAction storeAction = StoreAction::Store;
    uint8_t clearValue = 0;
};

struct UnorderedAccessAttachment {
    Ref<TextureHandle> texture;
    LoadAction loadAction = LoadAction::Clear;
    std::array<uint32_t, 4> clearValues{};
};

/// Where a pass draws. Every pass begins with these values and changes what it needs.
struct RenderPassDescriptor {
    std::array<ColorAttachment, ColorTargets> colors;
    DepthAttachment depth;
    StencilAttachment stencil;
    std::array<UnorderedAccessAttachment, 2> unorderedAccess;
    /// More than 1: all layers of an array, or one whole cube, at once. The shaders choose.
    uint32_t layerCount = 0;
    Platform::Gx::PassSize cleared; ///< 0: everything
    bool writesCodes = false;       ///< Shaders give the codes of colours, and not linear light.

    /// For passes that draw only the upper left part. Blurs look a little beyond it.
    void ClearOnly(uint32_t width, uint32_t height) {
        constexpr uint32_t Margin = 16;
        cleared = {width + Margin, height + Margin};
    }
};

} // namespace UI::Gx
