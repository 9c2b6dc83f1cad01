#include "Platform/Gx/WindowPresenter.h"

#include "Platform/Gx/Device.h"
#include "Platform/Gx/SharedMemoryPresenter.h"
#include "Platform/Gx/SurfacePresenter.h"

namespace Platform::Gx {

/// A software renderer would send each frame through the socket of the display, which takes 30 ms for a large
/// window.
std::unique_ptr<WindowPresenter> WindowPresenter::Create(Device& device, uintptr_t window) {
    if (device.GetInfo().software) {
        if (auto presenter = SharedMemoryPresenter::Create(device, window))
            return presenter;
    }
    return SurfacePresenter::Create(device, window);
}

} // namespace Platform::Gx
