/*
 * A finished texture is read back into processor memory and put into an X11 window from there.
 * Create accepts only windows whose pixel layout fits, and fixes for good whether their pixels
 * carry alpha. Each Present then reserves memory, reads, makes the pixels opaque if needed, and
 * shows them.
 */
#include "Platform/Gx/SharedMemoryPresenter.h"

#include "Platform/Gx/Device.h"
#include "Platform/Windows/X11Pixels.h"

#include <algorithm>

namespace Platform::Gx {

std::unique_ptr<SharedMemoryPresenter> SharedMemoryPresenter::Create(Device& device, uintptr_t window) {
    ::Display* const display = device.GetDisplay();
    XWindowAttributes attributes{};
    // Red in bits 16 to 23 and blue in the lowest eight let pixels go over without reordering.
    if (!display || !XGetWindowAttributes(display, window, &attributes) ||
        attributes.visual->red_mask != 0xFF0000 || attributes.visual->blue_mask != 0xFF)
        return nullptr;
    // The constructor is private, so std::make_unique can't call it.
    return std::unique_ptr<SharedMemoryPresenter>(new SharedMemoryPresenter(
        device, window, std::make_unique<Windows::X11Pixels>(display, attributes.visual, attributes.depth),
        attributes.depth == 32));
}

SharedMemoryPresenter::SharedMemoryPresenter(Device& device, uintptr_t window,
                                             std::unique_ptr<Windows::X11Pixels> pixels, bool hasAlpha)
    : device_(device), window_(window), pixels_(std::move(pixels)), hasAlpha_(hasAlpha) {}

// Defined here because X11Pixels is incomplete in the header, and unique_ptr needs the whole type
// to delete it.
SharedMemoryPresenter::~SharedMemoryPresenter() = default;

bool SharedMemoryPresenter::Present(Texture& texture) {
    const uint32_t width = texture.GetDescriptor().width;
    const uint32_t height = texture.GetDescriptor().height;
    const size_t count = size_t{width} * height;
    uint32_t* const pixels = pixels_->Reserve(count);
    // After a failed read nothing is shown.
    if (!device_.GetTransfers().Read(texture, {0, 0, width, height},
                                     {reinterpret_cast<uint8_t*>(pixels), count * 4}))
        return false;
    if (hasAlpha_) // or else the desktop would shine through the window
        std::ranges::for_each(std::span(pixels, count), [](uint32_t& pixel) { pixel |= 0xFF000000; });
    pixels_->Show(window_, pixels, {0, 0, static_cast<int>(width), static_cast<int>(height)});
    // Xlib may hold requests back in its buffer; this sends them now.
    XFlush(device_.GetDisplay());
    return true;
}

} // namespace Platform::Gx
