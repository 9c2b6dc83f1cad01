/*
 * Ties a window to a drawing surface of the graphics device. Prepare puts the device's visual into
 * the window request, OnCreate makes the surface, and OnSize, OnPaint and OnDestroy pass the
 * window's events on to it.
 */
#include "Core/Windows/GxWindow.h"

namespace Core::Windows {

using Platform::Windows::WindowRequest;

/// The device draws over the whole window, so there is no border either.
void GxWindow::Prepare(WindowRequest& request) {
    if (request.kind == WindowRequest::Kind::Child)
        request.kind = WindowRequest::Kind::GraphicsView;
    request.visual = adapter_.GetDevice().GetInfo().visual;
    request.border = false;
}

bool GxWindow::OnCreate(Event&) {
    const Platform::Windows::NativeView view = Platform::Windows::GetNativeView(GetHandle());
    surface_ = std::make_shared<Platform::Gx::WindowSurface>(adapter_.GetDevice(), view.window,
                                                             buffers_ & WithDepth);
    // When the surface can't present, InitializeGx isn't called and the result is false.
    return surface_->CanPresent() && InitializeGx();
}

void GxWindow::OnSize(Event& event, uint32_t width, uint32_t height) {
    event.handled = false;
    width_ = width;
    height_ = height;
    // Without a surface there is nothing to resize, but the size is kept for RenderFrame all the
    // same.
    if (!surface_)
        return;
    // After a device error the surface gets a size of zero, just as for a window without area.
    const bool canDraw = adapter_.IsHealthy() && width != 0 && height != 0;
    surface_->Resize(canDraw ? width : 0, canDraw ? height : 0);
}

void GxWindow::OnPaint(Event&, PaintContext&) {
    if (surface_)
        surface_->PresentAgain();
}

/// The device lets go of the native window while it still exists.
void GxWindow::OnDestroy(Event& event) {
    event.handled = false;
    if (surface_)
        surface_->Close();
}

void GxWindow::RenderFrame(bool waitForScreen) {
    if (width_ != 0 && height_ != 0)
        Render(waitForScreen);
}

} // namespace Core::Windows
