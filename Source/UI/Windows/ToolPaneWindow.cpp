/*
 * Opens a pane in a window of its own, at most one for each slot, and remembers where it was. Open
 * creates the window, whose OnCreate makes the pane; if that fails, the slot stays as it was.
 * OnDestroy writes the placement back to the slot, from which the next Open restores it.
 */
#include "UI/Windows/ToolPaneWindow.h"

namespace UI::Windows {

using Core::Windows::WindowFlags;

void ToolPaneWindow::Open(const WindowHandle& owner, ToolPaneSlot& slot, const Core::Types::String& title,
                          Support::ProjectCoordinator& coordinator, CreatePane createPane) {
    if (slot.window.Exists())
        return slot.window.BringToForeground();
    auto* const window =
        Create(std::make_unique<ToolPaneWindow>(slot, coordinator, std::move(createPane)), owner, title,
               WindowFlags::TopMost | WindowFlags::DialogKeys, Default, Default, 600, 400);
    if (!window)
        return;
    slot.window = *window;
    // The coordinator doesn't own the window, so OnDestroy has to remove it again.
    coordinator.handlers.AddUnowned(window);
    if (slot.placement.rectangle.valid)
        window->ApplyPlacementState(slot.placement);
    else
        window->MoveToCorner(owner);
    window->Show();
}

/// The upper right one, for in the middle people look at the stage.
void ToolPaneWindow::MoveToCorner(const WindowHandle& owner) {
    const auto gap = static_cast<int32_t>(Core::Windows::ScaleValue(16, *this));
    const Core::Windows::Vector2i corner = owner.ToScreen({owner.GetClientSize().x, 0});
    const Core::Windows::Rectangle place = GetRectangle();
    // With the corner at x = 1000, a gap of 16 and a width of 600, the left edge is at 384.
    Move({corner.x - gap - place.GetWidth(), corner.y + gap}, {place.GetWidth(), place.GetHeight()});
    StayBelow(corner.y);
}

bool ToolPaneWindow::OnCreate(Event&) {
    pane_ = createPane_(*this);
    layout_.AddWindow(pane_, {}, {1, 1});
    return pane_.Exists();
}

void ToolPaneWindow::OnFocusChanged(Event&) {
    // Passes the focus on only when this window itself has it.
    if (Platform::Windows::GetFocus() == GetHandle())
        pane_.SetFocus();
}

void ToolPaneWindow::OnSize(Event&, uint32_t, uint32_t) {
    layout_.Place(*this, {}, GetContentSize());
}

void ToolPaneWindow::OnDestroy(Event&) {
    slot_.placement = GetPlacementState();
    coordinator_.handlers.Remove(this);
}

} // namespace UI::Windows
