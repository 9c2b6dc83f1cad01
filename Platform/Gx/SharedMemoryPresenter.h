#pragma once

#include "Platform/Gx/WindowPresenter.h"

struct _XDisplay;

namespace Platform::Windows {

class X11Pixels;

}

namespace Platform::Gx {

/// Reads the texture, if possible into memory that the display shares.
class SharedMemoryPresenter : public WindowPresenter {
public:
    /// None for a window with other pixels than blue, green, red and a spare byte.
    static std::unique_ptr<SharedMemoryPresenter> Create(Device& device, uintptr_t window);
    ~SharedMemoryPresenter() override;

    bool Present(Texture& texture) override;
    bool IsReading() const override { return true; }

private:
    SharedMemoryPresenter(Device& device, uintptr_t window, std::unique_ptr<Windows::X11Pixels> pixels,
                          bool hasAlpha);

    Device& device_;
    const uintptr_t window_;
    const std::unique_ptr<Windows::X11Pixels> pixels_;
    const bool hasAlpha_;
};

} // namespace Platform::Gx
