#pragma once

#include "Platform/Gx/Texture.h"

#include <cstdint>
#include <memory>

namespace Platform::Gx {

class Device;
class WindowPresenter;

/// The buffers that a window is drawn into, and the way from there to the screen. The buffers are textures
/// like any other: row 0 is the top, and without a display everything but the screen itself is there.
class WindowSurface {
public:
    /// `window` is the display's; 0 has nothing to present to.
    WindowSurface(Device& device, uintptr_t window, bool withDepth);
    /// With another way to the screen, or to somewhere else.
    WindowSurface(Device& device, std::unique_ptr<WindowPresenter> presenter);
    ~WindowSurface();
    WindowSurface(const WindowSurface&) = delete;
    WindowSurface& operator=(const WindowSurface&) = delete;

    /// Makes the buffers anew. A side of 0 only drops the old ones. False when the device refuses.
    bool Resize(uint32_t width, uint32_t height);
    /// The window goes; call it before the display destroys it. Presenting does nothing from here on.
    void Close();

    /// False when the display has the window and refuses to let us draw there.
    bool CanPresent() const { return window_ == 0 || presenter_; }
    /// None while the window has no size.
    Texture* GetColor() const { return color_.get(); }
    Texture* GetDepth() const { return depth_.get(); }

    /// Shows what has been drawn. False when the display refused.
    bool Present();
    /// The same, but a picture that has to be read waits for `ShowWaiting`. The next one is drawn into
    /// another texture.
    bool PresentLater();
    bool ShowWaiting();
    /// The last picture once more, where the window was covered. New buffers hold none yet: nothing happens.
    void PresentAgain();

private:
    bool Show();

    Device& device_;
    uintptr_t window_;
    const bool withDepth_;
    std::unique_ptr<WindowPresenter> presenter_;
    std::shared_ptr<Texture> color_;
    std::shared_ptr<Texture> otherColor_; ///< none before a picture has waited
    std::shared_ptr<Texture> depth_;
    std::shared_ptr<Texture> picture_; ///< the last one: one of the colours, or none
    bool isWaiting_ = false;           ///< It isn't shown yet.
};

} // namespace Platform::Gx
