#pragma once

#include "Platform/Gx/Texture.h"

#include <cstdint>
#include <memory>

namespace Platform::Gx {

class Device;

/// Brings a texture to the screen.
class WindowPresenter {
public:
    /// The quickest way for the device. None when the display refuses the window.
    static std::unique_ptr<WindowPresenter> Create(Device& device, uintptr_t window);
    virtual ~WindowPresenter() = default;

    /// The texture has the window's size. False when the display refused.
    virtual bool Present(Texture& texture) = 0;
    /// Whether it waits for the texture and reads it. Then it had better come when the device works on
    /// something else.
    virtual bool IsReading() const { return false; }
};

} // namespace Platform::Gx
