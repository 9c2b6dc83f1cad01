/*
 * A label that tells its handler when it is clicked, and forgets a press once the mouse is lost.
 */
#pragma once

#include "UI/Support/Widgets/GxUiLabel.h"

namespace UI::Support {

class GxUiLinkButton;

/// May drop the button.
class GxUiLinkButtonHandler {
public:
    virtual void OnLinkButtonClicked(GxUiLinkButton& button) = 0;

protected:
    // Protected, so a handler can't be deleted through this interface.
    ~GxUiLinkButtonHandler() = default;
};

/// A line of text that can be clicked.
class GxUiLinkButton : public GxUiLabel {
public:
    GxUiLinkButton(GxUiWindow& parent, const String& text, GxUiLinkButtonHandler& handler)
        : GxUiLabel(parent, text), handler_(handler) {}

    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnMouseLost() override { isPressed_ = false; }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    bool isEnabled = true;

private:
    // Only a reference: the handler has to live as long as clicks can come.
    GxUiLinkButtonHandler& handler_;
    bool isPressed_ = false;
};

} // namespace UI::Support
