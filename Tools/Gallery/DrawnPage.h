#pragma once

#include "Core/Imaging/Image.h"
#include "Gallery/Page.h"
#include "UI/Gx/Device/RenderResources.h"

namespace Gallery {

/// What a drawn page gets: a texture of its size, and a command buffer that is committed afterwards.
struct DrawnPage {
    UI::Gx::RenderResources& resources;
    UI::Gx::CommandBuffer& commands;
    UI::Gx::Ref<UI::Gx::TextureHandle> target;
    Platform::Drawing::Size size; ///< in pixels
    float scale;                  ///< pixels for one at 96 DPI

    /// Clears the target and draws the buffer, whose state comes from `GetState`.
    void Draw(UI::Support::PrimitiveBuffer& buffer, bool clear = true) const;
    /// Positions are lengths for 96 DPI.
    UI::Support::DrawingState GetState() const;
};

/// Null: there is no graphics device.
UI::Gx::RenderResources* GetResources();

/// Needs no screen. Null, and the error stream says why: there is no graphics device, or the page has made
/// wrong calls.
UI::Gx::Ref<Core::Imaging::Image> DrawPage(const Page& page, int dpi);

/// For a window that is there already.
void ShowDrawnPage(const Page& page, Handle window);

} // namespace Gallery
