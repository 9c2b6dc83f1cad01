#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

class GxUiButton;

/// May drop the button.
class GxUiButtonHandler {
public:
    virtual void OnButtonClicked(GxUiButton& button) = 0;

protected:
    ~GxUiButtonHandler() = default;
};

/// An icon that can be clicked.
class GxUiButton : public GxUiWindow {
public:
    using Image = Core::Imaging::Image;

    /// The size is for 96 DPI. The icon is white; null draws nothing.
    GxUiButton(GxUiWindow& parent, Vector2i preferredSize, Ref<Image> icon, GxUiButtonHandler& handler)
        : GxUiWindow(parent, Plain), icon(std::move(icon)), preferredSize_(preferredSize), handler_(handler) {
    }

    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnMouseLost() override { isPressed_ = false; }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    Ref<Image> icon;
    bool isEnabled = true;

protected:
    bool IsPressed() const { return isPressed_; }

private:
    const Vector2i preferredSize_;
    GxUiButtonHandler& handler_;
    bool isPressed_ = false;
};

} // namespace UI::Support
