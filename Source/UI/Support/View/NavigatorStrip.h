#pragma once

#include "UI/Support/Widgets/GxUiLayout.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

/// A row of buttons over the picture.
class NavigatorStrip : public GxUiWindow {
public:
    /// The margin is for 96 DPI.
    NavigatorStrip(GxUiWindow& parent, int32_t margin)
        : GxUiWindow(parent, OnlyChildren),
          layout_(Core::Types::MakeRef<GxUiLayout>(GetSpace(), Orientation::Horizontal)) {
        layout_->margin = margin;
        layout_->spacing = 4;
        SetLayout(layout_);
    }

    /// The arguments are those that follow the parent.
    template <typename Button, typename... Arguments>
    Ref<Button> Add(Arguments&&... arguments) {
        auto button = Core::Types::MakeRef<Button>(*this, std::forward<Arguments>(arguments)...);
        layout_->AddWindow(*button);
        return button;
    }

private:
    const Ref<GxUiLayout> layout_;
};

} // namespace UI::Support
