#pragma once

#include "Model/Operations/Selection/SelectionOperationMask.h"

#include <functional>
#include <optional>

namespace Core::Windows {
class UserAction;
}

namespace UI::Windows {

/// A row in the table of what can be done with a view.
struct SimulatorViewCommand {
    using Mask = Model::Operations::SelectionOperationMask;

    struct Selection {
        Mask mask;
        bool isEmpty;
    };

    Core::Windows::UserAction* action;
    std::function<void()> run;
    std::function<bool()> isChecked{};
    /// Without it the action can always be used, as far as the selection supports it.
    std::function<bool(const Selection&)> isEnabled{};
    /// Without it the action isn't about what is selected.
    std::optional<Mask::Command> onSelection{};
    std::optional<Mask::Command> alternative{}; ///< One of the two is enough.
    /// Only where the view lets the user edit, and while no tool is at work.
    bool edits = false;
};

} // namespace UI::Windows
