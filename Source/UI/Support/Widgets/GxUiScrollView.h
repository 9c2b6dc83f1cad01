#pragma once

#include "UI/Support/Widgets/GxUiScrollbar.h"

namespace UI::Support {

/// Shows a part of a content that may be larger than itself. Bars come where they are needed.
class GxUiScrollView : public GxUiWindow, private GxUiScrollbarHandler {
public:
    explicit GxUiScrollView(GxUiWindow& parent);

    /// Parent of what is shown. Its `SetBounds` tells its size, and places the bars anew.
    GxUiWindow& GetContent() const { return *content_; }
    /// To show the whole width of the content in a view of this height.
    int32_t GetRequiredWidth(int32_t height) const;

    void SetBounds(const Rectangle& bounds) override;
    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;

private:
    class ContentWindow;

    void OnScrollbarMoved(GxUiScrollbar& scrollbar) override;
    void PlaceBars();
    void PlaceContent();
    /// How far the content reaches beyond the viewport.
    Vector2i GetSurplus() const;

    const Ref<GxUiWindow> viewport_;
    const Ref<GxUiWindow> content_;
    const Ref<GxUiScrollbar> verticalBar_;
    const Ref<GxUiScrollbar> horizontalBar_;
};

} // namespace UI::Support
