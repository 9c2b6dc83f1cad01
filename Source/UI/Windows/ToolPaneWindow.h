#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"
#include "UI/Support/Console/ProjectCoordinator.h"

#include <functional>

namespace UI::Windows {

/// What the main window knows of a tool pane.
struct ToolPaneSlot {
    Core::Windows::WindowHandle window; ///< A closed one doesn't exist.
    Core::Windows::WindowPlacementState placement;
};

/// Holds a pane beside the main window, as long as the project is open.
class ToolPaneWindow : public Core::Windows::Window, private Support::ProjectCoordinatorHandler {
public:
    using WindowHandle = Core::Windows::WindowHandle;
    /// Null when it can't be.
    using CreatePane = std::function<WindowHandle(const WindowHandle& parent)>;

    /// Brings the one of the slot to the top, if there is one. The slot outlives the window.
    static void Open(const WindowHandle& owner, ToolPaneSlot& slot, const Core::Types::String& title,
                     Support::ProjectCoordinator& coordinator, CreatePane createPane);

    ToolPaneWindow(ToolPaneSlot& slot, Support::ProjectCoordinator& coordinator, CreatePane createPane)
        : slot_(slot), coordinator_(coordinator), createPane_(std::move(createPane)) {}

    bool OnCreate(Event& event) override;
    void OnFocusChanged(Event& event) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnDestroy(Event& event) override;

private:
    void MoveToCorner(const WindowHandle& owner);
    void HandleNodeClosing(const Model::Base::DocumentNode*) override { Destroy(); }

    ToolPaneSlot& slot_;
    Support::ProjectCoordinator& coordinator_;
    const CreatePane createPane_;
    Core::Windows::BoxLayout layout_{Core::Windows::Orientation::Vertical};
    WindowHandle pane_;
};

} // namespace UI::Windows
