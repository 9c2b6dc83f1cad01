#include "Platform/Gx/WindowSurface.h"

#include "Platform/Gx/Context.h"
#include "Platform/Gx/Device.h"
#include "Platform/Gx/SurfacePresenter.h"

namespace Platform::Gx {

WindowSurface::WindowSurface(Device& device, uintptr_t window, bool withDepth)
    : device_(device), window_(window), withDepth_(withDepth),
      presenter_(window != 0 ? WindowPresenter::Create(device, window) : nullptr) {}

WindowSurface::~WindowSurface() = default;

bool WindowSurface::Resize(uint32_t width, uint32_t height) {
    color_ = nullptr;
    depth_ = nullptr;
    hasPicture_ = false;
    if (width == 0 || height == 0)
        return true;
    TextureDescriptor descriptor{.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
                                 .format = Format::Bgra8Srgb,
                                 .width = width,
                                 .height = height};
    color_ = device_.CreateTexture(descriptor);
    if (!withDepth_)
        return color_ != nullptr;
    descriptor.flags = TextureFlags::Target;
    descriptor.format = Format::Depth32F;
    depth_ = device_.CreateTexture(descriptor);
    return color_ && depth_;
}

void WindowSurface::Close() {
    presenter_ = nullptr;
    window_ = 0;
    Resize(0, 0);
}

bool WindowSurface::Present() {
    hasPicture_ = true;
    if (!presenter_ || !color_ || presenter_->Present(*color_))
        return true;
    if (!IsWindowThere(device_.GetDisplay(), static_cast<unsigned long>(window_))) {
        presenter_ = nullptr;
        return true; // The window will hear of its end soon; the device is as well as before.
    }
    // Shared memory may run out; the slower way needs none.
    presenter_ = SurfacePresenter::Create(device_, window_);
    return presenter_ && presenter_->Present(*color_);
}

void WindowSurface::PresentAgain() {
    if (hasPicture_)
        Present();
}

} // namespace Platform::Gx
