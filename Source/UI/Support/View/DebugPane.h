#pragma once

#include "UI/Support/View/DebugControl.h"
#include "UI/Support/Widgets/GxUiLayout.h"
#include "UI/Support/Widgets/GxUiScrollView.h"

#include <vector>

namespace UI::Support {

/// A column in the upper right corner of a view, for whatever a developer wants to see or change there while
/// the program runs. It has nothing of its own.
class DebugPane : public GxUiWindow {
public:
    explicit DebugPane(GxUiSpace& space);

    /// The arguments are those that follow the parent.
    template <typename Control, typename... Arguments>
    Ref<Control> Add(Arguments&&... arguments) {
        auto control =
            Core::Types::MakeRef<Control>(scrollView_->GetContent(), std::forward<Arguments>(arguments)...);
        column_->AddWindow(*control);
        controls_.emplace_back(control);
        SetViewportSize(viewport_);
        return control;
    }
    void SetViewportSize(Vector2i size);
    void UpdateControls();

    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

private:
    const Ref<GxUiScrollView> scrollView_;
    const Ref<GxUiLayout> column_;
    std::vector<Ref<DebugControl>> controls_;
    Vector2i viewport_;
};

} // namespace UI::Support
