#pragma once

#include "UI/Support/View/SnapOrchestrator.h"
#include "UI/Support/Widgets/GxUiWindow.h"

#include <functional>

namespace UI::Support {

/// Shows to what something snaps: the lines on which it lies, or a magnet where it is joined.
class SnapIndicator {
public:
    using Vector3f = SnapOrchestrator::Vector3f;
    /// Where a point of the world is drawn in the widget; nothing behind the eye.
    using ToScreen = std::function<std::optional<Vector2f>(const Vector3f&)>;

    static void Draw(const GxUiWindow& widget, const GxUiRenderContext& context, DrawingState state,
                     const SnapOrchestrator::Snap& snap, const ToScreen& toScreen, Core::Types::Color color);
    /// To where lines of this many pixels are sharp when they run along the edges of the view.
    static Vector2f Align(Vector2f place, int32_t lineWidth);
};

} // namespace UI::Support
