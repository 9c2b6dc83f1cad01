#pragma once

#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

/// A small cube with names on its sides. It turns as the picture does, and so tells from where one looks.
class ViewCube {
public:
    /// Fills the square. The state maps pixels to the target; of the view only its turn counts. Widths of
    /// lines are in pixels.
    void Draw(const GxUiRenderContext& context, const DrawingState& state, const Rectangle& square,
              const Matrix4f& view, Core::Types::Color color, int32_t lineWidth);

private:
    Ref<Core::Imaging::Image> line_; ///< across an edge: opaque, with a clear pixel on either side
};

} // namespace UI::Support
