#pragma once

#include "Core/Windows/WindowHandle.h"
#include "Model/Operations/Fixtures/FocusOperation.h"
#include "UI/Support/View/NavigatorHandler.h"

namespace Core::Windows {
class Menu;
class UserAction;
} // namespace Core::Windows

namespace UI::Windows {

class SimulatorViewWindow;

/// Does what the navigator asks for: moves the camera of the view, selects what lies there, and points lamps.
class SimulatorViewNavigatorHandler : public Support::NavigatorHandler {
public:
    using NavigationType = Support::NavigationType;
    using SelectionMode = Support::SelectionMode;
    using SelectionShape = Support::SelectionShape;

    explicit SimulatorViewNavigatorHandler(SimulatorViewWindow& window) : window_(window) {}

    void BeginNavigation() override;
    void Navigate(NavigationType type, Vector2i way) override;
    void EndNavigation() override;
    void BeginZoom() override;
    void ZoomAt(NavigationType type, Vector2i point, int32_t amount) override;
    void Zoom(NavigationType type, int32_t amount) override;
    void EndZoom() override;

    bool SelectInRectangle(Vector2i from, Vector2i to, SelectionMode mode, SelectionShape shape,
                           bool withLocked) override;

    bool BeginPoint() override;
    bool BeginPointAt(Vector2i point) override;
    void Point(Vector2i point) override;
    void EndPoint() override {}

    void Invalidate() override;

    void ToggleControlPane() override;
    void ChangeSelection(Support::GxUiButton& button) override;
    void ModifySelection(Support::GxUiButton& button) override;
    void HandlePlotAdjustmentChanged() override;
    void ShowSelectionInformation(Support::GxUiButton& button) override;
    void HideSelectionInformation() { selectionInformation_.Destroy(); }
    void ShowViewOptions(Support::GxUiButton& button) override;
    void LeaveEditMode() override;
    void SetInsertionPoint(Support::GxUiButton& button) override;
    void BeginSelectionDrag() override;

    /// Opens beside the button, and carries out what is chosen. Null: nothing.
    Core::Windows::UserAction* RunMenu(Core::Windows::Menu& menu, const Support::GxUiButton& button);

private:
    void ShowMappingMenu(const Support::GxUiButton& button);
    /// Those that are turned by hand stay where nothing can be changed.
    Model::Operations::FocusOperation::Lamps GetPointedLamps() const;

    SimulatorViewWindow& window_;
    Core::Windows::WindowHandle selectionInformation_; ///< while it is open
    uint32_t levelBeforeClick_ = 0;                    ///< Where a double click goes deeper from.
};

} // namespace UI::Windows
