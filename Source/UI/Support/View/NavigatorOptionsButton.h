/*
 * A window that shows several icons and keeps the index of one as the choice. The mouse sets the
 * index and then tells the handler, which reads it from the button that it is given. The handler
 * is held by reference and must outlive the button.
 */
#pragma once

#include "UI/Support/Widgets/GxUiButton.h"

#include <vector>

namespace UI::Support {

class NavigatorOptionsButton;

class NavigatorOptionsButtonHandler {
public:
    // `chosen` has its new value by then.
    virtual void OnOptionChosen(NavigatorOptionsButton& button) = 0;

protected:
    ~NavigatorOptionsButtonHandler() = default;
};

/// A row of icons over the picture, one of which is chosen.
class NavigatorOptionsButton : public GxUiWindow {
public:
    using Image = Core::Imaging::Image;

    NavigatorOptionsButton(GxUiWindow& parent, std::vector<Ref<Image>> icons, Core::Types::Color tint,
                           NavigatorOptionsButtonHandler& handler)
        : GxUiWindow(parent, Plain), icons_(std::move(icons)), tint_(tint), handler_(handler) {}

    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    // Forgets the press, so a later release chooses nothing.
    void OnMouseLost() override { pressed_ = None; }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    // Its owner may set it, too; the handler isn't told then.
    uint32_t chosen = 0; ///< its index

private:
    static constexpr int32_t None = -1;

    // Gives `None` outside the window.
    int32_t FindOption(Vector2i point) const;

    const std::vector<Ref<Image>> icons_;
    const Core::Types::Color tint_;
    NavigatorOptionsButtonHandler& handler_;
    // The option that the left button went down on, or `None`.
    int32_t pressed_ = None;
};

} // namespace UI::Support
