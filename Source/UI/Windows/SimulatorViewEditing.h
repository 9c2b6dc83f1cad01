#pragma once

#include "UI/Windows/SimulatorViewCommand.h"

#include <vector>

namespace UI::Windows {

class SimulatorViewWindow;

/// The commands that change the selected objects. Each is one step to undo: the operations and the dialogs
/// see to that.
class SimulatorViewEditing {
public:
    static void AddCommands(SimulatorViewWindow& window, std::vector<SimulatorViewCommand>& commands);
};

} // namespace UI::Windows
