#pragma once

#include "Core/Windows/Orientation.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

class GxUiScrollbar;

class GxUiScrollbarHandler {
public:
    virtual void OnScrollbarMoved(GxUiScrollbar& scrollbar) = 0;

protected:
    ~GxUiScrollbarHandler() = default;
};

/// A thumb in a track, as long as the part that is seen.
class GxUiScrollbar : public GxUiWindow {
public:
    using Orientation = Core::Windows::Orientation;

    GxUiScrollbar(GxUiWindow& parent, Orientation orientation, GxUiScrollbarHandler& handler)
        : GxUiWindow(parent, Plain), orientation_(orientation), handler_(handler) {}

    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnMouseLost() override { isDragged_ = false; }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    bool isEnabled = true;
    float pageFraction = 1; ///< what is seen at once
    float position = 0;     ///< from 0 to 1

private:
    int32_t GetAlong(Vector2i point) const {
        return orientation_ == Orientation::Vertical ? point.y : point.x;
    }
    /// What the thumb can move by.
    int32_t GetPlay() const;
    Rectangle GetThumbRect() const;

    const Orientation orientation_;
    GxUiScrollbarHandler& handler_;
    bool isDragged_ = false;
    int32_t pressedAt_ = 0;
    float pressedPosition_ = 0;
};

} // namespace UI::Support
