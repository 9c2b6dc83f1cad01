#pragma once

#include "Core/Windows/GxWindow.h"
#include "Model/Base/Scenery/SimulatorView.h"
#include "UI/Program.h"
#include "UI/Support/Commands/UserActionRegistry.h"
#include "UI/Support/Console/ProjectCoordinator.h"
#include "UI/Support/View/PickResult.h"
#include "UI/Windows/GxUiSpaceWindow.h"

#include <memory>
#include <optional>

namespace UI::Windows {

/// One saved view of the open project, in which users look around, select, and point lamps. It draws a live
/// view in each frame, others when something has changed.
class SimulatorViewWindow : public GxUiSpaceWindow {
public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using SimulatorView = Model::Base::SimulatorView;

    /// Who may change the project: 0 everything, 1 nothing, but picks what is locked, 2 nothing.
    enum class EditingLevel : uint32_t { Everything = 0, Inspection = 1, Presentation = 2 };

    /// The project outlives the window.
    SimulatorViewWindow(const Program& program, Support::UserActionRegistry& actions,
                        Support::ProjectCoordinator& coordinator, SimulatorView& view,
                        EditingLevel editingLevel = EditingLevel::Presentation);
    ~SimulatorViewWindow() override;

    SimulatorView& GetView() const { return view_; }
    Model::Base::Project& GetProject() const;

    // For commands

    /// The view shows something else, or in another way.
    void RefreshView();
    /// The frame around the selection, and the buttons beside it. With `reframe` they are placed anew.
    void UpdateSelection(bool reframe);
    /// The next frame shows it.
    void Redraw();

    // Places. Points are in pixels of the view.

    /// What the user has clicked, when both are the same, or dragged over. Nothing while there are no
    /// graphics.
    std::optional<Support::PickResult> PickObjects(Vector2i from, Vector2i to, bool withLocked);
    /// What is seen there.
    std::optional<Vector3f> PickWorldPosition(Vector2i point);
    /// A way on the screen, at the distance of the focus point.
    Vector3f ScreenDeltaToWorld(Vector2i way) const;

private:
    const Program& program_;
    Support::UserActionRegistry& actions_;
    Support::ProjectCoordinator& coordinator_;
    SimulatorView& view_;
    const EditingLevel editingLevel_;
};

} // namespace UI::Windows
