#pragma once

#include "Model/Base/Cameras/CameraPose.h"
#include "Model/Operations/Selection/SelectAllOperation.h"
#include "Model/Operations/Selection/SelectOnlyAnnotationsOperation.h"
#include "UI/Windows/SimulatorViewCommand.h"

#include <optional>
#include <vector>

namespace UI::Windows {

class SimulatorViewWindow;

/// What the menu bar can do with a view: one table says of each action what it does, and when it is enabled
/// and checked.
class SimulatorViewCommands {
public:
    explicit SimulatorViewCommands(SimulatorViewWindow& window);

    /// False: the action isn't for a view.
    bool Run(const Core::Windows::UserAction& action);
    void UpdateStates();

    using Mask = Model::Operations::SelectionOperationMask;
    /// What can be done with the selection in this view.
    Mask GetMask() const;

private:
    using Command = SimulatorViewCommand;
    using Selection = Command::Selection;

    void AddSelecting();
    void AddCamera();
    void AddDisplay();
    void AddStills();
    void AddMeasuring();

    void SelectAll(Model::Operations::SelectAllOperation::By property);
    void Deselect();
    void SwingToSelection();
    void Frame(Model::Base::FilterMode filterMode);
    /// None: nothing is stored there yet.
    std::optional<Model::Base::CameraPose> FindPosition(uint32_t index) const;
    void RecallPosition(uint32_t index);
    void StorePosition(uint32_t index);

    SimulatorViewWindow& window_;
    const Model::Base::CameraPose first_; ///< Of the camera, when the view was opened.
    std::vector<Command> commands_;
};

} // namespace UI::Windows
