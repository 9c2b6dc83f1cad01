// Prints what the program finds on this machine's graphics device, with the display of DISPLAY or without
// one.
#include "Core/Windows/Direct3D11/Adapter.h"

#include <cstdio>

#include <X11/Xlib.h> // last: its macros have common names

namespace {

void PrintRecord(const Core::Windows::Direct3D11::Adapter& adapter) {
    const Core::Windows::GxAdapter::DriverInfo driver = adapter.GetDriverInfo();
    // The temporary string lives until the whole call ends, so the pointer from c_str() is valid
    // while printf reads it.
    std::printf("renderer                             %s\n", driver.description.ToStdString().c_str());
    std::printf("version                              %s\n", driver.driverVersion.ToStdString().c_str());
    std::printf("maxTextureSize                       %u\n", adapter.maxTextureSize);
    const struct {
        const char* name;
        bool value;
    } flags[] = {
        {"lightingSupported", adapter.lightingSupported},
        {"renderTargetArrayIndexFromAnyShader", adapter.renderTargetArrayIndexFromAnyShader},
        {"tearingSupported", adapter.tearingSupported},
        {"separateDepthCopies", adapter.separateDepthCopies},
        {"reducedShadowSampling", adapter.reducedShadowSampling},
    };
    // A name padded to 36 and a space put the values in the same column as in the lines above.
    for (const auto& [name, value] : flags)
        std::printf("%-36s %s\n", name, value ? "true" : "false");
}

} // namespace

int main() {
    // A null name makes Xlib read DISPLAY. If no display can be opened the result is null, which
    // is passed on to Create, so the device is then sought without one.
    _XDisplay* display = XOpenDisplay(nullptr);
    std::printf("display                              %s\n", display ? DisplayString(display) : "none");
    // The exit code stays 1 unless an adapter is created, so a script can test for a usable
    // device.
    int result = 1;
    if (const auto adapter = Core::Windows::Direct3D11::Adapter::Create({.display = display})) {
        PrintRecord(*adapter);
        std::printf("\n%-28s %12s %12s\n", "limit", "needed", "here");
        // The casts match %lld whatever integer type the limits have.
        for (const Platform::Gx::DeviceLimit& limit : adapter->GetDevice().GetLimits())
            std::printf("%-28s %12lld %12lld%s\n", limit.name, static_cast<long long>(limit.needed),
                        static_cast<long long>(limit.actual), limit.suffices ? "" : "  too little");
        result = 0;
    } else {
        std::puts("No graphics device suffices: OpenGL 4.5 is missing, or one of its limits is too low.");
    }
    // The adapter's scope ended with the if statement above, so it is released before the display
    // it was created with is closed.
    if (display)
        XCloseDisplay(display);
    return result;
}
