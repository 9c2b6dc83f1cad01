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

struct MaterialDescriptor {
    Core::Types::Composite::Vector3f colorA{};
    Core::Types::Composite::Vector3f colorB{};
    Core::Types::Composite::Vector3f colorC{};
    float transparency = 0;
    std::array<float, 8> factors{}; ///< factors 1 to 8
    uint8_t flag1 = 0;
    uint8_t flag2 = 0;
    std::array<Ref<TextureHandle>, 7> textures{};
    uint32_t samplerMode = 0; ///< 0 smooth, 1 sharp when enlarged
    Core::Types::Composite::Matrix4f matrix{};
};

/// The uniform block of a material.
struct MaterialBlock {
    std::array<float, 3> colorA;
    float opacity;
    std::array<float, 3> colorB;
    float zero;
    std::array<float, 3> colorC;
    float factor3;
    float factor1;
    uint32_t flag2;
    uint32_t hasTexture0;
    uint32_t hasTexture1;
    uint32_t flag1;
    uint32_t hasTexture2; ///< and not texture 6
    uint32_t hasTexture3;
    uint32_t hasTexture4;
    uint32_t hasTexture5;
    uint32_t hasTexture6;
    float factor7;
    float factor8;
    float factor2;
    float factor4;
    float factor5;
    float factor6;
    Core::Types::Composite::Matrix4f matrix;
};
static_assert(sizeof(MaterialBlock) == 176);

struct MaterialHandle : Core::ReferenceCounted {
    MaterialBlock block;
    uint64_t serial = 0;
    std::array<Ref<TextureHandle>, 7> textures;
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
