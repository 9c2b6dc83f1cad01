/*
 * Stacks developer controls in a scrolling column at the right edge of a view. The pane starts
 * hidden; Add and SetViewportSize both fit its bounds to the column, and UpdateControls refreshes
 * the controls in the order in which they were added.
 */
#include "UI/Support/View/DebugPane.h"

#include <algorithm>

namespace UI::Support {

using Core::Types::MakeRef;

namespace {

// At 96 DPI

constexpr int32_t ColumnWidth = 150;
constexpr int32_t Margin = 10;

} // namespace

DebugPane::DebugPane(GxUiSpace& space)
    : GxUiWindow(space), scrollView_(MakeRef<GxUiScrollView>(*this)),
      column_(MakeRef<GxUiLayout>(space, Orientation::Vertical)) {
    const auto layout = MakeRef<GxUiLayout>(space, Orientation::Vertical);
    layout->margin = Margin;
    layout->AddWindow(*scrollView_, 1);
    SetLayout(layout);
    scrollView_->GetContent().SetLayout(column_);
    SetVisible(false);
}

void DebugPane::SetViewportSize(Vector2i size) {
    viewport_ = size;
    const int32_t margins = 2 * GetSpace().Scale(Margin);
    const Vector2i content{GetSpace().Scale(ColumnWidth), column_->GetPreferredSize().y};
    // At 96 DPI the column needs 150 + 20 = 170, but a view 300 wide grants half of its width,
    // 150.
    const int32_t width = std::min(content.x + margins, size.x / 2);
    SetBounds(Rectangle::FromSize({size.x - width, 0}, {width, std::min(content.y + margins, size.y)}));
    // The content keeps its full height even where the pane was cut to the view, and so can
    // scroll.
    scrollView_->GetContent().SetBounds(Rectangle::FromSize({0, 0}, content));
}

void DebugPane::UpdateControls() {
    for (size_t i = 0; i < controls_.size(); ++i) { // one may add others
        // Holds its own reference, since an Update that adds a control may move the vector's
        // elements.
        const Ref<DebugControl> control = controls_[i];
        control->Update();
    }
}

void DebugPane::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    DrawingState ground = state;
    DrawRectangle(context, ground, GetLocalRect(), 0x96326432);
}

} // namespace UI::Support
