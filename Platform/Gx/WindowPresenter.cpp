/*
 * Picks the way to the screen: a surface if the device has a visual and the surface can be made,
 * and shared memory in all other cases.
 */
#include "Platform/Gx/WindowPresenter.h"

#include "Platform/Gx/Device.h"
#include "Platform/Gx/SharedMemoryPresenter.h"
#include "Platform/Gx/SurfacePresenter.h"

namespace Platform::Gx {

std::unique_ptr<WindowPresenter> WindowPresenter::Create(Device& device, uintptr_t window) {
    if (device.GetInfo().visual != 0) {
        if (auto presenter = SurfacePresenter::Create(device, window))
            return presenter;
    }
    return SharedMemoryPresenter::Create(device, window);
}

} // namespace Platform::Gx
