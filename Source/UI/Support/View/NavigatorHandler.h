#pragma once

#include "Core/Types/Composite/Vector2i.h"
#include "Model/Base/Selection/SelectHits.h"

#include <cstdint>

namespace UI::Support {

class GxUiButton;

/// How a drag moves the camera.
enum class NavigationType : uint32_t {
    FreeFlight, ///< sideways, up and down; zooming moves on
    Orbit,      ///< around the focus point; zooming comes nearer to it
    LookAround, ///< turns where it is; zooming narrows the view
};

using SelectionMode = Model::Base::Selection::HitMode;
using SelectionShape = Model::Base::Selection::HitShape;

/// What the navigator wants done with the view that it lies over. Positions and ways are in pixels of the
/// view; y grows downwards.
class NavigatorHandler {
public:
    using Vector2i = Core::Types::Composite::Vector2i;

    static constexpr float PixelsPerWheelUnit = 40; ///< A notch is two.

    // Camera. Each begin has its end; a wheel step has both.

    virtual void BeginNavigation() = 0;
    virtual void Navigate(NavigationType type, Vector2i way) = 0;
    virtual void EndNavigation() = 0;
    virtual void BeginZoom() = 0;
    /// Towards what lies there. A larger amount comes nearer.
    virtual void ZoomAt(NavigationType type, Vector2i point, int32_t amount) = 0;
    virtual void Zoom(NavigationType type, int32_t amount) = 0;
    virtual void EndZoom() = 0;

    // Selection

    /// From where the button was pressed to where it was released; the same point twice for a click. False:
    /// nothing lies there.
    virtual bool SelectInRectangle(Vector2i from, Vector2i to, SelectionMode mode, SelectionShape shape,
                                   bool withLocked) = 0;

    // Pointing: the selected lamps follow the pointer.

    virtual bool BeginPoint() = 0; ///< false: the view can't
    /// With a click. False: there is something that one would rather select.
    virtual bool BeginPointAt(Vector2i /*point*/) { return false; }
    virtual void Point(Vector2i point) = 0;
    virtual void EndPoint() = 0;

    /// Something of the navigator looks different.
    virtual void Invalidate() = 0;

    // Buttons of the strips. What opens, opens beside them. Where nothing can open yet, they stay hidden.

    virtual void ChangeSelection(GxUiButton& /*button*/) {} ///< its menu
    virtual void ModifySelection(GxUiButton& /*button*/) {} ///< its other menu
    virtual void ToggleControlPane() {}
    virtual void ShowSelectionInformation(GxUiButton& /*button*/) {}
    virtual void LeaveEditMode() {}
    virtual void SetInsertionPoint(GxUiButton& /*button*/) {}
    /// The pointer takes the selection along, to other windows, too.
    virtual void BeginSelectionDrag() {}
    virtual void ShowViewOptions(GxUiButton& /*button*/) {}
    /// Edits change the objects now, or their offsets on plots.
    virtual void HandlePlotAdjustmentChanged() {}

protected:
    ~NavigatorHandler() = default;
};

} // namespace UI::Support
