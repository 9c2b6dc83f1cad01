#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Ref.h"
#include "Platform/Gx/Device.h"
#include "Platform/Gx/Timestamps.h"
#include "Platform/Gx/WindowSurface.h"
#include "UI/Gx/Device/Types.h"
#include "UI/Gx/Device/VertexLayoutDescriptor.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>

/// What the renderer gives out. Holding a `Ref` keeps the resource; dropping the last one releases it, on any
/// thread. Recorded draws hold what they use until they have run.
namespace UI::Gx {

using Core::Types::Ref;

struct BufferHandle : Core::ReferenceCounted {
    std::shared_ptr<Platform::Gx::Buffer> buffer;
};

/// A texture, or the place of a window's back or depth buffer.
class TextureHandle : public Core::ReferenceCounted {
public:
    explicit TextureHandle(std::shared_ptr<Platform::Gx::Texture> texture) : texture_(std::move(texture)) {}
    TextureHandle(std::shared_ptr<Platform::Gx::WindowSurface> window, bool isDepth)
        : window_(std::move(window)), isDepth_(isDepth) {}

    /// None for a window without a size.
    Platform::Gx::Texture* GetTexture() const {
        if (!window_)
            return texture_.get();
        return isDepth_ ? window_->GetDepth() : window_->GetColor();
    }
    /// Kind, format, size, levels, samples. Of a window: as it is now.
    const TextureDescriptor& GetDescriptor() const {
        static const TextureDescriptor none;
        const Platform::Gx::Texture* texture = GetTexture();
        return texture ? texture->GetDescriptor() : none;
    }

private:
    std::shared_ptr<Platform::Gx::Texture> texture_;
    std::shared_ptr<Platform::Gx::WindowSurface> window_;
    bool isDepth_ = false;
};

struct VertexLayoutHandle : Core::ReferenceCounted {
    VertexLayoutDescriptor descriptor;
    Platform::Gx::VertexFormat format; ///< the same for the device
};

struct ProgramHandle : Core::ReferenceCounted {
    std::string name;
    std::unique_ptr<Platform::Gx::Shader> vertex;
    std::unique_ptr<Platform::Gx::Shader> instancedVertex; ///< for many equal draws at once; may be none
    std::unique_ptr<Platform::Gx::Shader> fragment;
};

/// The looks of a surface. `Material.glsl` has the same names, and says what they do.
struct MaterialDescriptor {
    enum TextureSlot : uint32_t {
        BaseColor,
        Metallic,
        Roughness,
        Normal,
        Occlusion,
        Luminance,
        Fluorescence,
        TextureSlots
    };

    Core::Types::Composite::Vector3f baseColor{};
    Core::Types::Composite::Vector3f luminance{};
    Core::Types::Composite::Vector3f tint{};
    float transparency = 0;
    float metallic = 0;
    float roughness = 0;
    float fluorescence = 0;
    float occlusionStrength = 0;
    float normalScale = 0;
    float frost = 0;
    float alphaCutoff = 0;
    float backprojection = 0;
    uint8_t flipsNormalMap = 0;
    uint8_t doubleSided = 0;
    std::array<Ref<TextureHandle>, TextureSlots> textures{};
    uint32_t samplerMode = 0; ///< 0 smooth, 1 sharp when enlarged
    Core::Types::Composite::Matrix4f matrix{};
};

/// The uniform block of a material: `Material` of `Material.glsl`, field by field.
struct MaterialBlock {
    std::array<float, 3> baseColor;
    float opacity;
    std::array<float, 3> luminance;
    float unused;
    std::array<float, 3> tint;
    float fluorescence;
    float metallic;
    uint32_t doubleSided;
    uint32_t hasBaseColorTexture;
    uint32_t hasMetallicTexture;
    uint32_t flipsNormalMap;
    uint32_t hasRoughnessTexture; ///< never beside one for fluorescence
    uint32_t hasNormalMap;
    uint32_t hasOcclusionTexture;
    uint32_t hasLuminanceTexture;
    uint32_t hasFluorescenceTexture;
    float alphaCutoff;
    float backprojection;
    float roughness;
    float occlusionStrength;
    float normalScale;
    float frost;
    Core::Types::Composite::Matrix4f matrix;
};
static_assert(sizeof(MaterialBlock) == 176);

struct MaterialHandle : Core::ReferenceCounted {
    MaterialBlock block;
    uint64_t serial = 0;
    std::array<Ref<TextureHandle>, MaterialDescriptor::TextureSlots> textures;
    uint32_t samplerMode = 0;
};

/// Times of one frame, in seconds. What was not marked is not a number.
struct TimerResults {
    double cpuTime = 0; ///< of the whole frame
    std::array<double, Platform::Gx::Timestamps::Count> sinceFirst{};
    std::array<double, Platform::Gx::Timestamps::Count> sincePrevious{};
};

struct TimerHandle : Core::ReferenceCounted {
    explicit TimerHandle(Platform::Gx::Device& device) : timestamps(device) {}

    Platform::Gx::Timestamps timestamps;
    std::array<bool, Platform::Gx::Timestamps::Count> issued{};
    bool pending = false;
    uint64_t start = 0; ///< nanoseconds of the program's clock
    TimerResults results;
};

} // namespace UI::Gx
