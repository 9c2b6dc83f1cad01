#pragma once

#include "Core/Windows/Direct3D11/Adapter.h"
#include "Core/Windows/Window.h"
#include "Platform/Gx/WindowSurface.h"

#include <memory>

namespace Core::Windows {

/// A window that the graphics device draws into: a child of another window, or one of its own. It keeps a
/// back buffer, and a depth buffer when asked, of the window's size. Who draws a frame presents it, too.
class GxWindow : public Window {
public:
    enum Buffers : uint32_t {
        ColorOnly = 0,
        WithDepth = 1,
        HdrWhereSupported = 2 ///< no display is, so far
    };

    GxWindow(Direct3D11::Adapter& adapter, uint32_t buffers) : adapter_(adapter), buffers_(buffers) {}

    /// Once a frame. A window without a size draws nothing.
    void RenderFrame(bool waitForScreen);

    /// The buffers, whatever size they have at the time.
    const std::shared_ptr<Platform::Gx::WindowSurface>& GetSurface() const { return surface_; }
    bool IsHdr() const { return false; }

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    /// The last frame again, where the window was covered.
    void OnPaint(Event& event, PaintContext& context) override;
    void OnDestroy(Event& event) override;

    /// When the window can be drawn into. False: it is not created.
    virtual bool InitializeGx() { return true; }
    virtual void Render(bool waitForScreen) = 0;

protected:
    void Prepare(Platform::Windows::WindowRequest& request) override;

    Direct3D11::Adapter& adapter_;

private:
    const uint32_t buffers_;
    uint32_t width_ = 0;
    uint32_t height_ = 0;
    std::shared_ptr<Platform::Gx::WindowSurface> surface_;
};

} // namespace Core::Windows
