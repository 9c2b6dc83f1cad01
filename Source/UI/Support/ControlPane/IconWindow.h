#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support::ControlPane {

/// A square picture.
class IconWindow : public GxUiWindow {
public:
    using Image = Ref<Core::Imaging::Image>;

    /// The size is for 96 DPI. Null draws nothing.
    IconWindow(GxUiWindow& parent, Image image, int32_t size)
        : GxUiWindow(parent, Plain), image_(std::move(image)), size_(size) {}

    Vector2i GetPreferredSize() const override {
        const int32_t size = GetSpace().Scale(size_);
        return {size, size};
    }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    float intensity = 1; ///< less than 1 dims it

private:
    const Image image_;
    const int32_t size_;
};

} // namespace UI::Support::ControlPane
