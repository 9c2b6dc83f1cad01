#pragma once

#include "Model/Operations/Selection/SelectAllOperation.h"
#include "Model/Operations/Selection/SelectOnlyAnnotationsOperation.h"
#include "Model/Operations/Selection/SelectionOperationMask.h"

#include <functional>
#include <optional>
#include <vector>

namespace Core::Windows {
class UserAction;
}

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
    struct Selection {
        Mask mask;
        bool isEmpty;
    };

    struct Command {
        Core::Windows::UserAction* action;
        std::function<void()> run;
        std::function<bool()> isChecked{};
        /// Without it the action can always be used, as far as the selection supports it.
        std::function<bool(const Selection&)> isEnabled{};
        /// Without it the action isn't about what is selected.
        std::optional<Mask::Command> onSelection{};
        std::optional<Mask::Command> alternative{}; ///< One of the two is enough.
        /// Only where the view lets the user edit.
        bool edits = false;
    };

    void AddSelecting();
    void AddCamera();
    void AddDisplay();
    void AddStills();
    void AddMeasuring();
    void AddUndo();
    void AddEditing();
    void AddEditModes();

    void SelectAll(Model::Operations::SelectAllOperation::By property);
    void Deselect();
    void SwingToSelection();
    void Frame(Model::Base::FilterMode filterMode);
    void RecallPosition(uint32_t index);
    void StorePosition(uint32_t index);
    bool HasSelectedUnits(size_t count) const;

    SimulatorViewWindow& window_;
    std::vector<Command> commands_;
};

} // namespace UI::Windows
