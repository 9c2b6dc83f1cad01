/*
 * A button that reports a drag instead of a click. It listens to the mouse, lets its base keep the
 * pressed state, and passes what follows from that to its handler, which it holds by reference and
 * which must therefore outlive it.
 */
#pragma once

#include "UI/Support/View/NavigatorButton.h"

namespace UI::Support {

class NavigatorDragButton;

class NavigatorDragButtonHandler {
public:
    // Comes before the first `OnDragged` of a press.
    virtual void OnDragBegun(NavigatorDragButton& button, uint32_t modifiers) = 0;
    /// By so many pixels since the last call.
    virtual void OnDragged(NavigatorDragButton& button, Vector2i way, uint32_t modifiers) = 0;
    // Comes on release, and when the mouse is lost.
    virtual void OnDragEnded(NavigatorDragButton& button) = 0;

protected:
    ~NavigatorDragButtonHandler() = default;
};

/// One that is held and dragged, as a joystick is.
class NavigatorDragButton : public NavigatorButton, private GxUiButtonHandler {
public:
    NavigatorDragButton(GxUiWindow& parent, Ref<Image> icon, Core::Types::Color tint,
                        NavigatorDragButtonHandler& handler)
        : NavigatorButton(parent, std::move(icon), tint, *this), handler_(handler) {}

    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnMouseLost() override;

private:
    // The button is its own click handler, and clicks mean nothing here.
    void OnButtonClicked(GxUiButton&) override {}

    NavigatorDragButtonHandler& handler_;
    // In the coordinates that `OnMouse` gets.
    Vector2i lastPoint_;
};

} // namespace UI::Support
