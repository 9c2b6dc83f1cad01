#pragma once

#include "Core/Destructable.h"
#include "Core/Windows/GxAdapter.h"
#include "Platform/Gx/Device.h"

#include <cstdint>
#include <memory>

namespace Core::Windows::Direct3D11 {

/// The one graphics device of the program, what it can do, and whether it still works. It runs on OpenGL; its
/// name and its error codes are those that logs and users know.
class Adapter : public GxAdapter, public Destructable {
public:
    /// Codes that the program itself reports.
    static constexpr uint32_t DeviceReset = 0x887A0007;
    static constexpr uint32_t DriverInternalError = 0x887A0020;

    /// None when the machine has no device that suffices.
    static std::unique_ptr<Adapter> Create(const Platform::Gx::Device::Options& options);

    DriverInfo GetDriverInfo() const override;

    /// Every failed graphics call ends here. The first one is logged and marks the adapter for good. Returns
    /// the code.
    uint32_t HandleError(uint32_t code);
    bool IsHealthy() const { return healthy_; }
    /// The name of that first error; null before.
    const Types::String& GetLastError() const { return lastError_; }

    Platform::Gx::Device& GetDevice() const { return *device_; }

    const uint32_t maxTextureSize = 16384;
    const bool lightingSupported = true;
    const bool tearingSupported = false;
    /// Whether passes that read depth need a copy of it.
    const bool separateDepthCopies = true;
    /// Whether the vertex stage may choose the layer of the target.
    const bool renderTargetArrayIndexFromAnyShader;
    /// Whether shadow maps should do with one sample.
    const bool reducedShadowSampling = false;

private:
    explicit Adapter(std::unique_ptr<Platform::Gx::Device> device);

    std::unique_ptr<Platform::Gx::Device> device_;
    bool healthy_ = true;
    Types::String lastError_;
};

} // namespace Core::Windows::Direct3D11
