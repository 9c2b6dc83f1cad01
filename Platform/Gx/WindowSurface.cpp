/*
 * Keeps the textures a window is drawn into and hands finished pictures to a presenter. There are
 * none until Resize has made them. Present shows the colour texture at once, while PresentLater
 * may set it aside and swap in another, so callers must ask GetColor anew after it. Every way to
 * the screen ends in Show, which replaces a presenter that fails.
 */
#include "Platform/Gx/WindowSurface.h"

#include "Platform/Gx/Context.h"
#include "Platform/Gx/Device.h"
#include "Platform/Gx/SharedMemoryPresenter.h"

namespace Platform::Gx {

WindowSurface::WindowSurface(Device& device, uintptr_t window, bool withDepth)
    : device_(device), window_(window), withDepth_(withDepth),
      presenter_(window != 0 ? WindowPresenter::Create(device, window) : nullptr) {}

WindowSurface::WindowSurface(Device& device, std::unique_ptr<WindowPresenter> presenter)
    : device_(device), window_(0), withDepth_(false), presenter_(std::move(presenter)) {}

WindowSurface::~WindowSurface() = default;

bool WindowSurface::Resize(uint32_t width, uint32_t height) {
    color_ = nullptr;
    otherColor_ = nullptr;
    depth_ = nullptr;
    picture_ = nullptr;
    isWaiting_ = false;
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
    // The presenter goes while the window still exists.
    presenter_ = nullptr;
    window_ = 0;
    Resize(0, 0);
}

bool WindowSurface::Present() {
    picture_ = color_;
    return Show();
}

bool WindowSurface::PresentLater() {
    if (!presenter_ || !presenter_->IsReading() || !color_)
        return Present();
    // The waiting picture must be shown first, because its texture is drawn into next. With
    // textures A and B, A waits while B is drawn; the next call shows A, lets B wait and gives A
    // out again.
    const bool isShown = ShowWaiting();
    if (!otherColor_)
        otherColor_ = device_.CreateTexture(color_->GetDescriptor());
    if (!otherColor_)
        return Present();
    picture_ = color_;
    isWaiting_ = true;
    std::swap(color_, otherColor_);
    return isShown;
}

bool WindowSurface::ShowWaiting() {
    return !isWaiting_ || Show();
}

void WindowSurface::PresentAgain() {
    if (picture_)
        Show();
}

bool WindowSurface::Show() {
    isWaiting_ = false;
    // Having no presenter or no picture counts as success.
    if (!presenter_ || !picture_ || presenter_->Present(*picture_))
        return true;
    if (!IsWindowThere(device_.GetDisplay(), static_cast<unsigned long>(window_))) {
        presenter_ = nullptr;
        return true; // The window will hear of its end soon; the device is as well as before.
    }
    // The driver may lose its way to the window. What it draws can still be read.
    presenter_ = nullptr;
    // The failed presenter is already gone, so two never hold the window together. If this gives
    // none, CanPresent turns false.
    presenter_ = SharedMemoryPresenter::Create(device_, window_);
    return presenter_ && presenter_->Present(*picture_);
}

} // namespace Platform::Gx
