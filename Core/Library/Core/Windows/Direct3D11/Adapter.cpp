/*
 * Wraps the graphics device and keeps a record of its first failure. Create hands out an adapter
 * only when a device could be made, and the adapter then owns it. HandleError turns the first code
 * into a name, logs it and clears the healthy flag for good, which drawing code can ask before it
 * goes on.
 */
#include "Core/Windows/Direct3D11/Adapter.h"

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Windows::Direct3D11 {

using Types::String;

namespace {

// The table is built on the first call and searched from the top, which is enough as only the
// first error gets here.
String GetErrorName(uint32_t code) {
    static const struct {
        uint32_t code;
        String name;
    } names[] = {
        {0x887A0001, U"DXGI_ERROR_INVALID_CALL"},
        {0x887A0002, U"DXGI_ERROR_NOT_FOUND"},
        {0x887A0003, U"DXGI_ERROR_MORE_DATA"},
        {0x887A0004, U"DXGI_ERROR_UNSUPPORTED"},
        {0x887A0005, U"DXGI_ERROR_DEVICE_REMOVED"},
        {0x887A0006, U"DXGI_ERROR_DEVICE_HUNG"},
        {0x887A0007, U"DXGI_ERROR_DEVICE_RESET"},
        {0x887A000A, U"DXGI_ERROR_WAS_STILL_DRAWING"},
        {0x887A000B, U"DXGI_ERROR_FRAME_STATISTICS_DISJOINT"},
        {0x887A000C, U"DXGI_ERROR_GRAPHICS_VIDPN_SOURCE_IN_USE"},
        {0x887A0020, U"DXGI_ERROR_DRIVER_INTERNAL_ERROR"},
        {0x887A0021, U"DXGI_ERROR_NONEXCLUSIVE"},
        {0x887A0022, U"DXGI_ERROR_NOT_CURRENTLY_AVAILABLE"},
        {0x887A0023, U"DXGI_ERROR_REMOTE_CLIENT_DISCONNECTED"},
        {0x887A0024, U"DXGI_ERROR_REMOTE_OUTOFMEMORY"},
        {0x887A0026, U"DXGI_ERROR_ACCESS_LOST"},
        {0x887A0027, U"DXGI_ERROR_WAIT_TIMEOUT"},
        {0x887A0028, U"DXGI_ERROR_SESSION_DISCONNECTED"},
        {0x887A0029, U"DXGI_ERROR_RESTRICT_TO_OUTPUT_STALE"},
        {0x887A002A, U"DXGI_ERROR_CANNOT_PROTECT_CONTENT"},
        {0x887A002B, U"DXGI_ERROR_ACCESS_DENIED"},
        {0x887A002C, U"DXGI_ERROR_NAME_ALREADY_EXISTS"},
        {0x887A002D, U"DXGI_ERROR_SDK_COMPONENT_MISSING"},
        {0x887A002E, U"DXGI_ERROR_NOT_CURRENT"},
        {0x887A0030, U"DXGI_ERROR_HW_PROTECTION_OUTOFMEMORY"},
        {0x887A0031, U"DXGI_ERROR_DYNAMIC_CODE_POLICY_VIOLATION"},
        {0x887A0032, U"DXGI_ERROR_NON_COMPOSITED_UI"},
    };
    for (const auto& entry : names) {
        if (entry.code == code)
            return entry.name;
    }
    // A code outside the table is shown as a number, such as "0x8007000E".
    return Types::StringFormatter(U"{0}").AppendPrintfArgument("0x%X", code).ToString();
}

} // namespace

std::unique_ptr<Adapter> Adapter::Create(const Platform::Gx::Device::Options& options) {
    std::unique_ptr<Platform::Gx::Device> device = Platform::Gx::Device::Create(options);
    // The constructor is private, so std::make_unique can't reach it.
    return device ? std::unique_ptr<Adapter>(new Adapter(std::move(device))) : nullptr;
}

// Members are initialized in the order of their declaration. The flag is declared before device_,
// so it reads the parameter while that still holds the device; declared after it, it would go
// through a null pointer.
Adapter::Adapter(std::unique_ptr<Platform::Gx::Device> device)
    : renderTargetArrayIndexFromAnyShader(device->GetInfo().layerFromVertexStage),
      device_(std::move(device)) {}

/// The system tells no date of the driver, so the two aren't both known.
GxAdapter::DriverInfo Adapter::GetDriverInfo() const {
    const Platform::Gx::DeviceInfo& info = device_->GetInfo();
    return {String::FromUtf8(info.renderer), false, {}, String::FromUtf8(info.version)};
}

uint32_t Adapter::HandleError(uint32_t code) {
    // Later errors neither replace the name of the first nor fill the log. The caller gets its
    // code back in any case.
    if (!healthy_)
        return code;
    lastError_ = GetErrorName(code);
    Log(LogLevel::Error, U"Core::Windows::Direct3D11::Adapter::HandleError",
        Types::Format(U"Error {0} caught.", lastError_));
    healthy_ = false;
    return code;
}

} // namespace Core::Windows::Direct3D11
